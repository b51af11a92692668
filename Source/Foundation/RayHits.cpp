#include "Foundation/RayHits.h"
#include <algorithm>
#include <utility>

namespace PLOQ {
bool IntersectRaySphere(const Ray& ray, const Vector3& center, float radius, Vector3& point) {
    const Vector3 toCenter = center - ray.origin;
    const float alongRay = Vector3::Dot(toCenter, ray.direction), distanceSquared = toCenter.LengthSquared();
    const float radiusSquared = radius * radius;
    const bool isOutside = radiusSquared < distanceSquared;
    if (alongRay < 0 && isOutside)
        return false;
    const float missSquared = distanceSquared - alongRay * alongRay;
    if (radiusSquared < missSquared)
        return false;
    const float halfChord = Sqrt(radiusSquared - missSquared);
    point = ray.origin + ray.direction * (isOutside ? alongRay - halfChord : alongRay + halfChord);
    return true;
}

namespace {
// At most two places along a ray where it may enter or leave a body, in the order in which they were found.
struct Candidates {
    float t[2];
    int count = 0;

    void Add(float place) {
        if (count < 2)
            t[count++] = place;
    }
    // The one that the ray meets first; false when there is none in front of it.
    bool Choose(float& place) const {
        if (count == 0)
            return false;
        place = t[0];
        if (count == 1)
            return place >= 0;
        if (t[0] > 0 && t[1] > 0)
            place = std::min(t[0], t[1]);
        else if (t[0] < 0 && t[1] > 0)
            place = t[1];
        else
            return t[0] > 0 && t[1] < 0;
        return true;
    }
};

// A ray as the cylinder sees it: `across` lies in the plane of its caps, `along` on its axis.
struct RayInCylinder {
    float originAcross[2], originAlong;
    float directionAcross[2], directionAlong;

    // The squared distance from the axis at a place of the ray.
    float AxisDistanceSquared(float t) const {
        const float x = originAcross[0] + t * directionAcross[0], y = originAcross[1] + t * directionAcross[1];
        return x * x + y * y;
    }
};
}

// Where the ray crosses the endless side: the roots of Q t^2 + 2 S t + C = 0. False when it passes by.
static bool FindSide(const RayInCylinder& ray, float radius, Candidates& roots) {
    const float *o = ray.originAcross, *d = ray.directionAcross;
    const float s = d[0] * o[0] + d[1] * o[1], q = d[0] * d[0] + d[1] * d[1];
    const float u = s * s - (o[0] * o[0] + o[1] * o[1] - radius * radius) * q;
    if (u < 0)
        return false;
    if (u == 0) {
        roots.Add(-s / q);
        return true;
    }
    roots.Add((-s - Sqrt(u)) / q);
    roots.Add((Sqrt(u) - s) / q);
    return true;
}

static bool FindHit(const RayInCylinder& ray, float halfHeight, float radius, float& t) {
    const float g = ray.directionAlong;
    const float radiusSquared = radius * radius;
    if (Abs(Abs(g) - 1) < Epsilon) {
        t = g > 0 ? -halfHeight - ray.originAlong : ray.originAlong - halfHeight;
        return ray.AxisDistanceSquared(0) <= radiusSquared && t > 0;
    }
    Candidates hits;
    if (Abs(g) < Epsilon)
        return Abs(ray.originAlong) <= halfHeight && FindSide(ray, radius, hits) && hits.Choose(t);

    const float caps[] = {(-halfHeight - ray.originAlong) / g, (halfHeight - ray.originAlong) / g};
    for (const float cap : caps)
        if (ray.AxisDistanceSquared(cap) <= radiusSquared)
            hits.Add(cap);
    if (hits.count < 2) {
        Candidates sides;
        if (!FindSide(ray, radius, sides))
            return false;
        const auto [first, last] = std::minmax(caps[0], caps[1]);
        for (int i = 0; i < sides.count; ++i)
            if (sides.t[i] >= first && sides.t[i] <= last)
                hits.Add(sides.t[i]);
    }
    return hits.Choose(t);
}

bool IntersectRayCylinder(const Ray& ray, const Vector3& center, const Vector3& axis, float halfHeight, float radius,
                          Vector3& point) {
    Vector3 n = axis, e1 = Vector3::AnyPerpendicular(axis);
    n.Normalize();
    e1.Normalize();
    Vector3 e2 = Vector3::Cross(n, e1);
    e2.Normalize();
    const Vector3 fromCenter = ray.origin - center;
    const RayInCylinder inside = {{Vector3::Dot(fromCenter, e1), Vector3::Dot(fromCenter, e2)},
                                  Vector3::Dot(fromCenter, n),
                                  {Vector3::Dot(ray.direction, e1), Vector3::Dot(ray.direction, e2)},
                                  Vector3::Dot(n, ray.direction)};
    float t;
    if (!FindHit(inside, halfHeight, radius, t))
        return false;
    point = ray.origin + ray.direction * t;
    return true;
}

bool IntersectRayTriangle(const Ray& ray, const Vector3& a, const Vector3& b, const Vector3& c, float& t, float& u,
                          float& v) {
    const Vector3 e1 = b - a, e2 = c - a, p = Vector3::Cross(ray.direction, e2);
    const float determinant = Vector3::Dot(e1, p);
    if (determinant < Epsilon)
        return false;
    const Vector3 fromA = ray.origin - a, q = Vector3::Cross(fromA, e1);
    const float uScaled = Vector3::Dot(fromA, p), vScaled = Vector3::Dot(ray.direction, q);
    if (uScaled < 0 || uScaled > determinant || vScaled < 0 || uScaled + vScaled > determinant)
        return false;
    t = Vector3::Dot(e2, q) / determinant;
    u = uScaled / determinant;
    v = vScaled / determinant;
    return true;
}
}
