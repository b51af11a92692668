/*
 * Turns the joints and shapes of a world into colored lines in world space, adding to whatever the
 * array already holds. Each joint gives two lines for each end and two more for its forces; each
 * shape bound gives six lines.
 */
#include "Physics/Kit/KitDebugLines.h"
#include "Physics/Kit/KitJoint.h"
#include "Physics/Kit/KitTransform.h"
#include "Physics/Kit/KitWorld.h"
#include <cmath>

namespace PLOQ {
// An end without a body already has its place in world space, so the identity stands in for the
// body's transform. Joints are black, but once either body is held, end A turns magenta and end B
// red. Half transparency marks a joint that rests.
static void AddJointLines(const KitJoint& joint, BasicArray<PhysicsSceneDebugInfo::Line>& lines) {
    const auto isHeld = [](const KitBody* body) { return body && body->GetControl() == KitBody::Control::Held; };
    const bool isAtHeldBody = isHeld(joint.GetA().body) || isHeld(joint.GetB().body);
    for (const KitJoint::End* end : {&joint.GetA(), &joint.GetB()}) {
        const btTransform place = end->body ? end->body->GetTransform() : btTransform::getIdentity();
        const Vector3 position = FromKitVector(place(end->position));
        Color color = !isAtHeldBody ? Color::Black() : end == &joint.GetA() ? Color::Magenta() : Color::Red();
        if (!joint.IsComplete())
            color.a = 0.5f;
        lines.PushBack({position, FromKitVector(place(end->position + end->axis * 2)), color});
        lines.PushBack({position, FromKitVector(place(end->position + end->reference * 1.6)), color});
    }
    // How hard the joint is pulled and turned.
    const btTransform place = joint.GetA().body ? joint.GetA().body->GetTransform() : btTransform::getIdentity();
    // Takes the ways as perpendicular parts of one vector and shows only its size: the line
    // follows the given axis of A, whatever direction the force has.
    const auto addForce = [&](std::initializer_list<KitJoint::Way> ways, const btVector3& axis, const Color& color) {
        btScalar sum = 0;
        for (KitJoint::Way way : ways)
            sum += joint.GetForce(way) * joint.GetForce(way);
        // Parts of 3000 and 4000 make 5000, drawn 5 long. The cap keeps extreme forces from giving
        // endless lines.
        const btScalar length = btMin(0.001 * std::sqrt(sum), 1000.0);
        lines.PushBack({FromKitVector(place(joint.GetA().position)),
                        FromKitVector(place(joint.GetA().position + axis * length)), color});
    };
    addForce({KitJoint::Along, KitJoint::AcrossReference, KitJoint::AcrossThird}, joint.GetA().reference,
             Color::DarkGray());
    addForce({KitJoint::Twist, KitJoint::SwingReference, KitJoint::SwingThird}, joint.GetA().axis, Color::LightGray());
}

// The three edges at each of two opposite corners are enough to see a box.
static void AddBoxLines(const KitBounds& bounds, Color color, BasicArray<PhysicsSceneDebugInfo::Line>& lines) {
    // Marks bounds as half transparent, whatever color the caller passes.
    color.a = 0.5f;
    const btVector3 size = bounds.high - bounds.low;
    for (int i = 0; i < 3; ++i) {
        btVector3 edge(0, 0, 0);
        edge[i] = size[i];
        // Edges leave the low corner upward and the high corner downward, so the two sets lie on
        // different edges of the box.
        lines.PushBack({FromKitVector(bounds.low), FromKitVector(bounds.low + edge), color});
        lines.PushBack({FromKitVector(bounds.high), FromKitVector(bounds.high - edge), color});
    }
}

void AddDebugLines(const KitWorld& world, BasicArray<PhysicsSceneDebugInfo::Line>& lines) {
    for (const KitJoint* joint : world.GetJoints())
        AddJointLines(*joint, lines);
    for (const KitBody* body : world.GetBodies()) {
        const Color color = body->GetControl() == KitBody::Control::Held ? Color::Green() : Color::Yellow();
        // Shape bounds go from the composite's frame through the placement to the body and the
        // world. The result is parallel to the world's axes, so it is wider than the shape when
        // the body is turned.
        for (const auto& placement : body->GetPlacements())
            for (const KitBounds& bounds : placement->composite->GetShapeBounds())
                AddBoxLines(bounds.In(body->GetTransform() * placement->transform), color, lines);
    }
}
}
