#pragma once
#include "Editing/Tools/AxisHandle.h"
#include "Support/Tools/TestTools.h"

namespace PLOQ {
// The editor, for the tools that turn, move and pull.
class TestPosing : public TestTools {
public:
    static constexpr float Degree = Pi / 180;
    static constexpr unsigned Ground = 1902, Hose = 3801, Cord = 3802, Chain = 3803;

    // Turned about y. It leaves no step in the history. Throws when it doesn't fit.
    Brick& Put(unsigned design, const Vector3& place, float degrees = 0);
    void LookAt(const Vector3& target, const Vector3& fromThere);
    // A place where a click meets that element; throws when the camera sees none.
    Vector2 FindPixel(const PrimitiveElement& element) const;

    // Grabs the axis, and moves the mouse by that way in the world.
    void DragHandle(const AxisHandle& handle, int axis, const Vector3& way);
    // Along the hinge tool's ring about that axis, from where it is nearest to the eye.
    void DragRing(const Vector3& center, const Vector3& axis, float degrees);
    // As the desktop tells it, so that Window::IsKeyDown knows.
    static void HoldSpace(bool isHeld);
};
}
