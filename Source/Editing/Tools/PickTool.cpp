/*
 * Runs a state machine on the mouse events of its own scene control. A press picks an element and
 * so decides between dragging a part and drawing a band; moves advance the state, and a release or
 * the detaching leads to EndPress, which goes back to Idle. As a hook may drop the last reference
 * to the tool, the handlers of press, move and release hold one while they run.
 */
#include "Editing/Tools/PickTool.h"
#include "Editing/ScenePicker.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include <unordered_map>

namespace PLOQ {
PickTool::PickTool(bool newCursorFlag) : BrickConnectSceneControlTool(newCursorFlag) {}

PickTool::~PickTool() = default;

bool PickTool::IsDrag(const Vector2& way) {
    // The longer axis decides: a way of (3, -3) is no drag yet, (4, 0) is one.
    return Max(Abs(way.x), Abs(way.y)) > 3;
}

bool PickTool::IsBand(const Vector2& size) {
    // A size of (40, 1) is a drag but no band, (40, 2) is both.
    return IsDrag(size) && Min(Abs(size.x), Abs(size.y)) > 1;
}

// Counts the hits of each part and adds the part when the count reaches its number of elements. A
// part of three elements is added at its third hit, and left out with two. The order is thus that
// of the last element found of each part. This relies on an element being listed no more than
// once.
static PickTool::Parts GetWholeParts(const Scene::OrderedHits& hits) {
    PickTool::Parts parts;
    std::unordered_map<const Part*, unsigned> found;
    for (const Scene::PrimitiveElementWithDistance& hit : hits) {
        Part* part = hit.element->GetPart();
        const unsigned count = part->GetElements().Size();
        if (count == 1 || ++found[part] == count)
            parts.PushBack(part);
    }
    return parts;
}

PrimitiveElement* PickTool::Pick(const Vector2& point, Vector3& hitPoint) const {
    const PickedPart picked = GetSceneControl()->GetPicker().PickPart(point, {pickRestriction, extraCandidates});
    hitPoint = picked.point;
    return picked.element;
}

void PickTool::OnMousePressed(Control& sender, const Vector2& point, int button) {
    if (!IsOwnControl(sender) || button != LeftButton)
        return;
    const RefPointer<PickTool> kept(this);
    pressPoint = point;
    band = Rect(point, 0, 0);
    pressedElement = Pick(point, pressedHitPoint);
    state = pressedElement ? State::PressedOnPart : State::PressedOnNothing;
    OnPickPressed();
}

void PickTool::OnMouseMoved(Control& sender, const Vector2& point) {
    if (!IsOwnControl(sender) || state == State::Idle || !sender.IsButtonPressed(LeftButton) ||
        sender.GetManager().IsMouseLost())
        return;
    const RefPointer<PickTool> kept(this);
    band.Set(pressPoint.x, pressPoint.y, point.x, point.y);
    band.Normalize();
    if (state == State::PressedOnPart || state == State::DraggingPart)
        DragPart();
    else
        DragBand();
}

void PickTool::DragPart() {
    // The state stays when the mouse comes back near the press point, so the hook goes on being
    // called there.
    if (IsDrag(band.Size()))
        state = State::DraggingPart;
    if (state == State::DraggingPart && pressedElement)
        OnPickDragged();
}

void PickTool::DragBand() {
    BrickConnectSceneControl& control = *GetSceneControl();
    // The capture is asked for last, and only for a real band. If it is refused, the state stays
    // and the next move tries again.
    if (state == State::PressedOnNothing && IsBand(band.Size()) && control.CaptureMouse()) {
        state = State::Banding;
        OnRubberBandBegin();
    }
    if (state != State::Banding)
        return;
    // A band that has shrunk to a line holds no parts, but the gesture goes on and can grow again.
    bandParts = IsBand(band.Size()) ? GetWholeParts(control.GetPicker().PickRectangle(band)) : Parts();
    control.RequestRedraw();
    OnRubberBandChanged();
}

void PickTool::OnMouseReleased(Control& sender, const Vector2& point, int button) {
    if (!IsOwnControl(sender) || button != LeftButton)
        return;
    const RefPointer<PickTool> kept(this);
    // The state isn't asked: a drag that ends on the element where it began also counts as a
    // click.
    if (Vector3 hitPoint;
        pressedElement && !sender.GetManager().IsMouseLost() && Pick(point, hitPoint) == pressedElement)
        OnPickClicked();
    EndPress();
}

void PickTool::EndPress() {
    pressedElement = nullptr;
    // The state must still be Banding here, because OnCaptureLost tells of the band's end only
    // then. It leaves PressedOnNothing, so OnPickReleased still follows below.
    if (state == State::Banding)
        GetSceneControl()->ReleaseMouse();
    // Idle is set before the hook runs, so that an EndPress from within the hook doesn't tell of
    // the release again.
    if (std::exchange(state, State::Idle) != State::Idle)
        OnPickReleased();
}

void PickTool::OnCaptureLost(Control& sender) {
    if (!IsOwnControl(sender) || state != State::Banding)
        return;
    state = State::PressedOnNothing;
    GetSceneControl()->RequestRedraw();
    OnRubberBandEnd();
}

void PickTool::OnSceneContentChanged() {
    pressedElement = nullptr;
}

void PickTool::OnDetached(BrickConnectSceneControl* control) {
    bandParts.Clear();
    // Before the base detaches, since ReleaseMouse and the hooks need the scene control.
    EndPress();
    BrickConnectSceneControlTool::OnDetached(control);
}

void PickTool::OnRender2D(Render&, ControlDrawContext& context) {
    if (state != State::Banding)
        return;
    const Vector2 corners[] = {band.Position(), band.CornerX1Y0(), band.CornerX1Y1(), band.CornerX0Y1()};
    // The remainder closes the outline: the last line runs from corner 3 to corner 0.
    for (int i = 0; i < 4; ++i)
        context.DrawLine(corners[i], corners[(i + 1) % 4], Color::Black());
}

void PickTool::SetPickLists(const Parts& onlyParts, const Bricks& extraBricks) {
    pickRestriction = onlyParts;
    extraCandidates = extraBricks;
}

template <class T> static void RemoveUnordered(BasicArray<RefPointer<T>>& list, const T* item) {
    if (const auto place = std::find(list.begin(), list.end(), item); place != list.end())
        list.RemoveUnordered(place);
}

void PickTool::RemoveFromPickLists(const Part& part) {
    RemoveUnordered(pickRestriction, &part);
}

void PickTool::RemoveFromPickLists(const Brick& brick) {
    for (const RefPointer<Part>& part : brick.GetParts())
        RemoveFromPickLists(*part);
    RemoveUnordered(extraCandidates, &brick);
}
}
