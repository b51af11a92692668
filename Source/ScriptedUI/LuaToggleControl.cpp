/*
 * Keeps three things in step: a toggle control, the command linked to it and the script's
 * OnToggled handler. A change of the command arrives in OnToggledChanged and is set on the toggle;
 * a change of the toggle arrives in TellToggled, which asks the script first and then sets the
 * command. The looks and events of a plain button are left to the base class.
 */
#include "ScriptedUI/LuaToggleControl.h"
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/LayoutContext.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
void LuaToggleControl::Layout(const LayoutElement& element, LayoutContext& context) {
    LuaButtonControl::Layout(element, context);
    LayoutStates(element, context, "Toggled", ToggleControl::FirstToggledLook);
}

void LuaToggleControl::LayoutEvents(const LayoutElement& element, LayoutContext& context) {
    LuaButtonControl::LayoutEvents(element, context);
    context.DefineEventMethod(element, "OnToggled", "toggled");
}

bool LuaToggleControl::Attach(Control& newControl, const String& newName) {
    ToggleControl* toggle = dynamic_cast<ToggleControl*>(&newControl);
    if (!toggle || !LuaButtonControl::Attach(newControl, newName))
        return false;
    // Observing starts once the base has accepted the control, so a failed Attach leaves no
    // subject behind.
    ToggleControlObserver::AddSubject(toggle);
    return true;
}

void LuaToggleControl::Detach() {
    ToggleControlObserver::RemoveAllSubjects();
    LuaButtonControl::Detach();
}

void LuaToggleControl::OnFinalRelease() {
    // Both bases have their own part in the final release, and this override has to pass the call
    // on to each.
    ToggleControlObserver::OnFinalRelease();
    LuaButtonControl::OnFinalRelease();
}

void LuaToggleControl::OnAttached(Command* command) {
    // Keeps the command alive across the base call, as it is asked for its state afterwards. It
    // must not be null.
    const RefPointer<Command> held(command);
    LuaButtonControl::OnAttached(command);
    OnToggledChanged(command->GetToggled());
}

void LuaToggleControl::OnToggledChanged(bool isToggled) {
    // The change comes from the command, so what scripts do in answer counts as a reaction to
    // news.
    const NewsForScripts news;
    if (const RefPointer<ToggleControl> toggle = GetControlAs<ToggleControl>())
        toggle->SetToggled(isToggled);
}

void LuaToggleControl::TellToggled(bool isToggled) {
    // The handler may drop the last other reference to this object, which is still used below.
    const RefPointer<LuaControl> held(this);
    CallLuaMethod("OnToggled", isToggled);
    // The script may have switched it back.
    const RefPointer<ToggleControl> toggle = GetControlAs<ToggleControl>();
    // The toggle's present state counts, not the one reported: if it went on and the handler
    // switched it off, the command is set to off. The reported state is used only when the control
    // is gone.
    if (const RefPointer<Command> command = GetCommand())
        command->SetToggled(toggle ? toggle->GetToggled() : isToggled);
}

void RegisterToggleControlClass(LuaState& state, ControlManager& manager) {
    RegisterClass(state, "ToggleControl", "Control")
        .Add("Create",
             [&manager](const NewInstance& self, const LuaObject& parent, bool isToggled) {
                 const RefPointer<ToggleControl> toggle(new ToggleControl(manager));
                 (new LuaToggleControl)->CreateControl(self, parent, toggle);
                 toggle->SetToggled(isToggled);
             })
        .Add("GetToggled", &ToggleControl::GetToggled)
        .Add("Toggle", [](ToggleControl& toggle, std::optional<bool> isToggled) {
            // Without an argument the state is flipped; with one it is set, so passing true to a
            // toggle that is on leaves it on.
            toggle.SetToggled(isToggled.value_or(!toggle.GetToggled()));
        });
}
}
