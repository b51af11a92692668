/*
 * Hides bricks by selection, click, band and direct call, and checks that this makes no undo step,
 * loses nothing from a saved scene and can be taken back with a corner button.
 */
#include "Editing/Tools/HideTool.h"
#include "Editing/Tools/HideToolControl.h"
#include "Support/Tools/TestTools.h"
#include <gtest/gtest.h>

namespace PLOQ {
class HideToolTest : public testing::Test, public TestTools {};

TEST_F(HideToolTest, HidesTheSelectionAClickedBrickAndABand) {
    const SceneEdits::Bricks row = PlaceRow(4);
    history->Clear();
    selection.SetSelection(row[0]->GetParts());
    const RefPointer<HideTool> tool = Choose<HideTool>();
    EXPECT_EQ(selection.GetHiddenBricks(), SceneEdits::Bricks{row[0]});
    EXPECT_TRUE(selection.IsEmpty());

    Click({5, 5});
    // The drag starts on a brick, so it is no band, and the hidden count stays at 1.
    Drag(ToScreen(*row[1]), {5, 5});
    EXPECT_EQ(selection.GetHiddenBricks().Size(), 1u);
    EXPECT_EQ(sceneManager.GetCurrentTool(), tool.Get()) << "a drag lifts nothing";

    Click(ToScreen(*row[2]));
    EXPECT_EQ(selection.GetHiddenBricks(), (SceneEdits::Bricks{row[0], row[2]}));
    Drag({5, 5}, {1000, 760});
    EXPECT_EQ(selection.GetHiddenBricks().Size(), 4u);
    EXPECT_FALSE(history->CanUndo());
    EXPECT_EQ(Save()->bricks.Size(), 4u);
}

TEST_F(HideToolTest, TheCornerButtonShowsAllAgainWithAnyTool) {
    constexpr unsigned twoParts = 9001;
    Brick& hinge = *Place(twoParts, {0, 0, 0});
    const RefPointer<HideTool> tool = Choose<HideTool>();
    const HideToolControl& button = *tool->GetUnhideButton();
    EXPECT_FALSE(button.IsVisible());

    // Only part 0 is handed over, yet part 1 hides as well.
    tool->ApplyTo({hinge.GetParts()[0]});
    EXPECT_TRUE(hinge.GetPart(1).IsHidden());
    sceneManager.SetCurrentTool(nullptr);
    EXPECT_TRUE(button.IsVisible());
    // The left edge comes to 932, which leaves a margin of 20 on the right.
    EXPECT_EQ(button.GetRect(), Rect({1024 - 20 - 72, 10}, 72, 48));

    Click(button);
    EXPECT_FALSE(hinge.IsHidden());
    EXPECT_FALSE(button.IsVisible());
}
}
