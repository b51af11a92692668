/*
 * Builds the edit commands over the scene control of one workspace and keeps the clipboard that
 * some of them share. Create pairs each action with the condition that enables it and publishes
 * both under a key. Cut and Copy fill the clipboard, and Paste gives its bricks to the click-stick
 * tool to carry. Create must run before Cut or Copy, since both refresh the paste command that it
 * makes.
 */
#include "App/Modes/EditCommands.h"
#include "App/Modes/EditMode.h"
#include "App/Modes/EditTools.h"
#include "App/Modes/PickupBricksObserver.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/EditorCommand.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Model/Brick.h"
#include "Model/Part.h"
#include "Program/ModelFileDialogs.h"
#include "Program/ModelLoading.h"
#include "UI/ControlManager.h"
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
    // Kept in a member, unlike the others, because its condition reads the clipboard: Cut and Copy
    // have to tell it when that changes.
    paste = new EditorCommand(control, [this](auto&) { return !clipBoard.IsEmpty(); }, [this] { Paste(); });
    mode.Publish("paste", paste);
    add("import", [](auto&) { return true; }, [this] { Import(); });
    add("delete", EditorCommand::HasSelection, [this] { Delete(); });
    add("selectAll", EditorCommand::HasBricks, [this] { control.GetSelection().SelectAll(); });
    add("invertSelection", EditorCommand::HasBricks, [this] { InvertSelection(); });
}

void EditCommands::Cut() {
    const SceneEdits::Parts selected = control.GetSelection().GetParts();
    clipBoard = control.GetEdits().CutParts(selected);
    paste->UpdateEnable();
}

void EditCommands::Copy() {
    // Emptied first, so that only what is selected now is on the clipboard.
    clipBoard.Clear();
    CreatePrimitiveElementBricks(control.GetSelection().GetParts(), clipBoard);
    paste->UpdateEnable();
}

void EditCommands::Paste() {
    // Nothing here empties the clipboard, so the same bricks can be pasted again.
    mode.GetTools().GetClickStickTool().Carry(clipBoard, ClickStickTool::Source::Copies);
    control.SetKeyboardFocus(true);
}

void EditCommands::Import() {
    const Path file = AskForModelFile("ImportTitle", control.GetManager().GetWindow());
    const RefPointer<StorageScene2> model(new StorageScene2);
    // An empty path means that no file was chosen, and loading isn't tried. A model that loads
    // goes to the tools by way of the pickup observer.
    if (!file.IsEmpty() && LoadModelFile(file, *model, control.GetSceneManager().GetDatabase(), LoadErrors::Show))
        mode.GetTools().GetPickupObserver().OnModelItemPressed(*model);
}

void EditCommands::Delete() {
    control.GetEdits().DeleteSelection();
    // The camera moves only when nothing is left; after any other deletion the view stays as it
    // was.
    if (control.IsSceneEmpty())
        control.GetCamera().FitCameraToScene();
}

void EditCommands::InvertSelection() {
    // Gathered in full before the selection is replaced, as Contains must ask the old one
    // throughout. Hidden parts are left out: of five parts with two selected and one hidden, the
    // other two become the selection.
    SceneEdits::Parts others;
    for (const RefPointer<Brick>& brick : control.GetScene().GetBricks())
        for (const RefPointer<Part>& part : brick->GetParts())
            if (!control.GetSelection().Contains(*part) && !part->IsHidden())
                others.PushBack(part);
    control.GetSelection().SetSelection(others);
}
}
