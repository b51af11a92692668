#pragma once
#include "Foundation/Plane.h"
#include "Foundation/Sphere.h"

namespace PLOQ {
// An endless pyramid with four sides, whose planes face inwards: what a camera sees.
struct Frustum {
    enum class Place { Outside, Inside, Intersecting };

    Plane sides[4];
    Vector3 apex;

    // The corners go round the opening, clockwise as seen from the apex.
    void Set(const Vector3& newApex, const Vector3& c0, const Vector3& c1, const Vector3& c2, const Vector3& c3);
    // A sphere near an edge may count as intersecting although it lies outside.
    Place Classify(const Sphere& sphere) const;
};
}
