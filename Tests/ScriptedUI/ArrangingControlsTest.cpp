/*
 * Checks the scripted controls that arrange others: arrays, matrices, containers and windows. Each
 * test builds controls from XML layouts, changes them through Lua, and compares sizes, positions
 * and the notes that event handlers leave. Taking the notes also starts a new list, so each check
 * sees just what has happened since the last one.
 */
#include "Support/ScriptedUI/ScriptedUITest.h"

using namespace PLOQ;
using ArrangingControlsTest = ScriptedUITest;

TEST_F(ArrangingControlsTest, ArraysAndMatricesListTheirContentOnce) {
    scripts.Build("row", R"(<Item class="Control" size="10,10"/>
        <Items><Content><a layout="Item"/><odd class="RadioGroup"/><b layout="Item"/></Content></Items>
        <row class="ArrayControl" layout="Items" autoSizeMode="BOTH" columnMode="no" reverseMode="yes" spacing="2.6"/>)");
    // Build has already laid the row out, so doing it again must not list the content twice. The 3
    // controls are a, b and c; the radio group is not counted, and 99 puts c at the end. The
    // spacing of 2.6 counts as 3: 3 * 10 + 2 * 3 = 36. In reverse the first control comes last, at
    // 2 * (10 + 3) = 26.
    scripts.Run("row:Layout('row'); row:InsertControl(Control:New(row, 'c', 'Item'), 99)");
    EXPECT_EQ(scripts.Evaluate("row:GetNumberOfControls(), Show(row:GetSize()), row.a:GetPosition()"), "3 10 36 0 26");
    EXPECT_TRUE(scripts.Refuses("row:SetAutoSizeMode(-1)", "invalid auto size mode"));
    EXPECT_TRUE(scripts.Refuses("row:AddControl(background)", "inside itself"));

    scripts.Build("grid", R"(<grid class="MatrixControl" layout="Items" autoSizeMode="none" size="50,50"
        matrixSize="20,20" spacing="5" leftToRight="no"/>)");
    // Two cells and a gap take 45 of the 50, so two fit in a row and the third control starts the
    // next one at 20 + 5 = 25.
    scripts.Run("grid:Layout('grid'); row:RemoveControl(row.c); grid:AddControl(row.c)");
    EXPECT_EQ(scripts.Evaluate("grid:GetNumberOfControls(), (select(2, row.c:GetPosition()))"), "3 25");
    EXPECT_LT(scripts.Find("grid.b")->GetPosition().x, scripts.Find("grid.a")->GetPosition().x);
    // Now the height follows the two rows, 20 + 5 + 20 = 45, while the width stays at 50.
    scripts.Run("grid:SetAutoSizeMode(7)");
    EXPECT_EQ(scripts.Evaluate("grid:GetSize()"), "50 45");
}

TEST_F(ArrangingControlsTest, AContainerTellsWhatHasChangedAboutItsContent) {
    scripts.Build("box", R"(<box class="ContainerControl" size="120,120" contentRect="10,10,10,10"
            notifyMouseWheelInContentRect="yes" notifyMouseWheelForContentChildren="yes">
        <OnContentChanged>Note('content')</OnContentChanged>
        <OnContentPositionChanged>Note('at', x, y)</OnContentPositionChanged>
        <OnContentSizeChanged>Note('size', x, y)</OnContentSizeChanged>
        <OnContentScaleChanged>Note('scale', x, y)</OnContentScaleChanged>
        <OnSizeDifferenceChanged>Note('room', x, y)</OnSizeDifferenceChanged>
        <OnContentMouseWheel>Note('wheel', delta, type)</OnContentMouseWheel>
        <Content><page class="ButtonControl" size="51,300">
            <Children><b class="ButtonControl" size="10,10"/></Children></page></Content></box>
        <Other><Content><other class="Control" size="51,5"/></Content></Other>)");
    // The margins leave 100 by 100 for the content, so the room is 100 - 51 = 49 and 100 - 300 =
    // -200. It is negative where the content is too large.
    EXPECT_EQ(scripts.TakeNotes(), "content; size 51 300; room 49 -200");
    // On the page, beside it but within the content rectangle, on the page's child, and on the
    // margin. The first three give types 0, 1 and 2; the margin tells nothing.
    for (const Vector2& place : {Vector2(30, 30), Vector2(100, 30), Vector2(15, 15), Vector2(5, 5)}) {
        MoveMouse(place);
        Wheel(1);
    }
    EXPECT_EQ(scripts.TakeNotes(), "wheel 1 0; wheel 1 1; wheel 1 2");
    // An axis that keeps its value is told as nil. Half of 51 leaves 74 whole units, and the new
    // height leaves 130 - 20 - 300 = -190. Moving the content does not change the room.
    scripts.Run("box:GetContent():SetPosition(nil, -7); box.page:SetScale(0.5); box:SetSize(nil, 130)");
    EXPECT_EQ(scripts.TakeNotes(), "at nil -7; scale 0.5 nil; room 74 nil; room nil -190");
    // The new content is compared with the old one: the width of 51 is the same and so is nil,
    // while the moved position and the scale return to 0 and 1.
    scripts.Run("box:Layout('Other')");
    EXPECT_EQ(scripts.TakeNotes(), "content; at nil 0; size nil 5; scale 1 nil; room 49 105");
    EXPECT_EQ(scripts.Find("box.page")->GetParent(), nullptr);
}

TEST_F(ArrangingControlsTest, AWindowAndItsContentFollowEachOtherAndAreRemembered) {
    scripts.Build("w", R"(<w class="WindowControl" minSize="0,10" contentRect="0 10 0 0" preference="Place">
        <OnMinimized>Note(minimized)</OnMinimized><OnRectangleChanged>Note('never')</OnRectangleChanged>
        <Content><page class="Control" minSize="50,50" size="80,60"/></Content></w>)");
    const RefPointer<Control> frame = scripts.Find("w"), page = scripts.Find("w.page");
    EXPECT_EQ(frame->GetSize(), Vector2(80, 70));
    scripts.Run("w:SetRect(5, 6, 200, 150)");
    EXPECT_EQ(page->GetRect(), Rect(0, 10, 200, 150));
    // The page's minimum of 50 by 50 holds, and the 10 above it are added to the height.
    scripts.Run("w:SetSize(20, 20)");
    EXPECT_EQ(frame->GetSize(), Vector2(50, 60));

    // The page grows while the window is minimized. The window takes the width at once but keeps
    // the height of 10; the remembered height is the full one, 90 + 10 = 100, so that restoring
    // can bring it back.
    scripts.Run("w:Minimize(); w:Minimize(); w.page:SetSize(90, 90)");
    EXPECT_EQ(frame->GetSize(), Vector2(90, 10));
    EXPECT_EQ(scripts.Evaluate("base.GetPreference('Place')"), "5 6 90 100 yes");
    scripts.Run("again = WindowControl:New(background, 'again', 'w')");
    EXPECT_EQ(scripts.Find("again")->GetRect(), Rect(5, 6, 95, 16));
    scripts.Run("again:Restore()");
    EXPECT_EQ(scripts.Find("again")->GetRect(), Rect(5, 6, 95, 106));
    EXPECT_EQ(scripts.TakeNotes(), "true; true; false");

    // Values that are not usable as sizes fall back to the minimum of 50 by 60, and the position
    // is brought inside the screen: 1024 - 50 = 974.
    scripts.Run("base.SetPreference('Place', '5000 inf 1e99 nan'); odd = WindowControl:New(background, 'odd', 'w')");
    EXPECT_EQ(scripts.Find("odd")->GetRect(), Rect(974, 0, 1024, 60));
    scripts.Run("base.SetPreference('Place', '1e30 0 300 200 no'); far = WindowControl:New(background, 'far', 'w')");
    EXPECT_EQ(scripts.Find("far")->GetRect(), Rect(724, 0, 1024, 200));
}
