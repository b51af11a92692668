/*
 * Places a group in the world through its body and keeps its bounds.
 */
#include "Model/PrimitiveRigidElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidConnection.h"
#include "Model/RigidElement.h"

namespace PLOQ {
PrimitiveRigidElement::PrimitiveRigidElement(const Matrix3D& newTransform) : transform(newTransform) {}

PrimitiveRigidElement::~PrimitiveRigidElement() = default;

Matrix3D PrimitiveRigidElement::GetWorldTransform() const {
    // While it has no body, the group's own transform is its place in the world.
    return rigidElement ? rigidElement->GetTransform() * transform : transform;
}

BoundingBox PrimitiveRigidElement::GetBoundingBox(Bounds bounds) const {
    // The kept box can be larger than the elements need, as merging joins whole boxes. The exact
    // one is built from each element, and is empty when there is none.
    if (bounds == Bounds::Kept)
        return boundingBox;
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<PrimitiveElement>& element : elements)
        box.Expand(BoundingBox::Transform(element->GetBone().bounds, element->GetTransform()));
    return box;
}

void PrimitiveRigidElement::UpdateBounds() {
    SetBounds(GetBoundingBox(Bounds::Exact));
}

void PrimitiveRigidElement::SetBounds(const BoundingBox& box) {
    // Box and sphere are set together, so they describe the same elements.
    boundingBox = box;
    boundingSphere = Sphere(box);
}

Scene* PrimitiveRigidElement::GetScene() const {
    return rigidElement ? rigidElement->GetScene() : nullptr;
}
}
