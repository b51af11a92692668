#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"

namespace PLOQ {
class BaseBrickPhysicsRigidElement;

// An element and where it stood when it was collected.
struct TransformedElement {
    BaseBrickPhysicsRigidElement* element = nullptr;
    Matrix3D transform;
};

// An element that a solver moves, and what hangs on it without being part of the turning chain: it follows stiffly.
struct ActiveRigidElement : TransformedElement {
    BasicArray<TransformedElement> attached;
};

// Calls visit(element) for each group's element and then for what hangs on it.
template <class Visit> void ForEachElement(const BasicArray<ActiveRigidElement>& groups, Visit&& visit) {
    for (const ActiveRigidElement& group : groups) {
        visit(group.element);
        for (const TransformedElement& attached : group.attached)
            visit(attached.element);
    }
}
}
