/*
 * Keeps a body and its shapes linked in both directions, and queues the body in its scene whenever
 * a shape joins or leaves. Both kinds of element undo their links on their final release, because
 * the arrays hold plain pointers.
 */
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include "Physics/BaseBrickPhysicsPrimitiveElement.h"
#include "Physics/BaseBrickPhysicsScene.h"

namespace PLOQ {
void BaseBrickPhysicsRigidElement::OnFinalRelease() {
    // First of all, so that a solver can put everything back.
    if (scene)
        scene->RemoveRigidElement(this);
    while (!helpers.IsEmpty()) {
        BaseBrickPhysicsConnectionHelper* helper = helpers.Back();
        helper->ReleaseConstraint();
        helper->LeaveElements();
    }
    // The element has no scene by now, so the MarkChanged in each removal queues nothing.
    while (!primitiveElements.IsEmpty())
        RemovePrimitiveElement(primitiveElements.Back());
}

void BaseBrickPhysicsRigidElement::AddPrimitiveElement(PhysicsPrimitiveElement* newElement,
                                                       const Matrix3D& localTransform) {
    auto* element = static_cast<BaseBrickPhysicsPrimitiveElement*>(newElement);
    if (element->rigidElement)
        element->rigidElement->RemovePrimitiveElement(element);
    element->rigidElement = this;
    element->placeInRigidElement = primitiveElements.Size();
    primitiveElements.PushBack(element);
    // Set before the hook runs, so that the hook finds the shape linked and in its place.
    element->SetLocalTransform(localTransform);
    OnAddPrimitiveElement(element);
    MarkChanged();
}

void BaseBrickPhysicsRigidElement::RemovePrimitiveElement(PhysicsPrimitiveElement* oldElement) {
    auto* element = static_cast<BaseBrickPhysicsPrimitiveElement*>(oldElement);
    if (element->rigidElement != this)
        return;
    OnRemovePrimitiveElement(element);
    element->rigidElement = nullptr;
    // The last shape fills the gap, so it takes over the index first: removing A from A, B, C
    // leaves C, B with C at 0. If the shape is itself the last, this writes its own index back.
    primitiveElements.Back()->placeInRigidElement = element->placeInRigidElement;
    primitiveElements.RemoveUnordered(primitiveElements.begin() + element->placeInRigidElement);
    MarkChanged();
}

void BaseBrickPhysicsRigidElement::MarkChanged() {
    // Without a scene there is nothing to bring up to date; joining one marks the element.
    if (changed || !scene)
        return;
    changed = true;
    scene->changedElements.PushBack(this);
}

void BaseBrickPhysicsPrimitiveElement::OnFinalRelease() {
    if (rigidElement)
        rigidElement->RemovePrimitiveElement(this);
}
}
