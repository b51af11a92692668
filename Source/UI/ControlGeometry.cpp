/*
 * Places and sizes controls, ties them to others by anchors, and converts points between their
 * units. Changes of position and size lead to LayOut, which applies anchors, whole pixels and size
 * limits, asks for redrawing and then reports through RectangleChanged. That report lays out the
 * dependents, which may go through the same steps in turn. Setters of limits and anchors store
 * their values first and then run LayOut with the present rectangle to have it corrected. Roots
 * are turned away, since the manager sizes them itself.
 */
#include "UI/Control.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
// The upper bound for what SetMaxSize accepts.
static constexpr float LargestSize = 33554432;
// Anchors that lead in a circle may never come to rest.
static constexpr unsigned DeepestLayout = 8;

bool Control::SetGeometry(const Vector2& newPosition, const Vector2& newSize) {
    // False only means that this is a root. True doesn't promise the requested rectangle, as
    // anchors and limits may have changed it on the way.
    if (isRoot)
        return false;
    if (newPosition != position || newSize != size)
        LayOut(newPosition, newSize, Relayout::WhenChanged);
    return true;
}

void Control::LayOut(Vector2 newPosition, Vector2 newSize, Relayout relayout) {
    // The depth counts the nested layouts of this one control. If A and B are anchored to each
    // other, A's layout leads to B's and back to A's; when eight are under way in one of them, the
    // next returns and the circle ends.
    if (isRoot || layoutDepth == DeepestLayout)
        return;
    for (const Axis axis : {Axis::X, Axis::Y}) {
        float &start = Along(newPosition, axis), &length = Along(newSize, axis);
        // The anchors may rewrite both values, so they come before rounding and limits, which then
        // hold for anchored controls too.
        anchors.Apply(axis, start, length);
        // A start that is not a number leaves the control where it is on this axis.
        start = std::isnan(start) ? Along(position, axis) : RoundToPixel(start);
        // The minimum is applied last. With limits of 100 and 200, a length of 250 becomes 200 and
        // one of 40 becomes 100.
        length = RoundToPixel(Max(Min(length, Along(maxSize, axis)), Along(minSize, axis)));
    }
    const bool hasMoved = newPosition != position, isResized = newSize != size;
    if (!hasMoved && !isResized && relayout == Relayout::WhenChanged)
        return;

    // Observers called further down may let go of the control.
    const HeldControl held(this);
    const ScopedValue depth(layoutDepth, layoutDepth + 1);
    // Has to be asked before the position and size change: a control that moves out of sight must
    // still be wiped from its old place.
    const bool wasInSight = IsVisibleInParent();
    const Vector2 oldPosition = std::exchange(position, newPosition), oldSize = std::exchange(size, newSize);
    RequestHitTest();
    // Only reached with Relayout::Always. Nothing has moved, so the observers hear nothing, but
    // the dependents are laid out.
    if (!hasMoved && !isResized)
        return RelayoutDependents();
    // A mere move leaves the control's own picture valid; only the parent has to show it
    // elsewhere.
    if (isResized)
        Invalidate();
    if (wasInSight || IsVisibleInParent())
        InvalidateParent();
    // Last, when the new values are stored and redrawing is asked for, because an observer may
    // start another layout from here.
    RectangleChanged(oldPosition, oldSize);
}

void Control::RelayoutDependents() {
    // Works on a copy that holds the controls, since laying one out runs observers that may change
    // the list of dependents or release one of them.
    BasicArray<HeldControl> dependents;
    dependents.Append(anchors.GetDependents().begin(), anchors.GetDependents().end());
    for (const HeldControl& dependent : dependents)
        dependent->LayOut(dependent->position, dependent->size, Relayout::WhenChanged);
}

bool Control::SetScale(const Vector2& newScale) {
    // Written as a negation so that a scale that is not a number is refused too.
    if (isRoot || !(newScale.x > Epsilon && newScale.y > Epsilon))
        return false;
    if (newScale == scale)
        return true;
    const HeldControl held(this);
    // Asked while the old scale still holds, for the place that the control covers now.
    if (IsVisibleInParent())
        InvalidateParent();
    const Vector2 oldScale = std::exchange(scale, newScale);
    Invalidate();
    RequestHitTest();
    ScaleChanged(oldScale);
    return true;
}

// Both ends are included. A value that is not a number fails the comparisons, so the setters below
// refuse it.
static bool IsWithin(const Vector2& value, const Vector2& least, const Vector2& most) {
    return least.x <= value.x && value.x <= most.x && least.y <= value.y && value.y <= most.y;
}

bool Control::SetMinSize(const Vector2& newMinSize) {
    // The minimum can't pass the present maximum, so the order of calls matters: from 10 to 50 up
    // to 60 to 80, the maximum has to be set first; down to 1 to 5, the minimum.
    if (isRoot || !IsWithin(newMinSize, {}, maxSize))
        return false;
    minSize = RoundToPixel(newMinSize);
    ApplySizeLimits();
    return true;
}

bool Control::SetMaxSize(const Vector2& newMaxSize) {
    if (isRoot || !IsWithin(newMaxSize, minSize, {LargestSize, LargestSize}))
        return false;
    maxSize = RoundToPixel(newMaxSize);
    ApplySizeLimits();
    return true;
}

// Does nothing while the size fits. Otherwise LayOut, given the old size, brings it back within
// the limits.
void Control::ApplySizeLimits() {
    if (!IsWithin(size, minSize, maxSize))
        LayOut(position, size, Relayout::WhenChanged);
}

bool Control::ConstrainToParent() {
    if (!parent)
        return true;
    const Vector2 room = parent->size - size;
    // For a parent 100 wide and a control 30 wide there is room up to 70, so a position of 90
    // becomes 70. A control 120 wide has a room of -20, and the outer Max puts it at 0, with its
    // start in sight.
    const Vector2 inside(Max(Min(position.x, room.x), 0), Max(Min(position.y, room.y), 0));
    return inside == position || SetPosition(inside);
}

std::optional<Rect> Control::GetChildrenBounds() const {
    // No children is different from bounds without area: the callers then leave the control as it
    // is.
    if (children.IsEmpty())
        return std::nullopt;
    Rect bounds = children.Front()->GetRect();
    for (const Control* child : children)
        bounds.Union(child->GetRect());
    return bounds;
}

void Control::FitToChildren(unsigned sides) {
    if (const std::optional<Rect> bounds = GetChildrenBounds())
        FitToBounds(*bounds, sides);
}

void Control::GrowToChildren(unsigned sides) {
    if (std::optional<Rect> bounds = GetChildrenBounds()) {
        // With its own area included, the control doesn't shrink: 100 wide with a child from 20 to
        // 60 it stays 100, with one that ends at 130 it becomes 130.
        bounds->Union(Rect(size));
        FitToBounds(*bounds, sides);
    }
}

void Control::FitToBounds(const Rect& bounds, unsigned sides) {
    // A side that isn't asked for keeps its edge: 0 for left and top here, the present size for
    // right and bottom below. With bounds from 10 to 60 and both horizontal sides, the position
    // grows by 10 and the width becomes 50.
    const Vector2 start = RoundToPixel({sides & LeftSide ? bounds.x0 : 0, sides & TopSide ? bounds.y0 : 0});
    const Vector2 end = RoundToPixel({sides & RightSide ? bounds.x1 : size.x, sides & BottomSide ? bounds.y1 : size.y});
    const HeldControl held(this);
    if (!SetGeometry(position + start, end - start) || start.IsZero())
        return;
    // The origin has moved by `start`, so the children go back by as much. They are held because
    // each move runs observers.
    for (const HeldControl& child : HoldChildren())
        child->SetPosition(child->position - start);
}

void Control::SetAnchor(AnchorPoint own, AnchorPoint other, const Vector2& offset, Control* dependent) {
    // An AnchorPoint packs two edges: the lowest two bits for x, and two bits from the fourth
    // shift on for y. 0x21 gives edge 1 for x and edge 2 for y.
    const auto getEdge = [](AnchorPoint point, int shift) { return AnchorEdge(static_cast<int>(point) >> shift & 3); };
    const auto x = AnchorDescription::Between(getEdge(own, 0), getEdge(other, 0), offset.x, dependent);
    const auto y = AnchorDescription::Between(getEdge(own, 4), getEdge(other, 4), offset.y, dependent);
    const auto notSet = AnchorDescription::NotSet();
    // The second slot of each axis is cleared, so that an earlier fill doesn't go on holding the
    // other edge.
    SetAnchors(&x, &notSet, &y, &notSet);
}

void Control::SetAxisAnchor(Axis axis, AnchorEdge own, AnchorEdge other, float offset, Control* dependent) {
    SetAxisAnchors(axis, AnchorDescription::Between(own, other, offset, dependent), AnchorDescription::NotSet());
}

void Control::SetAxisAnchors(Axis axis, const AnchorDescription& first, const AnchorDescription& second) {
    // Null leaves the slots of the other axis alone, while NotSet would clear them.
    if (axis == Axis::X)
        SetAnchors(&first, &second, nullptr, nullptr);
    else
        SetAnchors(nullptr, nullptr, &first, &second);
}

static AnchorDescription OnSameEdge(AnchorEdge edge, float offset, Control* dependent) {
    return AnchorDescription::Between(edge, edge, offset, dependent);
}

void Control::SetAxisFillAnchors(Axis axis, float start, float end, Control* dependent) {
    // With both edges held, the length follows from the anchors too.
    SetAxisAnchors(axis, OnSameEdge(AnchorEdge::Start, start, dependent), OnSameEdge(AnchorEdge::End, end, dependent));
}

void Control::SetFillAnchors(float left, float right, float top, float bottom, Control* dependent) {
    const AnchorDescription edges[] = {
        OnSameEdge(AnchorEdge::Start, left, dependent), OnSameEdge(AnchorEdge::End, right, dependent),
        OnSameEdge(AnchorEdge::Start, top, dependent), OnSameEdge(AnchorEdge::End, bottom, dependent)};
    SetAnchors(&edges[0], &edges[1], &edges[2], &edges[3]);
}

void Control::SetAnchors(const AnchorDescription* firstX, const AnchorDescription* secondX,
                         const AnchorDescription* firstY, const AnchorDescription* secondY) {
    if (isRoot || isReleased)
        return;
    using Change = ControlAnchors::Change;
    const AnchorDescription* descriptions[] = {firstX, secondX, firstY, secondY};
    Change change = Change::None;
    // Keeps the strongest change of the four slots, which relies on Change being ordered with None
    // lowest and Dependent highest.
    for (int slot = 0; slot < 4; ++slot)
        if (descriptions[slot])
            change = std::max(change, anchors.Set(AnchorSlot(slot), *descriptions[slot]));
    if (change == Change::Dependent)
        anchors.Resolve();
    // One layout after all four slots are set, so observers don't see a rectangle that obeys only
    // some of the new anchors.
    if (change != Change::None)
        LayOut(position, size, Relayout::WhenChanged);
}

Vector2 Control::ToLocalPoint(const Vector2& rootPoint) const {
    // Goes up to the root first and comes down one control at a time. At position 10 with scale 2,
    // a parent point of 50 becomes 20.
    const Vector2 point = (parent ? parent->ToLocalPoint(rootPoint) : rootPoint) - position;
    return {point.x / scale.x, point.y / scale.y};
}

Vector2 Control::ToRootPoint(const Vector2& point) const {
    // The reverse of ToLocalPoint, so scale comes before position: 20 * 2 + 10 is 50 again.
    const Vector2 parentPoint = Vector2(point.x * scale.x, point.y * scale.y) + position;
    return parent ? parent->ToRootPoint(parentPoint) : parentPoint;
}

Vector2 Control::ConvertPoint(const Control* destination, const Vector2& point) const {
    // The way over the root works for any two controls of one tree, related or not. A null
    // destination means root units.
    const Vector2 rootPoint = ToRootPoint(point);
    return destination ? destination->ToLocalPoint(rootPoint) : rootPoint;
}

bool Control::IsVisibleInParent() const {
    if (!parent)
        return false;
    // Looks only at the parent's rectangle, not at ancestors further up or at whether the control
    // is hidden.
    Rect overlap(position, GetExtent());
    overlap.Intersect(Rect(parent->size));
    return overlap.HasArea();
}
}
