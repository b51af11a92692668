/*
 * Turns connections between rigid elements into joints of the simulated world. Build makes one
 * main joint for the kind of connection and further custom joints for the springs and bounds of
 * its attribute records. The records outlast their joints: Release drops the joints only, and the
 * next Build makes them again from the same records. KeepToBounds needs no joint, since it
 * measures the angle from the transforms of the elements.
 */
#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/Kit/KitTransform.h"
#include <algorithm>
#include <atomic>

namespace PLOQ {
// Both the cast and the body reference need a real element, which is why Build looks for null ends
// before it joins anything.
KitJoint::End ToJointEnd(const PhysicsJointEnd& end) {
    return {&GetBody(static_cast<BaseBrickPhysicsRigidElement*>(end.element)), ToKitVector(end.axis),
            ToKitVector(end.reference), ToKitVector(end.position)};
}

// One counter serves all connections, so a handle is unique among them and the first one is 1. The
// new record has no joints until the next Build.
int KitConnectionJoints::AddAttributes(const ConnectionField::Attributes& attributes) {
    static std::atomic<int> lastHandle = 0;
    records.push_back({attributes, ++lastHandle, nullptr, nullptr});
    return records.back().handle;
}

// An unknown handle changes nothing. The last record takes the place of the removed one, so the
// order of the records may change; handles stay valid because they are searched for and are not
// indices.
void KitConnectionJoints::RemoveAttributes(int handle) {
    const auto place =
        std::find_if(records.begin(), records.end(), [&](const Record& record) { return record.handle == handle; });
    if (place == records.end())
        return;
    std::swap(*place, records.back());
    records.pop_back();
}

// Bounds, cones and swing stiffness do not count as springs here.
bool KitConnectionJoints::HasSprings() const {
    return std::any_of(records.begin(), records.end(), [](const Record& record) {
        return record.attributes.hasAngularSpring || record.attributes.hasLinearSpring;
    });
}

void KitConnectionJoints::Release() {
    main.reset();
    for (Record& record : records) {
        record.angular.reset();
        record.linear.reset();
    }
}

// The frame in which a record tells its springs and bounds. Two bodies can be joined in several places that share one
// connection; each record then has a frame of its own. Where it tells none, it is the connection's.
static PhysicsJointEnd GetRecordEnd(const ConnectionField::JointFrame& frame, const PhysicsJointEnd& end) {
    PhysicsJointEnd recordEnd{end.element, frame.axis, frame.normal, frame.anchor};
    // An axis or normal of almost no length gives no direction and could not be normalized. The
    // whole end of the connection is then used, its anchor included, even if only one of the two
    // is missing.
    if (frame.axis.LengthSquared() < Epsilon || frame.normal.LengthSquared() < Epsilon)
        return end;
    recordEnd.axis.Normalize();
    recordEnd.reference.Normalize();
    return recordEnd;
}

// Angles jump from pi to -pi. Seen from the middle of the bounds, that happens as far outside of them as possible.
static float GetMiddle(const ConnectionField::Attributes& attributes) {
    // With bounds 2 and 4 the middle is 3, so the jump lies at about -0.14 and 6.14, well away
    // from both.
    return (attributes.lowerAngularBound + attributes.upperAngularBound) / 2;
}

// Bounds a whole turn apart are none.
static bool HasAngularBounds(const ConnectionField::Attributes& attributes) {
    // Bounds of -pi and pi are a whole turn apart and count as none; 0 and pi do count.
    return attributes.hasAngularBounds && attributes.upperAngularBound - attributes.lowerAngularBound < TwoPi - Epsilon;
}

// Each bounded record cuts the turn that the one before it has left. Without two elements there is
// no angle to measure and the turn comes back as it was.
float KitConnectionJoints::KeepToBounds(const BaseBrickPhysicsConnectionHelper& connection, float turn) const {
    const PhysicsJointEnd &a = connection.GetEnd(PhysicsSide::A), &b = connection.GetEnd(PhysicsSide::B);
    if (!a.element || !b.element)
        return turn;
    const Matrix3D &worldA = connection.GetElement(PhysicsSide::A)->GetTransform(),
                   &worldB = connection.GetElement(PhysicsSide::B)->GetTransform();
    for (const Record& record : records) {
        const ConnectionField::Attributes& attributes = record.attributes;
        if (!HasAngularBounds(attributes))
            continue;
        const PhysicsJointEnd recordA = GetRecordEnd(attributes.a, a), recordB = GetRecordEnd(attributes.b, b);
        const float middle = GetMiddle(attributes);
        // Brings the measured angle to within half a turn of the middle. With bounds 2 and 4, a
        // measured -2.9 is -5.9 from the middle, which the remainder makes 0.38, so the angle is
        // 3.38 and lies inside. Taken as it was, -2.9 would look far below the lower bound.
        const float angle = middle + std::remainder(SignedAngle(worldA.TransformVector(recordA.reference),
                                                                worldB.TransformVector(recordB.reference),
                                                                worldA.TransformVector(recordA.axis)) -
                                                        middle,
                                                    TwoPi);
        // The record may look along the axis from the other end.
        const float sign = Vector3::Dot(recordA.axis, a.axis) < 0 ? -1 : 1;
        // With bounds 0 and 1, an angle of 0.5 and a turn of 1, the wanted angle is 1 and a turn
        // of 0.5 is left. With the opposite sign the wanted angle is 0, and again 0.5 is left.
        const float wanted =
            std::min(std::max(angle + sign * turn, attributes.lowerAngularBound), attributes.upperAngularBound);
        // The sign is 1 or -1, so multiplying by it once more leads back to the sense of the
        // connection's own axis, in which the next record expects the turn.
        turn = sign * (wanted - angle);
    }
    return turn;
}

// Only the main joint gives way. The twist and cone joints of the records stay, and they are what
// still bounds the ball.
void KitConnectionJoints::LoosenBall() {
    if (main)
        for (KitJoint::Way way : {KitJoint::SwingReference, KitJoint::SwingThird})
            (*main)[way].Release();
}

// Locks the way at its rest and then softens that lock, so that it pulls towards the rest. A
// stiffness of 2 becomes 2000, with 200 as the second value.
static void AddSpring(KitJoint::Control& way, float stiffness, btScalar rest = 0) {
    // The stiffness of a spring is told for thousands.
    const btScalar full = 1000.0 * stiffness;
    way.Lock(rest).Soften(full, 0.1 * full);
}

// The caller owns the joint. It lives on the heap, so its address holds when records are swapped
// or their vector grows.
static std::unique_ptr<KitJoint> Join(KitWorld& world, KitJoint::Kind kind, const PhysicsJointEnd& a,
                                      const PhysicsJointEnd& b) {
    auto joint = std::make_unique<KitJoint>(kind, ToJointEnd(a), ToJointEnd(b));
    world.Add(*joint);
    return joint;
}

// The three functions below make what a record asks of one way, and null when it asks nothing.
static std::unique_ptr<KitJoint> JoinTwist(KitWorld& world, const ConnectionField::Attributes& attributes,
                                           const PhysicsJointEnd& a, PhysicsJointEnd b) {
    if (!attributes.hasAngularSpring && !attributes.hasAngularBounds)
        return nullptr;
    const bool isBounded = HasAngularBounds(attributes);
    // The joint is to measure its angle from the middle of the bounds, for the reason given at
    // GetMiddle. The reference of B is therefore turned back by the middle, and rest and limits
    // are lowered by as much. Bounds 0.5 and 1.5 become -0.5 and 0.5, and a spring rests at -1,
    // which is still angle 0 of the record. Without bounds the middle is 0 and nothing shifts.
    const float middle = isBounded ? GetMiddle(attributes) : 0;
    Matrix3D back;
    back.SetRotation(b.axis, -middle);
    b.reference = back.TransformVector(b.reference);
    auto joint = Join(world, KitJoint::Custom, a, b);
    KitJoint::Control& twist = (*joint)[KitJoint::Twist];
    if (attributes.hasAngularSpring)
        AddSpring(twist, attributes.angularStiffness, -middle);
    if (isBounded && attributes.upperAngularBound > attributes.lowerAngularBound)
        twist.Limit(attributes.lowerAngularBound - middle, attributes.upperAngularBound - middle);
    return joint;
}

// Lengths do not wrap as angles do, so the bounds are used as they are and a spring rests at 0.
static std::unique_ptr<KitJoint> JoinSlide(KitWorld& world, const ConnectionField::Attributes& attributes,
                                           const PhysicsJointEnd& a, const PhysicsJointEnd& b) {
    if (!attributes.hasLinearSpring && !attributes.hasLinearBounds)
        return nullptr;
    auto joint = Join(world, KitJoint::Custom, a, b);
    KitJoint::Control& along = (*joint)[KitJoint::Along];
    if (attributes.hasLinearSpring)
        AddSpring(along, attributes.linearStiffness);
    if (attributes.hasLinearBounds)
        along.Limit(attributes.lowerLinearBound, attributes.upperLinearBound);
    return joint;
}

static std::unique_ptr<KitJoint> JoinCone(KitWorld& world, const ConnectionField::Attributes& attributes,
                                          const PhysicsJointEnd& a, const PhysicsJointEnd& b) {
    // Written as a negation so that an angle that is not a number is turned down too. An angle of
    // 0 is a real bound and allows no tilt.
    if (!(attributes.coneAngle >= 0 && attributes.coneAngle < Pi))
        return nullptr;
    auto joint = Join(world, KitJoint::Custom, a, b);
    (*joint)[KitJoint::Tilt].Limit(0, attributes.coneAngle);
    return joint;
}

void KitConnectionJoints::Build(const BaseBrickPhysicsConnectionHelper& connection) {
    Release();
    const PhysicsJointEnd &a = connection.GetEnd(PhysicsSide::A), &b = connection.GetEnd(PhysicsSide::B);
    const int type = connection.GetType();
    // Comes after Release, so a connection that can no longer be joined also loses the joints it
    // had.
    if (type == PhysicsConnection::Free || !a.element || !b.element || !connection.GetScene())
        return;
    KitWorld& world = *connection.GetScene()->GetUniverse();
    // A ball starts as a hinge like the remaining types; SoftenSwing makes the difference at the
    // end.
    main = Join(world,
                type == PhysicsConnection::Slider       ? KitJoint::Prismatic
                : type == PhysicsConnection::SlideHinge ? KitJoint::Cylindrical
                                                        : KitJoint::Hinge,
                a, b);
    for (Record& record : records) {
        const ConnectionField::Attributes& attributes = record.attributes;
        const PhysicsJointEnd recordA = GetRecordEnd(attributes.a, a), recordB = GetRecordEnd(attributes.b, b);
        // A slider cannot twist, so angular attributes mean nothing to it. A slide hinge gets both
        // joints of a record, and a plain hinge only this one.
        if (type != PhysicsConnection::Slider)
            record.angular = JoinTwist(world, attributes, recordA, recordB);
        // A ball does not slide, so its cone joint is kept in the place of the linear one and
        // Release drops it in the same way.
        if (type == PhysicsConnection::Slider || type == PhysicsConnection::SlideHinge)
            record.linear = JoinSlide(world, attributes, recordA, recordB);
        else if (type == PhysicsConnection::Ball)
            record.linear = JoinCone(world, attributes, recordA, recordB);
    }
    if (type == PhysicsConnection::Ball && !records.empty())
        SoftenSwing();
}

// A ball with attributes gives way sideways; without any it is no more than a hinge.
void KitConnectionJoints::SoftenSwing() {
    // The stiffest record decides, and 1 is the least. Records with 0.5 and 3 give 3000, with 6000
    // as the second value.
    btScalar stiffness = 1;
    for (const Record& record : records)
        stiffness = std::max(stiffness, 1000.0 * record.attributes.swingStiffness);
    for (KitJoint::Way way : {KitJoint::SwingReference, KitJoint::SwingThird})
        (*main)[way].Soften(stiffness, 2 * stiffness);
}

// Also 0 after attributes were added or removed, since that releases the joints until the next
// Build.
float KitPhysicsSliderConnection::GetPosition() const {
    return joints.GetMain() ? static_cast<float>(joints.GetMain()->GetPosition(KitJoint::Along)) : 0;
}
}
