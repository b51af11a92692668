/*
 * Replaces the selection with the clicked part, or hands over to the base class while Ctrl is
 * held. Focus and key events pass their modifiers to FollowCtrl, which keeps the flag that clicks
 * and ApplyTo go by and the cursor in step.
 */
#include "Editing/Tools/SingleSelectionTool.h"
#include "Editing/SceneSelection.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "UI/ControlManager.h"

namespace PLOQ {
void SingleSelectionTool::OnAttached(BrickConnectSceneControl* control) {
    SelectionTool::OnAttached(control);
    // Ctrl may be down already when the tool is chosen, and no key event would tell of it.
    FollowCtrl(control->GetManager().GetModifiers());
}

void SingleSelectionTool::FollowCtrl(int modifiers) {
    const bool isHeld = (modifiers & CtrlModifier) != 0;
    // The cursor is set only when the state flips, not at each key repeat.
    if (std::exchange(isCtrlHeld, isHeld) != isHeld)
        SetCursor(isHeld ? CursorId::SelectMultiple : CursorId::Pointer);
}

void SingleSelectionTool::ApplyTo(const Parts& parts) {
    if (isCtrlHeld)
        SelectionTool::ApplyTo(parts);
    else if (GetSceneControl())
        GetSceneControl()->GetSelection().SetSelection(parts);
}

void SingleSelectionTool::OnPickClicked() {
    if (isCtrlHeld)
        SelectionTool::OnPickClicked();
    else
        ApplyTo({GetPressedElement()->GetPart()});
}
}
