/*
 * Takes bricks out of view by handing them to the scene's selection, which does the hiding.
 * Attaching, a click, the end of a band and ApplyTo all lead to HideParts, so a part stands for
 * its whole brick whichever way it came.
 */
#include "Editing/Tools/HideTool.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/HideToolControl.h"
#include "Model/Brick.h"
#include "Model/PartSelection.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
HideTool::HideTool(ClickStickTool& carrier) : SelectionTool(carrier, CursorId::Hide) {}

HideTool::~HideTool() = default;

void HideTool::OnAttached(BrickConnectSceneControl* control) {
    SelectionTool::OnAttached(control);
    // Attaching happens again on later choices of the tool, but one button is enough.
    if (!unhideButton)
        unhideButton = new HideToolControl(*control);
    HideParts(control->GetSelection().GetParts());
}

void HideTool::ApplyTo(const Parts& parts) {
    if (IsAttached())
        HideParts(parts);
}

void HideTool::OnPickClicked() {
    HideParts({GetPressedElement()->GetPart()});
}

void HideTool::OnPickReleased() {
    HideParts(GetSceneControl()->GetSelection().GetParts());
}

void HideTool::HideParts(const Parts& parts) const {
    Bricks bricks;
    CollectBricksOfParts(parts, bricks);
    GetSceneControl()->GetSelection().HideParts(bricks);
}
}
