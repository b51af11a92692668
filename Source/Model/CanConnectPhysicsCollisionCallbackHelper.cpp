/*
 * TestContact looks for a knob at the contact and asks HasPlaceFor whether the other brick has a
 * field that takes this knob where both stand now. HasPlaceFor works out all connected cells of
 * the knob's field at once and keeps them, so that further contacts of the same pair cost one
 * binary search.
 */
#include "Model/CanConnectPhysicsCollisionCallbackHelper.h"
#include "Model/PrimitiveElement.h"
#include <algorithm>

namespace PLOQ {
PhysicsCollisionCallback::Answer
CanConnectPhysicsCollisionCallbackHelper::TestContact(const PhysicsGeometryIdentifier& tested,
                                                      const PhysicsGeometryIdentifier& other) {
    const PrimitiveElement &element = PrimitiveElement::FromPhysics(*tested.element),
                           &otherElement = PrimitiveElement::FromPhysics(*other.element);
    if (element.GetPart() == otherElement.GetPart())
        return Ignored;
    const BoneTemplate::Knob* knob = element.GetBoneTemplate().FindKnob(tested.geometry);
    const BoneTemplate::Knob* otherKnob = otherElement.GetBoneTemplate().FindKnob(other.geometry);
    const bool isConnected =
        knob ? HasPlaceFor(*element.GetFields()[knob->field], knob->cell, otherElement)
             : otherKnob && HasPlaceFor(*otherElement.GetFields()[otherKnob->field], otherKnob->cell, element);
    return isConnected ? Connected : Collision;
}

bool CanConnectPhysicsCollisionCallbackHelper::HasPlaceFor(const ConnectionField& knobs, int cell,
                                                           const PrimitiveElement& partner) {
    const Matrix3D world = knobs.GetContext()->GetWorldTransformation() * knobs.GetTransformation();
    const Matrix3D partnerWorld = partner.GetWorldTransform();
    // With a tolerance of 0, the kept cells serve only while neither side has moved. The null
    // pointers at the start make the first call work them out.
    if (&knobs != knownKnobs || &partner != knownPartner || !world.AlmostEqual(knownWorld, 0) ||
        !partnerWorld.AlmostEqual(knownPartnerWorld, 0)) {
        knownKnobs = &knobs;
        knownPartner = &partner;
        knownWorld = world;
        knownPartnerWorld = partnerWorld;
        connectedCells.Clear();
        for (const RefPointer<ConnectionField>& field : partner.GetFields()) {
            if (!knobs.CanConnect(*field))
                continue;
            // The test is asked of the knobs' field, so the first index of a pair is a cell of
            // that field, comparable with `cell`.
            ConnectionField::ConnectionIndices indices;
            const int rule = knobs.TestConnection(world, *field, partnerWorld * field->GetTransformation(), &indices);
            if (ConnectionField::HoldsWhereNotBlocked(rule, indices))
                for (const ConnectionField::ConnectionIndex& pair : indices)
                    connectedCells.PushBack(pair.first);
        }
        // Several fields of the partner may add cells, each in its own order; binary_search needs
        // them ascending. Duplicates do no harm.
        std::sort(connectedCells.begin(), connectedCells.end());
    }
    return std::binary_search(connectedCells.begin(), connectedCells.end(), cell);
}
}
