#pragma once
#include "Foundation/RefPointer.h"
#include "Scripting/LuaObject.h"

// How the program meets its scripts:
//
//     const RefPointer<LuaScriptManager> scripts(new LuaScriptManager);
//     RegisterScriptClasses(*scripts, controlManager);
//     RegisterLuaCommand(scripts->GetLuaState(), "QMZ.commands.editMode", "undo", *undo);
//     scripts->Load("Scripts/QMZ.xml");
//
// Tables on a path are made where they are missing. Objects of other kinds go through RegisterLuaObject.
namespace PLOQ {
class Command;
class Control;
class ControlManager;
class LuaScriptManager;
class Menu;

// The table "base", all script classes of this room, and the global "controlManager". Let go of the scripts before the
// control manager is closed.
void RegisterScriptClasses(LuaScriptManager& scripts, ControlManager& manager);

// The control's table, which is made when it has none; nil for null. Its class is the one that suits the control best,
// such as "MatrixControl" or "ButtonControl", unless `className` names one that is derived from that.
LuaObject ExposeControl(LuaState& state, Control* control, const char* className = nullptr);
// These store the table under `key`, and answer it. The object then lives as long as the state.
LuaObject RegisterLuaControl(LuaState& state, const AString& tablePath, const AString& key, Control& control,
                             const char* className = nullptr);
LuaObject RegisterLuaCommand(LuaState& state, const AString& tablePath, const AString& key, Command& command);
// In the state of the script manager; without one it does nothing and answers nil.
LuaObject RegisterLuaControl(const AString& tablePath, const AString& key, Control& control);

// The menu that the layout's child Menu describes, or the layout itself when it has no such child. Paths of commands
// count from `environment`, or from the globals. Null when there is no such layout.
RefPointer<Menu> BuildMenuFromLayout(LuaScriptManager& scripts, const String& layoutName,
                                     const LuaObject& environment = {});
}
