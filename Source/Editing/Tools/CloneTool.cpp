/*
 * Attaching, a click and the end of a rubber band all lead to ApplyTo, which builds copies of the
 * parts' bricks and hands them to the carrying tool, naming this tool as the one to return to.
 */
#include "Editing/Tools/CloneTool.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "View/PrimitiveElementBrick.h"

namespace PLOQ {
void CloneTool::ApplyTo(const Parts& parts) {
    ClickStickTool::Items copies;
    CreatePrimitiveElementBricks(parts, copies);
    // With no copies, as after OnDetached has cleared the selection, no carrying starts and this
    // tool isn't replaced.
    if (!copies.IsEmpty())
        GetClickStickTool().Carry(std::move(copies), ClickStickTool::Source::Copies, this);
}

void CloneTool::CloneSelection() {
    ApplyTo(GetSceneControl()->GetSelection().GetParts());
}

void CloneTool::OnAttached(BrickConnectSceneControl* control) {
    SelectionTool::OnAttached(control);
    CloneSelection();
}

void CloneTool::OnDetached(BrickConnectSceneControl* control) {
    // First, or the end of a press would clone it.
    control->GetSelection().ClearSelection();
    SelectionTool::OnDetached(control);
}

void CloneTool::OnPickClicked() {
    if (GetSceneControl()->GetSelection().IsEmpty())
        ApplyTo({GetPressedElement()->GetPart()});
    else
        CloneSelection();
}
}
