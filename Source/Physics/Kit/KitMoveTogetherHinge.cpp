#include "Physics/Kit/KitMoveTogetherHinge.h"
#include "Physics/BaseBrickPhysicsScene.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitWorld.h"

namespace PLOQ {
bool KitMoveTogetherHinge::Rebuild() {
    joint = std::make_unique<KitJoint>(KitJoint::Hinge, ToJointEnd(GetEnd(PhysicsSide::A)),
                                       ToJointEnd(GetEnd(PhysicsSide::B)));
    GetScene()->GetUniverse()->Add(*joint);
    LeadOn();
    return true;
}

btScalar KitMoveTogetherHinge::GetMissing() const {
    return joint->GetPosition(KitJoint::Distance) + joint->GetPosition(KitJoint::Tilt);
}

void KitMoveTogetherHinge::LeadOn() {
    if (GetMissing() < 0.001) {
        for (const KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird,
                                        KitJoint::SwingReference, KitJoint::SwingThird})
            (*joint)[way] = KitJoint::Control().Lock();
        return;
    }
    constexpr btScalar force = 1000;
    const auto leave = [](btScalar whole) { return whole > Stride ? 1 - Stride / whole : 0; };
    const btScalar distanceLeft = leave(joint->GetPosition(KitJoint::Distance));
    for (const KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird})
        (*joint)[way].Lock(distanceLeft * joint->GetPosition(way)).SetMaxForce(force);
    // Stiff springs for the turns: unlike motors they resist what the element meets, so that it slides along it instead
    // of tilting.
    const btScalar tiltLeft = leave(joint->GetPosition(KitJoint::Tilt));
    for (const KitJoint::Way way : {KitJoint::SwingReference, KitJoint::SwingThird})
        (*joint)[way].Lock(tiltLeft * joint->GetPosition(way)).Soften(1e6, 0).SetMaxForce(force);
}
}
