/*
 * Hangs augmentations on controls through XML layouts, works them from Lua or with the simulated
 * mouse, and checks the C++ controls that result. A script reaches an augmentation as a field of
 * its control's table, C++ by a key given to GetAugmentation. The two can end at different times,
 * so they are checked apart.
 */
#include "Settings/LocalizedString.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/Skin/Tooltips.h"

using namespace PLOQ;
using LuaAugmentationsTest = ScriptedUITest;

// locText wins over text. The clipper path starts at the table of the tip: parent is c, and
// parent.parent is the root.
TEST_F(LuaAugmentationsTest, ATooltipOutlivesItsTableAndOthersGoWithTheirs) {
    scripts.Build("c", R"(<c class="Control"><Augmentations>
        <tip class="ExtendedTextTooltipAugmentation" text="Plain" locText="OK" clipper="parent.parent"/>
        <click class="ButtonSoundAugmentation"/></Augmentations></c>)");
    const RefPointer<Control> control = scripts.Find("c");
    const auto tip = scripts.Find<StandardTextTooltipAugmentation>("c.tip");
    EXPECT_EQ(tip->GetText(), LocalizedString("OK"));
    EXPECT_EQ(tip->GetBoundsControl(), &root);
    EXPECT_TRUE(control->GetAugmentation("buttonSound"));
    scripts.Run("c.tip:Destroy(); c.click:Destroy()");
    EXPECT_EQ(control->GetAugmentation("tooltip"), tip.Get());
    EXPECT_FALSE(control->GetAugmentation("buttonSound"));

    // The key "tooltip" holds one augmentation, so this one takes the place of tip, and nothing is
    // left once it is removed.
    scripts.Run("other = StandardTextTooltipAugmentation:New(); other:SetText('Other'); other:SetTooltip(c)");
    EXPECT_EQ(static_cast<StandardTextTooltipAugmentation*>(control->GetAugmentation("tooltip"))->GetText(), "Other");
    scripts.Run("other:RemoveTooltip()");
    EXPECT_FALSE(control->GetAugmentation("tooltip"));
}

// The rectangle is written back to the preference, where the result is read. Without saveSize the
// box keeps its 30 by 40, so '10 20 110 120' becomes 10 20 40 60. A place outside is pushed in: x
// 1020 becomes 1024 - 30 = 994. Three numbers, nan or inf leave the place of the layout.
TEST_F(LuaAugmentationsTest, ASavedRectangleIsRestoredAsFarAsItMakesSense) {
    scripts.AddLayouts(R"(<Box class="Control" position="1,2" size="30,40">
        <Augmentations><s class="SaveRectAugmentation" saveSize="no" preference="Place"/></Augmentations></Box>)");
    const std::pair<const char*, const char*> cases[] = {
        {"nil", "1 2 31 42"},        {"'10 20 110 120'", "10 20 40 60"}, {"'1020 -5 1120 95'", "994 0 1024 40"},
        {"'10 20 30'", "1 2 31 42"}, {"'nan 0 inf 9'", "1 2 31 42"},
    };
    for (const auto& [stored, afterwards] : cases) {
        scripts.Run(std::string("base.SetPreference('Place', ") + stored + "); Control:New(background, 'box', 'Box')");
        EXPECT_EQ(scripts.Evaluate("base.GetPreference('Place')"), afterwards) << stored;
    }
}

TEST_F(LuaAugmentationsTest, APopupHidesWhenTheMouseLeavesUnlessItIsHeldInside) {
    scripts.Run("owner = Control:New(background); owner:SetRect(100, 100, 10, 10)");
    scripts.Build("p", R"(<p class="Control" size="50,50">
        <Augmentations><popup class="PopupAugmentation" owner=".owner"/></Augmentations>
        <Children><b class="ButtonControl" position="10,10" size="20,20"/></Children></p>)");
    const RefPointer<Control> popup = scripts.Find("p");
    EXPECT_FALSE(popup->IsVisible());
    // The mouse must be where the popup will appear, since a mouse outside hides it. ASSERT_TRUE
    // returns from this lambda, not from the test.
    const auto open = [&] {
        MoveMouse({105, 105});
        scripts.Run("p.popup:PopupChildAlign(p.b, owner)");
        Update();
        ASSERT_TRUE(popup->IsVisible());
    };
    open();
    // b lies at 10,10 in the popup and is laid over the owner at 100,100.
    EXPECT_EQ(popup->GetPosition(), Vector2(90, 90));
    // A button pressed inside holds the popup open even at 300,300, until the mouse moves after
    // the release.
    Press();
    MoveMouse({300, 300});
    EXPECT_TRUE(popup->IsVisible());
    ReleaseButton();
    MoveMouse({301, 300});
    EXPECT_FALSE(popup->IsVisible());

    for (const char* reason : {"owner:Modal() owner:Modal(false)", "owner:SetVisible(false)"}) {
        open();
        scripts.Run(reason);
        EXPECT_FALSE(popup->IsVisible()) << reason;
    }
}

TEST_F(LuaAugmentationsTest, AFrameKeepsTheParentAroundItsControl) {
    // The three f elements change one augmentation in turn. The signs # keep 1 and 2, giving
    // 1,2,5,6, and three numbers are too few to count. SetFrame(4) then replaces the first, so the
    // parent is 4 + 10 + 5 wide and 2 + 20 + 6 high.
    scripts.Build("p", R"(<p class="Control"><Children><c class="Control" size="10,20"><Augmentations>
        <f class="FrameAugmentation" frame="1,2,3,4"/><f frame="#,#,5,6"/><f frame="9,9,9"/>
        <s class="SlidingHideAugmentation"/></Augmentations></c></Children></p>)");
    EXPECT_TRUE(scripts.Find("p.c")->GetAugmentation("SlidingHideAugmentation"));
    scripts.Run("p.c.s:Destroy(); p.c.f:SetFrame(4)");
    EXPECT_FALSE(scripts.Find("p.c")->GetAugmentation("SlidingHideAugmentation"));
    EXPECT_EQ(scripts.Find("p")->GetSize(), Vector2(19, 28));
}

// A drag by 10,5 moves the box, or shifts just the edges whose frame it begins on: from 148,120
// the right edge alone goes to 160. With a title of 10, a point 20 below the top does nothing.
TEST_F(LuaAugmentationsTest, DraggingMovesOrResizesByWhereItBegins) {
    const struct {
        const char* attributes;
        Vector2 from;
        CursorId cursor;
        Rect afterwards;
    } cases[] = {
        {"", {120, 120}, CursorId::Grabbed, {110, 105, 160, 155}},
        {"allowPositionChange='no'", {120, 120}, CursorId::Pointer, {100, 100, 150, 150}},
        {"frame='4 4 4 4'", {102, 102}, CursorId::DiagonalRightDownLeftUp, {110, 105, 150, 150}},
        {"frame='4 4 4 4'", {148, 120}, CursorId::Right, {100, 100, 160, 150}},
        {"frame='4 4 4 4' title='10'", {120, 120}, CursorId::Pointer, {100, 100, 150, 150}},
        {"frame='4 4 4 4' title='10' allowSizeChange='no'", {102, 102}, CursorId::Grabbed, {110, 105, 160, 155}},
    };
    for (const auto& c : cases) {
        scripts.Build("box", std::string("<box class='Control' position='100,100' size='50,50'><Augmentations>") +
                                 "<d class='DragAugmentation' " + c.attributes + "/></Augmentations></box>");
        const RefPointer<Control> box = scripts.Find("box");
        // The right button must leave the box alone; otherwise the rectangle checked below would
        // be off by 7.
        Drag(c.from, c.from + Vector2(7, 7), RightButton);
        MoveMouse(c.from);
        EXPECT_EQ(box->GetCursor(), c.cursor) << c.attributes;
        Drag(c.from, c.from + Vector2(10, 5));
        EXPECT_EQ(box->GetRect(), c.afterwards) << c.attributes;
        // Takes the box away, so that it does not lie under the mouse along with the box of the
        // next case.
        box->SetParent(nullptr);
    }
}
