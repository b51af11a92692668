#pragma once
#include "UI/ControlObserver.h"

namespace PLOQ {
class ControlManager;

// Hears of all input of one window, whichever control gets it. Positions are in root units, points in the control's.
// Buttons, wheel and keys are told after the control has had them, moves before.
//
//     observer->SetSubject(&manager);
class ControlManagerObserver : public Observer<ControlManager, ControlManagerObserver> {
public:
    virtual void OnManagerResized() {}

    virtual void OnManagerMouseEnteredControl(Control&, const Vector2& /*point*/) {}
    virtual void OnManagerMouseLeftControl(Control&, const Vector2& /*point*/) {}
    virtual void OnManagerMouseMoved(const Vector2& /*position*/) {}
    // Not for the second press of a double click.
    virtual void OnManagerMousePressed(const Vector2& /*position*/, int /*button*/) {}
    virtual void OnManagerMouseReleased(const Vector2& /*position*/, int /*button*/) {}
    virtual void OnManagerMouseWheel(int /*axis*/, float /*delta*/) {}
    virtual void OnManagerHotControlChanged(Control* /*oldHot*/, Control* /*newHot*/) {}

    virtual void OnManagerKeyboardFocusChanged(FocusReason, Control* /*oldFocus*/, Control* /*newFocus*/,
                                               int /*modifiers*/) {}
    virtual void OnManagerKeyPressed(Key, int /*modifiers*/, bool /*repeated*/) {}
    virtual void OnManagerKeyReleased(Key, int /*modifiers*/) {}
    virtual void OnManagerChar(char16_t /*character*/, int /*modifiers*/, bool /*repeated*/) {}

    virtual void OnManagerModalControl(bool /*isModal*/, Control&) {}
    virtual void OnManagerWindowKeyboardFocusChanged(bool /*isActive*/, int /*modifiers*/) {}
    virtual void OnManagerWindowEnterMenuLoop() {}
    virtual void OnManagerWindowExitMenuLoop() {}
};
}
