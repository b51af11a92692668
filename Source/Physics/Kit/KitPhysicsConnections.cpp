#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/Kit/KitTransform.h"
#include <algorithm>
#include <atomic>

namespace PLOQ {
KitJoint::End ToJointEnd(const PhysicsJointEnd& end) {
    return {&GetBody(static_cast<BaseBrickPhysicsRigidElement*>(end.element)), ToKitVector(end.axis),
            ToKitVector(end.reference), ToKitVector(end.position)};
}

int KitConnectionJoints::AddAttributes(const ConnectionField::Attributes& attributes) {
    static std::atomic<int> lastHandle = 0;
    records.push_back({attributes, ++lastHandle, nullptr, nullptr});
    return records.back().handle;
}

void KitConnectionJoints::RemoveAttributes(int handle) {
    const auto place =
        std::find_if(records.begin(), records.end(), [&](const Record& record) { return record.handle == handle; });
    if (place == records.end())
        return;
    std::swap(*place, records.back());
    records.pop_back();
}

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
    if (frame.axis.LengthSquared() < Epsilon || frame.normal.LengthSquared() < Epsilon)
        return end;
    recordEnd.axis.Normalize();
    recordEnd.reference.Normalize();
    return recordEnd;
}

// Angles jump from pi to -pi. Seen from the middle of the bounds, that happens as far outside of them as possible.
static float GetMiddle(const ConnectionField::Attributes& attributes) {
    return (attributes.lowerAngularBound + attributes.upperAngularBound) / 2;
}

// Bounds a whole turn apart are none.
static bool HasAngularBounds(const ConnectionField::Attributes& attributes) {
    return attributes.hasAngularBounds && attributes.upperAngularBound - attributes.lowerAngularBound < TwoPi - Epsilon;
}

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
        const float angle = middle + std::remainder(SignedAngle(worldA.TransformVector(recordA.reference),
                                                                worldB.TransformVector(recordB.reference),
                                                                worldA.TransformVector(recordA.axis)) -
                                                        middle,
                                                    TwoPi);
        // The record may look along the axis from the other end.
        const float sign = Vector3::Dot(recordA.axis, a.axis) < 0 ? -1 : 1;
        const float wanted =
            std::min(std::max(angle + sign * turn, attributes.lowerAngularBound), attributes.upperAngularBound);
        turn = sign * (wanted - angle);
    }
    return turn;
}

void KitConnectionJoints::LoosenBall() {
    if (main)
        for (KitJoint::Way way : {KitJoint::SwingReference, KitJoint::SwingThird})
            (*main)[way].Release();
}

static void AddSpring(KitJoint::Control& way, float stiffness, btScalar rest = 0) {
    // The stiffness of a spring is told for thousands.
    const btScalar full = 1000.0 * stiffness;
    way.Lock(rest).Soften(full, 0.1 * full);
}

void KitConnectionJoints::Build(const BaseBrickPhysicsConnectionHelper& connection) {
    Release();
    const PhysicsJointEnd &a = connection.GetEnd(PhysicsSide::A), &b = connection.GetEnd(PhysicsSide::B);
    const int type = connection.GetType();
    if (type == PhysicsConnection::Free || !a.element || !b.element || !connection.GetScene())
        return;
    KitWorld& world = *connection.GetScene()->GetUniverse();
    const auto make = [&](KitJoint::Kind kind, const PhysicsJointEnd& endA, const PhysicsJointEnd& endB) {
        auto joint = std::make_unique<KitJoint>(kind, ToJointEnd(endA), ToJointEnd(endB));
        world.Add(*joint);
        return joint;
    };

    main = make(type == PhysicsConnection::Slider       ? KitJoint::Prismatic
                : type == PhysicsConnection::SlideHinge ? KitJoint::Cylindrical
                                                        : KitJoint::Hinge,
                a, b);
    btScalar swingStiffness = 1;
    for (Record& record : records) {
        const ConnectionField::Attributes& attributes = record.attributes;
        const PhysicsJointEnd recordA = GetRecordEnd(attributes.a, a), recordB = GetRecordEnd(attributes.b, b);
        if (type != PhysicsConnection::Slider && (attributes.hasAngularSpring || attributes.hasAngularBounds)) {
            const bool isBounded = HasAngularBounds(attributes);
            const float middle = isBounded ? GetMiddle(attributes) : 0;
            PhysicsJointEnd turnedB = recordB;
            Matrix3D back;
            back.SetRotation(recordB.axis, -middle);
            turnedB.reference = back.TransformVector(recordB.reference);
            record.angular = make(KitJoint::Custom, recordA, turnedB);
            KitJoint::Control& twist = (*record.angular)[KitJoint::Twist];
            if (attributes.hasAngularSpring)
                AddSpring(twist, attributes.angularStiffness, -middle);
            if (isBounded && attributes.upperAngularBound > attributes.lowerAngularBound)
                twist.Limit(attributes.lowerAngularBound - middle, attributes.upperAngularBound - middle);
        }
        const bool slides = type == PhysicsConnection::Slider || type == PhysicsConnection::SlideHinge;
        if (slides && (attributes.hasLinearSpring || attributes.hasLinearBounds)) {
            record.linear = make(KitJoint::Custom, recordA, recordB);
            if (attributes.hasLinearSpring)
                AddSpring((*record.linear)[KitJoint::Along], attributes.linearStiffness);
            if (attributes.hasLinearBounds)
                (*record.linear)[KitJoint::Along].Limit(attributes.lowerLinearBound, attributes.upperLinearBound);
        }
        if (type != PhysicsConnection::Ball)
            continue;
        if (attributes.coneAngle >= 0 && attributes.coneAngle < Pi) {
            record.linear = make(KitJoint::Custom, recordA, recordB);
            (*record.linear)[KitJoint::Tilt].Limit(0, attributes.coneAngle);
        }
        // A ball with attributes gives way sideways; without any it is no more than a hinge.
        swingStiffness = std::max(swingStiffness, 1000.0 * attributes.swingStiffness);
        for (KitJoint::Way way : {KitJoint::SwingReference, KitJoint::SwingThird})
            (*main)[way].Soften(swingStiffness, 2 * swingStiffness);
    }
}

float KitPhysicsSliderConnection::GetPosition() const {
    return joints.GetMain() ? static_cast<float>(joints.GetMain()->GetPosition(KitJoint::Along)) : 0;
}
}
