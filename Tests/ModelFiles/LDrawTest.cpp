#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelLoaderLDraw.h"
#include "ModelFiles/ModelSaverLDraw.h"
#include "Platform/System/Platform.h"
#include "SampleModels.h"
#include "Support/MemoryFolder.h"

using namespace PLOQ;

// Two plain designs, and an axle with two wheels that LDraw has as three parts.
static const char* const Mapping = R"(<LDrawMapping versionMajor="1">
  <Material ldraw="4" ploq="21"/><Material ldraw="15" ploq="1"/>
  <Brick ldraw="brick.dat" ploq="1001"/><Brick ldraw="axle.dat" ploq="1301"/><Brick ldraw="wheel.dat" ploq="1302"/>
  <Transformation ldraw="brick.dat" ty="0.96"/>
  <Transformation ldraw="1002.dat"/><Transformation ldraw="axle.dat"/><Transformation ldraw="wheel.dat"/>
  <Transformation ldraw="set.dat"/>
  <Assembly ldraw="set.dat" ploq="2001">
    <Part ldraw="axle.dat" color="4" m3="1" m7="1" m11="1"/>
    <Part ldraw="wheel.dat" color="15" m0="1" m3="1" m7="1" m11="1"/>
    <Part ldraw="wheel.dat" color="15" m0="-1" m3="1" m7="1" m11="1"/>
  </Assembly>
</LDrawMapping>)";

class LDraw : public testing::Test {
protected:
    void SetUp() override {
        folder.Write("ldraw.xml", Mapping);
        Platform::Get().SetStandardDirectory(StandardDirectoryKind::Resource, &folder.Get());
    }
    void TearDown() override { Platform::Get().SetStandardDirectory(StandardDirectoryKind::Resource, nullptr); }

    RefPointer<StorageScene2> Load(const AString& text, unsigned errorCount = 0) {
        RefPointer<StorageScene2> model(new StorageScene2);
        ModelLoaderAbstract loader(nullptr);
        EXPECT_TRUE(loader.Load(text, *model, 0));
        EXPECT_EQ(loader.errors.Size(), errorCount);
        return model;
    }

    MemoryFolder folder;
};

TEST_F(LDraw, ReadsPartsInItsOwnUnits) {
    const auto model =
        Load("0 House\n1 4 25 -50 75 1 0 0 0 1 0 0 0 1 BRICK.DAT\r\n 1 4 0 0 0 1 0 0 0 1 0 0 0 1 1002.dat\n"
             "1 15 0 0 0 0 0 1 0 1 0 -1 0 0 1002.dat\n");
    ASSERT_EQ(model->bricks.Size(), 2u);
    EXPECT_EQ(model->bricks[0]->designID, 1001u);
    EXPECT_EQ(model->bricks[0]->parts[0]->materials, BasicArray<unsigned>({21}));
    EXPECT_TRUE(IsNear(model->bricks[0]->parts[0]->bones[0]->transformation.GetPosition(), {1, 2.96f, -3}));
    EXPECT_EQ(model->bricks[1]->designID, 1002u);
}

TEST_F(LDraw, TellsWhatItLeavesOut) {
    Load("1 4 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat\n"
         "1 4 0 0 0 1 0 0 0 1 0 0 0 1\n"             // no name
         "1 99 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat\n"  // no such colour
         "1 4 0 0 0 1 0 0 0 1 0 0 0 1 tree.dat\n"    // no such part
         "1 15 0 0 0 1 0 0 0 1 0 0 0 1 wheel.dat\n", // half an assembly
         4);
}

TEST_F(LDraw, FindsTheWheelsOfEachAxle) {
    // Two axles side by side; the second one's wheels come first, and one lies a little off.
    const auto model = Load("1 15 0 0 100 1 0 0 0 1 0 0 0 1 wheel.dat\n1 15 50 0 101 1 0 0 0 1 0 0 0 1 wheel.dat\n"
                            "1 15 -25 0 0 1 0 0 0 1 0 0 0 1 wheel.dat\n1 4 0 0 0 1 0 0 0 1 0 0 0 1 axle.dat\n"
                            "1 15 25 0 0 1 0 0 0 1 0 0 0 1 wheel.dat\n1 4 25 0 100 1 0 0 0 1 0 0 0 1 axle.dat\n");
    ASSERT_EQ(model->bricks.Size(), 2u);
    for (const auto& brick : model->bricks) {
        EXPECT_EQ(brick->designID, 2001u);
        ASSERT_EQ(brick->parts.Size(), 3u);
        for (const auto& part : brick->parts)
            EXPECT_LT(Abs(part->bones[0]->transformation.m[14] - brick->parts[0]->bones[0]->transformation.m[14]),
                      0.1f);
    }
    EXPECT_TRUE(IsNear(model->bricks[0]->parts[0]->bones[0]->transformation.GetPosition(), {-1, 0, 0}));
}

TEST_F(LDraw, ComesBackAsItWent) {
    const auto model = Load("1 4 10 -8 30 0 0 1 0 1 0 -1 0 0 brick.dat\n1 4 0 0 0 1 0 0 0 1 0 0 0 1 set.dat\n");
    ASSERT_EQ(model->bricks.Size(), 2u);
    ModelSaverLDraw saver;
    ASSERT_TRUE(saver.Save(folder.GetPath("house.ldr"), *model));
    EXPECT_EQ(saver.leftOutParts, 0u);
    const AString text = folder.Read("house.ldr");
    EXPECT_EQ(Describe(*Load(text)), Describe(*model));
    EXPECT_EQ(text.Find("1 4 10 -8"), 0) << text;
    ASSERT_TRUE(saver.Save(folder.GetPath("again.ldr"), *Load(text)));
    EXPECT_EQ(folder.Read("again.ldr"), text);
}

TEST_F(LDraw, SavesNothingWhenNothingFits) {
    StorageScene2 model;
    const RefPointer<StorageScene2::Brick> brick(new StorageScene2::Brick(5));
    brick->parts.PushBack(RefPointer<StorageScene2::Part>(new StorageScene2::Part(5)));
    model.bricks.PushBack(brick);
    ModelSaverLDraw saver;
    EXPECT_FALSE(saver.Save(folder.GetPath("house.ldr"), model));
    EXPECT_FALSE(saver.message.IsEmpty());
    EXPECT_FALSE(folder.GetPath("house.ldr").FileExists());
}

TEST_F(LDraw, SaysThatTheMappingIsMissing) {
    ASSERT_TRUE(folder.GetPath("ldraw.xml").Delete());
    StorageScene2 model;
    ModelLoaderAbstract loader(nullptr);
    EXPECT_FALSE(loader.Load("1 4 0 0 0 1 0 0 0 1 0 0 0 1 brick.dat\n", model, 0));
    ASSERT_EQ(loader.errors.Size(), 1u);
    EXPECT_EQ(loader.errors[0]->description.Find("Could not read file: "), 0);
}

TEST(LdrawMapXMLLoader, RefusesWrongEntries) {
    const struct {
        const char* content;
        const char* message;
    } cases[] = {
        {"<LDrawMapping versionMajor='2'/>",                                         "Invalid XML version"          },
        {"<LDrawMapping version='1'><Material ldraw='4'/></LDrawMapping>",           "Invalid color mapping values" },
        {"<LDrawMapping version='1'><Material ldraw='4' ploq='-1'/></LDrawMapping>", "Invalid color mapping values" },
        {"<LDrawMapping version='1'><Brick ploq='4'/></LDrawMapping>",               "Invalid partId mapping values"},
        {"<LDrawMapping version='1'><Assembly ldraw='a' ploq='0'/></LDrawMapping>",
         "Invalid ldrawPart or PLOQ assembly id"                                                                    },
    };
    MemoryFolder folder;
    for (const auto& c : cases) {
        folder.Write("map.xml", c.content);
        LdrawMapXMLLoader loader;
        LdrawMapXMLLoader::ImportTables tables;
        EXPECT_FALSE(loader.LoadForImport(folder.GetPath("map.xml"), tables)) << c.content;
        EXPECT_EQ(loader.message, c.message) << c.content;
    }
}
