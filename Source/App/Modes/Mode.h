#pragma once
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"

namespace PLOQ {
class BrickConnectSceneControl;
class BrickConnectSceneManager;
class Command;
class Control;
class ControlManager;
class LuaScriptManager;
class LuaState;
class ProgressBarDialog;

// What all modes work with. The shell keeps it alive longer than them, except for the scripts, which end first.
struct Workspace {
    ControlManager& controls;
    BrickConnectSceneManager& sceneManager;
    BrickConnectSceneControl& sceneControl;
    LuaScriptManager& scripts;
    ProgressBarDialog& progressDialog;

    LuaState& GetLuaState() const;
};

// One way of working with the model, with its own controls, commands and menu. In their order:
//
//     Create()              makes controls and commands, and publishes them; the scripts haven't run yet
//     OnScriptsCreated()    the layouts stand
//     Enter(), Leave()      any number of times, by the ModeSwitch
class Mode : public virtual Object {
public:
    // `scriptName` is its key in QMZ.controls and QMZ.commands.
    Mode(const Workspace& shared, const char* scriptName, const char* menuLayoutName)
        : workspace(shared), name(scriptName), menuLayout(menuLayoutName) {}

    const Workspace& GetWorkspace() const { return workspace; }
    const char* GetName() const { return name; }
    const char* GetMenuLayout() const { return menuLayout; }

    // Both are false when the program can't go on.
    [[nodiscard]] virtual bool Create() = 0;
    [[nodiscard]] virtual bool OnScriptsCreated() { return true; }
    virtual void Enter() = 0;
    virtual void Leave() = 0;

    // Scripts find them as QMZ.commands.NAME.KEY and QMZ.controls.NAME.KEY. They live as long as the scripts.
    void Publish(const char* key, const RefPointer<Command>& command) const;
    void Publish(const char* key, Control& control) const;

protected:
    const Workspace workspace;

private:
    const char* const name;
    const char* const menuLayout;
};
}
