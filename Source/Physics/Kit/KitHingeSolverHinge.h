#pragma once
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// A motor that turns one body against another, from where they are now, about an axis through a point of the moving
// body. It never goes beyond its target.
class KitHingeSolverHinge {
public:
    // `Axis` keeps the moving body from turning in any other way, for joints that don't see to it themselves.
    enum class Hold { Nothing, Axis };
    KitHingeSolverHinge(KitWorld& world, KitBody& moving, KitBody& still, btScalar angle, const btVector3& axis,
                        const btVector3& position, Hold hold);

    // The angle that it still has to go.
    btScalar GetMissing() const { return btFabs(target - joint.GetPosition(KitJoint::Twist)); }

    static constexpr btScalar Speed = 2; // radians a second

private:
    btScalar target;
    KitJoint joint;
};
}
