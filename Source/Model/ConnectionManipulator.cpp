/*
 * A JointWalk goes round the connections of one node and takes the next that can be turned; its
 * two subclasses do so for single elements and for whole bodies. Taking a joint ends in
 * SetConnection, which finds the closed chains through it, the bodies on them with all that hangs
 * there, and their places at the start. The turning calls then hand over to the physics joint and
 * tell the scene. Detach gives everything back and must run while the scene is still known.
 */
#include "Model/ConnectionManipulator.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/Regrouping.h"
#include "Model/Scene.h"
#include <unordered_map>
#include <unordered_set>

namespace PLOQ {
// --- Who turns with a joint ---

// The joints that lie on a closed chain with `connection`, which itself comes first. They are the block of the graph of
// bodies and joints that it belongs to, found by the usual depth-first search: a joint starts a block of its own when
// nothing behind it leads back to in front of it.
static BasicArray<RigidConnection*> FindClosedRigidLoops(RigidConnection& connection, RigidElement& start) {
    // Example: `connection` joins bodies 0 and 1, and 1-2 and 2-0 close a triangle. Body 2 gets
    // lowest = 0, below number 1 of the body before it, so its joint stays. A body 3 that hangs on
    // 2 alone keeps lowest = 3, which is not below 2, so its joint is dropped.
    struct Body {
        int number = 0; // in the order of the search
        int lowest = 0; // the first body that it or anything behind it is joined with
    };
    struct Step {
        RigidElement* body;
        RigidConnection* entrance;
        unsigned place; // of the entrance among the joints
        RigidElement::Connections::const_iterator next;
    };
    std::unordered_map<const RigidElement*, Body> bodies;
    BasicArray<RigidConnection*> joints;
    BasicArray<Step> way;
    const auto enter = [&](RigidElement& body, RigidConnection& entrance) {
        // Counted before the body is inserted, so `start` gets 1, after the 0 of the body across
        // `connection`.
        const int number = static_cast<int>(bodies.size());
        bodies[&body] = {number, number};
        way.PushBack({&body, &entrance, joints.Size(), body.GetConnections().begin()});
        joints.PushBack(&entrance);
    };

    // This body gets a number but no step of its own: the search never goes on from it and only
    // notices when a chain comes back to it.
    bodies[connection.GetOther(&start)] = {0, 0};
    enter(start, connection);
    while (!way.IsEmpty()) {
        // Entering a neighbour appends to `way` and may move its steps, so `step` is not to be
        // used after that. References into the unordered_map stay valid when it grows.
        Step& step = way.Back();
        Body& body = bodies[step.body];
        if (step.next == step.body->GetConnections().end()) {
            Body& before = bodies[step.entrance->GetOther(step.body)];
            before.lowest = std::min(before.lowest, body.lowest);
            // Nothing behind this entrance reaches in front of it, so the entrance and all joints
            // gathered since go. The first joint stays even when it lies on no chain.
            if (body.lowest >= before.number && step.entrance != &connection)
                joints.Resize(step.place);
            way.PopBack();
            continue;
        }
        const auto& [neighbour, joint] = *step.next++;
        if (joint == step.entrance)
            continue;
        const auto known = bodies.find(neighbour);
        if (known == bodies.end()) {
            // A joint back to an earlier body closes a chain. Seen from its other end, the number
            // is higher and the joint is skipped, so it is listed once.
            enter(*neighbour, *joint);
        } else if (known->second.number < body.number) {
            joints.PushBack(joint.Get());
            body.lowest = std::min(body.lowest, known->second.number);
        }
    }
    return joints;
}

// The bodies at these joints, each with what hangs on it alone.
static ConnectionManipulator::LoopBodies FindLoopBodies(const BasicArray<RigidConnection*>& joints) {
    ConnectionManipulator::LoopBodies found;
    std::unordered_set<const RigidElement*> seen;
    // All bodies at the joints are marked before the search for hanging ones starts. That keeps it
    // from running through one loop body into another, and each hanging body is listed under one
    // of them.
    for (const RigidConnection* joint : joints)
        for (RigidElement* body : {joint->GetA(), joint->GetB()})
            if (seen.insert(body).second)
                found.PushBack({body, {}});
    for (auto& [body, hanging] : found) {
        BasicArray<RigidElement*> open{body};
        while (!open.IsEmpty()) {
            const RigidElement* next = open.Back();
            open.PopBack();
            for (const auto& [neighbour, joint] : next->GetConnections())
                if (seen.insert(neighbour).second) {
                    hanging.PushBack(neighbour);
                    open.PushBack(neighbour);
                }
        }
    }
    return found;
}

// --- Turning ---

void ConnectionManipulator::SetConnection(RigidConnection* newConnection, RigidElement* nearElement) {
    rigidConnection = newConnection;
    // GetHingeAngle reads the joint that has just been set, so the assignment has to come first.
    turnedAngle = GetHingeAngle();
    loopConnections.Clear();
    if (rigidConnection)
        loopConnections = FindClosedRigidLoops(*rigidConnection, *nearElement);
    loopBodies = FindLoopBodies(loopConnections);
    startPlaces.Clear();
    for (const auto& [body, hanging] : loopBodies) {
        startPlaces.PushBack({body, body->GetTransform()});
        for (RigidElement* other : hanging)
            startPlaces.PushBack({other, other->GetTransform()});
    }
}

BasicArray<RigidElement*> ConnectionManipulator::GetMovedBodies() const {
    BasicArray<RigidElement*> moved;
    // Compared exactly: even the smallest shift counts as moved.
    for (const auto& [body, place] : startPlaces)
        if (!(body->GetTransform() == place))
            moved.PushBack(body);
    return moved;
}

PhysicsSide ConnectionManipulator::GetSide(const RigidElement& element) const {
    // Everything that isn't body A counts as side B, also a body that isn't at this joint at all.
    return rigidConnection && rigidConnection->GetA() == &element ? PhysicsSide::A : PhysicsSide::B;
}

template <class Interface> static RefPointer<Interface> GetPhysics(const RigidConnection* connection) {
    return QueryFor<Interface>(connection ? connection->GetPhysicsConnection() : nullptr);
}

bool ConnectionManipulator::TurnHinge(PhysicsSide side, float delta) {
    // Null after Detach too, so the return below also keeps the null scene from being used.
    const RefPointer<PhysicsHingeConnection> hinge = GetPhysics<PhysicsHingeConnection>(rigidConnection.Get());
    if (!hinge)
        return false;
    const float before = hinge->GetAngle();
    const bool hasTurned = hinge->Change(side, delta);
    // It goes the shorter way round, and no further than its bounds.
    const double wanted = std::remainder(delta, TwoPi), left = wanted - (hinge->GetAngle() - before);
    if (hasTurned)
        turnedAngle += wanted - std::remainder(left, TwoPi);
    scene->NotifyTransformsChanged();
    return hasTurned;
}

bool ConnectionManipulator::TurnBall(PhysicsSide side, float angle, const Vector3& axis) {
    const RefPointer<PhysicsBallConnection> ball = GetPhysics<PhysicsBallConnection>(rigidConnection.Get());
    if (!ball)
        return false;
    const bool hasTurned = ball->Rotate(side, angle, axis);
    scene->NotifyTransformsChanged();
    return hasTurned;
}

float ConnectionManipulator::GetHingeAngle() const {
    const RefPointer<PhysicsHingeConnection> hinge = GetPhysics<PhysicsHingeConnection>(rigidConnection.Get());
    return hinge ? hinge->GetAngle() : 0;
}

void ConnectionManipulator::GetBallAngles(float& first, float& second, float& third) const {
    // Set first, so that the caller has values even without a ball.
    first = second = third = 0;
    if (const RefPointer<PhysicsBallConnection> ball = GetPhysics<PhysicsBallConnection>(rigidConnection.Get()))
        ball->GetAngles(first, second, third);
}

// --- From joint to joint ---

// Goes round the joints of one element or body, in the order in which its neighbours were made.
template <class Node> class JointWalk : public ConnectionManipulator {
public:
    bool Next(bool& changed) override {
        if (!GetRigidConnection())
            return false;
        changed = false;
        // With a single connection there is nowhere to go; the joint stays in hand and isn't given
        // back and taken anew.
        if (node->GetConnections().Size() == 1)
            return true;
        const SceneUpdate update(scene);
        // Kept because TakeFrom overwrites `current`. The round begins behind the current
        // neighbour and tries it last: from B among A, B, C it goes C, A, B. If only B can be
        // turned, it is taken again and `changed` stays false.
        const Node* const before = current;
        GiveBack();
        const bool hasJoint = TakeFrom(node->GetConnections().upper_bound(current));
        changed = current != before;
        return hasJoint;
    }

    void Detach() override {
        // Detach may come from the scene first and again at the final release; the second call
        // ends here.
        if (!scene)
            return;
        const SceneUpdate update(scene);
        // Needs the scene, since giving back may regroup, so it comes before the pointers are
        // cleared.
        GiveBack();
        if (scene->connectionManipulator == this)
            scene->connectionManipulator = nullptr;
        scene = nullptr;
        node = nullptr;
    }

    // Null when there is nothing to turn.
    template <class Manipulator> static RefPointer<ConnectionManipulator> Start(Node& node) {
        Scene* scene = node.GetScene();
        if (!scene)
            return nullptr;
        const SceneUpdate update(scene);
        // The former manipulator gives back what it loosened before the new one looks at the
        // connections.
        scene->DetachManipulator();
        const RefPointer<Manipulator> walk(new Manipulator(*scene, node));
        scene->connectionManipulator = walk.Get();
        // On failure the last reference goes with `walk`, and its final release detaches it from
        // the scene again.
        if (!walk->TakeFrom(node.GetConnections().begin()))
            return nullptr;
        return walk;
    }

protected:
    using Connections = typename Node::Connections;
    using Connection = std::remove_reference_t<decltype(*std::declval<typename Connections::mapped_type>())>;

    JointWalk(Scene& newScene, Node& newNode) : ConnectionManipulator(newScene), node(&newNode) {}

    // True promises that the joint is in hand through SetConnection. After false, nothing may be
    // left loosened, as the walk goes on to the next connection.
    virtual bool Take(Connection& connection) = 0;
    virtual void GiveBack() { SetConnection(nullptr, nullptr); }

    RefPointer<Node> node; // null when detached

private:
    // Tries all connections, from the given one on and round to it.
    bool TakeFrom(typename Connections::const_iterator place) {
        const Connections& connections = node->GetConnections();
        for (unsigned tried = 0; tried < connections.Size(); ++tried, ++place) {
            // Wrapping before the access also covers a start at end(), which upper_bound gives for
            // the last neighbour. Without connections the loop doesn't run.
            if (place == connections.end())
                place = connections.begin();
            current = place->first;
            if (Take(*place->second))
                return true;
        }
        return false;
    }

    // Serves as the key from which Next goes on.
    Node* current = nullptr; // at the other end of the connection
};

// The pieces of a hose are joined with each other, but nobody turns them one by one.
static bool CanBeTurned(const PrimitiveConnection& connection) {
    const auto& connections = connection.GetConnections();
    return std::any_of(connections.begin(), connections.end(), [](const PrimitiveConnection::Connection& pair) {
        // One pair below the limit is enough; a connection without pairs can't be turned. The cast
        // makes negative subtypes huge, so they count as above it.
        return static_cast<unsigned>(pair.fieldA->GetSubtype()) < 999000;
    });
}

class PrimitiveConnectionManipulator : public JointWalk<PrimitiveElement> {
public:
    using JointWalk::JointWalk;

private:
    bool Take(PrimitiveConnection& connection) override {
        if (!CanBeTurned(connection))
            return false;
        // A held connection is loosened for as long as it is in hand; `loosened` remembers to hold
        // it again.
        if (connection.IsHeld()) {
            loosened = &connection;
            SetHeld(false);
        }
        // Read after the loosening, because regrouping may change the owners.
        RigidConnection* joint = connection.GetOwner() ? connection.GetOwner()->GetOwner() : nullptr;
        if (joint)
            SetConnection(joint, node->GetRigidElement());
        else
            GiveBack();
        return joint != nullptr;
    }

    void GiveBack() override {
        // The joint is let go before the regrouping, which may do away with it.
        JointWalk::GiveBack();
        if (loosened)
            SetHeld(true);
        loosened = nullptr;
    }

    void SetHeld(bool held) {
        const Scene::GroupingUpdate update(*scene);
        Regrouping regrouping(*scene);
        regrouping.SetHeld(*loosened, held);
        regrouping.Finish();
    }

    // A connection that is held while nobody turns it.
    RefPointer<PrimitiveConnection> loosened;
};

class RigidConnectionManipulator : public JointWalk<RigidElement> {
public:
    using JointWalk::JointWalk;

private:
    // These joints already lie between separate bodies, so nothing has to be loosened. One member
    // that can be turned is enough to take the whole joint.
    bool Take(RigidConnection& connection) override {
        for (const PrimitiveRigidConnection* group : connection.GetMembers())
            for (const PrimitiveConnection* member : group->GetMembers())
                if (CanBeTurned(*member)) {
                    SetConnection(&connection, node.Get());
                    return true;
                }
        return false;
    }
};

// Walks the connections of this one element, including held ones inside a body; RigidElement's
// version walks the joints between bodies.
RefPointer<ConnectionManipulator> PrimitiveElement::CreateConnectionManipulator() {
    return JointWalk<PrimitiveElement>::Start<PrimitiveConnectionManipulator>(*this);
}

RefPointer<ConnectionManipulator> RigidElement::CreateConnectionManipulator() {
    return JointWalk<RigidElement>::Start<RigidConnectionManipulator>(*this);
}
}
