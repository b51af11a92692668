#pragma once
#include "Model/NodeConnection.h"
#include "Model/PrimitiveConnectionInfo.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
class PrimitiveRigidConnection;

// All pairs of fields that connect two elements.
class PrimitiveConnection : public NodeConnection<PrimitiveConnection, PrimitiveElement> {
public:
    struct Connection {
        ConnectionField *fieldA, *fieldB;
        ConnectionField::ConnectionIndices indices; // those of field A first
        Joint::Attributes attributes;
    };
    // In the order in which they were made.
    const BasicArray<Connection>& GetConnections() const { return connections; }
    // What gathers it with others. Null when both elements are in one PrimitiveRigidElement.
    PrimitiveRigidConnection* GetOwner() const { return owner; }

    // Connects the two fields. Answers the elements' connection, and whether it is new or joins them in another way
    // than before.
    static RefPointer<PrimitiveConnection> Connect(const PrimitiveConnectionInfo& info, bool& changed);
    // Disconnects all fields and leaves both elements. Callers regroup afterwards; see Regrouping::Disconnect.
    void Destroy();

    // A held connection is rigid, whatever its fields allow. Some designs are held so until the user turns them.
    bool IsHeld() const { return held; }
    void SetHeld(bool newHeld);

    // Whether the element's part of the connection lies on a face that has become transparent or opaque. `changes` are
    // those of Part::OnMaterialsChanged.
    bool ShowsThrough(const PrimitiveElement& element, const BasicArray<Pair<bool, unsigned>>& changes) const;

private:
    template <class Self, class Node, class Member> friend class GroupConnection;

    static void Swap(Connection& connection);
    void Update();
    static Joint GetJointOf(const Connection& connection);

    BasicArray<Connection> connections;
    PrimitiveRigidConnection* owner = nullptr;
    bool held = false;
};

// As long as it lives, the knobs collide as if these connections were made. For tests of whether there is room for
// them.
class KnobsAsConnected {
public:
    explicit KnobsAsConnected(const BasicArray<PrimitiveConnectionInfo>& connections);
    KnobsAsConnected(const KnobsAsConnected&) = delete;
    KnobsAsConnected& operator=(const KnobsAsConnected&) = delete;
    ~KnobsAsConnected();

private:
    struct Knob {
        PhysicsPrimitiveElement* element;
        int geometry, configuration;
    };
    BasicArray<Knob> before;
};
}
