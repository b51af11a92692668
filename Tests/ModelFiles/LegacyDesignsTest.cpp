/*
 * Loads models of older file versions with a small catalogue and checks that their designs,
 * places, colours and assemblies become those of today. The fixture writes designs and assembly
 * files first and loads the database last; Load then hands that database to a loader and gives
 * back the model. The texts are of file versions 3 to 5, some of them templates whose placeholders
 * are filled in for each case.
 */
#include "ModelFiles/LegacyDesigns.h"
#include "Catalogue/SampleCatalogue.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelLoaderQBFML5.h"
#include "Support/IsNear.h"

using namespace PLOQ;

// Old models open with a catalogue that has what their designs have become: a hinge brick of two halves, a wheel with
// its tyre, and a chain of two links.
class LegacyDesigns : public testing::Test {
protected:
    LegacyDesigns() {
        for (const char* design : {"3101.xml", "3102.xml", "3302.xml", "3303.xml"})
            catalogue.AddDesign(design, "");
        // The second bone lies 2 further along x, which the test of flexible parts finds added to
        // the place of the part.
        catalogue.AddDesign("3900.xml", "<Flex><Bone boneId='1' tx='2'/></Flex>");
        AddAssembly("9001", "3101", "3102");
        AddAssembly("9011", "3302", "3303");
        database = catalogue.Load();
    }
    // The second part lies half a unit before the first.
    void AddAssembly(const char* designID, const char* first, const char* second) {
        // Both parts are shifted by 1 in x. Only the 0.5 in z between them may count when an old
        // part is replaced, so the shift must not show in the results.
        AString text = "<QBFML versionMajor='5'><Bricks><Brick refID='0' designID='1'>"
                       "<Part refID='0' designID='FIRST' materials='1'><Bone refID='0' t='1,0,0'/></Part>"
                       "<Part refID='1' designID='SECOND' materials='1'><Bone refID='1' t='1,0,0.5'/></Part>"
                       "</Brick></Bricks></QBFML>";
        text.ReplaceAll("FIRST", first);
        text.ReplaceAll("SECOND", second);
        catalogue.folder.Write(String("Assemblies/") + designID + ".qbfml", text);
    }
    RefPointer<StorageScene2> Load(const AString& text) {
        RefPointer<StorageScene2> model(new StorageScene2);
        EXPECT_TRUE(ModelLoaderAbstract(database.Get()).Load(text, *model, 0)) << text;
        return model;
    }
    static AString Version3(const char* groups) {
        return AString("<QBFML versionMajor='3'><Scene><Model>") + groups + "</Model></Scene></QBFML>";
    }
    static Vector3 Place(const StorageScene2::Part& part) { return part.bones[0]->transformation.GetPosition(); }

    // Declared before the database, so it is destroyed after it.
    SampleCatalogue catalogue;
    RefPointer<BrickDatabase> database;
};

TEST_F(LegacyDesigns, AreReplacedAndMovedByTheBrickSetOfTheFile) {
    const AString version5 = "<QBFML versionMajor='5'><Meta><BrickSet version='SET'/></Meta><Bricks>"
                             "<Brick refID='0' designID='DESIGN'><Part refID='0' designID='DESIGN' materials='1'>"
                             "<Bone refID='0' t='1,0,0'/></Part></Brick></Bricks></QBFML>",
                  version4 =
                      "<QBFML versionMajor='4'><Meta><BrickSet version='SET'/></Meta><Scene><Model><Group>"
                      "<Part refID='0' designID='DESIGN' materialID='1' tx='1'/></Group></Model></Scene></QBFML>";
    const struct {
        const AString& text;
        // The digit behind the dot counts: 98003 is moved for set 68 but not for 68.1, and 98013
        // for 38.2 but not for 38.3.
        const char* brickSet;
        const char* designID;
        unsigned newDesignID;
        // The part starts at x 1 in both texts, so {1, 0, 0} means left in place, and {0.2f, 0, 0}
        // means moved by -0.8.
        Vector3 place;
    } cases[] = {
        {version5, "280", "98001", 1001, {1, 0, 0}},      {version5, "", "98001", 1001, {1, 0, 0}},
        {version5, "68", "98003", 98003, {1, 0, -0.4f}},  {version5, "68.1", "98003", 98003, {1, 0, 0}},
        {version5, "279", "98004", 98004, {1, 0.96f, 0}}, {version5, "", "98004", 98004, {1, 0, 0}},
        {version4, "38", "98011", 1001, {1, 0, 0}},       {version4, "", "98011", 98011, {1, 0, 0}},
        {version4, "38.2", "98013", 98013, {0.2f, 0, 0}}, {version4, "38.3", "98013", 98013, {1, 0, 0}},
    };
    for (const auto& c : cases) {
        AString text = c.text;
        // The placeholders are in capitals, so BrickSet and designID stay whole.
        text.ReplaceAll("SET", c.brickSet);
        text.ReplaceAll("DESIGN", c.designID);
        const auto model = Load(text);
        const StorageScene2::Part& part = *model->bricks[0]->parts[0];
        EXPECT_EQ(part.designID, c.newDesignID) << text;
        EXPECT_TRUE(IsNear(Place(part), c.place)) << text;
    }
}

TEST_F(LegacyDesigns, FlexiblePartsSavedAsOnePieceGetTheirBones) {
    const AString old = "<QBFML versionMajor='5'><Meta><BrickSet version='1'/></Meta><Bricks>"
                        "<Brick refID='0' designID='3900'><Part refID='0' designID='3900' materials='1'>"
                        "<Bone refID='0' t='5,0,0'/></Part></Brick></Bricks></QBFML>";
    AString withoutSet = old;
    // Renaming the element takes the brick set away and leaves the rest of the text as it was.
    withoutSet.ReplaceAll("BrickSet", "Note");
    // One loader and one model serve both files, so the second load must also replace the bricks
    // of the first.
    ModelLoaderQBFML5 loader(database.Get());
    StorageScene2 model;
    ASSERT_TRUE(loader.Load(old, model, 0));
    ASSERT_EQ(model.bricks[0]->parts[0]->bones.Size(), 2u);
    // 5 from the part and 2 from the bone in the catalogue.
    EXPECT_TRUE(IsNear(model.bricks[0]->parts[0]->bones[1]->transformation.GetPosition(), {7, 0, 0}));
    // What one file says of its brick set doesn't hold for the next.
    ASSERT_TRUE(loader.Load(withoutSet, model, 0));
    EXPECT_EQ(model.bricks[0]->parts[0]->bones.Size(), 1u);
}

TEST_F(LegacyDesigns, OldAssembliesBecomeTodays) {
    const auto model = Load(Version3("<Group tx='2'>"
                                     "<Part refID='0' designID='98031' materialID='1' assemblyID='7' tx='5'/>"
                                     "<Part refID='1' designID='98031' materialID='21' assemblyID='7'/>"
                                     "<Part refID='2' designID='4711' materialID='21' assemblyID='7'/></Group>"));
    // The three share assemblyID 7, yet each becomes a brick of its own, since one old part stands
    // for a whole wheel.
    ASSERT_EQ(model->bricks.Size(), 3u);
    const StorageScene2::Brick& wheel = *model->bricks[0];
    EXPECT_EQ(wheel.designID, 9011u);
    ASSERT_EQ(wheel.parts.Size(), 2u);
    EXPECT_EQ(wheel.parts[0]->materials, BasicArray<unsigned>({1}));
    // The old part had a single colour, and that of the second part is derived from it: 199 goes
    // with 1, and 26 with 21.
    EXPECT_EQ(wheel.parts[1]->materials, BasicArray<unsigned>({199}));
    // Group and part add up, 2 + 5 = 7. The 0.5 in z of the second part comes from the assembly
    // file.
    EXPECT_TRUE(IsNear(Place(*wheel.parts[0]), {7, 0, 0}));
    EXPECT_TRUE(IsNear(Place(*wheel.parts[1]), {7, 0, 0.5f}));
    EXPECT_EQ(model->bricks[1]->parts[1]->materials, BasicArray<unsigned>({26}));
    // Nobody knows this one: it stays, for the scene to report.
    EXPECT_EQ(model->bricks[2]->designID, 4711u);
}

TEST_F(LegacyDesigns, HalvesThatStandOnEachOtherBecomeOneBrick) {
    // With its group the first part stands at 2 + 3 = 5, right above the third, which is in
    // another group: places are compared across groups. The second ends up at 11, where it has no
    // other half.
    const AString text = Version3("<Group tx='2'><Part refID='0' designID='3102' materialID='21' tx='3' ty='0.64'/>"
                                  "<Part refID='1' designID='3102' materialID='21' tx='9'/></Group>"
                                  "<Group><Part refID='2' designID='3101' materialID='26' tx='5'/></Group>");
    const auto model = Load(text);
    ASSERT_EQ(model->bricks.Size(), 2u);
    EXPECT_TRUE(IsNear(Place(*model->bricks[0]->parts[0]), {11, 0, 0})); // alone, and still in its place
    // The lone half comes first in the model, the joined brick after it.
    const StorageScene2::Brick& hinge = *model->bricks[1];
    EXPECT_EQ(hinge.designID, 9001u);
    ASSERT_EQ(hinge.parts.Size(), 2u);
    // The parts follow the order of the assembly, so 3101 leads, though the file names 3102 first.
    EXPECT_EQ(hinge.parts[0]->materials, BasicArray<unsigned>({26}));
    EXPECT_EQ(hinge.parts[1]->materials, BasicArray<unsigned>({21}));
    EXPECT_TRUE(IsNear(Place(*hinge.parts[0]), {5, 0, 0}));
    // The halves keep the places they had in the file; the 0.5 in z of the assembly file doesn't
    // replace the 0.64 in y.
    EXPECT_TRUE(IsNear(Place(*hinge.parts[1]), {5, 0.64f, 0}));

    StorageScene2 plain;
    // Joining needs the catalogue: without a database the halves stay three bricks.
    ASSERT_TRUE(ModelLoaderAbstract(nullptr).Load(text, plain, 0));
    EXPECT_EQ(plain.bricks.Size(), 3u);
}
