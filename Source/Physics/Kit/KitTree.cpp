/*
 * Measures and merges bounds: the cost is half a box's surface, 11 for sides 1, 2, 3.
 */
#include "Physics/Kit/KitTree.h"

namespace PLOQ {
btScalar GetCost(const KitBounds& bounds) {
    const btVector3 size = bounds.high - bounds.low;
    return size.x() * size.y() + size.y() * size.z() + size.z() * size.x();
}

KitBounds Join(const KitBounds& a, const KitBounds& b) {
    KitBounds both = a;
    both.Add(b);
    return both;
}
}
