#pragma once
#include "Model/Element.h"
#include "Model/Joint.h"

namespace PLOQ {
// What joins two nodes of one level, elements or groupings. Both list it under each other and keep it alive.
template <class Self, class Node> class NodeConnection : public Object {
public:
    // Null once the connection has gone.
    Node* GetA() const { return a; }
    Node* GetB() const { return b; }
    Node* GetOther(const Node* node) const { return node == a ? b : a; }
    // Its sides are in the frames of the two nodes.
    const Joint& GetJoint() const { return joint; }
    bool IsRigid() const { return joint.kind == Joint::Rigid; }

protected:
    void Register(Node* newA, Node* newB) {
        a = newA;
        b = newB;
        a->connections[b] = static_cast<Self*>(this);
        b->connections[a] = static_cast<Self*>(this);
    }
    // The caller holds a reference.
    void Unregister() {
        if (!a)
            return;
        a->connections.erase(b);
        b->connections.erase(a);
        a = b = nullptr;
    }

    Joint joint;

private:
    Node *a = nullptr, *b = nullptr;
};
}
