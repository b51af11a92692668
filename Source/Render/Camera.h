#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/Object.h"
#include "Foundation/Sphere.h"

namespace PLOQ {
// The eye of a 3D view, like a photo camera with a film 35 millimetres wide:
//
//     RefPointer<Camera> camera(new Camera(0.9f, 1500, 80, 1400, Camera::Mode::Orbit));
//     camera->SetViewportSize(width, height);
//     camera->LookAt({10, 10, 10}, {0, 0, 0}, {0, 1, 0});
//     render.SetProjectionMatrix(camera->GetProjectionMatrix());
//     render.SetViewMatrix(camera->GetViewMatrix());
//
// Lengths are world units and angles radians. The eye keeps a distance from its target, at least 1 and at most the
// greatest distance; UpdateViewMatrix sees to that.
class Camera : public Object {
public:
    enum class Mode {
        OrbitOverPoles, // the eye moves round the target, also over its top
        Orbit,          // it stops before the top
        Free,           // the eye stands, and the target moves round it
    };

    Camera(float newNear, float newFar, float newFocalLengthMm, float greatestDistance, Mode newMode);

    void LookAt(const Vector3& newPosition, const Vector3& newTarget, const Vector3& newUp);
    void LookAtWithFocalLength(const Vector3& newPosition, const Vector3& newTarget, const Vector3& newUp,
                               float newFocalLengthMm);
    // Sets the projection for a picture of that size. Without an area, as in a minimized window, it stays as it is.
    void SetViewportSize(float width, float height);

    // To the right round the target, when the angle is positive.
    void Rotate(float angle);
    void Tilt(float angle);
    // Towards the target by that distance; a free camera takes its target along.
    void Zoom(float amount);
    // Moves the picture under the mouse from one pixel to another. Call UpdateViewMatrix afterwards.
    void PanHorizontal(float fromPixel, float toPixel);
    void PanVertical(float fromPixel, float toPixel);

    // Looks at the point. With `moveEye` also goes as near as shows the whole sphere, were it there.
    void FrameSphere(const Sphere& sphere, const Vector3& point, bool moveEye);
    // Goes as near as it can, without turning, so that a picture of that size shows all spheres. What is looked at is
    // then the place beside `center`. Call UpdateViewMatrix afterwards.
    void ZoomToFit(const Vector3& center, const BasicArray<Sphere>& spheres, float width, float height);

    // After SetPosition, SetTarget, a pan or ZoomToFit.
    void UpdateViewMatrix();
    const Matrix3D& GetViewMatrix() const { return view; }
    const Matrix3D& GetProjectionMatrix() const { return projection; }

    const Vector3& GetPosition() const { return position; }
    void SetPosition(const Vector3& newPosition) { position = newPosition; }
    const Vector3& GetTarget() const { return target; }
    void SetTarget(const Vector3& newTarget) { target = newTarget; }
    const Vector3& GetUp() const { return up; }
    // What is up in the picture: of length 1, and at right angles to the view.
    Vector3 GetOrthogonalUp() const;
    float GetNearPlane() const { return nearPlane; }
    float GetFarPlane() const { return farPlane; }
    Mode GetMode() const { return mode; }
    float GetFocalLength() const { return focalLengthMm; }
    // Reaches the projection with the next SetViewportSize.
    void SetFocalLength(float newFocalLengthMm) { focalLengthMm = newFocalLengthMm; }
    // The lens fills the width of a picture whose width by height is this at most; at first, of any. A wider one shows
    // as much above and below as one of this shape, and more at the sides. Reaches the projection like the lens.
    float GetFrameAspect() const { return frameAspect; }
    void SetFrameAspect(float widthByHeight) { frameAspect = widthByHeight; }
    // From the left edge of the frame to the right one.
    float GetFieldOfView() const;
    // From the top to the bottom of a picture of that size.
    float GetViewportFieldOfView(float width, float height) const;

private:
    // From the left edge of a picture of that size to the right one.
    float GetSidewaysFieldOfView(float width, float height) const;
    Matrix3D GetInverseView() const;
    // From the target to the eye; never zero.
    Vector3 GetEyeOffset() const;

    Mode mode;
    Matrix3D projection, view;
    float nearPlane, farPlane;
    float focalLengthMm;
    float frameAspect = MaxFloat;
    float maxDistance;
    Vector3 target, position, up = {0, 1, 0};
};
}
