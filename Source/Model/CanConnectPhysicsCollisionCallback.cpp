/*
 * The constructor turns planned connections into a sorted list of cells, and TestContact looks up
 * each contact between two different parts there by binary search. What isn't found is a
 * collision.
 */
#include "Model/CanConnectPhysicsCollisionCallback.h"
#include "Model/PrimitiveConnectionInfo.h"
#include "Model/PrimitiveElement.h"
#include <algorithm>

namespace PLOQ {
CanConnectPhysicsCollisionCallback::CanConnectPhysicsCollisionCallback(
    const BasicArray<PrimitiveConnectionInfo>& connections) {
    for (const PrimitiveConnectionInfo& info : connections)
        for (const ConnectionField::ConnectionIndex& pair : info.indices) {
            // Entered from both sides, since either field may be the one with the knob.
            cells.PushBack({info.fieldA, pair.first, info.elementB});
            cells.PushBack({info.fieldB, pair.second, info.elementA});
        }
    // Sorted by field, cell and partner, the same comparison that binary_search uses in
    // TestContact.
    std::sort(cells.begin(), cells.end());
}

PhysicsCollisionCallback::Answer
CanConnectPhysicsCollisionCallback::TestContact(const PhysicsGeometryIdentifier& tested,
                                                const PhysicsGeometryIdentifier& other) {
    const PrimitiveElement &element = PrimitiveElement::FromPhysics(*tested.element),
                           &otherElement = PrimitiveElement::FromPhysics(*other.element);
    if (element.GetPart() == otherElement.GetPart())
        return Ignored;
    // The cell alone isn't enough: a knob that touches another brick than its planned partner
    // finds no entry.
    const auto isConnected = [&](const PrimitiveElement& owner, int geometry, const PrimitiveElement& partner) {
        const BoneTemplate::Knob* knob = owner.GetBoneTemplate().FindKnob(geometry);
        return knob && std::binary_search(cells.begin(), cells.end(),
                                          ConnectedCell{owner.GetFields()[knob->field].Get(), knob->cell, &partner});
    };
    const bool connected =
        isConnected(element, tested.geometry, otherElement) || isConnected(otherElement, other.geometry, element);
    return connected ? Connected : Collision;
}
}
