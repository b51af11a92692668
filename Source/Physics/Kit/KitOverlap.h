#pragma once
#include "Physics/Kit/KitForm.h"
#include <functional>

namespace PLOQ {
// How two forms stand to each other. Exact for boxes, spheres and capsules at any size.
struct KitOverlap {
    // How far the first form would have to move to get free; below 0, they are at least so far apart.
    btScalar depth;
    // The way it would go, of length 1, in the frame that both transforms lead to.
    btVector3 normal;
};

// The deepest overlap. Nothing is found unless it is deeper than `limit`; when that is hard to miss, this is quick.
bool FindOverlap(const KitForm& a, const btTransform& placeOfA, const KitForm& b, const btTransform& placeOfB,
                 btScalar limit, KitOverlap& found);

// The points that hold the forms apart when they press on each other, up to eight. The normal is the one of
// KitOverlap.
using TouchVisitor = std::function<void(const btVector3& point, const btVector3& normal, btScalar depth)>;
void FindTouchPoints(const KitForm& a, const btTransform& placeOfA, const KitForm& b, const btTransform& placeOfB,
                     const KitOverlap& overlap, const TouchVisitor& visit);

// When the first form, moved by `motion` without turning, gets deeper into the second than `limit`: from 0 for at once
// to 1 for the end of the way. What is deeper from the start is met only if the move takes it deeper still; it may
// slide along or leave.
bool FindImpact(const KitForm& a, const btTransform& placeOfA, const btVector3& motion, const KitForm& b,
                const btTransform& placeOfB, btScalar limit, btScalar& time);
}
