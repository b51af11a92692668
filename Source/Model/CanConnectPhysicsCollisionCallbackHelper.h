#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Physics/PhysicsCallbacks.h"

namespace PLOQ {
class ConnectionField;
class PrimitiveElement;

// Lets a test pass wherever a knob sticks in a place that is made for it, as the bricks stand at that moment. For tests
// that know of no list of connections; see CanConnectPhysicsCollisionCallback.
class CanConnectPhysicsCollisionCallbackHelper : public PhysicsCollisionCallback {
public:
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override;

private:
    bool HasPlaceFor(const ConnectionField& knobs, int cell, const PrimitiveElement& partner);

    // Two bricks meet in many contacts, one after the other: what the last one found out.
    const ConnectionField* knownKnobs = nullptr;
    const PrimitiveElement* knownPartner = nullptr;
    Matrix3D knownWorld, knownPartnerWorld;
    BasicArray<int> connectedCells; // ascending
};
}
