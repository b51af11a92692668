/*
 * Holds position, target and up for the view, and a focal length and frame shape for the
 * projection. The movements change the first three; UpdateViewMatrix then limits the distance and
 * rebuilds the view, while the projection changes in SetViewportSize alone. Tilt, ZoomToFit and
 * the free Rotate also read the current view matrix, so it must be up to date before them: after a
 * pan, call UpdateViewMatrix first.
 */
#include "Render/Camera.h"
#include "Foundation/Lines.h"
#include "Foundation/Plane.h"

namespace PLOQ {
static constexpr float FilmWidthMm = 35;
static constexpr float SmallestDistance = 1;
// How far the camera moves for a pixel, at a distance of 1.
static constexpr float PanPerPixelX = 0.000347f, PanPerPixelY = 0.000325f;

Camera::Camera(float newNear, float newFar, float newFocalLengthMm, float greatestDistance, Mode newMode)
    : mode(newMode), nearPlane(newNear), farPlane(newFar), focalLengthMm(newFocalLengthMm),
      maxDistance(greatestDistance) {}

// Half the film over the focal length is the tangent of half the angle: a lens of 80 mm gives 2 *
// atan(35 / 160), about 0.43 radians.
float Camera::GetFieldOfView() const {
    return 2 * Atan(FilmWidthMm / (2 * focalLengthMm));
}
// Min finds the width in pixels that the film covers. At 800 by 600 with a frame aspect of 1 that
// is 600, so the height gets the full angle of the lens; with the initial aspect it is 800.
float Camera::GetViewportFieldOfView(float width, float height) const {
    return 2 * Atan(FilmWidthMm * height / (2 * focalLengthMm * Min(width, height * frameAspect)));
}
// Widens the tangent, not the angle, so that pixels stay square: at 800 by 600 and a frame aspect
// of 1 it grows by 4/3. A picture narrower than the frame keeps the factor 1.
float Camera::GetSidewaysFieldOfView(float width, float height) const {
    return 2 * Atan(FilmWidthMm / (2 * focalLengthMm) * Max(width / height / frameAspect, 1.0f));
}

void Camera::SetViewportSize(float width, float height) {
    if (width > 0 && height > 0)
        projection.SetPerspective(GetSidewaysFieldOfView(width, height), GetViewportFieldOfView(width, height),
                                  nearPlane, farPlane);
}

Vector3 Camera::GetEyeOffset() const {
    const Vector3 offset = position - target;
    // When eye and target coincide, any direction will do, but callers normalize this, so it must
    // have a length.
    return offset.LengthSquared() > 0 ? offset : Vector3(0, 0, 1);
}

Vector3 Camera::GetOrthogonalUp() const {
    Vector3 back = GetEyeOffset();
    back.Normalize();
    // Takes away the part of the vector that lies along the view; what remains is at right angles
    // to it.
    const auto straighten = [&](const Vector3& upwards) { return upwards - back * Vector3::Dot(upwards, back); };
    Vector3 straight = straighten(up);
    // Seen from straight above, the far side of the scene is up.
    if (straight.IsNearZero())
        straight = straighten({0, 0, -1});
    // Reached when both `up` and the view run along the z axis, which leaves nothing of the first
    // two tries.
    if (straight.IsNearZero())
        straight = straighten({0, 1, 0});
    straight.Normalize();
    return straight;
}

void Camera::UpdateViewMatrix() {
    Vector3 offset = GetEyeOffset();
    // The eye moves and the target stays, in every mode. With a greatest distance of 1400, an
    // offset of 0.2 becomes 1 and one of 2000 becomes 1400.
    offset.SetLength(Min(Max(offset.Length(), SmallestDistance), maxDistance));
    position = target + offset;
    view.SetLookAt(position, target, GetOrthogonalUp());
}

void Camera::LookAt(const Vector3& newPosition, const Vector3& newTarget, const Vector3& newUp) {
    position = newPosition;
    target = newTarget;
    up = newUp;
    UpdateViewMatrix();
}
void Camera::LookAtWithFocalLength(const Vector3& newPosition, const Vector3& newTarget, const Vector3& newUp,
                                   float newFocalLengthMm) {
    focalLengthMm = newFocalLengthMm;
    LookAt(newPosition, newTarget, newUp);
}

Matrix3D Camera::GetInverseView() const {
    Matrix3D inverse;
    if (!inverse.Invert(view))
        inverse.SetIdentity();
    return inverse;
}

void Camera::Rotate(float angle) {
    Matrix3D turn;
    turn.SetRotation(up, angle);
    // In eye space the eye is the origin, so turning the target there swings it round the eye. The
    // other modes turn the offset instead, which moves the eye.
    if (mode == Mode::Free)
        target = GetInverseView().TransformPoint(turn.TransformVector(view.TransformPoint(target)));
    else
        position = target + turn.TransformVector(position - target);
    UpdateViewMatrix();
}

void Camera::Tilt(float angle) {
    Matrix3D turn;
    turn.SetRotationAboutX(angle);
    const Matrix3D inverse = GetInverseView();
    const Vector3 oldOffset = position - target;
    // In eye space the way from target to eye is (0, 0, distance). It is turned there about the
    // picture's horizontal axis and brought back to the world.
    const Vector3 offset = inverse.TransformVector(turn.TransformVector({0, 0, oldOffset.Length()}));
    switch (mode) {
    case Mode::OrbitOverPoles:
        position = target + offset;
        // Takes over the picture's upward direction from before this tilt, so that it travels
        // along with the eye and the picture doesn't flip at the pole.
        up = inverse.GetAxisY();
        break;
    case Mode::Orbit:
        // Beyond the pole the eye is on the other side of the upright through the target.
        if (offset.x * oldOffset.x + offset.z * oldOffset.z >= 0)
            position = target + offset;
        break;
    case Mode::Free: target = inverse.TransformPoint(turn.TransformVector(view.TransformPoint(target))); break;
    }
    UpdateViewMatrix();
}

void Camera::Zoom(float amount) {
    Vector3 offset = GetEyeOffset();
    if (mode == Mode::Free) {
        // The offset points away from the target, so a negative length leads towards it.
        offset.SetLength(-amount);
        position += offset;
        target += offset;
    } else {
        // Zooming by 8 from a distance of 5 stops at 1; without the limit, the length of -3 would
        // put the eye behind the target.
        offset.SetLength(Max(offset.Length() - amount, SmallestDistance));
        position = target + offset;
    }
    UpdateViewMatrix();
}

void Camera::PanHorizontal(float fromPixel, float toPixel) {
    const Vector3 way = target - position;
    Vector3 step = Vector3::Cross(way, up);
    // The step points right, so dragging from pixel 100 to 110 moves the camera left and the
    // picture follows the mouse. At a distance of 100 that is 100 * 10 * 0.000347 = 0.347 units.
    step.SetLength(way.Length() * (fromPixel - toPixel) * PanPerPixelX);
    position += step;
    target += step;
}
void Camera::PanVertical(float fromPixel, float toPixel) {
    const Vector3 way = target - position;
    // This double product points down in the picture, to suit pixels that are counted downwards.
    Vector3 step = Vector3::Cross(way, Vector3::Cross(way, up));
    step.SetLength(way.Length() * (fromPixel - toPixel) * PanPerPixelY);
    position += step;
    target += step;
}

void Camera::FrameSphere(const Sphere& sphere, const Vector3& point, bool moveEye) {
    target = point;
    if (moveEye) {
        const float radius = sphere.radius == 0 ? 10 : sphere.radius;
        Vector3 offset = GetEyeOffset();
        // At this distance the sphere just touches a cone of 11.25 degrees to each side, whatever
        // the lens: radius 10 gives about 51. UpdateViewMatrix may still shorten it.
        offset.SetLength(radius / Sin(Pi / 16));
        position = target + offset;
    }
    UpdateViewMatrix();
}

void Camera::ZoomToFit(const Vector3& center, const BasicArray<Sphere>& spheres, float width, float height) {
    const float halfX = GetSidewaysFieldOfView(width, height) / 2, halfY = GetViewportFieldOfView(width, height) / 2;
    const Matrix3D inverse = GetInverseView();
    // The sides of what is seen, pushed outwards from the centre until every sphere lies inside.
    const auto makeSide = [&](const Vector3& inwards) {
        Vector3 normal = inverse.TransformVector(inwards);
        normal.Normalize();
        // Normals point inwards and d only grows: with normal (1, 0, 0) and the centre at 0, a
        // sphere of radius 2 at x = -5 sets d to 7, which puts the side at x = -7.
        Plane side(normal, center);
        for (const Sphere& sphere : spheres)
            if (side.SignedDistance(sphere.center) < sphere.radius)
                side.d = sphere.radius - Vector3::Dot(side.normal, sphere.center);
        return side;
    };
    const Plane left = makeSide({Cos(halfX), 0, -Sin(halfX)}), right = makeSide({-Cos(halfX), 0, -Sin(halfX)});
    const Plane top = makeSide({0, -Cos(halfY), -Sin(halfY)}), bottom = makeSide({0, Cos(halfY), -Sin(halfY)});

    // Opposite sides meet in a line each; the eye must stand on one of them, and behind the other.
    Vector3 upright, uprightDirection, level, levelDirection, nearUpright, nearLevel;
    float s, t;
    // Planes or lines that don't meet as needed leave the camera unchanged.
    if (!IntersectPlanes(left, right, upright, uprightDirection) ||
        !IntersectPlanes(top, bottom, level, levelDirection) ||
        !ClosestPointsOfLines(upright, upright + uprightDirection, level, level + levelDirection, nearUpright,
                              nearLevel, s, t))
        return;
    // Must be taken before the position changes, since it comes from the old eye and target.
    Vector3 direction = -GetEyeOffset();
    direction.Normalize();
    const bool isUprightFarther =
        Vector3::DistanceSquared(nearUpright, center) > Vector3::DistanceSquared(nearLevel, center);
    // An eye on the upright line fits the width, one on the level line the height. The one farther
    // from the centre fits both; the nearer one would cut something off.
    position = isUprightFarther ? nearUpright : nearLevel;
    // The foot of the perpendicular from the centre to the line of sight, so the direction of view
    // stays the same.
    target = position + direction * Vector3::Dot(center - position, direction);
}
}
