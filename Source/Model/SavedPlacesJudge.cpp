/*
 * Decides on a contact in two steps: if the settings forgive it for either shape or for the pair,
 * it is ignored, and otherwise the other judge answers. Links are told by their part being
 * flexible, knobs by the bone's template or by the state of their geometry in the physics.
 */
#include "Model/SavedPlacesJudge.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
// The first volume of a bone.
static bool IsLink(const PhysicsGeometryIdentifier& shape) {
    return shape.geometry == 0 && PrimitiveElement::FromPhysics(*shape.element).GetPart()->IsFlexible();
}

static Vector3 GetPlace(const PhysicsGeometryIdentifier& shape) {
    return PrimitiveElement::FromPhysics(*shape.element).GetWorldTransform().GetPosition();
}

static bool PassThrough(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) {
    // Two links collide only within 0.01 of each other's place; a single link passes through
    // whatever else it meets.
    return IsLink(tested) && IsLink(other) ? !GetPlace(tested).AlmostEqual(GetPlace(other), 0.01f)
                                           : IsLink(tested) || IsLink(other);
}

bool SavedPlacesJudge::IsGone(const PhysicsGeometryIdentifier& shape) const {
    switch (knobs) {
    case Knobs::CanCollide: return false;
    case Knobs::AreGone:
        return PrimitiveElement::FromPhysics(*shape.element).GetBoneTemplate().FindKnob(shape.geometry) != nullptr;
    case Knobs::AreGoneWhereCovered: break;
    }
    PhysicsPlacedConfiguredGeometry found;
    // Configuration 0 counts as gone; a geometry that isn't found stays.
    return shape.element->GetGeometry(shape.geometry, found) && found.configuration == 0;
}

PhysicsCollisionCallback::Answer SavedPlacesJudge::TestContact(const PhysicsGeometryIdentifier& tested,
                                                               const PhysicsGeometryIdentifier& other) {
    const bool isForgiven =
        (links == Links::PassThrough && PassThrough(tested, other)) || IsGone(tested) || IsGone(other);
    return isForgiven ? Ignored : rest.TestContact(tested, other);
}
}
