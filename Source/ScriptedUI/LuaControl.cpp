/*
 * Ties a control to its Lua table and passes the control's events on as method calls on that
 * table. The wrapper attaches under a fixed augmentation name, then takes a counted reference to
 * the control and binds the table; OnUnbound undoes this by detaching first and dropping the
 * reference last. Events go through Forward or OnChar, which let only the wrapper's own control
 * through, because ObserveOnly can make it hear others too.
 */
#include "ScriptedUI/LuaControl.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/LuaClass.h"
#include "UI/ControlManager.h"
#include "UI/RenderControl.h"

namespace PLOQ {
static constexpr const char* AugmentationName = "lua";

LuaObject LuaControl::GetLuaObjectForControl(Control* control) {
    // OnUnbound below drops the wrapper's reference to the control, which may be the last one, so
    // the control is held until this returns.
    const HeldControl held(control);
    const RefPointer<LuaControl> wrapper =
        control ? dynamic_cast<LuaControl*>(control->GetAugmentation(AugmentationName)) : nullptr;
    if (!wrapper)
        return {};
    const LuaObject table = wrapper->GetTable();
    // The collector has taken the table and not yet told of it. Make room for a new one.
    if (table.IsNil())
        wrapper->OnUnbound();
    return table;
}

LuaObject LuaControl::CreateLuaObjectForControl(LuaState& state, Control& control) {
    const LuaObject table = NewInstanceTable(state, "Control");
    // The wrapper is held only for this expression. If the name is taken, it goes with the
    // temporary reference and the caller gets nil, not a table that is bound to nothing.
    return RefPointer<LuaControl>(new LuaControl)->AttachToControl(control, table) ? table : LuaObject();
}

bool LuaControl::AttachToControl(Control& target, const LuaObject& table) {
    if (!Attach(target, AugmentationName))
        return false;
    // Reached only after Attach has succeeded, so a refused wrapper neither keeps the control
    // alive nor takes the table.
    kept = &target;
    Bind(table);
    return true;
}

bool LuaControl::CreateControl(const LuaObject& self, const LuaObject& parent, const RefPointer<Control>& target,
                               ControlSettings settings) {
    // Create in RegisterControlClass calls this on a bare new object, so this reference keeps the
    // wrapper alive during the call and frees it if attaching fails.
    const RefPointer<LuaControl> held(this);
    if (!AttachToControl(*target, self))
        return false;
    const RefPointer<Control> parentControl = ObjectOf<Control>(parent);
    // The settings carry a plain pointer; parentControl holds the parent until Create is done.
    settings.parent = parentControl.Get();
    target->Create(settings);
    return true;
}

void LuaControl::ConnectUpdateObserver(Updater* updater) {
    if (GetControl())
        UpdateObserver::SetSubject(updater ? updater : &GetControl()->GetManager().GetUpdater());
}

void LuaControl::ObserveOnly(std::initializer_list<Control*> others) {
    // Goes through a copy of the subjects, since RemoveSubject changes the list itself. With its
    // own control, A and B observed, a call with B and C removes only A.
    for (Control* observed : BasicArray<Control*>(ControlObserver::GetSubjects()))
        if (!IsOwn(*observed) && std::ranges::find(others, observed) == others.end())
            ControlObserver::RemoveSubject(observed);
    for (Control* other : others)
        if (other && GetControl())
            ControlObserver::AddSubject(other);
}

void LuaControl::Detach() {
    // Comes before the base's Detach, because IsOwn needs GetControl to tell the own control from
    // the others.
    ObserveOnly({});
    DisconnectUpdateObserver();
    ControlAugmentationControlObserver::Detach();
}

void LuaControl::OnUnbound() {
    Detach();
    // Released last, so that the control still exists while Detach unhooks from it.
    kept = nullptr;
}

void LuaControl::OnFinalRelease() {
    // Both observer bases have their own final release, and this override has to run each of them.
    ControlObserver::OnFinalRelease();
    UpdateObserver::OnFinalRelease();
}

void LuaControl::ForwardNews(Control& sender, const char* event) {
    // Lives until Forward returns, so the whole script call happens within its lifetime. Mouse and
    // character events go without it.
    const NewsForScripts news;
    Forward(sender, event);
}

void LuaControl::OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) {
    ForwardNews(sender, "OnRectangleChanged");
}

void LuaControl::OnMousePressed(Control& sender, const Vector2& point, int button) {
    Forward(sender, "OnMousePressed", point, button);
}

void LuaControl::OnMouseReleased(Control& sender, const Vector2& point, int button) {
    Forward(sender, "OnMouseReleased", point, button);
}

void LuaControl::OnMouseClicked(Control& sender, const Vector2& point, int button) {
    Forward(sender, "OnMouseClicked", point, button);
}

void LuaControl::OnChar(Control& sender, char16_t character, int modifiers, bool repeated) {
    // The handler is looked up first, so the string is built only when there is something to call.
    if (LuaCall call(*this, "OnChar"); IsOwn(sender) && call.IsCallable())
        call.Run(String(1, character), modifiers, repeated);
}

RefPointer<RenderControl> NewTransparentControl(ControlManager& manager) {
    const RefPointer<RenderControl> control(new RenderControl(manager));
    control->SetTransparent(true);
    return control;
}
}
