#include "Physics/Kit/KitAnchorJoint.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>
#include <cmath>

namespace PLOQ {
static constexpr KitJoint::Way Ways[] = {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird,
                                         KitJoint::Twist, KitJoint::SwingReference,  KitJoint::SwingThird};
// For each body that has to be moved.
static constexpr btScalar FirstForce = 30, GreatestForce = 100;
// Against the springs of a bent chain the greatest force falls a little short. From near by, the joint snaps shut.
static constexpr btScalar Near = 0.02, There = 0.001;

KitAnchorJoint::KitAnchorJoint(KitWorld& world, KitJoint::Kind kind, const KitJoint::End& a, const KitJoint::End& b,
                               btScalar newLoad)
    : joint(kind, a, b), load(newLoad), force(FirstForce) {
    SetForces();
    world.Add(joint);
}

void KitAnchorJoint::SetForces() {
    for (const KitJoint::Way way : Ways)
        joint[way].SetMaxForce(holds ? std::numeric_limits<btScalar>::infinity() : force * load);
}

void KitAnchorJoint::TurnToQuarter() {
    turnsToQuarter = true;
    joint[KitJoint::Twist].Lock(std::round(joint.GetPosition(KitJoint::Twist) / SIMD_HALF_PI) * SIMD_HALF_PI);
}

void KitAnchorJoint::Update(bool calm) {
    holds = calm && (holds || IsWithin(Near));
    // Which one is the nearest can change on the way.
    if (turnsToQuarter && !holds)
        TurnToQuarter();
    force = holds ? GreatestForce : std::min(force * (calm ? 1.2 : 0.25), GreatestForce);
    SetForces();
}

bool KitAnchorJoint::IsWithin(btScalar tolerance) const {
    return std::all_of(std::begin(Ways), std::end(Ways), [&](KitJoint::Way way) {
        return joint[way].state == KitJoint::Control::Free || joint[way].stiffness < KitJoint::Rigid ||
               btFabs(joint.GetPosition(way) - joint[way].target) < tolerance;
    });
}

bool KitAnchorJoint::IsMet() const {
    return IsWithin(There) && std::none_of(std::begin(Ways), std::end(Ways), [this](KitJoint::Way way) {
               return joint[way].stiffness >= KitJoint::Rigid && joint.IsAtMaxForce(way);
           });
}
}
