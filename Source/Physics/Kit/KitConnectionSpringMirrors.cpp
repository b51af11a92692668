/*
 * Sets additional joints beside hinges and balls, whose springs draw the bodies back to the pose
 * they had when the joints were added. Add makes such a mirror and puts it into the world, and
 * Clear drops them all and gives the balls their own joints back. Mirrors of the kind Even get
 * their springs in Add; the others have none until Soften or Retune is called, and these two leave
 * Even alone. Strengths that depend on an angle are set for the angle at the time of the call, so
 * they must be set again as the bodies move.
 */
#include "Physics/Kit/KitConnectionSpringMirrors.h"
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitTransform.h"
#include "Physics/Kit/KitWorld.h"
#include <algorithm>

namespace PLOQ {
static constexpr btScalar Degree = SIMD_PI / 180;
static constexpr KitJoint::Way BallTurns[] = {KitJoint::Twist, KitJoint::SwingReference, KitJoint::SwingThird};

// A joint that is at 0 in the bodies' present places.
static std::unique_ptr<KitJoint> MakeMirror(const BaseBrickPhysicsConnectionHelper& connection, KitJoint::Kind kind) {
    KitBody &bodyA = GetBody(connection.GetElement(PhysicsSide::A)),
            &bodyB = GetBody(connection.GetElement(PhysicsSide::B));
    const PhysicsJointEnd &a = connection.GetEnd(PhysicsSide::A), &b = connection.GetEnd(PhysicsSide::B);
    // Leads from A's frame through the world to B's. Both ends take their directions from A, so
    // they coincide now, and a hinge that stands at 30 degrees reads 0. With B's own reference it
    // would read its real angle, and the spring would pull it away from its present pose.
    const btMatrix3x3 toB = bodyB.GetTransform().getBasis().transpose() * bodyA.GetTransform().getBasis();
    const btVector3 axis = ToKitVector(a.axis), reference = ToKitVector(a.reference);
    return std::make_unique<KitJoint>(kind, KitJoint::End{&bodyA, axis, reference, ToKitVector(a.position)},
                                      KitJoint::End{&bodyB, toB * axis, toB * reference, ToKitVector(b.position)});
}

void KitConnectionSpringMirrors::Add(KitWorld& world, BaseBrickPhysicsConnectionHelper& connection, Kind kind) {
    const bool isBall = connection.GetType() == PhysicsConnection::Ball;
    if ((!isBall && connection.GetType() != PhysicsConnection::Hinge) || connection.HasSpringAttributes() ||
        !connection.HasConstraint())
        return;
    // The mirror keeps a pointer to the connection, which must therefore stay until Clear.
    mirrors.push_back({&connection, MakeMirror(connection, isBall ? KitJoint::Ball : KitJoint::Custom), isBall, kind});
    world.Add(*mirrors.back().joint);
    // A ball's own joint may be no more than a hinge.
    if (isBall)
        connection.ReleaseConstraint();
    if (kind == Kind::Even)
        for (const KitJoint::Way way : BallTurns)
            if (isBall || way == KitJoint::Twist)
                (*mirrors.back().joint)[way].Lock().Soften(100, 10);
}

void KitConnectionSpringMirrors::Clear() {
    // The list is empty before any ball is rebuilt, while the mirror joints themselves last until
    // the end of the method.
    const std::vector<Mirror> old = std::move(mirrors);
    mirrors.clear();
    for (const Mirror& mirror : old)
        if (mirror.isBall)
            mirror.connection->Rebuild();
}

// The spring of a hinge loses its strength on the way to 10 degrees, and then hardly resists any more.
static void SetHinge(KitJoint& joint, btScalar stiffness) {
    constexpr btScalar reach = 10 * Degree;
    // With a stiffness of 8000 this gives about 1396 at 0 degrees and 698 at 5. From about 9.4
    // degrees on the floor of 0.01 holds it at 80, so that it never reaches zero or changes its
    // sign.
    const btScalar left = stiffness * std::max(reach - btFabs(joint.GetPosition(KitJoint::Twist)), 0.01);
    joint[KitJoint::Twist].Lock().Soften(left, 0.1 * left).SetMaxForce(reach * left);
}

static void SetBall(KitJoint& joint, btScalar stiffness, btScalar damping) {
    for (const KitJoint::Way way : BallTurns)
        joint[way].Lock().Soften(stiffness, damping);
}

void KitConnectionSpringMirrors::Bend() {
    // Balls are left as they are, and so are hinges of other kinds.
    for (const Mirror& mirror : mirrors)
        if (mirror.kind == Kind::Even && !mirror.isBall)
            (*mirror.joint)[KitJoint::Twist].Lock(Degree);
}

void KitConnectionSpringMirrors::Soften() {
    for (const Mirror& mirror : mirrors) {
        if (mirror.kind == Kind::Even)
            continue;
        if (mirror.isBall)
            SetBall(*mirror.joint, 500, 50);
        else
            SetHinge(*mirror.joint, 8000);
    }
}

void KitConnectionSpringMirrors::Retune() {
    for (const Mirror& mirror : mirrors) {
        KitJoint& joint = *mirror.joint;
        const auto isNear = [&](KitJoint::Way way, btScalar angle) { return btFabs(joint.GetPosition(way)) < angle; };
        if (mirror.kind == Kind::Even)
            continue;
        // The strength drops steeply at one degree: about 26500 is left at 0.5 degrees, but only
        // some 280 at 2.
        if (!mirror.isBall)
            SetHinge(joint, isNear(KitJoint::Twist, Degree) ? 160000 : 2000);
        else if (std::all_of(std::begin(BallTurns), std::end(BallTurns),
                             [&](KitJoint::Way way) { return isNear(way, 4 * Degree); }))
            SetBall(joint, 100000, 20 * 100000);
        else
            SetBall(joint, 1000, 1000);
    }
}
}
