/*
 * Turns a drag on a part into a call of the carrying tool's PickUp, with the parts to take, the
 * pressed element and point, and this tool as the one to come back to.
 */
#include "Editing/Tools/ClickStickPickupTool.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "UI/ControlManager.h"

namespace PLOQ {
ClickStickPickupTool::ClickStickPickupTool(ClickStickTool& carrier, Unselected rule, bool newCursorFlag)
    : PickTool(newCursorFlag), clickStickTool(&carrier), unselected(rule) {}

ClickStickPickupTool::~ClickStickPickupTool() = default;

void ClickStickPickupTool::OnPickDragged() {
    const SceneSelection& selection = GetSceneControl()->GetSelection();
    Part& part = *GetPressedElement()->GetPart();
    Parts parts;
    // A selected part brings the selection, without being added twice. One that isn't selected
    // goes alone, or under Joins is added after the selected parts.
    if (selection.Contains(part) || unselected == Unselected::Joins)
        parts = selection.GetParts();
    if (!selection.Contains(part))
        parts.PushBack(&part);

    const int modifiers = GetSceneControl()->GetManager().GetModifiers();
    clickStickTool->PickUp({.parts = std::move(parts),
                            .element = GetPressedElement(),
                            .point = GetPressedHitPoint(),
                            .takesCopies = (modifiers & ShiftModifier) != 0,
                            .lead = modifiers & AltModifier ? Scene::Lead::Only : Scene::Lead::First},
                           this);
}
}
