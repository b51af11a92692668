/*
 * Puts bricks into the editor's scene and works its tools as a user would. Positions and ways are
 * given in the world, and become mouse points through the camera. So the camera must be set before
 * a drag or a search for a pixel.
 */
#include "Support/Tools/TestPosing.h"
#include "Editing/Tools/HingeRings.h"
#include <QCoreApplication>
#include <QKeyEvent>
#include <QWindow>
#include <stdexcept>

namespace PLOQ {
Brick& TestPosing::Put(unsigned design, const Vector3& place, float degrees) {
    const RefPointer<Scene> carried = NewScene();
    Brick& brick = AddBrick(*carried, {design, design == Ground ? Blue : Yellow}, sceneManager);
    Matrix3D transform;
    transform.SetRotationAboutY(degrees * Degree);
    transform.SetPosition(place);
    Placement placement;
    if (!scene.CanConnectScene(*carried, transform, placement))
        throw std::runtime_error("no room for a " + std::to_string(design));
    edits.InsertScene(*carried, placement);
    // Clears earlier steps as well, so bricks are to be put before the edits that a test wants to
    // undo.
    history->Clear();
    return brick;
}

void TestPosing::LookAt(const Vector3& target, const Vector3& fromThere) {
    camera.SetCameraLookAt(target + fromThere, target, {0, 1, 0});
}

Vector2 TestPosing::FindPixel(const PrimitiveElement& element) const {
    const Vector2 middle = RoundToPixel(ToScreen(element.GetWorldSphere().center));
    // Searches outwards from the middle in eight directions, as the middle itself may be covered.
    // At distance 10, the diagonal step is (7, 7) after rounding.
    for (int distance = 0; distance < 200; distance += 2)
        for (int eighth = 0; eighth < 8; ++eighth) {
            const Vector2 pixel =
                middle + RoundToPixel({distance * Cos(eighth * Pi / 4), distance * Sin(eighth * Pi / 4)});
            if (control->GetPicker().PickPart(pixel).element == &element)
                return pixel;
        }
    throw std::runtime_error("it can't be seen");
}

void TestPosing::DragHandle(const AxisHandle& handle, int axis, const Vector3& way) {
    Vector3 grabbed;
    // The axis, 0 to 2, picks the coordinate in the handle's own frame.
    grabbed.Data()[axis] = 0.7f;
    grabbed = handle.transform.TransformPoint(grabbed);
    Drag(ToScreen(grabbed), ToScreen(grabbed + way));
}

void TestPosing::DragRing(const Vector3& center, const Vector3& axis, float degrees) {
    const Vector3 toEye = camera.GetCameraPosition() - center;
    // Takes away the part along the axis, which must have length 1. With toEye (3, 4, 0) and axis
    // (0, 1, 0), (3, 0, 0) is left, which is then set to the ring's radius. The eye must not lie
    // on the axis, or no direction is left.
    Vector3 spoke = toEye - axis * Vector3::Dot(toEye, axis);
    spoke.SetLength(HingeRings::Radius);
    Matrix3D turn;
    turn.SetRotation(axis, degrees * Degree);
    Drag(ToScreen(center + spoke), ToScreen(center + turn.TransformVector(spoke)));
}

void TestPosing::HoldSpace(bool isHeld) {
    QWindow anyWindow;
    QKeyEvent event(isHeld ? QEvent::KeyPress : QEvent::KeyRelease, Qt::Key_Space, Qt::NoModifier, 65, ' ', 0, " ");
    // sendEvent delivers at once, so the key has been handled when this returns.
    QCoreApplication::sendEvent(&anyWindow, &event);
}
}
