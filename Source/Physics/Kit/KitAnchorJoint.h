#pragma once
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// Draws an element to a place in the world, gently at first and harder from step to step. It holds for good once the
// element is nearly there.
class KitAnchorJoint {
public:
    // `newLoad` is how many bodies have to be moved.
    KitAnchorJoint(KitWorld& world, KitJoint::Kind kind, const KitJoint::End& a, const KitJoint::End& b,
                   btScalar newLoad);

    KitJoint::Control& operator[](KitJoint::Way way) { return joint[way]; }
    // From now on it turns the element about the axis as well, to the nearest quarter turn.
    void TurnToQuarter();
    // Calm: nothing has come apart in the last step. Otherwise it has pulled too hard.
    void Update(bool calm);
    btScalar GetDistance() const { return joint.GetPosition(KitJoint::Distance); }
    // Whether everything is where it belongs, without being held back.
    bool IsMet() const;

private:
    void SetForces();
    bool IsWithin(btScalar tolerance) const;

    KitJoint joint;
    btScalar load, force; // for each body
    bool holds = false, turnsToQuarter = false;
};
}
