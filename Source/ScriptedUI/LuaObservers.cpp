/*
 * Passes changes of preferences and events of the control manager on to script methods of the same
 * name. A script creates an observer, which hears nothing until Connect gives it a subject.
 * Disconnect, or the loss of the script object, ends this again.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControl.h"
#include "ScriptedUI/NewsForScripts.h"
#include "Scripting/LuaClass.h"
#include "Settings/Preferences.h"
#include "UI/ControlManager.h"
#include "UI/KeyNameTable.h"

namespace PLOQ {
namespace {
class LuaPreferencesObserver : public PreferencesObserver, public BindableLuaObject {
    void OnPreferenceChanged(const String& key) override {
        const NewsForScripts news;
        CallLuaMethod("OnPreferenceChanged", key);
    }
    // Without its script object there is nothing left to call, so the subject must not report here
    // any longer.
    void OnUnbound() override { Detach(); }
};

class LuaControlManagerObserver : public ControlManagerObserver, public BindableLuaObject {
    void OnManagerKeyPressed(Key key, int modifiers, bool repeated) override {
        // Scripts get the key's name instead of its number.
        CallLuaMethod("OnManagerKeyPressed", KeyNameTable::GetName(key), modifiers, repeated);
    }
    void OnManagerKeyReleased(Key key, int modifiers) override {
        CallLuaMethod("OnManagerKeyReleased", KeyNameTable::GetName(key), modifiers);
    }
    void OnManagerModalControl(bool isModal, Control& control) override {
        // The script may let go of this observer during the call. Being declared first, the
        // reference is dropped last, after the news object has ended.
        const RefPointer<BindableLuaObject> held(this);
        const NewsForScripts news;
        CallLuaMethod("OnManagerModalControl", isModal, LuaControl::GetLuaObjectForControl(&control));
    }
    void OnManagerWindowKeyboardFocusChanged(bool isActive, int modifiers) override {
        CallLuaMethod("OnManagerWindowKeyboardFocusChanged", isActive, modifiers);
    }
    void OnManagerWindowEnterMenuLoop() override { CallLuaMethod("OnManagerWindowEnterMenuLoop"); }
    void OnManagerWindowExitMenuLoop() override { CallLuaMethod("OnManagerWindowExitMenuLoop"); }
    void OnUnbound() override { Detach(); }
};
}

// Create only binds the new object to its script instance. Connecting is separate, so a script can
// define its method first and can connect again after Disconnect.
void RegisterPreferencesObserverClass(LuaState& state) {
    RegisterClass(state, "PreferencesObserver", "Object")
        .Add("Create", [](const NewInstance& self) { (new LuaPreferencesObserver)->Bind(self); })
        .Add("Connect", [](LuaPreferencesObserver& self) { self.SetSubject(Preferences::Instance().Get()); })
        .Add("Disconnect", [](LuaPreferencesObserver& self) { self.Detach(); });
}

// The manager is captured by reference and must outlive these methods. IsModal asks it directly
// and takes no observer, so it answers without Connect.
void RegisterControlManagerObserverClass(LuaState& state, ControlManager& manager) {
    RegisterClass(state, "ControlManagerObserver", "Object")
        .Add("Create", [](const NewInstance& self) { (new LuaControlManagerObserver)->Bind(self); })
        .Add("Connect", [&manager](LuaControlManagerObserver& self) { self.SetSubject(&manager); })
        .Add("Disconnect", [](LuaControlManagerObserver& self) { self.Detach(); })
        .Add("IsModal", [&manager] { return manager.GetModalControl() != nullptr; });
}
}
