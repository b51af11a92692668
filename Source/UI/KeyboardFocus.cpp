/*
 * Moves the keyboard focus between controls and tells the loser, the gainer and the manager's
 * observers, in that order. A Set that comes from one of those calls is noted in pending and tried
 * once the change is over. Park sets the focus aside, and Restore tries to give it back. The
 * remembered controls are plain pointers, so Forget has to be called before one of them goes away.
 */
#include "UI/KeyboardFocus.h"
#include "UI/ControlManager.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
bool KeyboardFocus::CanTake(const Control& control) const {
    return control.HasBehaviour(TakesKeyboardFocus) && control.IsEffectivelyEnabled();
}

bool KeyboardFocus::Set(Control* control) {
    if (control == focus)
        return true;
    // False here only means that the wish has to wait; HandOver takes it up, and a later wish
    // replaces an earlier one.
    if (isChanging) {
        pending = control;
        return false;
    }
    if (control && !(CanTake(*control) && control->IsEffectivelyVisible() && manager.IsInsideModal(control)))
        return false;
    return HandOver(control, FocusReason::Other);
}

bool KeyboardFocus::SetAtOrAbove(Control& control, FocusReason reason) {
    if (&control == focus || isChanging)
        return Set(&control);
    Control* target = &control;
    while (target && !CanTake(*target))
        target = target->GetParent();
    return target && manager.IsInsideModal(target) && HandOver(target, reason);
}

bool KeyboardFocus::HandOver(Control* target, FocusReason reason) {
    // The focus is cleared before anyone is told, so during KeyboardFocusLost nobody has it. Both
    // controls are held, as either may be let go by those who are told.
    const HeldControl next(target), old = std::exchange(focus, nullptr);
    pending = target;
    {
        const ScopedValue changing(isChanging, true);
        if (old)
            old->KeyboardFocusLost(target);
        if (target && target->IsAttached()) {
            focus = target;
            target->KeyboardFocusGained(reason, old.Get(), manager.GetModifiers());
        }
        manager.Notify(&ControlManagerObserver::OnManagerKeyboardFocusChanged, reason, old.Get(),
                       static_cast<Control*>(focus), manager.GetModifiers());
    }
    // If pending has changed, somebody asked for another control meanwhile, and that wish decides
    // the result.
    const bool isDone = pending == target ? focus == target : Set(pending);
    // It left the tree during the change, and the wish to take the focus from it was overruled by a later one.
    if (focus && !focus->IsAttached())
        Set(nullptr);
    return isDone;
}

void KeyboardFocus::Park() {
    if (!focus)
        return;
    parked = focus;
    Set(nullptr);
}

void KeyboardFocus::Restore() {
    // Cleared before the attempt, so a control that is refused isn't tried again.
    if (parked)
        Set(std::exchange(parked, nullptr));
}

void KeyboardFocus::Forget(const Control& control) {
    for (Control** remembered : {&focus, &parked, &pending})
        if (*remembered == &control)
            *remembered = nullptr;
}
}
