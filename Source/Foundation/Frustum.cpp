/*
 * Builds a pyramid's four inward planes from its apex and corners, and sorts spheres by their
 * signed distance to them.
 */
#include "Foundation/Frustum.h"

namespace PLOQ {
void Frustum::Set(const Vector3& newApex, const Vector3& c0, const Vector3& c1, const Vector3& c2, const Vector3& c3) {
    sides[0] = Plane(c1, c0, newApex);
    sides[1] = Plane(c2, c1, newApex);
    sides[2] = Plane(c3, c2, newApex);
    sides[3] = Plane(c0, c3, newApex);
    apex = newApex;
}

Frustum::Place Frustum::Classify(const Sphere& sphere) const {
    Place place = Place::Inside;
    for (const Plane& side : sides) {
        const float distance = side.SignedDistance(sphere.center);
        if (distance < 0 && sphere.radius < -distance)
            return Place::Outside;
        // Touching a plane counts as intersecting: at radius 2 and distance 2, 2 < 2 is false.
        if (!(distance >= 0 && sphere.radius < distance))
            place = Place::Intersecting;
    }
    return place;
}
}
