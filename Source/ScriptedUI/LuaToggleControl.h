/*
 * Extends the button wrapper by observing the toggle as well. News from the command and news from
 * the toggle come in by separate overrides, and the implementation passes each on to the other
 * side.
 */
#pragma once
#include "ScriptedUI/LuaButtonControl.h"
#include "UI/ToggleControl.h"

namespace PLOQ {
// The script class "ToggleControl". Toggle and linked command follow each other.
class LuaToggleControl : public LuaButtonControl, public ToggleControlObserver {
public:
    void Layout(const LayoutElement& element, LayoutContext& context) override;
    bool Attach(Control& newControl, const String& newName) override;
    void Detach() override;
    void OnFinalRelease() override;

private:
    void LayoutEvents(const LayoutElement& element, LayoutContext& context) override;
    void OnAttached(Command* command) override;
    void OnToggledChanged(bool isToggled) override;
    void OnToggledOn(ToggleControl&) override { TellToggled(true); }
    // On and off are reported by separate callbacks and meet again in one method, which the script
    // hears as one event with a flag.
    void OnToggledOff(ToggleControl&) override { TellToggled(false); }
    void TellToggled(bool isToggled);
};
}
