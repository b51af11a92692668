/*
 * Turns presses, clicks and rubber bands, which the base class reports through the OnPick and
 * OnRubberBand hooks, into changes of the scene's selection. Apart from that it tracks the element
 * under the mouse: mouse and scene events lead to SetHovered, which keeps the box, the tooltip
 * text and the redraw in step. Hovering never alters the selection. SetHovered needs the scene
 * control as soon as there is something to show or to take away, so it has to run while the tool
 * is attached.
 */
#include "Editing/Tools/SelectionTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/SelectionToolTooltipAugmentation.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "UI/ControlManager.h"
#include "View/MarkerMeshes.h"

namespace PLOQ {
SelectionTool::SelectionTool(ClickStickTool& carrier, CursorId shape, const BasicArray<Filter>& clickFilters)
    : ClickStickPickupTool(carrier, Unselected::Replaces, true), filters(clickFilters),
      tooltip(new SelectionToolTooltipAugmentation) {
    SetCursor(shape);
}

SelectionTool::~SelectionTool() = default;

bool SelectionTool::Initialise(BrickConnectSceneManager& sceneManager) {
    return hoverBox.Initialise(sceneManager, Color::Magenta());
}

void SelectionTool::OnAttached(BrickConnectSceneControl* control) {
    // The tooltip comes first, since RefreshHover at the end may already give it a text.
    tooltip->Attach(*control);
    ClickStickPickupTool::OnAttached(control);
    RefreshHover();
}

void SelectionTool::OnDetached(BrickConnectSceneControl* control) {
    // Taking the box and the text away goes through GetSceneControl(), so it comes before the base
    // class detaches.
    SetHovered(nullptr);
    tooltip->Detach();
    ClickStickPickupTool::OnDetached(control);
}

// --- The part under the mouse ---

PrimitiveElement* SelectionTool::FindElementUnderMouse() const {
    const BrickConnectSceneControl* control = GetSceneControl();
    if (!IsAttached() || !control->IsMouseInside() || control->GetManager().IsMouseLost())
        return nullptr;
    return control->GetPicker().PickPart(control->GetManager().GetMousePosition(*control)).element;
}

void SelectionTool::SetHovered(PrimitiveElement* element) {
    // With nothing before and nothing now, the control isn't touched. The same element again does
    // go on, because after a move its box must be built anew.
    if (!element && !hoveredElement)
        return;
    hoveredElement = element;
    hoverBox.Clear();
    if (element)
        hoverBox.Add(MakeBoundingBoxTransform(*element->GetPart(), BoxSize::Grown));
    tooltip->Describe(element, GetSceneControl()->GetSceneManager().GetDatabase());
    GetSceneControl()->RequestRedraw();
}

void SelectionTool::OnMouseMoved(Control& sender, const Vector2& point) {
    // Mouse moves are frequent, so the box and the text are rebuilt only when the element is
    // another one.
    if (PrimitiveElement* element = FindElementUnderMouse(); element != hoveredElement)
        SetHovered(element);
    ClickStickPickupTool::OnMouseMoved(sender, point);
}

void SelectionTool::OnSceneContentChanged() {
    // The base class hears of the change only if the pressed element has left this scene;
    // otherwise the press goes on.
    if (GetPressedElement() && GetPressedElement()->GetScene() != &GetSceneControl()->GetScene())
        ClickStickPickupTool::OnSceneContentChanged();
    RefreshHover();
}

void SelectionTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue&) {
    hoverBox.Queue(opaque);
}

// --- Selecting ---

void SelectionTool::ApplyTo(const Parts& parts) {
    if (!GetSceneControl())
        return;
    SceneSelection& selection = GetSceneControl()->GetSelection();
    // The list is put together in a copy, so the selection is set once and not part by part.
    Parts all = selection.GetParts();
    all.Append(parts);
    selection.SetSelection(all);
}

void SelectionTool::OnPickPressed() {
    hasPressedNothing = !GetPressedElement();
    if (hasPressedNothing)
        GetSceneControl()->GetSelection().ClearSelection();
}

void SelectionTool::OnPickClicked() {
    SceneSelection& selection = GetSceneControl()->GetSelection();
    if (filters.IsEmpty()) {
        selection.ToggleSelection(*GetPressedElement()->GetPart());
        return;
    }
    // The filters work on a copy that starts as the current selection. One that only narrows, if
    // it came first, would therefore pick among the selected parts and not the whole scene.
    Parts parts = selection.GetParts();
    for (const Filter filter : filters)
        filter(*GetPressedElement(), parts);
    selection.SetSelection(parts);
}

void SelectionTool::OnRubberBandBegin() {
    // Lowers the flag so that the release doesn't clear what the band has selected.
    hasPressedNothing = false;
}

void SelectionTool::OnRubberBandChanged() {
    // Most moves of the band change nothing, and panels describe the selection anew whenever they hear of it.
    if (SceneSelection& selection = GetSceneControl()->GetSelection(); selection.GetParts() != GetBandParts())
        selection.SetSelection(GetBandParts());
}

void SelectionTool::OnPickReleased() {
    // The flag is reset as it is read, so it can't carry over to a later release. It is still set
    // only if the press hit nothing and no band began.
    if (std::exchange(hasPressedNothing, false))
        GetSceneControl()->GetSelection().ClearSelection();
}
}
