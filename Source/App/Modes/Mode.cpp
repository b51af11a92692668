/*
 * Makes a mode's commands and controls known to the scripts under its own name.
 */
#include "App/Modes/Mode.h"
#include "Foundation/Command.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/LuaScriptManager.h"

namespace PLOQ {
LuaState& Workspace::GetLuaState() const {
    return scripts.GetLuaState();
}

// With the name viewMode and the key nextSky, this becomes QMZ.commands.viewMode.nextSky.
void Mode::Publish(const char* key, const RefPointer<Command>& command) const {
    RegisterLuaCommand(workspace.GetLuaState(), AString("QMZ.commands.") + name, key, *command);
}

void Mode::Publish(const char* key, Control& control) const {
    RegisterLuaControl(workspace.GetLuaState(), AString("QMZ.controls.") + name, key, control);
}
}
