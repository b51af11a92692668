#pragma once
#include "Connectivity/ConnectionField.h"

namespace PLOQ {
class PrimitiveElement;

// Two fields that can be connected where they are: what the tests find and the scene then joins.
struct PrimitiveConnectionInfo {
    // In a placement, A is the element that is placed and B the one that it meets.
    PrimitiveElement *elementA = nullptr, *elementB = nullptr;
    ConnectionField *fieldA = nullptr, *fieldB = nullptr;
    ConnectionField::ConnectionIndices indices; // those of field A first
};

// Where something can be placed, and all the connections that it makes there.
struct Placement {
    Matrix3D transform;
    BasicArray<PrimitiveConnectionInfo> connections;
};
}
