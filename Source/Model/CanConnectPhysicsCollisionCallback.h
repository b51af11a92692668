#pragma once
#include "Foundation/BasicArray.h"
#include "Physics/PhysicsCallbacks.h"

namespace PLOQ {
class ConnectionField;
class PrimitiveElement;
struct PrimitiveConnectionInfo;

// Lets a test for room pass where the tested bricks are to be connected: a knob may stick in what holds it.
class CanConnectPhysicsCollisionCallback : public PhysicsCollisionCallback {
public:
    // The connections that the bricks would make.
    explicit CanConnectPhysicsCollisionCallback(const BasicArray<PrimitiveConnectionInfo>& connections);
    Answer TestContact(const PhysicsGeometryIdentifier& tested, const PhysicsGeometryIdentifier& other) override;

private:
    struct ConnectedCell {
        const ConnectionField* field;
        int cell;
        const PrimitiveElement* partner;
        friend auto operator<=>(const ConnectedCell&, const ConnectedCell&) = default;
    };
    BasicArray<ConnectedCell> cells; // sorted, to be found quickly
};
}
