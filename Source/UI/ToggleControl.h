#pragma once
#include "UI/ButtonControl.h"

namespace PLOQ {
class ToggleControl;

//     observer->AddSubject(toggle);
class ToggleControlObserver : public ObserverN<ToggleControl, ToggleControlObserver> {
public:
    virtual void OnToggledOn(ToggleControl&) {}
    virtual void OnToggledOff(ToggleControl&) {}
};

// A button that a left click switches on and off. While it is on, its states show the looks from FirstToggledLook on.
class ToggleControl : public ButtonControl, public Notifier<ToggleControlObserver> {
public:
    static constexpr unsigned FirstToggledLook = StateCount, LookCount = 2 * StateCount;

    explicit ToggleControl(ControlManager& controlManager) : ButtonControl(controlManager, LookCount) {}

    bool GetToggled() const { return isToggled; }
    virtual void SetToggled(bool toggled);
    // Without it a click only switches on, as among radio buttons.
    bool GetClickUntoggles() const { return clickUntoggles; }
    void SetClickUntoggles(bool untoggles) { clickUntoggles = untoggles; }

    // Toggles before the observers hear of the click.
    void MouseClicked(const Vector2& point, int button) override;
    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<ToggleControlObserver>::AddObserver;
    using Notifier<ToggleControlObserver>::RemoveObserver;

protected:
    // Both tell the observers.
    virtual void ToggledOn();
    virtual void ToggledOff();

private:
    bool isToggled = false, clickUntoggles = true;
};
}
