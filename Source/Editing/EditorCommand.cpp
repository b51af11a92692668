/*
 * Keeps a command enabled only while its control exists, is not loading and meets the condition,
 * by observing both the control and its undo history.
 */
#include "Editing/EditorCommand.h"
#include "Editing/SceneSelection.h"

namespace PLOQ {
bool EditorCommand::HasBricks(const BrickConnectSceneControl& control) {
    return !control.IsSceneEmpty();
}

bool EditorCommand::HasSelection(const BrickConnectSceneControl& control) {
    return !control.GetSelection().IsEmpty();
}

EditorCommand::EditorCommand(BrickConnectSceneControl& control, Condition condition, std::function<void()> work)
    : isPossible(std::move(condition)), action(std::move(work)) {
    BrickConnectSceneControlObserver::SetSubject(&control);
    UndoManagerObserver::SetSubject(&control.GetUndoManager());
    UpdateEnable();
}

void EditorCommand::Do() {
    // Asks again right before the work, because the condition may depend on something that sends
    // no notice.
    UpdateEnable();
    if (GetEnable())
        action();
}

void EditorCommand::UpdateEnable() {
    const BrickConnectSceneControl* control = BrickConnectSceneControlObserver::GetSubject();
    // The null test must come first, since there is no subject once the control has gone.
    SetEnable(control && !control->IsLoading() && isPossible(*control));
}

void EditorCommand::OnFinalRelease() {
    Command::OnFinalRelease();
    BrickConnectSceneControlObserver::OnFinalRelease();
    UndoManagerObserver::OnFinalRelease();
}
}
