/*
 * Switches a button between two sets of looks and tells the observers of each real change. A click
 * goes through SetToggled, which sets the looks before it calls ToggledOn or ToggledOff.
 */
#include "UI/ToggleControl.h"

namespace PLOQ {
void ToggleControl::SetToggled(bool toggled) {
    // Setting the state it has already does nothing, so no observer hears of it.
    if (std::exchange(isToggled, toggled) == toggled)
        return;
    const HeldControl held(this);
    // When on, state 1 shows look StateCount + 1; when off, look 1.
    for (unsigned i = 0; i < StateCount; ++i)
        SetStateMapping(ButtonState(i), isToggled ? FirstToggledLook + i : i);
    if (isToggled)
        ToggledOn();
    else
        ToggledOff();
}

void ToggleControl::ToggledOn() {
    Notifier<ToggleControlObserver>::Notify(&ToggleControlObserver::OnToggledOn, std::ref(*this));
}

void ToggleControl::ToggledOff() {
    Notifier<ToggleControlObserver>::Notify(&ToggleControlObserver::OnToggledOff, std::ref(*this));
}

void ToggleControl::MouseClicked(const Vector2& point, int button) {
    if (button == LeftButton && (clickUntoggles || !isToggled))
        SetToggled(!isToggled);
    ButtonControl::MouseClicked(point, button);
}

void ToggleControl::OnFinalRelease() {
    Notifier<ToggleControlObserver>::OnFinalRelease();
    ButtonControl::OnFinalRelease();
}
}
