#include "Editing/Tools/DeleteTool.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "UI/ControlManager.h"

namespace PLOQ {
void DeleteTool::OnAttached(BrickConnectSceneControl* control) {
    SelectionTool::OnAttached(control);
    control->GetEdits().DeleteSelection();
}

void DeleteTool::OnDetached(BrickConnectSceneControl* control) {
    // First, so that a band that is given up deletes nothing.
    control->GetSelection().ClearSelection();
    SelectionTool::OnDetached(control);
}

void DeleteTool::ApplyTo(const Parts& parts) {
    if (IsAttached())
        GetSceneControl()->GetEdits().RemoveParts(parts);
}

void DeleteTool::OnPickClicked() {
    // A selection goes in its place, with the release.
    if (GetSceneControl()->GetSelection().IsEmpty())
        ApplyTo({GetPressedElement()->GetPart()});
}

void DeleteTool::OnPickReleased() {
    BrickConnectSceneControl& control = *GetSceneControl();
    // A band that another window has cut short is not the one that the user meant.
    if (control.GetManager().IsMouseLost())
        control.GetSelection().ClearSelection();
    else
        control.GetEdits().DeleteSelection();
}
}
