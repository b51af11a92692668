#pragma once
#include "Physics/Kit/KitJoint.h"

namespace PLOQ {
// Draws an element to a place in the world, gently at first and harder from step to step. It holds for good once the
// element is there.
class KitAnchorJoint {
public:
    // The rigid ways of the joint get these greatest forces.
    KitAnchorJoint(KitWorld& world, KitJoint::Kind kind, const KitJoint::End& a, const KitJoint::End& b,
                   btScalar newPositionForce, btScalar newTurnForce);

    KitJoint::Control& operator[](KitJoint::Way way) { return joint[way]; }
    // Calm: nothing has come apart in the last step. Otherwise it has pulled too hard.
    void Update(bool calm);
    // Whether everything is where it belongs, without being held back.
    bool IsMet() const;

private:
    void SetForces();
    bool IsThere() const;

    KitJoint joint;
    btScalar positionForce, turnForce;
    bool holds = false;
};
}
