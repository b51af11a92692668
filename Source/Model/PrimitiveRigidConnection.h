#pragma once
#include "Model/GroupConnection.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveRigidElement.h"

namespace PLOQ {
class RigidConnection;

// All that joins two PrimitiveRigidElements. It can be rigid: two hinges on different axes hold each other.
class PrimitiveRigidConnection
    : public GroupConnection<PrimitiveRigidConnection, PrimitiveRigidElement, PrimitiveConnection> {
public:
    // What gathers it with others. Null when both sides are in one RigidElement.
    RigidConnection* GetOwner() const { return owner; }

private:
    friend class Regrouping;
    template <class Self, class Node, class Member> friend class GroupConnection;

    static PrimitiveRigidElement* OwnerOf(const PrimitiveElement& element) {
        return element.GetPrimitiveRigidElement();
    }

    RigidConnection* owner = nullptr;
};
}
