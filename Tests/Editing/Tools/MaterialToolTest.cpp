/*
 * Tests the tool that offers the other materials of a clicked brick in a pop-up and applies the
 * chosen one. The fixture places two red bricks and makes the tool the current one; a click on a
 * brick then fills the panel, whose cells GetOfferedMaterials reads. The other tests take the
 * pop-up away by undo, Escape or the pointer.
 */
#include "Editing/Tools/MaterialTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"

namespace PLOQ {
class MaterialToolTest : public testing::Test, public TestEditor {
public:
    MaterialToolTest() {
        EXPECT_TRUE(tool->Initialise(*control, sceneManager));
        sceneManager.SetCurrentTool(tool.Get());
    }
    BasicArray<unsigned> GetOfferedMaterials() const {
        BasicArray<unsigned> materials;
        for (const RefPointer<Control>& cell : tool->GetPanel().GetCells())
            materials.PushBack(static_cast<BricksControl&>(*cell).GetBricks().Front()->GetPartMaterials(0)[0]);
        return materials;
    }

    const SceneEdits::Bricks row = PlaceRow(2);
    const RefPointer<MaterialTool> tool{new MaterialTool};
};

TEST_F(MaterialToolTest, OffersTheOtherLooksAtThePointerAndAppliesOne) {
    // Rounded, because the position of the pop-up is compared exactly below. It starts 10 left of
    // and above the pointer, so the pointer is inside from the start.
    Click(RoundToPixel(ToScreen(*row[0])));
    // Copied before a cell is clicked, as the choice closes the panel.
    const BasicArray<unsigned> offered = GetOfferedMaterials();
    ASSERT_TRUE(offered.Contains(Blue));
    EXPECT_FALSE(offered.Contains(Red));
    EXPECT_EQ(tool->GetPanel().GetPosition(), RoundToPixel(ToScreen(*row[0])) - Vector2(10, 10));

    EXPECT_TRUE(CanBeUndone(*control, [&] { Click(*tool->GetPanel().GetCells()[1]); }));
    EXPECT_EQ(row[0]->GetPart(0).GetMaterial(0), offered[1]);
    EXPECT_EQ(row[1]->GetPart(0).GetMaterial(0), Red);
    EXPECT_FALSE(tool->GetPanel().IsVisible());
}

TEST_F(MaterialToolTest, ThePopUpGoesWithTheBrickAndWithTheTool) {
    Drag(ToScreen(*row[0]), ToScreen(*row[1]));
    EXPECT_FALSE(tool->GetPanel().IsVisible());

    Click(ToScreen(*row[1]));
    ASSERT_TRUE(tool->GetPanel().IsVisible());
    // This takes away row[1], to which the pop-up belongs; row[0] stays for the next click.
    history->Undo();
    EXPECT_FALSE(tool->GetPanel().IsVisible());

    Click(ToScreen(*row[0]));
    ASSERT_TRUE(tool->GetPanel().IsVisible());
    PressKey(Key::Escape);
    EXPECT_FALSE(tool->GetPanel().IsVisible());
}

TEST_F(MaterialToolTest, FollowsTheEditionAtOnce) {
    Click(ToScreen(*row[0]));
    const unsigned before = GetOfferedMaterials().Size();
    // Leaving the pop-up closes it, so the next click meets the brick and fills the panel for the
    // new brand.
    MoveMouse({5, 5});
    program.SetBrand(QMZBrands::PLOQVennmoor); // which lists each design once
    Click(ToScreen(*row[0]));
    EXPECT_GT(before, 1u);
    EXPECT_LE(GetOfferedMaterials().Size(), 1u);
}
}
