// BuildModels CONTENT OUT
//
// Makes a model file of every description in Content/Models, with the picture that lies beside it, if there is one. OUT
// is the folder that has the built catalogue.
#include "Foundation/TextConversion.h"
#include "ModelCheck.h"
#include "ModelFiles/ModelContainer.h"
#include "Storage/RootDirectory.h"
#include "Storage/WholeFile.h"
#include "Workshop/Model.h"
#include <algorithm>
#include <iostream>

using namespace PLOQ;
namespace fs = std::filesystem;

// Turns each description in Content/Models into a stored scene and saves it as a .qbf file. The
// built database and the catalogue are loaded once; then each description is read, made into a
// scene, checked and written before the next one is begun. MakeModel fills the scene and also
// notes, brick by brick, the line of the description it came from, so that FindFaults can name
// that line. Errors travel as exceptions to main, so the first faulty description ends the run,
// and models written before it stay on disk.
static Matrix3D ToMatrix(const Workshop::Placement& place) {
    Matrix3D matrix;
    const Workshop::Vec columns[] = {place.x, place.y, place.z, place.origin};
    // Each column takes four elements, of which three are set: the axes fill 0 to 2, 4 to 6 and 8
    // to 10, the origin 12 to 14. Elements 3, 7, 11 and 15 keep what the constructor of the matrix
    // gave them.
    for (int column = 0; column < 4; ++column)
        for (int axis = 0; axis < 3; ++axis)
            matrix[4 * column + axis] = static_cast<float>(Workshop::Axis(columns[column], axis));
    return matrix;
}

// Sets the links upwards, from part to brick and from bone to part. The link from the brick down
// to the part is left to MakeModel.
static RefPointer<StorageScene2::Part> MakePart(const Workshop::Model::Part& described, StorageScene2::Brick& brick) {
    const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(static_cast<unsigned>(described.design)));
    part->brick = &brick;
    part->materials.PushBack(static_cast<unsigned>(described.material));
    // The number of a surface is its index in the array, so the array must reach that far before
    // the decoration can be stored.
    for (const auto& [surface, decoration] : described.decorations)
        GrowTo(part->decorations, static_cast<unsigned>(surface)) = static_cast<unsigned>(decoration);
    for (const Workshop::Placement& place : described.bones) {
        const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
        bone->part = part.Get();
        bone->transformation = ToMatrix(place);
        part->bones.PushBack(bone);
    }
    return part;
}

// Looks at the middle of the model from where it is seen whole.
static RefPointer<StorageScene2::Camera> MakeCamera(const Workshop::Model& described,
                                                    const Workshop::Catalogue& catalogue) {
    Workshop::Box box;
    for (const Workshop::Model::Group& group : described.groups)
        for (const Workshop::Model::Brick& brick : group.bricks)
            for (const Workshop::Model::Part& part : brick.parts) {
                // A design that the catalogue doesn't have makes at() throw, which ends the run.
                // Only the first bone places the box, so each part needs at least one.
                const Workshop::Box bounds = catalogue.designs.at(part.design).skin.GetBounds();
                // Two opposite corners are enough while parts are turned by quarter turns; at
                // other angles the box only comes near the true bounds.
                box.Add(part.bones[0].Point(bounds.low));
                box.Add(part.bones[0].Point(bounds.high));
            }
    const RefPointer<StorageScene2::Camera> camera(new StorageScene2::Camera);
    // The distance grows with the diagonal of the box: one of 4 by 4 by 2 has a diagonal of 6 and
    // is seen from 9 away.
    camera->distance = static_cast<float>(1.5 * Workshop::Length(box.Size()));
    camera->fieldOfView = 39.6f; // of the view's usual lens
    // Read from right to left: the eye is moved back from the origin, tilted, turned about the
    // upright axis, and only then carried to the middle of the model. In another order the turns
    // would not swing it about that middle.
    const Workshop::Placement eye = Workshop::Placement::At(box.Centre()) *
                                    Workshop::Placement::Turn(Workshop::Up, described.longitude) *
                                    Workshop::Placement::Turn(Workshop::Right, -described.latitude) *
                                    Workshop::Placement::At({0, 0, camera->distance});
    camera->transformation = ToMatrix(eye);
    return camera;
}

// Each group of the description becomes one that people can select.
static RefPointer<StorageScene2> MakeModel(const Workshop::Model& described, const String& name,
                                           const Workshop::Catalogue& catalogue, BrickLines& lines) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    model->name = name;
    model->metas.PushBack({{{"version", "1.0.0.0"}}, "BrickSet", {}});
    model->cameras.PushBack(MakeCamera(described, catalogue));
    model->camera = model->cameras.Front();
    model->groupSystems.PushBack({});
    for (const Workshop::Model::Group& describedGroup : described.groups) {
        const RefPointer<StorageScene2::Group> group(new StorageScene2::Group);
        group->name = FromUTF8(describedGroup.name.c_str());
        for (const Workshop::Model::Brick& describedBrick : describedGroup.bricks) {
            const RefPointer<StorageScene2::Brick> brick(
                new StorageScene2::Brick(static_cast<unsigned>(describedBrick.design)));
            // Brick and group hold the same part objects, not copies, so a part must be made once
            // and pushed to both.
            for (const Workshop::Model::Part& describedPart : describedBrick.parts) {
                const RefPointer<StorageScene2::Part> part = MakePart(describedPart, *brick);
                brick->parts.PushBack(part);
                group->parts.PushBack(part);
            }
            model->bricks.PushBack(brick);
            // The key is the address of the stored brick. It stays good because the model holds
            // the brick, and FindFaults must be given this same model.
            lines[brick.Get()] = describedBrick.place;
        }
        model->groupSystems.Front().groups.PushBack(group);
    }
    return model;
}

// The path is made absolute first, since "file" is simply put before it: "/tmp/out" becomes
// "file/tmp/out", while a relative "out" would run together into "fileout".
static Path ToPath(const fs::path& native) {
    return Path(FromUTF8(("file" + fs::absolute(native).string()).c_str()), RootDirectory::Get());
}

static void WriteModel(const StorageScene2& model, const fs::path& picture, const fs::path& target) {
    AString png;
    // A missing picture is no error and leaves png empty; one that exists but can't be read stops
    // the run.
    if (fs::exists(picture) && !LoadTextFile(ToPath(picture), png))
        throw std::runtime_error("cannot read " + picture.string());
    String problem;
    if (!SaveModelFile(ToPath(target), model, png, problem))
        throw std::runtime_error("cannot write " + target.string() + ": " + problem.ToUTF8().Data());
}

static void BuildModels(const fs::path& content, const fs::path& out) {
    const Workshop::Catalogue catalogue(content);
    const RefPointer<Directory> databaseFolder = ToPath(out / "db").OpenDirectory();
    if (!databaseFolder)
        throw std::runtime_error("the catalogue must be built first");
    const RefPointer<BrickDatabase> database(new BrickDatabase(*databaseFolder));
    if (!database->LoadPrimitives(BrickDatabase::ReleaseDirectories, true))
        throw std::runtime_error("the catalogue is empty");
    std::vector<fs::path> descriptions;
    for (const fs::directory_entry& file : fs::directory_iterator(content / "Models"))
        if (file.path().extension() == ".txt")
            descriptions.push_back(file.path());
    // A directory is listed in no particular order. Sorting makes each run take the descriptions
    // in the same order and so stop at the same one.
    std::sort(descriptions.begin(), descriptions.end());
    fs::create_directories(out / "Models");
    for (const fs::path& description : descriptions) {
        const std::string name = description.stem().string();
        const Workshop::Model described = Workshop::ReadModel(description.string(), catalogue);
        BrickLines lines;
        const RefPointer<StorageScene2> model = MakeModel(described, FromUTF8(name.c_str()), catalogue, lines);
        // Checked before anything is written, so a faulty description leaves its target file
        // untouched.
        const std::string faults = FindFaults(*model, lines, *database);
        if (!faults.empty())
            throw std::runtime_error(faults);
        // The extension is replaced in a copy of the path. Content/Models/Tower.txt looks for
        // Tower.png beside it and goes to Models/Tower.qbf in the output folder.
        WriteModel(*model, fs::path(description).replace_extension(".png"), out / "Models" / (name + ".qbf"));
    }
}

int main(int count, char** arguments) {
    if (count != 3) {
        std::cerr << "BuildModels CONTENT OUT\n";
        return 2;
    }
    try {
        // Must come before BuildModels, which opens its files through the storage classes. Failing
        // here gives exit code 1 without a message; a wrong number of arguments gives 2.
        if (!RegisterStorageFactories())
            return 1;
        BuildModels(arguments[1], arguments[2]);
    } catch (const std::exception& problem) {
        std::cerr << problem.what() << '\n';
        return 1;
    }
}
