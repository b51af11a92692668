/*
 * Operates the widgets of the skin with mouse, time and preferences and checks the state, size and
 * position that follow. The fixture builds the ones that need several calls to be usable: sliders,
 * drop-downs, windows and a sliding pane with its edge. Two shared fields hold the pane and its
 * command, because the tests need them beside the edge that MakePane returns. Preferences are set
 * before the action that reads them, and animations move on by the time that a test lets pass. One
 * test compares many widgets at once with a stored picture.
 */
#include "UI/Skin/SkinWidgets.h"
#include "Settings/Preferences.h"
#include "Support/IsNear.h"
#include "Support/Picture.h"
#include "Support/UI/ControlTest.h"
#include "UI/CursorNameTable.h"
#include "UI/Skin/AnimateShowHideControlCommand.h"
#include "UI/Skin/BrickReorientationControl.h"
#include "UI/Skin/DropDownControl.h"
#include "UI/Skin/ProgressBarControl.h"
#include "UI/Skin/QMZPaneContainerControl.h"
#include "UI/Skin/QMZSliderControl.h"
#include "UI/Skin/QMZWindowControl.h"
#include "UI/Skin/Tooltips.h"
#include "UI/TooltipManager.h"

namespace PLOQ {
namespace {
struct SkinWidgets : ControlTest {
    // The slider goes from 0 to 2 in steps of 1. With the name of a preference it starts at the
    // stored value.
    RefPointer<QMZSliderControl> MakeSlider(Control& parent, const Vector2& position, const String& preference = {}) {
        const RefPointer<QMZSliderControl> slider(new QMZSliderControl(manager, 0, 2, 1, 0));
        EXPECT_TRUE(slider->Create(QMZSliderControl::Track::Odd, preference, &parent));
        slider->SetPosition(position);
        return slider;
    }
    RefPointer<DropDownControl> MakeDropDown(Control& parent, const Vector2& position, int itemCount,
                                             DropDownControl::Telling telling = DropDownControl::Telling::ChangesOnly) {
        const RefPointer<DropDownControl> dropDown(new DropDownControl(manager, telling));
        EXPECT_TRUE(dropDown->Create(&parent, nullptr, position));
        // The list opens in the root and not in the drop-down's parent, which would cut it at its
        // edges.
        dropDown->SetListParent(root);
        for (int i = 0; i < itemCount; ++i)
            dropDown->AddItem(*CreateStretchableTextButton(root, i % 2 ? "English" : "Deutsch"));
        return dropDown;
    }
    RefPointer<QMZWindowControl> MakeWindow(const Rect& rectangle) {
        const RefPointer<QMZWindowControl> framed(new QMZWindowControl(manager));
        EXPECT_TRUE(framed->Create(QMZWindowControl::Buttons::Silent));
        framed->Create({.parent = &root, .rectangle = rectangle, .isHitWithoutMask = true});
        framed->SetContent(*Make());
        return framed;
    }
    // At the window's left, with its edge beside it.
    RefPointer<QMZPaneContainerControl> MakePane(float width) {
        // The height of 0 doesn't last: the fill anchors stretch the pane to the height of the
        // window, 768.
        pane = Make<RenderControl>({.rectangle = {0, 0, width, 0}});
        pane->SetAxisFillAnchors(Axis::Y);
        // The pane gets its way of hiding before the command takes it as its target and before the
        // edge is set up with that command.
        RefPointer<ControlAugmentation>(new SlidingHideAugmentation)->Attach(*pane, SlidingHideAugmentation::UsualName);
        slide = new AnimateShowHideControlCommand;
        const RefPointer<QMZPaneContainerControl> edge(
            new QMZPaneContainerControl(manager, *pane, QMZPaneContainerControl::Resizable::Yes));
        EXPECT_TRUE(slide->SetTarget(*pane) && edge->Setup(root, PaneEdge::Left, *slide));
        // Ties the left of the edge to the right of the pane without a gap, so the edge follows
        // when the pane slides or is widened.
        edge->SetAxisAnchor(Axis::X, AnchorEdge::Start, AnchorEdge::End, 0, pane.Get());
        edge->SetAxisFillAnchors(Axis::Y);
        return edge;
    }

    RefPointer<RenderControl> pane;
    RefPointer<AnimateShowHideControlCommand> slide;
};
}

TEST_F(SkinWidgets, LookAsTheyShould) {
    const auto ground = Make<RenderControl>({.rectangle = {0, 0, 640, 330}});
    ground->SetBlendColor(Color::FromBytes(0xcc, 0xd9, 0xe6));
    const auto edge = MakePane(20);
    const auto framed = MakeWindow({50, 10, 380, 250});
    framed->SetTitle("Preferences");
    Control& page = *framed->GetContent();
    const auto on = CreateCheckBox(page, {10, 10}, "Show tooltips", 45),
               off = CreateCheckBox(page, {10, 42}, "Play sounds", 45);
    on->SetToggled(true);
    const auto label = CreateTextLabel(page, program.GetFont(FontUse::Label), "Simpler drawing");
    label->SetPosition({10, 76});
    const auto slider = MakeSlider(page, {190, 76}), disabled = MakeSlider(page, {190, 106});
    // Set to the middle of its range, so that the disabled slider differs from the other in its
    // value as well.
    disabled->SetValue(1);
    disabled->SetEnable(false);
    const RefPointer<ProgressBarControl> bar(new ProgressBarControl(manager));
    ASSERT_TRUE(bar->Create(&page));
    bar->SetPosition({10, 136});
    bar->SetMaximum(10);
    bar->SetValue(5);
    const auto dropDown = MakeDropDown(page, {150, 176}, 2);
    dropDown->SetText("Deutsch");
    // Opens the list, so that it is in the picture too.
    Click(*dropDown);

    const RefPointer<QMZCursor> cursor(new QMZCursor(manager));
    const RefPointer<BrickReorientationControl> keys(new BrickReorientationControl(*cursor));
    ASSERT_TRUE(cursor->Attach() && keys->Create(cursor->GetParent()) && InstallTooltips(manager));
    const auto spot = Make({.rectangle = {420, 20, 440, 40}, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    CreateTextTooltip(*spot, "Turn a hinge\nClick a brick on a hinge, then drag the ring.");
    spot->SetCursor(CursorId::ClosedHand);
    MoveMouse(*spot);
    // Must come after the mouse move, which puts the keys at the pointer. Here they get a place of
    // their own, away from the tooltip's spot.
    keys->SetPosition({420, 100});
    EXPECT_TRUE(MatchesPicture(ReadPicture(ground->GetRect()), "SkinWidgets"));
}

TEST_F(SkinWidgets, TheCursorTellsItsChangesAndBringsTheKeysAlong) {
    const RefPointer<QMZCursor> cursor(new QMZCursor(manager));
    const RefPointer<BrickReorientationControl> keys(new BrickReorientationControl(*cursor));
    ASSERT_TRUE(cursor->Attach() && keys->Create(cursor->GetParent()));
    RegisterCursorNames();
    unsigned pos = 0;
    EXPECT_EQ(CursorNameTable::FindId("selectSameColorAndShape", pos), CursorId::SelectSameColorAndShape);
    // These 16 shapes need window cursors of their own. One that fell back to the pointer would be
    // equal to it.
    for (unsigned id = 100; id <= 115; ++id)
        EXPECT_NE(cursor->GetWindowCursor(CursorId(id)), cursor->GetWindowCursor(CursorId::Pointer)) << id;

    const auto area = Make({.rectangle = {0, 0, 99, 99}, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    area->SetCursor(CursorId::ClosedHand);
    MoveMouse({30, 40});
    EXPECT_TRUE(keys->IsEffectivelyVisible() && keys->GetPosition() == Vector2(30, 40));
    // An unknown shape is refused and the current one stays.
    EXPECT_FALSE(cursor->SetShape(CursorId(99)));
    EXPECT_EQ(cursor->GetShape(), CursorId::ClosedHand);
    // Outside the area the pointer returns, and the keys go with the closed hand that brought
    // them.
    MoveMouse({200, 40});
    EXPECT_TRUE(cursor->GetShape() == CursorId::Pointer && !keys->IsVisible());
    // With the preference off, even the closed hand doesn't bring the keys.
    Preferences::Instance()->SetBool("SHOWBRICKREORIENTATION", false);
    MoveMouse({30, 40});
    EXPECT_FALSE(keys->IsVisible());
}

TEST_F(SkinWidgets, AnExtendedTooltipChangesOnTheScreen) {
    ASSERT_TRUE(InstallTooltips(manager));
    const auto box = CreateCheckBox(root, {10, 10}, "Round edges", 20);
    CreateExtendedTextTooltip(*box, "short", "long");
    // The text belongs to the box: a click on it toggles the box, and the mouse over it calls up
    // the tooltip.
    Click(*box->GetTextTarget());
    EXPECT_TRUE(box->GetToggled());
    // Kept as a reference, since the tooltip on the screen must change its text itself and not
    // wait to be shown again.
    const auto& shown = ObjectCast<RenderControl>(*TooltipManager::Find(manager)->GetShownTooltip());
    EXPECT_EQ(shown.GetText(), "long");
    program.SetTooltipsExtended(false);
    EXPECT_EQ(shown.GetText(), "short");
}

TEST_F(SkinWidgets, AWindowIsResizedAndMinimised) {
    const auto framed = MakeWindow({100, 100, 140, 140});
    framed->SetContentMinimumSize({100, 50});
    // The window was 40 x 40. It grows to the content's minimum plus its frame: 100 + 14 and 50 +
    // 28.
    EXPECT_EQ(framed->GetSize(), Vector2(114, 78));
    const auto getCursorAt = [&](const Vector2& point) {
        // Comes from one pixel beside the point, so there is a real move even if the mouse is
        // already there.
        MoveMouse(framed->ToRootPoint(point + Vector2(1, 0)));
        MoveMouse(framed->ToRootPoint(point));
        return framed->GetCursor();
    };
    EXPECT_EQ(getCursorAt({112, 76}), CursorId::DiagonalRightDownLeftUp);
    EXPECT_EQ(getCursorAt({0, 76}), CursorId::DiagonalRightUpLeftDown);
    EXPECT_EQ(getCursorAt({30, 8}), CursorId::Grabable);

    // Worked out once in root coordinates. The same spot must restore the window later, so the
    // button may not move when the window is minimised.
    const Vector2 button = framed->ToRootPoint({95, 8});
    // The right button must do nothing. If it minimised the window, the next click would restore
    // it and the check below would fail.
    Click(button, RightButton);
    Click(button);
    EXPECT_TRUE(framed->IsMinimized());
    // A minimised window can't be resized, so its left edge shows the cursor of the title bar.
    EXPECT_EQ(getCursorAt({0, 10}), CursorId::Grabable) << "as it was";
    Click(button);
    EXPECT_EQ(framed->GetSize(), Vector2(114, 78));
}

TEST_F(SkinWidgets, TheButtonsOfASliderStepUpToItsEnds) {
    // Set before the slider is made. Starting from 1, a single step up reaches the end at 2, where
    // the plus button is switched off.
    Preferences::Instance()->SetFloat("Level", 1);
    const auto slider = MakeSlider(root, {50, 50}, "Level");
    ButtonControl &minus = *slider->GetMinusButton(), &plus = *slider->GetPlusButton();
    Click(plus);
    EXPECT_TRUE(slider->GetValue() == 2 && !plus.IsEnabled() && minus.IsEnabled());
    Click(minus, RightButton);
    Click(minus);
    EXPECT_TRUE(slider->GetValue() == 1 && plus.IsEnabled());
    Click(minus);
    // Enabling the slider again must not wake the minus button, since the value is still at the
    // lower end.
    slider->SetEnable(false);
    slider->SetEnable(true);
    EXPECT_TRUE(slider->GetValue() == 0 && plus.IsEffectivelyEnabled() && !minus.IsEnabled());
}

TEST_F(SkinWidgets, AProgressBarFillsInProportion) {
    const RefPointer<ProgressBarControl> bar(new ProgressBarControl(manager));
    ASSERT_TRUE(bar->Create(&root));
    const struct {
        float maximum, value, width;
    } cases[] = {{0, 5, 0}, {10, 5, 136}, {10, 11, 272}, {10, -1, 0}, {544, 1, 1}};
    // The full width is 272, so 5 of 10 gives 136. Values outside the range are held at its ends,
    // a maximum of 0 gives an empty bar, and 1 of 544 comes to half a pixel, which is rounded up
    // to 1.
    for (const auto& c : cases) {
        bar->SetMaximum(c.maximum);
        bar->SetValue(c.value);
        EXPECT_EQ(bar->GetChildren()[0]->GetSize().x, c.width) << c.value << " of " << c.maximum;
    }
}

TEST_F(SkinWidgets, ADropDownOpensChoosesAndCloses) {
    using enum DropDownControl::Telling;
    for (const auto telling : {ChangesOnly, Always}) {
        struct : DropDownControlObserver {
            void OnItemSelected(Control&, int index) override { heard += std::to_string(index); }
            std::string heard;
        } listener;
        const auto dropDown = MakeDropDown(root, {300, 10}, 9, telling);
        listener.SetSubject(dropDown.Get());
        Control &list = dropDown->GetList(), &ninth = *dropDown->GetItems()[8];
        // A column holds eight items, so the ninth is the first of the second column.
        EXPECT_EQ(ninth.GetPosition(), Vector2(125, 5));
        EXPECT_EQ(list.GetRect(), Rect({448 - 257, 32}, 257, 177));

        for (int i = 0; i < 2; ++i) {
            Click(*dropDown);
            // This point is in the list's margin beside the items, and a click there leaves the
            // list open.
            Click(list.ToRootPoint({2, 2}));
            EXPECT_TRUE(list.IsVisible());
            Click(ninth);
            EXPECT_FALSE(list.IsVisible());
        }
        Click(*dropDown);
        // A click elsewhere closes the list without choosing anything.
        Click({900, 700});
        EXPECT_FALSE(list.IsVisible());
        dropDown->Select(8);
        // There are nine items, so 9 is past the last index and nothing is heard of it. Item 8 was
        // chosen three times, by two clicks and one call: Always tells of all three, ChangesOnly
        // leaves one out.
        dropDown->Select(9);
        EXPECT_EQ(listener.heard, telling == Always ? "888" : "88");
    }
}

TEST_F(SkinWidgets, APaneSlidesAwayByItsTabAndIsWidenedByItsEdge) {
    Preferences::Instance()->SetString("ShowHideSlideDuration", "250ms");
    const auto edge = MakePane(200);
    PassTime(0);
    // Moves the edge by 40, which makes the pane 240 wide. The way up from 300 to 100 has no
    // effect.
    Drag({205, 300}, {245, 100});
    EXPECT_EQ(pane->GetSize(), Vector2(240, 768));

    Click(*edge->GetTab());
    // Half of the 250 ms, so half of the 240 pixels are still visible and the edge is at 120. The
    // command is disabled while the pane slides.
    PassTime(125);
    slide->UpdateEnable();
    EXPECT_TRUE(edge->GetPosition().x == 120 && !slide->GetEnable() && !edge->GetTab()->GetToggled());
    // A click during the slide is ignored. If it turned the pane round, the pane would be visible
    // again after the other 125 ms.
    Click(*edge->GetTab());
    PassTime(125);
    slide->UpdateEnable();
    EXPECT_TRUE(!pane->IsVisible() && slide->GetEnable() && edge->GetTab()->GetToggled());
    // The edge of a hidden pane can't be dragged, so the pane keeps its width for when it comes
    // back.
    Drag({5, 300}, {45, 300});
    EXPECT_EQ(pane->GetSize().x, 240);
}
}
