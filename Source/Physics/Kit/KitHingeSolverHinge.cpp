#include "Physics/Kit/KitHingeSolverHinge.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>

namespace PLOQ {
// The still end, as it meets the moving one half way through the turn. So the joint's angle runs from -angle / 2 to
// angle / 2, and never gets to where angles jump from one end of their range to the other.
static KitJoint::End GetStillEnd(KitBody& moving, KitBody& still, const btVector3& axis, const btVector3& reference,
                                 const btVector3& position, btScalar angle) {
    const btTransform toStill = still.GetTransform().inverse() * moving.GetTransform();
    return {&still, toStill.getBasis() * axis, toStill.getBasis() * reference.rotate(axis, angle / 2),
            toStill(position)};
}

static btVector3 AnyPerpendicular(const btVector3& axis) {
    btVector3 perpendicular, other;
    btPlaneSpace1(axis, perpendicular, other);
    return perpendicular;
}

KitHingeSolverHinge::KitHingeSolverHinge(KitWorld& world, KitBody& moving, KitBody& still, btScalar angle,
                                         const btVector3& axis, const btVector3& position, Hold hold)
    : target(angle / 2),
      joint(KitJoint::Custom, GetStillEnd(moving, still, axis, AnyPerpendicular(axis), position, angle),
            {&moving, axis, AnyPerpendicular(axis), position}) {
    const btScalar reach = btFabs(target);
    joint[KitJoint::Twist].Drive(std::copysign(Speed, angle)).Limit(-reach, reach);
    // A little soft, for the joints of a closed chain may see the axis elsewhere.
    if (hold == Hold::Axis)
        for (KitJoint::Way way : {KitJoint::SwingReference, KitJoint::SwingThird})
            joint[way].Lock().Soften(1e6, 1e5);
    world.Add(joint);
}
}
