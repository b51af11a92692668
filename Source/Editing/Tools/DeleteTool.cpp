#include "Editing/Tools/DeleteTool.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"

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
    GetSceneControl()->GetEdits().DeleteSelection();
}
}
