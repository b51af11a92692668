#pragma once
#include "Model/GroupConnection.h"
#include "Model/PrimitiveRigidConnection.h"
#include "Model/RigidElement.h"
#include "Physics/PhysicsConnection.h"

namespace PLOQ {
// The joint between two bodies, with all that it is made of. The physics has it as a PhysicsConnection.
class RigidConnection : public GroupConnection<RigidConnection, RigidElement, PrimitiveRigidConnection> {
public:
    // Null only while the scene is being changed.
    PhysicsConnection* GetPhysicsConnection() const { return physicsConnection.Get(); }
    // The joint as this one of its two bodies sees it.
    const Joint::Side& GetSide(const RigidElement& element) const {
        return &element == GetA() ? GetJoint().a : GetJoint().b;
    }

private:
    friend class Regrouping;
    template <class Self, class Node, class Member> friend class GroupConnection;

    static RigidElement* OwnerOf(const PrimitiveRigidElement& element) { return element.GetRigidElement(); }

    // Both while the bodies are in one physics scene, and inside an update of it.
    void UpdatePhysicsConnection();
    void ReleasePhysicsConnection();

    RefPointer<PhysicsConnection> physicsConnection;
    BasicArray<int> attributeHandles; // of the physics connection
};
}
