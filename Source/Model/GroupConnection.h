#pragma once
#include "Model/NodeConnection.h"

namespace PLOQ {
// Gathers all connections of the level below between two groupings into one joint. Regrouping fills and empties it; the
// joint is only up to date after an Update. `Self` tells by OwnerOf which grouping an end of a member belongs to.
template <class Self, class Node, class Member> class GroupConnection : public NodeConnection<Self, Node> {
public:
    // Kept alive by the nodes that they join.
    const BasicArray<Member*>& GetMembers() const { return members; }

protected:
    friend class Regrouping;

    // What joins the two nodes already, or something new without members. The nodes keep it alive.
    static Self& FindOrMake(Node& a, Node& b) {
        const auto found = a.GetConnections().find(&b);
        if (found != a.GetConnections().end())
            return *found->second;
        const RefPointer<Self> connection(new Self);
        connection->Register(&a, &b);
        return *connection;
    }

    void Add(Member& member) {
        members.PushBack(&member);
        member.owner = static_cast<Self*>(this);
    }
    void Remove(Member& member) {
        members.Erase(members.Find(&member));
        member.owner = nullptr;
    }
    // Leaves both nodes; the members belong to nobody then.
    void Clear() {
        for (Member* member : members)
            member->owner = nullptr;
        members.Clear();
        this->Unregister();
    }
    void Update() {
        this->joint = GetJointOf(*members.Front());
        for (unsigned i = 1; i < members.Size() && !this->IsRigid(); ++i)
            this->joint.Combine(GetJointOf(*members[i]));
    }

private:
    Joint GetJointOf(const Member& member) const {
        return member.GetJoint().Lift(member.GetA()->GetTransform(), member.GetB()->GetTransform(),
                                      Self::OwnerOf(*member.GetA()) != this->GetA());
    }

    BasicArray<Member*> members;
};
}
