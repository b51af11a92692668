#pragma once
#include "Foundation/RefPointer.h"
#include "Foundation/Vector2.h"

namespace PLOQ {
class BrickConnectSceneControl;
class PrimitiveElement;

// What the right mouse button does in the scene control, which passes it on. A drag turns the camera, with Shift moves
// it; a click turns it to the part under the mouse. Points are pixels of the control.
class CameraDrag {
public:
    explicit CameraDrag(BrickConnectSceneControl& owner);
    ~CameraDrag();

    void Begin(const Vector2& point);
    enum class Way { Orbit, Pan };
    void MoveTo(const Vector2& point, Way way);
    void End(const Vector2& point);
    void ForgetClickedPart();

private:
    BrickConnectSceneControl& control;
    Vector2 lastMousePosition;
    RefPointer<PrimitiveElement> pendingFocusElement; // under the button, while that may still be a click
    float length = 0;
};
}
