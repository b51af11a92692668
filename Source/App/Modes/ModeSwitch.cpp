/*
 * Changes between the modes, so that one is left before the next is entered. The modes are added
 * first and get their menus once the scripts have made the layouts, which is to come before the
 * first one is entered. Commands and GoBack() end up in Enter(), which keeps the toggles, the menu
 * bar and the scripts in step with the present mode.
 */
#include "App/Modes/ModeSwitch.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Program/FunctionCommand.h"
#include "ScriptedUI/NewsForScripts.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/LuaCall.h"
#include "Scripting/LuaScriptManager.h"
#include "UI/ControlManager.h"

namespace PLOQ {
ModeSwitch::ModeSwitch(const Workspace& shared) : workspace(shared) {}

ModeSwitch::~ModeSwitch() {
    if (current)
        current->Leave();
    // Scripts can have a tool in any mode. It tells the commands as it ends, so their modes must still be there.
    workspace.sceneManager.SetDefaultTool(nullptr);
    workspace.sceneManager.SetCurrentTool(nullptr);
    // Others can still hold these commands, which call back into this object.
    for (const Entry& entry : entries)
        entry.command->SetEnable(false);
}

bool ModeSwitch::Add(const RefPointer<Mode>& mode, const char* commandName) {
    const auto enter = [this, &entered = *mode] {
        if (!workspace.sceneControl.IsLoading())
            Enter(entered);
    };
    entries.PushBack({mode, new FunctionCommand(enter, Toggleable::Yes), nullptr});
    RegisterLuaCommand(workspace.GetLuaState(), "QMZ.commands", commandName, *entries.Back().command);
    return mode->Create();
}

bool ModeSwitch::OnScriptsCreated() {
    // All modes must be ready before a menu is built; the first failure ends it without menus.
    for (const Entry& entry : entries)
        if (!entry.mode->OnScriptsCreated())
            return false;
    for (Entry& entry : entries)
        entry.menu = BuildMenuFromLayout(workspace.scripts, entry.mode->GetMenuLayout());
    return true;
}

void ModeSwitch::EnterFirst() {
    Enter(*entries.Front().mode);
}

void ModeSwitch::GoBack() {
    if (previous)
        Enter(*previous);
}

void ModeSwitch::Enter(Mode& mode) {
    if (&mode == current)
        return;
    const NewsForScripts news;
    if (current)
        current->Leave();
    // After going from A to B, GoBack() enters A and makes B the previous one, so calling it again
    // returns to B.
    previous = std::exchange(current, &mode);
    for (const Entry& entry : entries) {
        entry.command->SetToggled(entry.mode.Get() == &mode);
        if (entry.mode.Get() == &mode)
            workspace.controls.GetWindow().SetMenuBar(entry.menu);
    }
    // Before the mode begins, so that it finds the 3D view in its new size.
    LuaCall(workspace.GetLuaState().GetGlobal("QMZ"), "ShowMode").Run(mode.GetName());
    mode.Enter();
}
}
