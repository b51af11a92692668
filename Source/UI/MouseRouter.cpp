#include "UI/MouseRouter.h"
#include "UI/ControlManager.h"
#include "UI/Cursor.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
// An event of a change of the hot control may have opened a dialog, and waits for it. The change stands still until
// then, and must not keep the mouse from the dialog's buttons.
static ScopedValue<bool> LiftForDialog(bool& isChanging, const ControlManager& manager) {
    return {isChanging, isChanging && !manager.GetModalControl()};
}

void MouseRouter::Move(const Vector2& newPosition) {
    if (newPosition == position)
        return;
    const ScopedValue guard = LiftForDialog(isChanging, manager);
    position = newPosition;
    manager.Notify(&ControlManagerObserver::OnManagerMouseMoved, newPosition);
    if (const HeldControl target = hot)
        target->MouseMoved(target->ToLocalPoint(position));
    UpdateHotControl();
    if (Cursor* cursor = manager.GetCursorObject())
        cursor->MoveTo(position);
}

void MouseRouter::PressButton(const Vector2& newPosition, int button, Press press) {
    const ScopedValue guard = LiftForDialog(isChanging, manager);
    Move(newPosition);
    RunRequestedHitTest();
    if (button < 0 || button >= ButtonCount)
        return;
    lastPress = press;
    const unsigned bit = 1u << button;
    buttonsDown |= bit;
    const bool hadLastClick = std::exchange(lastClicked[button], nullptr) == hot;
    if (!hot || !hot->IsEffectivelyEnabled())
        return;

    const HeldControl target = hot;
    if (!target->IsButtonPressed(button)) {
        const Vector2 point = target->ToLocalPoint(position);
        target->pressedButtons |= bit;
        target->MousePressed(point, button);
        if (press == Press::Double && hadLastClick)
            target->MouseDoubleClicked(point, button);
    }
    if (hot == target.Get())
        manager.SetKeyboardFocusAtOrAbove(*target, FocusReason::MousePress);
}

void MouseRouter::ReleaseButton(const Vector2& newPosition, int button) {
    const ScopedValue guard = LiftForDialog(isChanging, manager);
    Move(newPosition);
    RunRequestedHitTest();
    if (button < 0 || button >= ButtonCount)
        return;
    const unsigned bit = 1u << button;
    lastClicked[button] = nullptr;
    if (!(std::exchange(buttonsDown, buttonsDown & ~bit) & bit))
        return;

    if (const HeldControl target = hot; target && target->IsEffectivelyEnabled() && target->IsButtonPressed(button)) {
        const Vector2 point = target->ToLocalPoint(position);
        const bool isClick = target->isMouseInside;
        target->pressedButtons &= ~bit;
        target->MouseReleased(point, button);
        if (isClick) {
            lastClicked[button] = target.Get();
            target->MouseClicked(point, button);
        }
        if (hot != target.Get())
            return;
    }
    UpdateHotControl();
}

void MouseRouter::RunRequestedHitTest() {
    if (isHitTestRequested)
        UpdateHotControl();
}

void MouseRouter::UpdateHotControl() {
    shallSearchAgain = true;
    if (isChanging)
        return;
    const ScopedValue changing(isChanging, true);
    while (std::exchange(shallSearchAgain, false)) {
        isHitTestRequested = false;
        Search();
    }
}

bool MouseRouter::CanBeHot(const Control& control) const {
    return control.IsEffectivelyVisible() && control.HasBehaviour(TakesMouseInput) && manager.IsInsideModal(&control);
}

Control* MouseRouter::FindCandidate() const {
    if (!manager.IsTakingInput())
        return nullptr;
    Control* candidate = manager.ControlAt(position);
    while (candidate && !candidate->HasBehaviour(TakesMouseInput))
        candidate = candidate->GetParent();
    return candidate && CanBeHot(*candidate) ? candidate : nullptr;
}

void MouseRouter::Search() {
    const HeldControl candidate = FindCandidate(), old = hot;
    if (candidate.Get() == hot) {
        if (hot)
            Enter(*candidate);
        return;
    }
    if (old) {
        Leave(*old);
        if (hot != old.Get() || isCaptured || old->pressedButtons)
            return;
        hot = nullptr;
    }
    // What the old one did on leaving may have taken the candidate away.
    if (candidate && CanBeHot(*candidate)) {
        hot = candidate.Get();
        Enter(*candidate);
        if (hot != candidate.Get())
            return;
    }
    manager.ApplyCursor(hot ? hot->GetCursor() : CursorId::Pointer);
    TellHotControlChanged(old.Get());
}

void MouseRouter::Enter(Control& control) {
    if (std::exchange(control.isMouseInside, true))
        return;
    const Vector2 point = control.ToLocalPoint(position);
    manager.Notify(&ControlManagerObserver::OnManagerMouseEnteredControl, std::ref(control), point);
    if (control.isMouseInside)
        control.MouseEntered(point);
}

void MouseRouter::Leave(Control& control) {
    if (!std::exchange(control.isMouseInside, false))
        return;
    const Vector2 point = control.ToLocalPoint(position);
    manager.Notify(&ControlManagerObserver::OnManagerMouseLeftControl, std::ref(control), point);
    if (!control.isMouseInside)
        control.MouseLeft(point);
}

void MouseRouter::TellHotControlChanged(Control* old) {
    const HeldControl now = hot;
    manager.Notify(&ControlManagerObserver::OnManagerHotControlChanged, old, now.Get());
}

bool MouseRouter::Capture(Control& control) {
    if (!CanBeHot(control))
        return false;
    if (isCaptured && hot == &control)
        return true;
    const HeldControl captor(&control), old = hot;
    {
        const ScopedValue changing(isChanging, true);
        if (old && hot != &control) {
            hot = nullptr;
            // It would never hear of their release.
            old->pressedButtons = 0;
            if (std::exchange(isCaptured, false))
                old->CaptureLost();
            if (hot != old.Get())
                Leave(*old);
        }
        // Unless one of these events has captured the mouse for another control, or hidden this one.
        if (!isCaptured && (!hot || hot == &control) && CanBeHot(control)) {
            hot = &control;
            isCaptured = true;
            control.CaptureGained();
        }
        if (hot != old.Get())
            TellHotControlChanged(old.Get());
    }
    if (shallSearchAgain)
        UpdateHotControl();
    return isCaptured && hot == &control;
}

void MouseRouter::EndCapture() {
    if (!std::exchange(isCaptured, false))
        return;
    const HeldControl captor = hot;
    const ScopedValue changing(isChanging, true);
    captor->CaptureLost();
}

void MouseRouter::ReleaseCapture() {
    if (!isCaptured)
        return;
    EndCapture();
    if (shallSearchAgain || !hot || !hot->isMouseInside)
        UpdateHotControl();
}

void MouseRouter::Interrupt() {
    if (hot)
        hot->pressedButtons = 0;
    EndCapture();
    UpdateHotControl();
}

void MouseRouter::TakeAwayFrom(Control& control) {
    if (hot == &control)
        ReleaseCapture();
    if (hot != &control || CanBeHot(control))
        return;
    hot = nullptr;
    isCaptured = false;
    control.pressedButtons = 0;
    RequestHitTest();
    Leave(control);
    if (!hot)
        manager.ApplyCursor(CursorId::Pointer);
    TellHotControlChanged(&control);
}

void MouseRouter::Forget(const Control& control) {
    std::replace(std::begin(lastClicked), std::end(lastClicked), &control, static_cast<const Control*>(nullptr));
    if (hot == &control) {
        hot = nullptr;
        isCaptured = false;
    }
}
}
