/*
 * Computes where bricks go and stores them as StorageScene2 models, without testing whether they
 * fit. The generators share ModelBuilder: they set a frame, add designs of the catalogue at places
 * counted in knobs, and hand out the builder's model. MakeScene then loads such a model into a
 * scene, and there a brick that can't be placed shows up as an exception. Failures throw
 * throughout, so the code needs no test framework.
 */
#include "Support/Model/GeneratedModels.h"
#include "Catalogue/Primitive.h"
#include "Foundation/TimeSampler.h"
#include "Model/Scene.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "Physics/Kit/KitBrickPhysics.h"
#include "Storage/RootDirectory.h"
#include "Support/BuildFolder.h"
#include <cmath>
#include <stdexcept>

namespace PLOQ {
const BrickDatabase& GetCatalogue() {
    // Built by the first call and kept until the process ends. If the lambda throws, the variable
    // stays uninitialised and the next call tries again.
    static const RefPointer<BrickDatabase> catalogue = [] {
        static_cast<void>(RegisterStorageFactories()); // false when the program has done it already
        const RefPointer<Directory> build = RootDirectory::Get()->OpenDirectory("file" + GetBuildFolder());
        const RefPointer<Directory> folder = build ? build->OpenDirectory("db") : nullptr;
        if (!folder)
            throw std::runtime_error("there is no catalogue in " BUILD_FOLDER);
        RefPointer<BrickDatabase> database(new BrickDatabase(*folder));
        if (!database->LoadPrimitives(BrickDatabase::KeepDirectories, true))
            throw std::runtime_error("the catalogue can't be read");
        return database;
    }();
    return *catalogue;
}

namespace {
// High is three times Low, so three low bodies reach the height of one high one.
constexpr float Knob = 0.8f, High = 0.96f, Low = 0.32f;

class ModelBuilder {
public:
    // A model of the present catalogue.
    ModelBuilder() { model->metas.PushBack({{}, "BrickSet", {}}); }

    // What follows is placed in this frame.
    void SetFrame(const Matrix3D& newFrame) { frame = newFrame; }

    // Columns and rows count knobs.
    void Add(unsigned designID, float column, float height, float row, int quarterTurns = 0) {
        const BrickDatabase::Brick* design = GetCatalogue().GetBrick(designID);
        if (!design)
            throw std::runtime_error("the catalogue lacks a design");
        Matrix3D place = GetTurn(quarterTurns);
        place.SetPosition({Knob * column, height, Knob * row});
        const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(designID));
        for (const BrickDatabase::Part& designPart : design->parts) {
            const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(designPart.designID));
            part->brick = brick.Get();
            part->materials = {21};
            for (const Matrix3D& boneTransform : designPart.boneTransforms) {
                const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
                bone->part = part.Get();
                // Read from the right: the bone within its brick, the brick at its place, the
                // place within the frame.
                bone->transformation = frame * place * boneTransform;
                part->bones.PushBack(bone);
            }
            brick->parts.PushBack(part);
        }
        model->bricks.PushBack(brick);
    }

    // A layer of bricks two knobs deep. Those of odd layers lie over the joints of the even ones.
    void AddCourse(int layer, int column, int length, int row) {
        // The end is fixed first, since add moves `column` on. Length should be a multiple of
        // four: with 8, an even layer gets two bricks of four knobs, and an odd one gets widths 2,
        // 4 and 2.
        const int end = column + length;
        const auto add = [&](unsigned designID, int width) {
            Add(designID, static_cast<float>(column), layer * High, static_cast<float>(row));
            column += width;
        };
        if (layer % 2 != 0)
            add(1007, 2);
        while (column + 4 <= end)
            add(1009, 4);
        if (column < end)
            add(1007, 2);
    }

    // Turns about the y axis; quarterTurns must be 0 to 3, as it indexes the tables. One turn
    // takes x to -z and z to x. The other elements come from the default matrix, which has to be
    // the identity.
    static Matrix3D GetTurn(int quarterTurns) {
        const float cosines[] = {1, 0, -1, 0}, sines[] = {0, 1, 0, -1};
        Matrix3D turn;
        turn[0] = turn[10] = cosines[quarterTurns];
        turn[8] = sines[quarterTurns];
        turn[2] = -sines[quarterTurns];
        return turn;
    }

    RefPointer<StorageScene2> model{new StorageScene2};

private:
    Matrix3D frame;
};
}

RefPointer<StorageScene2> MakeWall(unsigned brickCount) {
    ModelBuilder builder;
    // About as many bricks in a layer as there are layers. For 100 bricks the wall is 40 knobs
    // long with 10 or 11 bricks in a layer; the tenth layer brings it to 105, and the last five
    // are cut off again.
    const int length = 4 * static_cast<int>(std::sqrt(brickCount));
    for (int layer = 0; builder.model->bricks.Size() < brickCount; ++layer)
        builder.AddCourse(layer, 0, length, 0);
    builder.model->bricks.Resize(brickCount);
    return builder.model;
}

RefPointer<StorageScene2> MakeWallWithLid(unsigned brickCount) {
    ModelBuilder builder;
    builder.model = MakeWall(brickCount);
    // The lid is placed relative to the last brick, wherever the top course ended, so the wall
    // needs at least one brick.
    builder.SetFrame(builder.model->bricks.Back()->parts[0]->bones[0]->transformation);
    builder.Add(9001, 0, High, 0);
    return builder.model;
}

RefPointer<StorageScene2> MakeCastle(unsigned brickCount) {
    // In knobs and courses. A course has sixteen bricks in the towers, and one for each four knobs of wall.
    constexpr int tower = 8, gate = 4, gateLayers = 6, groundPlate = 32;
    // The count is only approached. For 10,000 bricks there are 50 layers of 200; without the 16
    // of the towers, 184 are left for eight half walls, 23 each or 92 knobs. Small counts still
    // get ten layers, which keeps some wall above the gates.
    const int layers = std::max(10, static_cast<int>(std::sqrt(brickCount / 4)));
    const int halfWall = std::max(4, (static_cast<int>(brickCount) / layers - 16) / 8 * 4);
    const int side = 2 * tower + 2 * halfWall + gate;
    // Knob centres run from 0 to side - 1. With their middle at the origin, each quarter turn
    // brings the square onto itself, and one corner with its wall can be built four times.
    const float middle = Knob * (side - 1) / 2;
    Matrix3D toCorner;
    toCorner.SetPosition({-middle, 0, -middle});

    ModelBuilder builder;
    builder.SetFrame(toCorner);
    for (int column = 0; column < side; column += groundPlate)
        for (int row = 0; row < side; row += groundPlate)
            builder.Add(1903, column, -Low / 2, row);
    for (int turn = 0; turn < 4; ++turn) {
        builder.SetFrame(ModelBuilder::GetTurn(turn) * toCorner);
        for (int layer = 0; layer < layers; ++layer) {
            // The tower in the corner: four bricks round a shaft, the other way round in each layer.
            const float height = layer * High;
            if (layer % 2 == 0) {
                // Places mean the centre of a brick's first knob. Three quarter turns take knob
                // (i, j) to (-j, i), so a turned brick that fills columns 6 and 7 starts at 7, and
                // one for columns 0 and 1 starts at 1.
                builder.Add(1010, 0, height, 0);
                builder.Add(1010, 7, height, 0, 3);
                builder.Add(1010, 2, height, 6);
                builder.Add(1010, 1, height, 2, 3);
            } else {
                builder.Add(1010, 2, height, 0);
                builder.Add(1010, 7, height, 2, 3);
                builder.Add(1010, 0, height, 6);
                builder.Add(1010, 1, height, 0, 3);
            }
            // Up to the gate's height the wall is two halves with four knobs free between them;
            // above, one course spans the gap and ties them together.
            if (layer < gateLayers) {
                builder.AddCourse(layer, tower, halfWall, 3);
                builder.AddCourse(layer, tower + halfWall + gate, halfWall, 3);
            } else {
                builder.AddCourse(layer, tower, 2 * halfWall + gate, 3);
            }
        }
        builder.Add(9021, tower + halfWall, 0, 3);
    }
    return builder.model;
}

RefPointer<StorageScene2> MakeMachine(unsigned jointCount) {
    ModelBuilder builder;
    // Half the joints, rounded down, link one more group than that: 10 joints give 6 groups of
    // three bricks and 5 links between them, 23 bricks in all.
    for (unsigned link = 0; link <= jointCount / 2; ++link) {
        const float row = 3.0f * link;
        builder.Add(3104, 0, 0, row);
        builder.Add(3103, 0, 0, row + 1);
        builder.Add(1107, 0, Low, row);
        if (link < jointCount / 2)
            builder.Add(9002, 0, 2 * Low, row);
    }
    return builder.model;
}

static Matrix3D GetAxleField(unsigned designID) {
    for (const RefPointer<ConnectionField>& field : GetCatalogue().GetPrimitive(designID)->bones[0].connectionFields)
        if (field->GetFieldType() == ConnectionField::Axle)
            return field->GetTransformation();
    throw std::runtime_error("the design has neither axle nor hole");
}

RefPointer<StorageScene2> MakeGearBox(unsigned axleCount, bool gearsInside) {
    constexpr unsigned bearing = 2102, axle = 2405, gear = 2501, bush = 2305;
    ModelBuilder builder;
    builder.Add(1902, 0, -Low / 2, 0);
    for (unsigned i = 0; i < axleCount; ++i) {
        const float column = 1.0f + 3 * i;
        // Threading leaves its own frame behind, and the next bearings must not be placed in it.
        builder.SetFrame({});
        for (const float row : {5.0f, 9.0f}) {
            builder.Add(1002, column, 0, row);
            builder.Add(bearing, column, High, row);
        }
        // Its y axis runs through both holes. Places on it count knobs from the start of the first one.
        Matrix3D line = GetAxleField(bearing);
        // The line starts at whichever bearing lets its axis point towards the other one. The
        // bearings are four knobs apart, so 2 lies between them, and -1 and 5 lie outside.
        line.Translate({Knob * column, High, Knob * (line.GetAxisY().z > 0 ? 5 : 9)});
        // The inverse of the design's own axle field brings that field to the origin; then it is
        // moved along y and laid on the line. The frame does all the placing, hence the zeros for
        // Add.
        const auto thread = [&](unsigned designID, float knobs) {
            Matrix3D along, toField;
            along.SetPosition({0, Knob * knobs, 0});
            if (!toField.Invert(GetAxleField(designID)))
                throw std::runtime_error("a field has no frame");
            builder.SetFrame(line * along * toField);
            builder.Add(designID, 0, 0, 0);
        };
        thread(axle, -1);
        thread(bush, -1);
        thread(gear, 5);
        if (gearsInside)
            thread(gear, 2);
    }
    return builder.model;
}

RefPointer<StorageScene2> MakeOnGround(unsigned designID) {
    // The first knob that the brick can stand on comes over that of the plate.
    Vector3 foot(0, MaxFloat, 0);
    for (const BrickDatabase::Part& part : GetCatalogue().GetBrick(designID)->parts) {
        for (const auto& field : GetCatalogue().GetPrimitive(part.designID)->bones[0].connectionFields) {
            // Half a knob in from the corner of the field, where its first knob is. The lowest
            // such point wins, and the first among equals; the design needs at least one such
            // field.
            const Vector3 knob =
                (part.boneTransforms[0] * field->GetTransformation()).TransformPoint({Knob / 2, 0, Knob / 2});
            if (field->GetFieldType() == ConnectionField::Planar && !field->IsOddSide() && knob.y < foot.y)
                foot = knob;
        }
    }
    ModelBuilder builder;
    builder.Add(1902, -8, -Low / 2, -8);
    // Moves the foot to the origin. A foot at (0.8, -0.16, 0) gives column -1 and height 0.16.
    builder.Add(designID, -foot.x / Knob, -foot.y, -foot.z / Knob);
    return builder.model;
}

void AddBrick(StorageScene2& model, unsigned designID, float column, float height, float row, int quarterTurns) {
    ModelBuilder builder;
    // Three low bodies make 0.96, the height of one course.
    builder.Add(designID, column, height * Low, row, quarterTurns);
    model.bricks.Append(builder.model->bricks);
}

RefPointer<StorageScene2> LoadSampleModel(const String& name) {
    const BrickDatabase& catalogue = GetCatalogue();
    const RefPointer<StorageScene2> model(new StorageScene2);
    ModelLoaderAbstract loader(&catalogue);
    if (!OpenModelFile(Path("file" + GetBuildFolder() + "/Models/" + name + ".qbf", RootDirectory::Get()), loader,
                       *model, 0))
        throw std::runtime_error("a sample model is missing");
    catalogue.ResolveModelBricks(*model);
    return model;
}

RefPointer<StorageScene2> MakeSeveral(unsigned count, RefPointer<StorageScene2> (*make)()) {
    const ModelBuilder builder;
    for (unsigned i = 0; i < count; ++i) {
        // Each round needs a fresh model, as its bones are moved in place. Number 10 goes to the
        // third plot of the second row, at x 51.2 and z 25.6.
        const RefPointer<StorageScene2> one = make();
        for (const auto& brick : one->bricks)
            for (const auto& part : brick->parts)
                for (const auto& bone : part->bones)
                    bone->transformation.Translate({PlotSize * (i % 8), 0, PlotSize * (i / 8)});
        builder.model->bricks.Append(one->bricks);
    }
    return builder.model;
}

RefPointer<StorageScene2> MakeHouses(unsigned houseCount) {
    return MakeSeveral(houseCount, [] { return LoadSampleModel("House"); });
}

RefPointer<BrickConnect> MakeBrickConnect() {
    // A static switch: sampling stays off for the whole process, not just for this object.
    TimeSampler::SamplingEnabled = false;
    return new BrickConnect(CreateKitBrickPhysics().Get());
}

RefPointer<Scene> MakeScene(const StorageScene2& model, BrickConnect& brickConnect, bool physicsChecks) {
    const RefPointer<Scene> scene = brickConnect.NewScene();
    // Set before loading, so that it is in force while the bricks are placed.
    scene->physicsChecks = physicsChecks;
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, GetCatalogue(), nullptr, nullptr);
    if (loaded.bricks.Size() != model.bricks.Size())
        throw std::runtime_error("a brick of the model is missing");
    return scene;
}
}
