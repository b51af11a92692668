#include "Physics/Kit/KitMoveTogetherHinge.h"
#include "Physics/BaseBrickPhysicsScene.h"
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitWorld.h"
#include <cmath>

namespace PLOQ {
static constexpr btScalar Near = 0.1, There = 0.01;

bool KitMoveTogetherHinge::Rebuild() {
    joint = std::make_unique<KitJoint>(KitJoint::Hinge, ToJointEnd(GetEnd(PhysicsSide::A)),
                                       ToJointEnd(GetEnd(PhysicsSide::B)));
    GetScene()->GetUniverse()->Add(*joint);
    ChooseSide();
    LeadOn();
    return true;
}

void KitMoveTogetherHinge::ChooseSide() {
    constexpr btScalar clearOfKnobs = 0.5;
    const KitJoint::End& end = joint->GetA();
    const btScalar side =
        (end.body->GetTransform().inverse()(end.body->GetCenterOfMass()) - end.position).dot(end.axis);
    if (joint->GetPosition(KitJoint::Distance) > Near && btFabs(side) > Near)
        gap = std::copysign(clearOfKnobs, side);
}

btScalar KitMoveTogetherHinge::GetDistance() const {
    return btVector3(joint->GetPosition(KitJoint::Along) + gap, joint->GetPosition(KitJoint::AcrossReference),
                     joint->GetPosition(KitJoint::AcrossThird))
        .length();
}

btScalar KitMoveTogetherHinge::GetNearestTwist() const {
    return std::round(joint->GetPosition(KitJoint::Twist) / SIMD_HALF_PI) * SIMD_HALF_PI;
}

btScalar KitMoveTogetherHinge::GetMissingTurn() const {
    const btScalar tilt = joint->GetPosition(KitJoint::Tilt);
    if (turn == Turn::Any)
        return tilt;
    // What the nearest one is shows when the axes are nearly parallel.
    return tilt + (tilt < Near ? btFabs(joint->GetPosition(KitJoint::Twist) - GetNearestTwist()) : SIMD_HALF_PI / 2);
}

void KitMoveTogetherHinge::Close() {
    for (const KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird,
                                    KitJoint::SwingReference, KitJoint::SwingThird})
        (*joint)[way] = KitJoint::Control().Lock();
    if (turn == Turn::Quarter)
        (*joint)[KitJoint::Twist] = KitJoint::Control().Lock(GetNearestTwist());
}

void KitMoveTogetherHinge::LeadOn() {
    if (GetMissing() < 0.001)
        return Close();
    if (GetDistance() + GetMissingTurn() < There)
        gap = btFabs(gap) > Stride ? gap - std::copysign(Stride, gap) : 0;
    isSlidingIn = isSlidingIn || GetDistance() + GetMissingTurn() < (gap == 0 ? Near : There + Stride);

    constexpr btScalar force = 1000;
    const auto leave = [](btScalar whole) { return whole > Stride ? 1 - Stride / whole : 0; };
    const btScalar distanceLeft = leave(GetDistance());
    for (const KitJoint::Way way : {KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird}) {
        const btScalar goal = way == KitJoint::Along ? -gap : 0;
        (*joint)[way].Lock(goal + distanceLeft * (joint->GetPosition(way) - goal)).SetMaxForce(force);
    }
    // Stiff springs for the turns: unlike motors they resist what the element meets, so that it slides along it instead
    // of tilting.
    const auto lead = [&](KitJoint::Way way, btScalar goal, btScalar left) {
        (*joint)[way].Lock(goal + left * (joint->GetPosition(way) - goal)).Soften(1e6, 0).SetMaxForce(force);
    };
    const btScalar tilt = joint->GetPosition(KitJoint::Tilt);
    lead(KitJoint::SwingReference, 0, leave(tilt));
    lead(KitJoint::SwingThird, 0, leave(tilt));
    if (turn == Turn::Quarter && tilt < Near)
        lead(KitJoint::Twist, GetNearestTwist(), leave(GetMissingTurn() - tilt));
}
}
