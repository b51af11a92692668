#include "Physics/Kit/KitPhysicsConnections.h"
#include "Physics/Kit/KitPhysicsElements.h"
#include "Physics/Kit/KitPhysicsScene.h"
#include "Physics/Kit/KitTransform.h"
#include <algorithm>
#include <atomic>

namespace PLOQ {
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

static KitJoint::End ToJointEnd(const PhysicsJointEnd& end) {
    return {&static_cast<KitPhysicsRigidElement*>(end.element)->GetBody(), ToKitVector(end.axis),
            ToKitVector(end.reference), ToKitVector(end.position)};
}

static void AddSpring(KitJoint& joint, KitJoint::Way way, float stiffness) {
    // The stiffness of a spring is told for thousands.
    const btScalar full = 1000.0 * stiffness;
    joint[way].Lock().Soften(full, 0.1 * full);
}

void KitConnectionJoints::Build(const BaseBrickPhysicsConnectionHelper& connection) {
    Release();
    const PhysicsJointEnd &a = connection.GetEnd(PhysicsSide::A), &b = connection.GetEnd(PhysicsSide::B);
    const int type = connection.GetType();
    if (type == PhysicsConnection::Free || !a.element || !b.element || !connection.GetScene())
        return;
    KitWorld& world = *connection.GetScene()->GetUniverse();
    const KitJoint::End endA = ToJointEnd(a), endB = ToJointEnd(b);
    const auto make = [&](KitJoint::Kind kind) {
        auto joint = std::make_unique<KitJoint>(kind, endA, endB);
        world.Add(*joint);
        return joint;
    };

    main = make(type == PhysicsConnection::Slider       ? KitJoint::Prismatic
                : type == PhysicsConnection::SlideHinge ? KitJoint::Cylindrical
                                                        : KitJoint::Hinge);
    btScalar swingStiffness = 1;
    for (Record& record : records) {
        const ConnectionField::Attributes& attributes = record.attributes;
        if (type != PhysicsConnection::Slider && (attributes.hasAngularSpring || attributes.hasAngularBounds)) {
            record.angular = make(KitJoint::Custom);
            if (attributes.hasAngularSpring)
                AddSpring(*record.angular, KitJoint::Twist, attributes.angularStiffness);
            // Bounds a whole turn apart are none.
            const float range = attributes.upperAngularBound - attributes.lowerAngularBound;
            if (attributes.hasAngularBounds && range > 0 && range < TwoPi - Epsilon)
                (*record.angular)[KitJoint::Twist].Limit(attributes.lowerAngularBound, attributes.upperAngularBound);
        }
        const bool slides = type == PhysicsConnection::Slider || type == PhysicsConnection::SlideHinge;
        if (slides && (attributes.hasLinearSpring || attributes.hasLinearBounds)) {
            record.linear = make(KitJoint::Custom);
            if (attributes.hasLinearSpring)
                AddSpring(*record.linear, KitJoint::Along, attributes.linearStiffness);
            if (attributes.hasLinearBounds)
                (*record.linear)[KitJoint::Along].Limit(attributes.lowerLinearBound, attributes.upperLinearBound);
        }
        if (type != PhysicsConnection::Ball)
            continue;
        if (attributes.coneAngle >= 0 && attributes.coneAngle < Pi) {
            record.linear = make(KitJoint::Custom);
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
