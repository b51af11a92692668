/*
 * Checks the built catalogue, its palettes and its way through LDraw files. The first tests load
 * the catalogue and compare it with the files in its folder or archive, with the texts for colours
 * and with the rules for groups and wires. The palette tests load bags against the same database
 * and look for entries that got lost or have no partner. The last two build models from catalogue
 * entries, save them, load them into a second scene and compare. Those two set the Resource
 * directory, which is shared by the whole program, and set it back to null after loading.
 */
#include "Catalogue/BrickPaletteBagLoaderPAXML.h"
#include "Catalogue/Primitive.h"
#include "Connectivity/ConnectionFieldAxle.h"
#include "Foundation/TextConversion.h"
#include "Model/SpecialDesigns.h"
#include "ModelFiles/ModelLoaderLDraw.h"
#include "ModelFiles/ModelSaverLDraw.h"
#include "Settings/TextLocale.h"
#include "StarterCatalogue.h"
#include "Storage/StandardDirectories.h"
#include "Storage/WholeFile.h"
#include "Support/TraceListener.h"
#include <filesystem>
#include <random>

using namespace PLOQ;

// How often each file of a kind stands in a folder.
static unsigned CountFiles(Directory& root, const String& folder, const String& pattern) {
    // Find collects the matches in a set, whose size is the count. As it works on a Directory, the
    // same code counts in the folder and in the archive.
    BasicSet<Descriptor> entries;
    root.OpenDirectory(folder)->Find(pattern, entries);
    return entries.Size();
}

// The folder and the archive: every design with all its meshes, every assembly and every picture.
TEST(StarterCatalogue, LoadsWhole) {
    for (const char* name : {"db", "db.qar"}) {
        // Has to exist before the catalogue is loaded, since it is the messages from loading that
        // must be absent.
        const TraceListener trace;
        const RefPointer<BrickDatabase> database = LoadCatalogue(name);
        ASSERT_TRUE(database) << name;
        EXPECT_EQ(trace.GetText(), "");
        const RefPointer<Directory> folder = OpenBuilt(name);
        unsigned designs = 0, assemblies = 0;
        // Every number in the range is tried instead of asking the database for its list. An ID of
        // 100000 or more would be missed here and show up as a wrong count below.
        for (unsigned id = 1; id < 100000; ++id) {
            const BrickDatabase::Brick* brick = database->GetBrick(id);
            // Adds 1 for an entry of several parts. An entry with a single part isn't counted, so
            // a file for one among the assemblies would upset the comparison below.
            assemblies += brick && brick->parts.Size() > 1;
            const Primitive* primitive = database->GetPrimitive(id);
            if (!primitive)
                continue;
            ++designs;
            EXPECT_TRUE(primitive->attributes.Contains("maingroupid")) << id;
            EXPECT_TRUE(database->QueryMaterialGeometry(*primitive, 0)) << id;
            // Faces for decorations are asked from 1 on: with a faceCount of 3, these are faces 1
            // and 2.
            for (unsigned face = 1; face < primitive->faceCount; ++face)
                EXPECT_TRUE(database->QueryDecorationFaceGeometry(*primitive, face, 0)) << id << ' ' << face;
            for (const Primitive::Bone& bone : primitive->bones)
                EXPECT_FALSE(bone.collisionVolumes.IsEmpty()) << id << " can't be bumped into";
        }
        // A file that was passed over in loading makes the left side smaller, even if nothing was
        // reported.
        EXPECT_EQ(designs, CountFiles(*folder, "Primitives", "*.xml"));
        EXPECT_EQ(assemblies, CountFiles(*folder, "Assemblies", "*.qbfml"));
        // Without a lower limit, an empty catalogue beside empty folders would pass, as 0 equals
        // 0.
        EXPECT_GE(designs + assemblies, 150u);
        // The key of the mapping is a design and one of its faces. No decoration may be assigned
        // to a face that the design doesn't have.
        for (const auto& [surface, decoration] : database->GetDecorationMapping())
            EXPECT_TRUE(database->HasDecorationFace(surface.first, surface.second)) << decoration;
    }
}

// People see and search colours by their names.
TEST(StarterCatalogue, NamesItsColours) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    const Path texts("localizedStrings.loc", OpenBuilt("Assets/en"));
    unsigned colours = 0;
    for (unsigned id = 1; id < 1000; ++id)
        if (database->HasMaterial(id)) {
            ++colours;
            String name;
            // The key is built anew for each colour, as the number is appended: colour 21 is
            // looked up as Material21.
            String key = "Material";
            key.AppendUInt(id);
            EXPECT_TRUE(TextLocale::Instance()->Lookup(texts, key, name)) << id;
        }
    // Keeps the loop from passing just because it found hardly any colours to look up.
    EXPECT_GE(colours, 40u);
}

// The building guide takes whatever is in group 240 for a torso, and asks a part's assembly as well as the part.
TEST(StarterCatalogue, ShowsFiguresBesideTorsosWithoutCallingThemSo) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    for (const unsigned figure : {9031, 9032, 9033}) {
        BrickPalette::Brick brick;
        ASSERT_TRUE(brick.SetDesignById(figure, *database));
        // Two different members: mainGroup has to be 240 for a figure to appear beside the torsos,
        // while mainGroupId must be something else.
        EXPECT_NE(brick.mainGroupId, 240u);
        EXPECT_EQ(brick.mainGroup, 240u);
    }
}

TEST(StarterCatalogue, MarksBothEndsOfEveryWire) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    // If IsWireDesign were false for all designs, the count at the end would expect 0 markers
    // everywhere, and a catalogue without markers would pass.
    EXPECT_TRUE(std::ranges::any_of(designs, IsWireDesign));
    for (const unsigned id : designs) {
        int markers = 0;
        for (const BrickDatabase::Part& part : database->GetBrick(id)->parts) {
            Matrix3D placement;
            // The result tells whether the part has a marker at all. Other parts are passed over.
            if (!GetWireMarkerPlacement(part.designID, placement))
                continue;
            ++markers;
            // Just in front of the connector, and pointing away from it.
            const BoundingBox& body = database->GetPrimitive(part.designID)->geometryBounds;
            // Two points on the marker's own X axis, brought into the space of the part. Which of
            // them has the greater X tells the way the marker points.
            const float tail = placement.TransformPoint({-0.5f, 0, 0}).x, tip = placement.TransformPoint({1, 0, 0}).x;
            // The gap between body and tail may be from 0 to 1, measured on the side the marker
            // points to. With the body ending at 0.4 and the tail at 0.6, the gap is 0.2 and
            // passes. A tail at 0.3 is inside the body, its gap is -0.1, and that is 0.6 away from
            // 0.5.
            EXPECT_NEAR(tip > tail ? tail - body.maximum.x : body.minimum.x - tail, 0.5f, 0.5f) << part.designID;
        }
        EXPECT_EQ(markers, IsWireDesign(id) ? 2 : 0) << id;
    }
}

// Entries that don't fit the catalogue would be left out without a word.
TEST(StarterCatalogue, PalettesHoldWhatTheyList) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    // Collects the kinds of all four palettes. As a set drops duplicates, a size of 4 at the end
    // means that no two share a kind.
    std::set<BrickPaletteBuckets> buckets;
    for (const String name : {"Starter", "Machines", "Designer", "Extended"}) {
        const RefPointer<Directory> folder = OpenBuilt("Palettes/" + name);
        ASSERT_TRUE(folder) << name;
        const RefPointer<BrickPalette::Bag> bag(new BrickPalette::Bag);
        BasicSet<CollectionEntry> names;
        ASSERT_TRUE(BrickPaletteBagLoaderPAXML::Load(*folder, *bag, *database, names)) << name;
        buckets.insert(BrandToPaletteKind(bag->brand));
        AString text;
        const bool isListed = LoadTextFile(Path(name + ".paxml", folder), text);
        EXPECT_EQ(isListed, name != "Extended") << name; // the program itself puts everything in there
        // Counts the opening tags in the raw text, independently of the loader. The space after
        // the name keeps longer tag names out, and starting from -1 makes the first search begin
        // at 0.
        unsigned entries = 0;
        for (const char* element : {"<Brick ", "<Assembly "})
            for (int place = -1; (place = text.Find(element, place + 1)) >= 0;)
                ++entries;
        // An entry that the loader dropped makes the bag smaller than the list.
        EXPECT_EQ(bag->quantities.Size(), entries) << name;
        EXPECT_EQ(bag->materialGrid.IsEmpty(), name == "Machines") << name;
        for (const auto& [brick, quantity] : bag->quantities)
            ASSERT_EQ(brick->buyable, name == "Starter") << name;
    }
    EXPECT_EQ(buckets.size(), 4u);
}

// A winch drum is of no use without an axle.
TEST(StarterCatalogue, BoxesHaveWhatFitsTheirHolesAndAxles) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    for (const String name : {"Starter", "Machines"}) {
        const RefPointer<BrickPalette::Bag> bag(new BrickPalette::Bag);
        BasicSet<CollectionEntry> names;
        ASSERT_TRUE(BrickPaletteBagLoaderPAXML::Load(*OpenBuilt("Palettes/" + name), *bag, *database, names));
        // The keys point into the primitives of the database, which therefore has to outlive the
        // map. A design that occurs in several entries has the same fields each time, and so is
        // held once.
        std::map<const ConnectionField*, unsigned> fields; // with their designs
        for (const auto& [brick, quantity] : bag->quantities)
            for (const auto& part : brick->parts)
                for (const Primitive::Bone& bone : database->GetPrimitive(part->designID)->bones)
                    for (const auto& field : bone.connectionFields)
                        if (dynamic_cast<const ConnectionFieldAxle*>(field.Get()))
                            fields[field.Get()] = part->designID;
        // With no fields at all, the loop below would have nothing to check.
        EXPECT_FALSE(fields.empty());
        // One partner within the same box is enough for a field. Partners in the other box don't
        // count, as the map is filled anew for each.
        for (const auto& [field, design] : fields)
            EXPECT_TRUE(std::ranges::any_of(fields, [&](const auto& other) { return field->CanConnect(*other.first); }))
                << name << ": nothing holds " << design;
    }
}

// Every brick that the palette offers, in every colour there is, written to an LDraw file and read again.
TEST(StarterCatalogue, SurvivesLDraw) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    BasicArray<unsigned> designs;
    database->GetDesignIDs(designs);
    BasicArray<unsigned> colours;
    for (unsigned colour = 1; colour < 1000; ++colour)
        if (database->HasMaterial(colour))
            colours.PushBack(colour);

    const RefPointer<StorageScene2> model(new StorageScene2);
    for (const unsigned id : designs) {
        const BrickDatabase::Brick& entry = *database->GetBrick(id);
        if (std::ranges::any_of(entry.parts, [](const auto& part) { return part.boneTransforms.Size() > 1; }))
            continue; // LDraw has nothing that bends
        const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(id));
        Matrix3D place;
        // The number of bricks so far sets both angle and place, so no two stand alike: the fourth
        // is turned by 1.5 and stands at X = 300.
        place.SetRotationAboutY(0.5f * model->bricks.Size());
        place.SetPosition({100.0f * model->bricks.Size(), 3, -4});
        for (const BrickDatabase::Part& entryPart : entry.parts) {
            const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(entryPart.designID));
            part->brick = brick.Get();
            // Colours go round by brick, and all parts of a brick share one. With 40 colours, the
            // 41st brick gets the first colour again.
            part->materials.PushBack(colours[model->bricks.Size() % colours.Size()]);
            const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
            bone->part = part.Get();
            // Index 0 is enough, since entries with several bones in a part were skipped above.
            // The catalogue gives the place within the brick, and multiplying by place from the
            // left brings it into the scene.
            bone->transformation = place * entryPart.boneTransforms[0];
            part->bones.PushBack(bone);
            brick->parts.PushBack(part);
        }
        model->bricks.PushBack(brick);
    }
    // Beside the program lies the list of LDraw names.
    SetStandardDirectory(StandardDirectoryKind::Resource, OpenBuildFolder().Get());
    const std::string file = testing::TempDir() + "All.ldr";
    const Path path(FromUTF8(("file" + file).c_str()), RootDirectory::Get());
    ModelSaverLDraw saver;
    ASSERT_TRUE(saver.Save(path, *model)) << saver.message;
    AString text;
    ASSERT_TRUE(LoadTextFile(path, text));
    // The text is in memory by now, so the file can go before the checks on its content.
    std::filesystem::remove(file);

    const RefPointer<StorageScene2> copy(new StorageScene2);
    ModelLoaderLDraw loader;
    ASSERT_TRUE(loader.Load(text, *copy, 0));
    EXPECT_TRUE(loader.errors.IsEmpty());
    SetStandardDirectory(StandardDirectoryKind::Resource, nullptr);
    // One brick was added for each ID, so the design is enough to find the counterpart, whatever
    // the order in the file. The pointers are good as long as copy holds its bricks.
    std::map<unsigned, StorageScene2::Brick*> found;
    for (const auto& brick : copy->bricks)
        found[brick->designID] = brick.Get();
    for (const auto& brick : model->bricks) {
        ASSERT_TRUE(found.count(brick->designID)) << brick->designID;
        StorageScene2::Brick& other = *found[brick->designID];
        ASSERT_EQ(other.parts.Size(), brick->parts.Size()) << brick->designID;
        for (const auto& part : brick->parts) {
            // The order of parts may change on the way, so any part with the same design, colour
            // and nearly the same placement will do.
            bool isThere = false;
            for (const auto& otherPart : other.parts)
                isThere |= otherPart->designID == part->designID && otherPart->materials[0] == part->materials[0] &&
                           otherPart->bones[0]->transformation.AlmostEqual(part->bones[0]->transformation, 0.01f);
            EXPECT_TRUE(isThere) << brick->designID << ' ' << part->designID;
        }
    }
}

// Hand next to hand, and every joint turned.
TEST(StarterCatalogue, PosedFiguresKeepTheirLimbsInLDraw) {
    const RefPointer<BrickDatabase> database = LoadCatalogue("db");
    ASSERT_TRUE(database);
    const BasicArray<BrickDatabase::Part>& parts = database->GetBrick(9031)->parts;
    // One colour for each figure, all different. They are what shows in the end whether a part has
    // come back in the wrong figure.
    const unsigned colours[] = {1, 21, 26, 29, 190, 195};
    std::mt19937 random(5);
    // Turns about an axis through the joint: into the joint's space, round, and back. The joint
    // itself stays put: for the shoulders, (0, 1.02, 0) goes to the origin, isn't moved by the
    // rotation, and returns to (0, 1.02, 0). Angles run from 0 to 6.27, almost a full circle.
    const auto turn = [&](const Matrix3D& joint, const Vector3& axis) {
        Matrix3D rotation, inverse;
        rotation.SetRotation(axis, static_cast<float>(random() % 628) / 100);
        EXPECT_TRUE(inverse.Invert(joint));
        return joint * rotation * inverse;
    };
    StorageScene2 model, copy;
    for (const unsigned colour : colours) {
        Matrix3D place, shoulders;
        place.SetPosition({2.4f * model.bricks.Size(), 0, 0});
        shoulders.SetPosition({0, 1.02f, 0});
        // Drawn once for each figure and not for each part, so that all parts of one arm swing
        // together.
        const Matrix3D arms[] = {turn(shoulders, {1, 0, 0}), turn(shoulders, {1, 0, 0})}; // by side
        const RefPointer<StorageScene2::Brick> figure(new StorageScene2::Brick(9031));
        for (const BrickDatabase::Part& entry : parts) {
            Matrix3D pose = entry.boneTransforms[0];
            // This turn is about the part's own origin and has to come before the arm's. It leaves
            // the position alone, so the sign of X still tells the side below.
            if (entry.designID == 4031)
                pose = turn(pose, {0, 1, 0}) * pose;
            if (entry.designID == 4031 || entry.designID == 4002 || entry.designID == 4003)
                pose = arms[pose.GetPosition().x > 0] * pose;
            const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(entry.designID));
            part->materials = {colour};
            part->bones = {new StorageScene2::Bone};
            part->bones[0]->transformation = place * pose;
            figure->parts.PushBack(part);
        }
        model.bricks.PushBack(figure);
    }
    SetStandardDirectory(StandardDirectoryKind::Resource, OpenBuildFolder().Get());
    MemoryFolder folder;
    EXPECT_TRUE(ModelSaverLDraw().Save(folder.GetPath("crowd.ldr"), model));
    EXPECT_TRUE(ModelLoaderLDraw().Load(folder.Read("crowd.ldr"), copy, 0));
    SetStandardDirectory(StandardDirectoryKind::Resource, nullptr);
    // The loader has to sort the parts into as many bricks as there were, although neighbours
    // stand only 2.4 apart.
    EXPECT_EQ(copy.bricks.Size(), std::size(colours));
    for (const auto& figure : copy.bricks)
        for (const auto& part : figure->parts)
            EXPECT_EQ(part->materials, figure->parts[0]->materials) << part->designID;
}
