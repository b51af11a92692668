/*
 * Checks bricks that are copied from palette entries or from a scene, when a brick counts as
 * buyable, and how parts become meshes. A copy has its own materials and decorations but still
 * refers to its entry. Where a part cannot be built completely, nothing of it may be added.
 */
#include "View/PrimitiveElementBrick.h"
#include "Model/PrimitiveElement.h"
#include "Support/IsNear.h"
#include "Support/Program/TestProgram.h"
#include "Support/View/TestBricks.h"
#include "View/BrickDraw.h"

namespace PLOQ {
using Numbers = BasicArray<unsigned>;

TEST(PrimitiveElementBrick, ChangesWithoutItsEntry) {
    const RefPointer<BrickPalette::Brick> entry = MakePaletteBrick(1205, 1);
    Matrix3D place;
    place.SetTranslation({1, 2, 3});
    const PrimitiveElementBrick white(*entry, place);
    EXPECT_TRUE(IsNear(white.GetPartTransforms(0).Front().GetPosition(), {1, 2, 3}));
    PrimitiveElementBrick red = white;
    red.SetDecoration(0, 3, 501);
    // Setting index 3 fills the list up to it with zeros.
    EXPECT_EQ(red.GetPartDecorations(0), (Numbers{0, 0, 0, 501}));
    // Decorations take no part in equality or order, so two bricks that differ only in print count
    // as the same one.
    EXPECT_TRUE(red == white);
    EXPECT_FALSE(PrimitiveElementBrick::BrickLess(&red, &white));

    red.SetAllMaterials(21);
    EXPECT_EQ(red.GetPartMaterials(0), (Numbers{21, 21}));
    // The entry keeps its material, since the change went to the brick's own list.
    EXPECT_EQ(entry->GetPart(0).GetMaterial(0), 1u);
    EXPECT_FALSE(red == white);
    // Material 1 sorts before 21. The order has to hold in one direction only, or sorting by it
    // would not work.
    EXPECT_TRUE(PrimitiveElementBrick::BrickLess(&white, &red));
    EXPECT_FALSE(PrimitiveElementBrick::BrickLess(&red, &white));
}

TEST(PrimitiveElementBrick, CopiesABrickOfASceneWithOrWithoutAnEntry) {
    const RefPointer<Brick> turntable = MakeBrick({9002, 21, {5, 0, 0}});
    turntable->GetPart(1).GetElements().Front()->behaviors.PushBack(new Behavior("Spins"));
    BasicArray<RefPointer<PrimitiveElementBrick>> copies;
    CreatePrimitiveElementBricks(turntable->GetParts(), copies);
    // The turntable has two parts, but they belong to one brick and so become one copy.
    ASSERT_EQ(copies.Size(), 1u);
    EXPECT_EQ(copies[0]->GetPartDesignID(1), 3108u);
    EXPECT_EQ(copies[0]->GetPartMaterials(1).Front(), 21u);
    // Behaviors are found by part and element: the one added to the front element of part 1 must
    // not appear at its neighbour.
    EXPECT_EQ(copies[0]->GetElementBehaviors(1, 0).Size(), 1u);
    EXPECT_TRUE(copies[0]->GetElementBehaviors(1, 1).IsEmpty());

    const RefPointer<BrickPalette::Brick> entry = MakePaletteBrick(9002, 1);
    entry->itemNos = "4711";
    QMZBrick::From(*turntable).SetPaletteBrick(entry.Get());
    const RefPointer<Brick> twin = GetTestResources().GetBrickConnect().CopyBrick(*turntable);
    EXPECT_EQ(QMZBrick::From(*twin).GetPaletteBrick(), entry.Get());
    // The number was set on the entry alone, so the twin reads it through the entry it shares with
    // the turntable.
    EXPECT_EQ(twin->GetItemNumbers(), "4711");
    EXPECT_EQ(&PrimitiveElementBrick(QMZBrick::From(*turntable)).GetPaletteBrick(), entry.Get());
}

TEST(QMZBrick, IsBuyableAsItsEntryOrInItsPresentColours) {
    const BrickDatabase& database = GetTestResources().GetDatabase();
    BrickPalette& palette = TestProgram::Get().GetBrickPalette();
    const RefPointer<BrickPalette::Brick> sold = MakePaletteBrick(1007, 21);
    sold->buyable = true;
    sold->BuildSortKey(database, true);
    palette.AddBrickToBucket(sold, palette.GetCurrentBucket());
    const RefPointer<Brick> made = MakeBrick({1007, 195});
    QMZBrick& brick = QMZBrick::From(*made);
    // It has no entry yet, and the palette sells this design in 21, not in 195.
    EXPECT_FALSE(brick.IsBuyable(database));
    brick.SetPaletteBrick(MakePaletteBrick(1007, 195).Get());
    EXPECT_FALSE(brick.IsBuyable(database));
    brick.GetPart(0).SetMaterials({21});
    // Its own entry is still the one in 195, but the present material now matches the brick that
    // is sold.
    EXPECT_TRUE(brick.IsBuyable(database));
}

TEST(BrickDraw, TakesWholePartsOrNothing) {
    SceneResources& resources = GetTestResources();
    BasicArray<RefPointer<Mesh>> meshes;
    BoundingBox box;
    // The body comes first and drops decoration 501. Material 0 of the face falls back to that of
    // the body, and print 502 becomes a third mesh, marked as lying on something clear because
    // material 40 is.
    ASSERT_TRUE(
        BuildPartMeshes(*resources.GetDatabase().GetPrimitive(1205), {{40, 0}, {501, 502}}, resources, meshes, box));
    ASSERT_EQ(meshes.Size(), 3u) << "the body takes no print";
    EXPECT_EQ(meshes[1]->GetMaterial(), meshes[0]->GetMaterial());
    EXPECT_EQ(meshes[2]->GetMaterial(), resources.GetDecalMaterial(502));
    EXPECT_TRUE(meshes[2]->liesOnSeeThrough);

    BrickDraw draw(resources);
    EXPECT_FALSE(draw.AddPart(77777, {}, {{21}, {}}));
    EXPECT_FALSE(draw.AddPart(1009, {}, {{}, {}}));
    // The first material is good and the second does not exist. The part is refused as a whole, as
    // the empty result below confirms.
    EXPECT_FALSE(draw.AddPart(1205, {}, {{21, 99999}, {}}));
    // Two transforms are fewer than the hose has bones.
    EXPECT_FALSE(draw.AddFlexPart(3801, {Matrix3D(), Matrix3D()}, {{21}, {}}));
    EXPECT_TRUE(draw.IsEmpty());
    // Without transforms for its bones a flexible part is taken in its straight shape.
    EXPECT_TRUE(draw.AddPart(3801, {}, {{21}, {}}));
    EXPECT_GT(draw.GetBounds().SizeX(), 6) << "a hose that lies straight";
}
}
