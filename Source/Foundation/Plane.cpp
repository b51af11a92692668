#include "Foundation/Plane.h"

namespace PLOQ {
Plane::Plane(const Vector3& a, const Vector3& b, const Vector3& c) : normal(Vector3::Cross(b - c, a - c)) {
    normal.Normalize();
    SetPoint(c);
}

// False when the line runs along the plane.
static bool LinePlaneParameter(const Vector3& origin, const Vector3& direction, const Plane& plane, float& t) {
    const float approach = Vector3::Dot(plane.normal, direction);
    if (Abs(approach) < Epsilon)
        return false;
    t = -plane.SignedDistance(origin) / approach;
    return true;
}

bool RayPlaneParameter(const Ray& ray, const Plane& plane, float& t) {
    return LinePlaneParameter(ray.origin, ray.direction, plane, t) && t >= 0;
}

bool IntersectRayPlane(const Ray& ray, const Plane& plane, Vector3& point) {
    float t;
    if (!RayPlaneParameter(ray, plane, t))
        return false;
    point = ray.origin + ray.direction * t;
    return true;
}

bool IntersectLinePlane(const Vector3& origin, const Vector3& direction, const Plane& plane, Vector3& point) {
    float t;
    if (!LinePlaneParameter(origin, direction, plane, t))
        return false;
    point = origin + direction * t;
    return true;
}

bool IntersectSegmentLinePlane(const Vector3& a, const Vector3& b, const Plane& plane, Vector3& point) {
    return IntersectLinePlane(a, b - a, plane, point);
}

bool IntersectPlanes(const Plane& first, const Plane& second, Vector3& point, Vector3& direction) {
    const Vector3 &n1 = first.normal, &n2 = second.normal;
    const float d1 = first.d, d2 = second.d;
    const Vector3 c = Vector3::Cross(n2, n1);
    const float x = Abs(c.x), y = Abs(c.y), z = Abs(c.z);
    if (x + y + z < Epsilon)
        return false;
    // The point where the line crosses the plane of two axes, the two to which it is steepest. The tolerance keeps the
    // choice from flickering between equal ones.
    if (y < x + Epsilon && z < x + Epsilon)
        point = {0, (d1 * n2.z - d2 * n1.z) / c.x, (d2 * n1.y - d1 * n2.y) / c.x};
    else if (y >= x + Epsilon && z < y + Epsilon)
        point = {(d2 * n1.z - d1 * n2.z) / c.y, 0, (d1 * n2.x - d2 * n1.x) / c.y};
    else
        point = {(d1 * n2.y - d2 * n1.y) / c.z, (d2 * n1.x - d1 * n2.x) / c.z, 0};
    direction = c;
    direction.Normalize();
    return true;
}
}
