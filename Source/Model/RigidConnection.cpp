/*
 * Keeps the physics connection between two bodies in step with their joint. An update makes an end
 * from each side of the joint, reconnects or creates the physics connection, then adds the joint's
 * attributes anew.
 */
#include "Model/RigidConnection.h"
#include "Model/Scene.h"

namespace PLOQ {
static PhysicsJointEnd MakeEnd(RigidElement& body, const Joint::Side& side) {
    PhysicsJointEnd end{&body.GetPhysicsElement(), side.axis, side.normal, side.anchor};
    // Each grouping that passed them up has turned them and rounded.
    end.axis.Normalize();
    end.reference.Normalize();
    return end;
}

static RefPointer<PhysicsConnection> Create(BrickPhysics& physics, Joint::Kind kind, const PhysicsJointEnd& a,
                                            const PhysicsJointEnd& b) {
    switch (kind) {
    case Joint::Hinge: return physics.CreateHingeConnection(a, b);
    case Joint::Slider: return physics.CreateSliderConnection(a, b);
    case Joint::Ball: return physics.CreateBallConnection(a, b);
    case Joint::Rigid: break;
    }
    return nullptr;
}

void RigidConnection::UpdatePhysicsConnection() {
    const Joint& joint = GetJoint();
    const PhysicsJointEnd a = MakeEnd(*GetA(), joint.a), b = MakeEnd(*GetB(), joint.b);
    // Only a connection of the same kind can be reused: when a hinge becomes a slider, the other
    // branch replaces it.
    if (physicsConnection && physicsConnection->GetType() == joint.kind) {
        // Without this, a reused connection would keep its old attributes beside those added
        // below.
        for (const int handle : attributeHandles)
            physicsConnection->RemoveAttributes(handle);
        physicsConnection->Reconnect(a, b);
    } else {
        physicsConnection = Create(GetA()->GetScene()->GetPhysics(), joint.kind, a, b);
    }
    attributeHandles.Clear();
    for (const Joint::Attributes& attributes : joint.attributes)
        attributeHandles.PushBack(physicsConnection->AddAttributes(attributes));
}

void RigidConnection::ReleasePhysicsConnection() {
    physicsConnection = nullptr;
    // The handles came from the connection just dropped, so the next update must not find them.
    attributeHandles.Clear();
}
}
