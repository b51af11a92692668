/*
 * Turns or pans the camera with each mouse move, and remembers the part under the button from
 * Begin until the movement is too much for a click. End turns the camera to that part if it is
 * still remembered.
 */
#include "Editing/CameraDrag.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneCamera.h"
#include "Editing/ScenePicker.h"
#include "Model/PrimitiveElement.h"
#include "Settings/Preferences.h"

namespace PLOQ {
CameraDrag::CameraDrag(BrickConnectSceneControl& owner) : control(owner) {}

CameraDrag::~CameraDrag() = default;

void CameraDrag::Begin(const Vector2& point) {
    lastMousePosition = point;
    length = 0;
    pendingFocusElement = control.GetPicker().PickPart(point).element;
}

void CameraDrag::MoveTo(const Vector2& point, Way way) {
    // A slow drag comes pixel by pixel, and is no click either.
    constexpr float largestStepSquared = 3, longestClick = 8;
    const Vector2 from = std::exchange(lastMousePosition, point);
    length += Vector2::Distance(from, point);
    // A step of (1, 1) has the square 2 and may belong to a click; (2, 0) has 4 and ends it. Steps
    // of one pixel end it at the ninth, when the length passes 8.
    if (Vector2::DistanceSquared(from, point) > largestStepSquared || length > longestClick)
        ForgetClickedPart();

    SceneCamera& camera = control.GetCamera();
    if (way == Way::Pan) {
        camera.PanCamera(from, point);
        return;
    }
    constexpr float anglePerPixel = 0.005f;
    // 100 pixels to the right give -0.5.
    if (point.x != from.x)
        camera.RotateCamera((from.x - point.x) * anglePerPixel);
    if (point.y != from.y)
        camera.TiltCamera((from.y - point.y) * anglePerPixel);
}

void CameraDrag::End(const Vector2& point) {
    const RefPointer<PrimitiveElement> pressed = std::exchange(pendingFocusElement, nullptr);
    const bool zooms = Preferences::Instance()->GetBoolOr("ZoomToSelection", false);
    // The release must hit the same element as the press.
    if (pressed && pressed == control.GetPicker().PickPart(point).element)
        control.GetCamera().FocusCameraOnPart(*pressed,
                                              zooms ? SceneCamera::Focus::TurnAndZoom : SceneCamera::Focus::Turn);
}

void CameraDrag::ForgetClickedPart() {
    pendingFocusElement = nullptr;
}
}
