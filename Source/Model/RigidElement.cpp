/*
 * Ties a body to its counterpart in the physics, which holds its place in the world, while the
 * bounds are kept here in the body's own frame. Kept bounds come from those of the groups below,
 * so the groups have to be up to date before UpdateBounds runs.
 */
#include "Model/RigidElement.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidConnection.h"

namespace PLOQ {
RigidElement::RigidElement(const RefPointer<PhysicsRigidElement>& newPhysicsElement)
    : physicsElement(newPhysicsElement) {
    // Leads from the physics element back to this body.
    physicsElement->SetUserValue(this);
}

RigidElement::~RigidElement() = default;

Matrix3D RigidElement::GetTransform() const {
    Matrix3D transform;
    physicsElement->GetTransform(transform);
    return transform;
}

BoundingBox RigidElement::GetBoundingBox(Bounds bounds) const {
    if (bounds == Bounds::Kept)
        return boundingBox;
    // Goes down to every bone for a box that can be tighter, since no box is put around another
    // turned box.
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<PrimitiveRigidElement>& rigid : rigids)
        for (const RefPointer<PrimitiveElement>& element : rigid->GetElements())
            box.Expand(
                BoundingBox::Transform(element->GetBone().bounds, rigid->GetTransform() * element->GetTransform()));
    return box;
}

void RigidElement::UpdateBounds() {
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<PrimitiveRigidElement>& rigid : rigids)
        box.Expand(BoundingBox::Transform(rigid->GetBoundingBox(Bounds::Kept), rigid->GetTransform()));
    SetBounds(box);
}

void RigidElement::SetBounds(const BoundingBox& box) {
    boundingBox = box;
    boundingSphere = Sphere(box);
}

Scene* RigidElement::GetScene() const {
    return hingedElement ? hingedElement->GetScene() : nullptr;
}
}
