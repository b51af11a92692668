/*
 * Checks which control the manager sends mouse, keyboard, focus and capture events to, and in
 * which order. The fixture watches two neighbours, and the log writes what they hear as one line
 * of text. Take answers that line and starts a new one, so tests also call it just to forget what
 * their preparations caused.
 */
#include "EventLog.h"
#include "Support/UI/ControlTest.h"

namespace PLOQ {
// Two controls side by side that take mouse and keyboard.
struct Routing : ControlTest {
    Routing() {
        log.Watch(*a, "a");
        log.Watch(*b, "b");
    }
    // Without a parent it lands under the main root.
    RefPointer<Control> MakeTarget(const Rect& rectangle, Control* parent = nullptr) {
        return Make({.parent = parent,
                     .rectangle = rectangle,
                     .behaviour = TakesMouseInput | TakesKeyboardFocus,
                     .isHitWithoutMask = true});
    }

    RefPointer<Control> a = MakeTarget({0, 0, 100, 100}), b = MakeTarget({100, 0, 200, 100});
    const Vector2 onA{50, 50}, onB{150, 50}, outside{500, 500};
    EventLog log;
};

TEST_F(Routing, APressKeepsItsControlHotUntilTheRelease) {
    Drag(onA, onB);
    // While the button is held, b hears nothing of the mouse above it. The release goes to a, but
    // as the mouse has left a, it is no click.
    EXPECT_EQ(log.Take(), "a.Entered a.Pressed a.FocusGained a.Left a.Released b.Entered");
    Press();
    MoveMouse(outside);
    MoveMouse(onB);
    ReleaseButton();
    // Leaving and coming back during the press doesn't spoil the click.
    EXPECT_EQ(log.Take(), "b.Pressed a.FocusLost b.FocusGained b.Left b.Entered b.Released b.Clicked");
}

TEST_F(Routing, ADoubleClickNeedsBothClicksOnOneControl) {
    DoubleClick(onA);
    EXPECT_EQ(log.Take(), "a.Entered a.Pressed a.FocusGained a.Released a.Clicked a.Pressed a.DoubleClicked "
                          "a.Released a.Clicked");
    // Sent straight to the window, without a first click on b, so it counts as a plain press.
    window.MouseDoubleClick(onB, LeftButton);
    Update();
    EXPECT_EQ(log.Take(), "a.Left b.Entered b.Pressed a.FocusLost b.FocusGained");
}

TEST_F(Routing, WhatTakesNoInputHandsItUpAndStillCovers) {
    const auto cover = Make({.rectangle = {100, 0, 200, 100}, .isHitWithoutMask = true});
    const auto picture = Make({.parent = a.Get(), .rectangle = {0, 0, 100, 100}, .isHitWithoutMask = true});
    // The cover takes no input, and neither does its parent, so b below it hears nothing. The
    // picture hands the next click up to a.
    Click(onB);
    Click(onA);
    PressKey(Key::A, ShiftModifier);
    Type("A");
    EXPECT_EQ(log.Take(), "a.Entered a.Pressed a.FocusGained a.Released a.Clicked a.KeyPressed a.KeyReleased a.Char");
}

TEST_F(Routing, ADisabledControlGetsOnlyTheWheel) {
    a->SetEnable(false);
    Click(onA);
    Wheel(1);
    EXPECT_EQ(log.Take(), "a.Disabled a.Entered a.Wheel");
}

TEST_F(Routing, HidingEndsCaptureAndHeatAndHandsTheFocusUp) {
    const auto inner = MakeTarget({0, 0, 100, 100}, a.Get());
    Click(onA);
    ASSERT_TRUE(inner->CaptureMouse());
    // Watched from here on, so its click and capture aren't in the log.
    log.Watch(*inner, "i");
    inner->SetVisible(false);
    Update();
    // The mouse hasn't moved, yet a is entered, because it lies under the mouse now that the inner
    // control is gone.
    EXPECT_EQ(log.Take(), "i.CaptureLost i.Left i.FocusLost a.FocusGained i.Hidden a.Entered");
    EXPECT_FALSE(inner->CaptureMouse() || inner->SetKeyboardFocus(true));
}

TEST_F(Routing, ACaptureTakesTheMouseOutOfAPress) {
    MoveMouse(onA);
    Press();
    log.Take();
    b->CaptureMouse();
    ReleaseButton();
    Wheel(1);
    b->ReleaseMouse();
    // The release reaches neither: a has lost the mouse, and b never saw the press.
    EXPECT_EQ(log.Take(), "a.Left b.CaptureGained b.Wheel b.CaptureLost a.Entered");
    Click(onA);
    EXPECT_EQ(log.Take(), "a.Pressed a.Released a.Clicked") << "the press that was taken away is forgotten";
}

TEST_F(Routing, AModalControlKeepsEverythingToItself) {
    Click(onA);
    a->CaptureMouse();
    log.Take();
    manager.SetModalControl(*a);
    // Takes the place of a, which thereby loses capture and focus and can't end the modal state
    // any more.
    manager.SetModalControl(*b);
    Click(onA);
    EXPECT_EQ(log.Take(), "a.CaptureLost a.Left a.FocusLost");
    EXPECT_FALSE(a->CaptureMouse() || a->SetKeyboardFocus(true) || window.QueryClose() || manager.EndModalControl(*a));
    Click(onB);
    EXPECT_TRUE(b->HasKeyboardFocus());

    const auto frame = Make();
    b->SetParent(frame.Get());
    // Takes b out of the tree along with its parent. That ends the modal state, and a doesn't
    // become modal again.
    frame->SetParent(nullptr);
    EXPECT_TRUE(!manager.GetModalControl() && !window.IsModal() && window.QueryClose());
}

TEST_F(Routing, TheFocusWaitsWhileAMenuOrAnotherProgramHasTheKeyboard) {
    Click(onA);
    log.Take();
    window.WindowEnterMenuLoop();
    window.WindowKeyboardFocus(true, 0, 0); // the click on the menu has made the window active
    // The second call must not bring the focus back while the menu is open; that waits for the end
    // of the menu loop.
    EXPECT_EQ(log.Take(), "a.FocusLost a.Left");
    window.WindowExitMenuLoop();
    EXPECT_EQ(log.Take(), "a.FocusGained a.Entered");

    const NativeHandle textField = 1;
    // The focus goes to a text field with a handle of its own, and a keeps its focus. With 0 in
    // that place, a loses it until the window has the keyboard again.
    window.WindowKeyboardFocus(false, 0, textField);
    EXPECT_EQ(log.Take(), "");
    window.WindowKeyboardFocus(false, 0, 0);
    window.WindowKeyboardFocus(true, 0, 0);
    EXPECT_EQ(log.Take(), "a.FocusLost a.FocusGained");

    window.WindowKeyboardFocus(false, 0, 0);
    // The control goes while the focus waits for it, so nobody has the focus when the keyboard
    // returns.
    a = nullptr;
    window.WindowKeyboardFocus(true, 0, 0);
    EXPECT_EQ(manager.GetFocusControl(), nullptr);
}

TEST_F(Routing, AFocusChangeFromWithinOneFollowsIt) {
    log.onEvent = [&](const std::string& event) {
        if (event == "a.FocusGained") {
            // Answers false because the change is put off: a first finishes gaining the focus,
            // then loses it to b.
            EXPECT_FALSE(b->SetKeyboardFocus(true));
        }
    };
    a->SetKeyboardFocus(true);
    EXPECT_EQ(log.Take(), "a.FocusGained a.FocusLost b.FocusGained");
    EXPECT_TRUE(b->HasKeyboardFocus());
}
}
