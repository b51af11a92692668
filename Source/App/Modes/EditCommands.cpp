#include "App/Modes/EditCommands.h"
#include "App/Modes/EditMode.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/EditorCommand.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "Model/Brick.h"
#include "Model/Part.h"
#include "View/PrimitiveElementBrick.h"

namespace PLOQ {
EditCommands::EditCommands(EditMode& owner) : mode(owner), control(owner.GetWorkspace().sceneControl) {}

EditCommands::~EditCommands() = default;

void EditCommands::Create() {
    const auto add = [&](const char* key, EditorCommand::Condition condition, std::function<void()> action) {
        mode.Publish(key, new EditorCommand(control, std::move(condition), std::move(action)));
    };
    UndoManager& history = control.GetUndoManager();
    add("undo", [&history](auto&) { return history.CanUndo(); }, [&history] { history.Undo(); });
    add("redo", [&history](auto&) { return history.CanRedo(); }, [&history] { history.Redo(); });
    add("cut", EditorCommand::HasSelection, [this] { Cut(); });
    add("copy", EditorCommand::HasSelection, [this] { Copy(); });
    add("delete", EditorCommand::HasSelection, [this] { Delete(); });
    add("selectAll", EditorCommand::HasBricks, [this] { control.GetSelection().SelectAll(); });
    add("invertSelection", EditorCommand::HasBricks, [this] { InvertSelection(); });
}

void EditCommands::Cut() {
    const SceneEdits::Parts selected = control.GetSelection().GetParts();
    clipBoard = control.GetEdits().CutParts(selected);
}

void EditCommands::Copy() {
    clipBoard.Clear();
    CreatePrimitiveElementBricks(control.GetSelection().GetParts(), clipBoard);
}

void EditCommands::Delete() {
    control.GetEdits().DeleteSelection();
    if (control.IsSceneEmpty())
        control.GetCamera().FitCameraToScene();
}

void EditCommands::InvertSelection() {
    SceneEdits::Parts others;
    for (const RefPointer<Brick>& brick : control.GetScene().GetBricks())
        for (const RefPointer<Part>& part : brick->GetParts())
            if (!control.GetSelection().Contains(*part) && !part->IsHidden())
                others.PushBack(part);
    control.GetSelection().SetSelection(others);
}
}
