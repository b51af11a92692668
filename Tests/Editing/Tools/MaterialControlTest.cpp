/*
 * Tests the pop-up that offers a brick in several materials: what it shows, how it is laid out,
 * and when it closes. NotingControl writes down the material of a chosen cell, so a test can tell
 * a choice from a mere closing. Show puts the pointer in place first, then fills the pop-up for a
 * red brick and places it there, since it closes once the pointer is outside.
 */
#include "Editing/Tools/MaterialControl.h"
#include "Catalogue/BrickFilter.h"
#include "Editing/BrickCounts.h"
#include "Support/Editing/TestEditor.h"
#include "UI/Skin/Tooltips.h"
#include "UI/TooltipManager.h"
#include "View/BrickCountAugmentation.h"
#include <gtest/gtest.h>

namespace PLOQ {
namespace {
class NotingControl : public MaterialControl {
public:
    using MaterialControl::MaterialControl;
    using MaterialControl::ShowItems;
    void OnItemChosen(BricksControl& cell) override {
        chosen.PushBack(cell.GetBricks().Front()->GetPartMaterials(0)[0]);
    }

    BasicArray<unsigned> chosen;
};
}

class MaterialControlTest : public testing::Test, public TestEditor {
public:
    MaterialControlTest() { EXPECT_TRUE(popUp->Create(&root)); }
    void Show() {
        MoveMouse({210, 210});
        ASSERT_TRUE(popUp->ShowForBrick(*MakePaletteBrick(Brick2x2, Red)));
        popUp->PlaceAtPointer({210, 210});
        Update();
    }
    BricksControl& GetCell(unsigned index) const { return static_cast<BricksControl&>(*popUp->GetCells()[index]); }

    const RefPointer<NotingControl> popUp{new NotingControl(manager, sceneManager)};
};

TEST_F(MaterialControlTest, OffersWhatPassesTheFilterInRowsOfEight) {
    MaterialControl::Entries nine;
    // Eight red entries fill the first row, and the blue one at index 8 starts the second, 64
    // further down. Being the only blue one, it also proves which cell was clicked.
    for (int i = 0; i < 9; ++i)
        nine.PushBack(MakePaletteBrick(Brick2x2, i == 8 ? Blue : Red).Get());
    ASSERT_TRUE(popUp->ShowItems(nine, Vector2(0.5f, 1), MaterialControl::ExtraButton::No));
    EXPECT_EQ(popUp->GetSize(), Vector2(521, 142));
    EXPECT_EQ(GetCell(8).GetRootPosition(), Vector2(2, 3 + 64));
    EXPECT_EQ(GetCell(8).GetViewAngles(), Vector2(0.5f, 1));

    Click(GetCell(8));
    EXPECT_EQ(popUp->chosen, BasicArray<unsigned>{Blue});
    EXPECT_FALSE(popUp->IsVisible());
    EXPECT_TRUE(popUp->GetCells().IsEmpty());

    popUp->SetBrickFilter(*new MaterialBrickFilter(Yellow));
    // No entry is yellow, so nothing passes the filter and showing fails. For a brick, the same
    // filter leaves exactly one look.
    EXPECT_FALSE(popUp->ShowItems(nine, {}, MaterialControl::ExtraButton::No));
    Show();
    EXPECT_EQ(popUp->GetCells().Size(), 1u);
}

TEST_F(MaterialControlTest, TooltipsCoverNoChoice) {
    ASSERT_TRUE(InstallTooltips(manager));
    // The second pointer is far down, so the tip may have to go above the pop-up. It must touch
    // one of its edges and still lie inside the root.
    for (const Vector2& pointer : {Vector2(210, 210), Vector2(210, 740)}) {
        MoveMouse(pointer);
        ASSERT_TRUE(popUp->ShowForBrick(*MakePaletteBrick(Brick2x2, Red)));
        popUp->PlaceAtPointer(pointer);
        MoveMouse(GetCell(1));
        const Control* tip = TooltipManager::Find(manager)->GetShownTooltip();
        ASSERT_TRUE(tip);
        EXPECT_TRUE(tip->GetRect().y0 == popUp->GetRect().y1 || tip->GetRect().y1 == popUp->GetRect().y0);
        EXPECT_TRUE(tip->GetRect().IsInside(root.GetRect()));
    }
}

TEST_F(MaterialControlTest, CellsTurnTogetherAndKeepItOpenMeanwhile) {
    Show();
    const Vector2 before = GetCell(0).GetViewAngles();
    MoveMouse(GetCell(1));
    Press(RightButton);
    MoveMouse({700, 500});
    EXPECT_NE(GetCell(1).GetViewAngles(), before);
    EXPECT_EQ(GetCell(0).GetViewAngles(), GetCell(1).GetViewAngles());
    // The drag has taken the pointer out of the pop-up, which stays only while the button is held.
    // Letting go closes it and chooses nothing.
    ReleaseButton(RightButton);
    Update();
    EXPECT_FALSE(popUp->IsVisible());
    EXPECT_TRUE(popUp->chosen.IsEmpty());
}

TEST_F(MaterialControlTest, ClosesWhenThePointerLeavesOrADialogOpens) {
    Show();
    // The pop-up begins 10 left of the pointer, at x = 200, so 201 is still inside and 199 is not.
    MoveMouse({201, 201});
    EXPECT_TRUE(popUp->IsVisible());
    MoveMouse({199, 201});
    EXPECT_FALSE(popUp->IsVisible());

    Show();
    const RefPointer<Control> dialog = Make();
    manager.SetModalControl(*dialog);
    EXPECT_FALSE(popUp->IsVisible());
}

TEST_F(MaterialControlTest, CountsWhatIsLeftInTheBox) {
    for (const auto& bag : program.GetBrickPalette().GetCurrentBags())
        if (bag->name == String("Starter Box")) {
            const RefPointer<CompositeBrickFilter> filter(new CompositeBrickFilter);
            filter->SetFilter(new BoxBrickFilter(bag));
            // Added to the box filter, not in place of it: only red bricks from the box are
            // offered.
            filter->SetFilter(new MaterialBrickFilter(Red));
            popUp->SetBrickFilter(*filter);
        }
    control->GetCounts().SetBrickCountingEnabled(true);
    Show();
    const FramedTextControl& label = BrickCountAugmentation::Find(GetCell(0))->GetLabel();
    // Counting alone doesn't show the label; the preference has to be set as well.
    EXPECT_FALSE(label.IsVisible());

    Preferences::Instance()->SetBool("SHOWBRICKCOUNTS", true);
    EXPECT_TRUE(label.IsVisible());
    EXPECT_EQ(label.GetText(), String("20"));
    // The open pop-up follows the model: 20 in the box less 22 placed gives -2, not 0.
    PlaceRow(22);
    EXPECT_EQ(label.GetText(), String("-2"));
}
}
