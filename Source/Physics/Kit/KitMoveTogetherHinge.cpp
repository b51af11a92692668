#include "Physics/Kit/KitMoveTogetherHinge.h"
#include "Physics/BaseBrickPhysicsScene.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitWorld.h"

namespace PLOQ {
static constexpr KitJoint::Way Pulls[] = {KitJoint::Distance, KitJoint::Tilt};

bool KitMoveTogetherHinge::Rebuild() {
    constexpr btScalar speed = 2 / 60.0, force = 1000;
    joint = std::make_unique<KitJoint>(state == Pulling ? KitJoint::Custom : KitJoint::Hinge,
                                       ToJointEnd(GetEnd(PhysicsSide::A)), ToJointEnd(GetEnd(PhysicsSide::B)));
    if (state == Pulling)
        for (const KitJoint::Way way : Pulls)
            (*joint)[way].Drive(-speed).Limit(0, SIMD_INFINITY).SetMaxForce(force);
    // With all its force it would close at once, whatever that does to the shape of the model.
    if (state == Closing)
        for (int way = 0; way < KitJoint::WayCount; ++way)
            (*joint)[static_cast<KitJoint::Way>(way)].SetMaxForce(force);
    GetScene()->GetUniverse()->Add(*joint);
    return true;
}

void KitMoveTogetherHinge::PullHarder() {
    for (const KitJoint::Way way : Pulls)
        (*joint)[way].maxForce *= 1.1;
}

btScalar KitMoveTogetherHinge::GetMissing() const {
    return joint->GetPosition(KitJoint::Distance) + joint->GetPosition(KitJoint::Tilt);
}

void KitMoveTogetherHinge::JoinIfNear() {
    const btScalar missing = GetMissing();
    if (state == Pulling && missing < 0.1)
        state = Closing;
    else if (state == Closing && missing < 0.001)
        state = Closed;
    else
        return;
    Rebuild();
}
}
