#include "Physics/Kit/KitAnchorJoint.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>

namespace PLOQ {
static constexpr btScalar GreatestForce = 300;
static constexpr KitJoint::Way Positions[] = {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird};
static constexpr KitJoint::Way Turns[] = {KitJoint::Twist, KitJoint::SwingReference, KitJoint::SwingThird};

KitAnchorJoint::KitAnchorJoint(KitWorld& world, KitJoint::Kind kind, const KitJoint::End& a, const KitJoint::End& b,
                               btScalar newPositionForce, btScalar newTurnForce)
    : joint(kind, a, b), positionForce(newPositionForce), turnForce(newTurnForce) {
    SetForces();
    world.Add(joint);
}

void KitAnchorJoint::SetForces() {
    const btScalar unlimited = std::numeric_limits<btScalar>::infinity();
    for (const KitJoint::Way way : Positions)
        joint[way].SetMaxForce(holds ? unlimited : positionForce);
    for (const KitJoint::Way way : Turns)
        joint[way].SetMaxForce(holds ? unlimited : turnForce);
}

void KitAnchorJoint::Update(bool calm) {
    const btScalar change = calm ? 1.2 : 0.25;
    holds = calm && (holds || IsThere());
    positionForce = holds ? GreatestForce : std::min(positionForce * change, GreatestForce);
    turnForce = holds ? GreatestForce : std::min(turnForce * change, GreatestForce);
    SetForces();
}

bool KitAnchorJoint::IsThere() const {
    const auto isThere = [this](KitJoint::Way way) {
        return joint[way].state == KitJoint::Control::Free || joint[way].stiffness < KitJoint::Rigid ||
               btFabs(joint.GetPosition(way) - joint[way].target) < 0.001;
    };
    return std::all_of(std::begin(Positions), std::end(Positions), isThere) &&
           std::all_of(std::begin(Turns), std::end(Turns), isThere);
}

bool KitAnchorJoint::IsMet() const {
    const auto isHeldBack = [this](KitJoint::Way way) {
        return joint[way].stiffness >= KitJoint::Rigid && joint.IsAtMaxForce(way);
    };
    return IsThere() && std::none_of(std::begin(Positions), std::end(Positions), isHeldBack) &&
           std::none_of(std::begin(Turns), std::end(Turns), isHeldBack);
}
}
