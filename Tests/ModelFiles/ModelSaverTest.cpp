/*
 * Builds a model full of odd content, saves it in the present and an older format and reads it
 * back. The savers have to drop or replace what a file can't hold, so that their readers take the
 * result without an error. For the present format a second save must repeat the first text
 * exactly, and a model that can't be written must leave the file on disk alone.
 */
#include "ModelFiles/ModelLoaderQBFML4.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "ModelFiles/ModelSaverQBFML4.h"
#include "SampleModels.h"
#include "Support/MemoryFolder.h"

using namespace PLOQ;

// A model with one of everything, and with all that a careless caller may leave in one.
static RefPointer<StorageScene2> MakeRichModel() {
    RefPointer<StorageScene2> model(new StorageScene2);
    const RefPointer<StorageScene2::Camera> camera(new StorageScene2::Camera), unlisted(new StorageScene2::Camera);
    camera->orthographic = true;
    camera->distance = 12.5f;
    // Letters outside ASCII, one beyond 16 bits, characters that XML has to escape and \x01, which
    // XML 1.0 can't hold at all. The tab and the line break survive the round trip; \x01 is
    // dropped.
    model->name = u"Kr\u00E4n \"1\" <\U0001F9F1>\t&\x01\n";
    model->cameras.PushBack(camera);
    model->camera = camera;
    model->metas.PushBack({{{"version", "1.2"}}, "BrickSet", ""});
    model->metas.PushBack({{}, "Note", "two\nlines"});
    model->behaviors.PushBack({"Door", {{"Key", "Value"}, {"", "no key"}}});
    for (unsigned i = 0; i < 2; ++i) {
        const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(1001 + i));
        const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(1001 + i));
        const RefPointer<StorageScene2::Bone> bone(new StorageScene2::Bone);
        if (i == 0)
            part->materials = {21, 0, 26};
        // The zeros hold the two places before 502, so they have to be written too for the number
        // to stay in third place.
        part->decorations = {0, 0, 502};
        bone->transformation.SetRotation({1, 2, 3}, 0.7f);
        // Three cases for the number writer: 0.4 and -0.00005 come out with full digits, the
        // latter with an exponent, and 1e-7 is written as 0.
        bone->transformation.SetPosition({0.4f, -0.00005f, 1e-7f});
        bone->part = part.Get();
        part->bones.PushBack(bone);
        part->brick = brick.Get();
        brick->parts.PushBack(part);
        model->bricks.PushBack(brick);
    }
    const auto& part = model->bricks[0]->parts[0];
    // Belongs to no brick of the model, so whatever refers to it has nothing to point at in the
    // file.
    const RefPointer<StorageScene2::Part> foreign(new StorageScene2::Part(5));
    const RefPointer<StorageScene2::Rigid> rigid(new StorageScene2::Rigid);
    rigid->bones = {part->bones[0], nullptr};
    StorageScene2::Joint joint;
    joint.type = 9;
    joint.sides[0].rigid = rigid;
    model->rigidSystems.PushBack({{rigid}, {joint}});
    const RefPointer<StorageScene2::Group> group(new StorageScene2::Group), inner(new StorageScene2::Group);
    group->parts = {part, nullptr, foreign};
    group->groups.PushBack(inner);
    inner->pivot.x = std::numeric_limits<float>::quiet_NaN();
    model->groupSystems.PushBack({{group}});
    model->bricks.PushBack(RefPointer<StorageScene2::Brick>(new StorageScene2::Brick(0)));
    const RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
    step->exploded = true;
    step->a = {0, 2, 0};
    step->children.PushBack(RefPointer<StorageScene2::BIEvent>(new StorageScene2::BIPart(part.Get())));
    step->children.PushBack(RefPointer<StorageScene2::BIEvent>(new StorageScene2::BIPart(foreign.Get())));
    step->children.PushBack(RefPointer<StorageScene2::BIEvent>(new StorageScene2::BICamera(camera.Get())));
    step->children.PushBack(RefPointer<StorageScene2::BIEvent>(new StorageScene2::BICamera(unlisted.Get())));
    // The guide's empty name is replaced on saving; it comes back as BuildingGuide1.
    model->buildingInstructions.PushBack({"", {RefPointer<StorageScene2::BIEvent>(step)}});
    return model;
}

TEST(ModelSaverQBFML5, WritesAnEmptyModelInFiveLines) {
    EXPECT_EQ(Describe(StorageScene2()), "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\" ?>\r\n"
                                         "<QBFML versionMajor=\"5\" versionMinor=\"0\">\r\n"
                                         "  <Bricks>\r\n"
                                         "  </Bricks>\r\n"
                                         "</QBFML>\r\n");
}

TEST(ModelSaverQBFML5, ItsReaderTakesWhateverItWrites) {
    const AString first = Describe(*MakeRichModel());
    StorageScene2 loaded;
    ModelLoaderQBFML5 loader(nullptr);
    ASSERT_TRUE(loader.Load(first, loaded, 0)) << first;
    EXPECT_EQ(loader.errorMask, 0u);
    EXPECT_EQ(loaded.name, u"Kr\u00E4n \"1\" <\U0001F9F1>\t&\n");
    EXPECT_EQ(loaded.metas[1].text, u"two\nlines");
    EXPECT_TRUE(loaded.camera->orthographic);
    EXPECT_EQ(loaded.bricks[0]->parts[0]->decorations, BasicArray<unsigned>({0, 0, 502}));
    // The group was given three entries; the null and the part outside the model are left out, and
    // the reader reports no error.
    EXPECT_EQ(loaded.groupSystems[0].groups[0]->parts.Size(), 1u);
    EXPECT_EQ(loaded.buildingInstructions[0].name, "BuildingGuide1");
    EXPECT_GT(first.Find("0.40000000596046448,-4.9999998736893758E-005,0\""), 0) << first;
    // What had to be dropped or rounded is already gone from the first text, so loading and saving
    // again must change nothing.
    EXPECT_EQ(Describe(loaded), first);
}

TEST(ModelSaverQBFML5, RefusesGroupsThatNoReaderTakes) {
    StorageScene2 model;
    RefPointer<StorageScene2::Group> outermost(new StorageScene2::Group);
    // Wraps the group made so far in a new one, 1,200 times, which gives 1,201 levels with the
    // innermost made first.
    for (int i = 0; i < 1200; ++i) {
        const RefPointer<StorageScene2::Group> outer(new StorageScene2::Group);
        outer->groups.PushBack(outermost);
        outermost = outer;
    }
    model.groupSystems.PushBack({{outermost}});
    MemoryFolder folder;
    folder.Write("house.qbfml", "the old model");
    ModelSaverQBFML5 saver;
    EXPECT_FALSE(saver.Save(folder.GetPath("house.qbfml"), model));
    EXPECT_FALSE(saver.message.IsEmpty());
    EXPECT_EQ(folder.Read("house.qbfml"), "the old model");
}

TEST(ModelSaverQBFML4, KeepsPartsColoursAndSteps) {
    MemoryFolder folder;
    ASSERT_TRUE(ModelSaverQBFML4().Save(folder.GetPath("old.qbfml"), *MakeRichModel()));
    const AString first = folder.Read("old.qbfml");
    StorageScene2 loaded;
    ModelLoaderQBFML4 loader;
    ASSERT_TRUE(loader.Load(first, loaded, 0)) << first;
    EXPECT_EQ(loaded.bricks[0]->parts[0]->materials, BasicArray<unsigned>({21, 0, 26}));
    // The transformation has passed through text, so it is compared for nearness, with a freshly
    // made model as the measure.
    EXPECT_TRUE(IsNear(loaded.bricks[0]->parts[0]->bones[0]->transformation,
                       MakeRichModel()->bricks[0]->parts[0]->bones[0]->transformation));
    // Of the step's four children one comes back from this older format. The cast is unchecked and
    // relies on the first event being the step saved above.
    EXPECT_EQ(static_cast<StorageScene2::BIStep&>(*loaded.buildingInstructions[0].events[0]).children.Size(), 1u);
}
