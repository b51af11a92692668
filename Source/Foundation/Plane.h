#pragma once
#include "Foundation/Ray.h"
#include "Foundation/Vector3.h"

namespace PLOQ {
// The points p with normal·p + d = 0. Distances are in units of the normal's length; planes through three points have a
// normal of length 1.
struct Plane {
    Vector3 normal = {0, 1, 0};
    float d = 0;

    Plane() = default;
    // The normal is taken as it is.
    Plane(const Vector3& newNormal, const Vector3& point) : normal(newNormal) { SetPoint(point); }
    // Seen from the side that the normal points to, a, b and c go round clockwise.
    Plane(const Vector3& a, const Vector3& b, const Vector3& c);

    // Moves the plane through the point.
    void SetPoint(const Vector3& point) { d = -Vector3::Dot(normal, point); }
    // Positive on the side that the normal points to.
    float SignedDistance(const Vector3& point) const { return Vector3::Dot(normal, point) + d; }
    Vector3 ProjectPoint(const Vector3& point) const { return point - normal * SignedDistance(point); }
};

// Where origin + t * direction meets the plane. False when the ray runs along the plane, or when the plane lies behind
// its origin; `t` is written in the second case all the same.
bool RayPlaneParameter(const Ray& ray, const Plane& plane, float& t);
bool IntersectRayPlane(const Ray& ray, const Plane& plane, Vector3& point);
// The same for the line in both directions.
bool IntersectLinePlane(const Vector3& origin, const Vector3& direction, const Plane& plane, Vector3& point);
// The same for the line through a and b; the point need not lie between them.
bool IntersectSegmentLinePlane(const Vector3& a, const Vector3& b, const Plane& plane, Vector3& point);
// The line that two planes have in common, its direction with length 1. False when they are parallel.
bool IntersectPlanes(const Plane& first, const Plane& second, Vector3& point, Vector3& direction);
}
