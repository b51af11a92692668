/*
 * Opens the scene manager, the tools and the scene control to Lua. Calls from scripts reach the
 * native objects through registered classes, and a change of scene or tool travels back through an
 * observer that scripts can create. Most changes of tool wait until the program is free, and are
 * then checked again against the state of that moment. Tool has to be registered before HingeTool,
 * which derives from it.
 */
#include "App/Modes/EditorScriptClasses.h"
#include "App/Modes/Mode.h"
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneRenderer.h"
#include "Editing/Tools/HingeTool.h"
#include "ScriptedUI/NewsForScripts.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/AdapterBindableLuaObject.h"
#include "Scripting/LuaClass.h"

namespace PLOQ {
using Tool = BrickConnectSceneControlTool;
using Manager = BrickConnectSceneManager;
using SceneControl = BrickConnectSceneControl;

// A tool that works for another passes for that one.
static LuaObject ExposeTool(LuaState& state, Tool* tool) {
    // No tool is passed on as null, so scripts can also hear that a tool was put away.
    return ExposeObject(state, tool ? tool->GetTool() : nullptr, "Tool");
}

namespace {
// Joins a Lua object to the scene manager's news. When the Lua side lets go it detaches, so no
// later news is sent to an object that is no longer bound.
class LuaSceneManagerObserver : public BindableLuaObject, public BrickConnectSceneManagerObserver {
    void OnUnbound() override { Detach(); }
    void OnSceneChanged(SceneControl* previous, SceneControl* current) override {
        const NewsForScripts news;
        // Without a state there is no script to tell, and the news is dropped.
        if (LuaState* state = GetLuaState())
            CallLuaMethod("OnSceneChanged", ExposeControl(*state, previous), ExposeControl(*state, current));
    }
    void OnToolChanged(Tool* previous, Tool* current) override {
        const NewsForScripts news;
        if (LuaState* state = GetLuaState())
            CallLuaMethod("OnToolChanged", ExposeTool(*state, previous), ExposeTool(*state, current));
    }
};
}

static void ChooseTool(Manager& manager, Tool* tool) {
    // Outside Build there is no default tool, and no other.
    if (!manager.GetDefaultTool() || !manager.GetSceneControl())
        return;
    // The keys must go to the scene for the tool to hear them. For a tool that is already current,
    // this is the part that still matters.
    manager.GetSceneControl()->SetKeyboardFocus(true);
    manager.SetCurrentTool(tool);
}

static void RegisterSceneManager(LuaState& state, Manager& sceneManager) {
    RegisterClass(state, "Tool", "Object").ForbidNew();
    RegisterClass(state, "SceneManager", "Object")
        .ForbidNew()
        .Add("GetCurrentTool",
             [](LuaState& lua, Manager& manager) { return ExposeTool(lua, manager.GetCurrentTool()); })
        .Add("SetCurrentTool",
             [](LuaState& lua, Manager& manager, Tool* tool) {
                 // A script that only repeats what it has heard must not take a later choice back.
                 if (tool == manager.GetCurrentTool())
                     return ChooseTool(manager, tool);
                 // The pointer keeps the tool alive until the action runs; null stays null.
                 // ChooseTool makes its checks only then, so if the mode has been left in the
                 // meantime, the request does nothing.
                 DoWhenProgramIsFree(lua,
                                     [&manager, held = RefPointer<Tool>(tool)] { ChooseTool(manager, held.Get()); });
             })
        .Add("SetDefaultTool", [](LuaState& lua, Manager& manager, Tool* tool) {
            // Also deferred, and with the tool held, but without ChooseTool's checks: this sets
            // the very default that they ask for.
            DoWhenProgramIsFree(lua, [&manager, held = RefPointer<Tool>(tool)] { manager.SetDefaultTool(held.Get()); });
        });
    RegisterLuaObject(state, "QMZ", "sceneManager", sceneManager, "SceneManager");
    RegisterClass(state, "SceneManagerObserver", "Object").Add("Create", [&sceneManager](const NewInstance& self) {
        const RefPointer<LuaSceneManagerObserver> observer(new LuaSceneManagerObserver);
        // Bound before it gets its subject, so that any news finds a Lua object to go to.
        observer->Bind(self);
        observer->SetSubject(&sceneManager);
    });
}

static void RegisterHingeTool(LuaState& state) {
    LuaClass toolClass = RegisterClass(state, "HingeTool", "Tool");
    // One line for each row of the hinge panel, where row 0 has no number and row 1 has the suffix
    // 2. A larger RowCount needs more lines here, as the missing names would be null.
    const char* const names[HingePanel::RowCount][3] = {
        {"SetMinusButton", "SetPlusButton", "SetTextInputControl"},
        {"SetMinusButton2", "SetPlusButton2", "SetTextInputControl2"},
        {"SetMinusButton3", "SetPlusButton3", "SetTextInputControl3"},
    };
    for (int row = 0; row < HingePanel::RowCount; ++row) {
        const auto [minus, plus, field] = names[row];
        // Each function copies the row, so it keeps its own after the loop has moved on:
        // SetPlusButton2 always acts on row 1.
        toolClass.Add(minus, [row](HingeTool& tool, Control* button) { tool.GetPanel().SetMinusButton(row, button); })
            .Add(plus, [row](HingeTool& tool, Control* button) { tool.GetPanel().SetPlusButton(row, button); })
            .Add(field,
                 [row](HingeTool& tool, TextInputControl* input) { tool.GetPanel().SetTextInputControl(row, input); });
    }
}

static void RegisterSceneControl(LuaState& state, SceneControl& sceneControl) {
    RegisterClass(state, "SceneControl", "Control")
        .ForbidNew()
        .Add("RotateCamera", [](SceneControl& control, float angle) { control.GetCamera().RotateCamera(angle); })
        .Add("TiltCamera", [](SceneControl& control, float angle) { control.GetCamera().TiltCamera(angle); })
        .Add("ZoomCamera",
             [](SceneControl& control, float share) {
                 SceneCamera& camera = control.GetCamera();
                 // The script gives a share of the distance to the target, not a length. At a
                 // distance of 50, a share of 0.1 zooms by 5, and from 10 by 1, so steps get finer
                 // close up.
                 camera.ZoomCamera(share * Vector3::Distance(camera.GetCameraPosition(), camera.GetCameraTarget()));
             })
        .Add("FitCameraToScene", [](SceneControl& control) { control.GetCamera().FitCameraToScene(); })
        .Add("SetBackgroundColor", [](SceneControl& control, float red, float green, float blue) {
            control.GetRenderer().SetBackgroundColor(Color(red, green, blue, 1));
        });
    RegisterLuaControl(state, "QMZ.controls", "sceneControl", sceneControl, "SceneControl");
}

void RegisterEditorScriptClasses(const Workspace& workspace) {
    // Comes first because it registers Tool, the base class that the hinge tool's class names.
    RegisterSceneManager(workspace.GetLuaState(), workspace.sceneManager);
    RegisterHingeTool(workspace.GetLuaState());
    RegisterSceneControl(workspace.GetLuaState(), workspace.sceneControl);
}
}
