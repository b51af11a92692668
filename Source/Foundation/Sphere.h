/*
 * Spheres as bounds, with a test for overlap that compares squares and so needs no root.
 */
#pragma once
#include "Foundation/BoundingBox.h"

namespace PLOQ {
struct Sphere {
    Vector3 center;
    float radius = 0;

    Sphere() = default;
    explicit Sphere(float newRadius) : radius(newRadius) {}
    Sphere(const Vector3& newCenter, float newRadius) : center(newCenter), radius(newRadius) {}
    // Around the whole box.
    explicit Sphere(const BoundingBox& box)
        : center(box.Center()), radius(Vector3::Distance(box.Center(), box.minimum)) {}

    // Touching counts.
    bool Intersects(const Sphere& other) const {
        const float reach = radius + other.radius;
        return Vector3::DistanceSquared(center, other.center) <= reach * reach;
    }
};

// The smallest one around both.
inline Sphere Join(const Sphere& a, const Sphere& b) {
    const Vector3 way = b.center - a.center;
    const float distance = way.Length();
    // These two cases also catch equal centers, so the division below never meets a distance of 0.
    if (distance + b.radius <= a.radius)
        return a;
    if (distance + a.radius <= b.radius)
        return b;
    // Spans both far sides: radii 1 and 2 at distance 5 give radius 4, centered 3 from a.
    const float radius = (distance + a.radius + b.radius) / 2;
    return {a.center + way * ((radius - a.radius) / distance), radius};
}
}
