/*
 * Turns mouse positions into a new position or size for a control. Begin stores how far the press
 * was from two opposite corners, and Apply keeps those distances, so a border doesn't jump to the
 * pointer when the drag starts.
 */
#include "UI/ControlDrag.h"
#include "UI/ControlManager.h"

namespace PLOQ {
static bool Includes(DragZone zone, DragZone border) {
    return (static_cast<unsigned>(zone) & static_cast<unsigned>(border)) != 0;
}

void ControlDrag::Begin(const Control& control, const Vector2& point, DragZone grabbed) {
    zone = grabbed;
    fromStart = point;
    toEnd = control.GetSize() - point;
}

void ControlDrag::Apply(Control& control, const Vector2& point, const Rules& rules) const {
    if (!IsUnderWay() || control.GetManager().IsMouseLost())
        return;
    Vector2 pointer = control.GetPosition() + point;
    if (const Control* parent = control.GetParent(); parent && rules.keepsPointerInParent)
        pointer = {std::clamp(pointer.x, 0.0f, parent->GetSize().x), std::clamp(pointer.y, 0.0f, parent->GetSize().y)};
    if (zone == DragZone::Title && rules.allowsMoving)
        control.SetPosition(pointer - fromStart);
    else if (zone != DragZone::Title && rules.allowsResizing)
        MoveBorders(control, pointer, rules.minimumSize);
}

void ControlDrag::MoveBorders(Control& control, const Vector2& pointer, const Vector2& minimumSize) const {
    Vector2 start = control.GetPosition(), end = start + control.GetSize();
    for (const Axis axis : {Axis::X, Axis::Y}) {
        const auto limit = [&](float length) {
            const float least = Max(Along(minimumSize, axis), Along(control.GetMinSize(), axis));
            // The upper limit comes last, so it wins when the two contradict each other.
            return RoundToPixel(Min(Max(length, least), Along(control.GetMaxSize(), axis)));
        };
        // With start 100, end 300, a press at 2 and the pointer at 152, the start would go to 150.
        // A least length of 180 makes it 120, and the end stays at 300.
        if (Includes(zone, axis == Axis::X ? DragZone::Left : DragZone::Top))
            Along(start, axis) = Along(end, axis) - limit(Along(end - (pointer - fromStart), axis));
        if (Includes(zone, axis == Axis::X ? DragZone::Right : DragZone::Bottom))
            Along(end, axis) = Along(start, axis) + limit(Along(pointer + toEnd - start, axis));
    }
    // Both axes are worked out first, so a corner moves in one step.
    control.SetGeometry(start, end - start);
}
}
