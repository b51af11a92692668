/*
 * Works out bounds and volumes of collision forms in their own frame, and the less simple
 * operations on bounds.
 */
#include "Physics/Kit/KitForm.h"
#include <cmath>
#include <limits>

namespace PLOQ {
KitBounds KitBounds::Empty() {
    // Low above high is the neutral start for Add: the first bounds added replace both corners.
    constexpr btScalar far = std::numeric_limits<btScalar>::max();
    return {btVector3(far, far, far), btVector3(-far, -far, -far)};
}

bool KitBounds::AreFinite() const {
    // One infinite or NaN value spoils the whole sum, so a single test covers all six.
    return std::isfinite(low.x() + low.y() + low.z() + high.x() + high.y() + high.z());
}

void KitBounds::Sweep(const btVector3& motion) {
    const btVector3 none(0, 0, 0);
    // A motion of (3, -2, 0) lowers low by 2 in y and raises high by 3 in x.
    btVector3 down = motion, up = motion;
    down.setMin(none);
    up.setMax(none);
    low += down;
    high += up;
}

KitBounds KitForm::GetBounds() const {
    switch (kind) {
    case Kind::Box:
    case Kind::Cylinder: return KitBounds::Of({0, 0, 0}, halfSize);
    case Kind::Round: return {btVector3(-radius, -radius, -radius), btVector3(length + radius, radius, radius)};
    case Kind::HeightField: break;
    }
    return {btVector3(0, field.lowest, 0),
            btVector3((field.columns - 1) * field.cellX, field.highest, (field.rows - 1) * field.cellZ)};
}

btScalar KitForm::GetVolume() const {
    switch (kind) {
    case Kind::Box: return 8 * halfSize.x() * halfSize.y() * halfSize.z();
    // A cylinder plus two half spheres; length 0 leaves just the sphere.
    case Kind::Round: return SIMD_PI * radius * radius * (length + radius * 4 / 3);
    case Kind::Cylinder: return SIMD_PI * halfSize.x() * halfSize.x() * 2 * halfSize.y();
    case Kind::HeightField: break;
    }
    return 0;
}
}
