/*
 * Gives scripts access to the control manager: its background, the focused control, the window and
 * the keyboard state. Controls are returned as tables through GetOrCreateTable, so one that was
 * made outside scripts gets its wrapper when a script first asks for it, and the same table
 * afterwards for as long as that lives.
 */
#include "ScriptedUI/ClassRegistration.h"
#include "ScriptedUI/LuaControl.h"
#include "ScriptedUI/LuaWindow.h"
#include "Scripting/LuaClass.h"
#include "UI/ControlManager.h"
#include "UI/KeyNameTable.h"

namespace PLOQ {
// Nil without a control.
static LuaObject GetOrCreateTable(LuaState& state, Control* control) {
    // A control that is already released counts as none, so no new wrapper is attached to it. The
    // reference keeps a live one through both calls below.
    const RefPointer<Control> held = control && !control->IsReleased() ? control : nullptr;
    const LuaObject table = LuaControl::GetLuaObjectForControl(held.Get());
    return !held || table.IsTable() ? table : LuaControl::CreateLuaObjectForControl(state, *held);
}

static LuaObject GetBackground(ControlManager& manager, LuaArguments& arguments) {
    const LuaObject background = GetOrCreateTable(arguments.GetState(), &manager.GetMainRoot());
    // Its table holds those of its children, which would vanish with it.
    if (const LuaObject self = arguments.GetValue(1); self.IsTable())
        self.SetField("__background", background);
    return background;
}

static bool IsKeyPressed(ControlManager&, const String& name) {
    const Key key = KeyNameTable::GetCode(name);
    // An unknown name gives Key::None, which counts as not pressed and never reaches the window.
    return key != Key::None && Window::IsKeyDown(key);
}

static std::tuple<bool, bool, bool> GetModifiers(ControlManager& manager) {
    const int held = manager.GetModifiers();
    // Each mask result becomes a bool: with only Shift held, the script receives false, true,
    // false.
    return {held & CtrlModifier, held & ShiftModifier, held & AltModifier};
}

// The functions keep a reference to the state, which must outlive them.
void RegisterControlManagerClass(LuaState& state) {
    RegisterClass(state, "ControlManager", "Object")
        .ForbidNew()
        .Add("GetBackground", GetBackground)
        .Add("GetKeyboardFocus",
             [&state](ControlManager& manager) { return GetOrCreateTable(state, manager.GetFocusControl()); })
        .Add(
            "GetWindow",
            [&state](ControlManager& manager) { return LuaWindow::GetLuaObjectForWindow(state, &manager.GetWindow()); })
        .Add("IsKeyPressed", IsKeyPressed)
        .Add("GetModifiers", GetModifiers);
}
}
