/*
 * Ties the edit mode's tools, panels and commands to its life cycle. Create makes the tools before
 * the panels, which connect themselves to them, and the commands last. Enter gives the shared
 * scene manager a default tool and starts watching the keyboard focus; Leave undoes both.
 */
#include "App/Modes/EditMode.h"
#include "App/Modes/EditCommands.h"
#include "App/Modes/EditPanels.h"
#include "App/Modes/EditTools.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneSelection.h"
#include "UI/ControlManager.h"

namespace PLOQ {
// The base comes first, so the three helpers can already ask for the workspace in their
// constructors.
EditMode::EditMode(const Workspace& shared)
    : Mode(shared, "editMode", "EditModeMenu"), tools(new EditTools(*this)), panels(new EditPanels(*this)),
      commands(new EditCommands(*this)) {}

EditMode::~EditMode() = default;

bool EditMode::Create() {
    if (!tools->Create() || !panels->Create())
        return false;
    commands->Create();
    return true;
}

bool EditMode::OnScriptsCreated() {
    return panels->OnScriptsCreated();
}

void EditMode::Enter() {
    workspace.sceneControl.GetSelection().UnhideAll();
    workspace.sceneManager.SetDefaultTool(tools->GetDefaultTool());
    workspace.sceneControl.SetKeyboardFocus(true);
    SetSubject(&workspace.controls);
}

// A field that hides, or is covered or disabled, leaves the focus to nobody, and the tools would hear no more keys.
void EditMode::OnManagerKeyboardFocusChanged(FocusReason, Control*, Control*, int) {
    if (!workspace.controls.GetFocusOrParkedControl())
        workspace.sceneControl.SetKeyboardFocus(true);
}

void EditMode::Leave() {
    // Detached first, so that focus changes caused by the steps below no longer pull the focus
    // back to the scene.
    Detach();
    workspace.sceneManager.SetDefaultTool(nullptr);
    workspace.sceneManager.SetCurrentTool(nullptr);
    workspace.sceneControl.SetCursor(CursorId::Pointer);
}
}
