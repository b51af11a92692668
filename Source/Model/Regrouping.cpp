/*
 * Keeps elements, groups, bodies and assemblies nested as their connections demand. Connections
 * between groups are gathered in a PrimitiveRigidConnection, and those between bodies in a
 * RigidConnection, which carries the joint. Rigid connections merge groupings at once, whereas a
 * cut is only noted together with whatever else has changed. Finish has to follow a series of
 * changes: it splits groups, then bodies, lets Resolve merge and lock what belongs together,
 * splits assemblies, and builds the physics joints last.
 */
#include "Model/Regrouping.h"
#include "Foundation/Rotation.h"
#include "Model/EraseAll.h"
#include "Model/MeetingSearch.h"
#include "Model/Part.h"
#include "Model/Scene.h"
#include "Model/SpecialDesigns.h"
#include <utility>

namespace PLOQ {
// The last ones leave first, mostly.
template <class T> static void RemoveFrom(BasicArray<RefPointer<T>>& list, const T& item) {
    // Searches from the end and erases one entry at most. An item that isn't in the list leaves it
    // unchanged.
    for (RefPointer<T>* place = list.end(); place != list.begin();)
        if (*--place == &item)
            return list.Erase(place);
}

// The place of `b` in the frame of `a`.
static Matrix3D GetRelative(const Matrix3D& a, const Matrix3D& b) {
    // The inverse of `a` times `b`. Without rotation, `a` at x = 10 and `b` at x = 13 give x = 3.
    Matrix3D relative = b;
    Matrix3D::PreMultiplyByInverse(relative, a);
    return relative;
}

// Places are made of places again and again, for as long as a model lives: their rounding must not add up.
static Matrix3D Straightened(Matrix3D place) {
    StraightenRotation(place);
    return place;
}

static BoundingBox Join(const BoundingBox& box, const BoundingBox& other, const Matrix3D& place) {
    // `place` is where the frame of `other` lies in the frame of `box`. A turned box is enclosed
    // by an upright one, so the result can be larger than its contents.
    BoundingBox joined = box;
    joined.Expand(BoundingBox::Transform(other, place));
    return joined;
}

// Those who have no owner any more, or another one. `owner` is the member's pointer to it.
template <class Node, class Owner>
static void DropStrangers(BasicArray<RefPointer<Node>>& members, Owner* Node::* owner, const Owner& self) {
    // Whoever leaves a grouping during a split only gets its owner pointer cleared. This takes all
    // such members off the list in one pass and keeps the order of the rest.
    const auto isStranger = [&](const RefPointer<Node>& member) { return member.Get()->*owner != &self; };
    members.EraseRange(std::remove_if(members.begin(), members.end(), isStranger), members.end());
}

// Sorts members of one owner into pieces that hang together by connections that hold them.
template <class Node, class Owner, class Holds>
static BasicArray<BasicArray<RefPointer<Node>>> FindPieces(const BasicArray<RefPointer<Node>>& members,
                                                           Owner* Node::* owner, Holds&& holds) {
    // The list must not be empty, and all its members must have the same owner.
    Owner* const common = members.Front().Get()->*owner;
    // Meanwhile, whoever has been found has no owner.
    const struct Restorer {
        // The destructor gives the members their owner back on every way out, also when memory
        // runs out halfway.
        ~Restorer() {
            for (const RefPointer<Node>& member : members)
                member.Get()->*owner = common;
        }
        const BasicArray<RefPointer<Node>>& members;
        Owner* Node::* owner;
        Owner* common;
    } restorer{members, owner, common};
    BasicArray<BasicArray<RefPointer<Node>>> pieces;
    for (const RefPointer<Node>& first : members) {
        // Already in an earlier piece.
        if (first.Get()->*owner != common)
            continue;
        BasicArray<RefPointer<Node>> piece{first};
        first.Get()->*owner = nullptr;
        // The piece grows while it is walked, hence the index instead of iterators. With members
        // 1, 2 and 3 and a holding connection only between 1 and 2, the pieces are {1, 2} and {3}.
        for (unsigned i = 0; i < piece.Size(); ++i)
            for (const auto& [neighbour, connection] : piece[i]->GetConnections())
                if (neighbour->*owner == common && holds(*connection)) {
                    // Marked when it is found and not when its turn comes, or two neighbours could
                    // both add it. Members of other owners never match `common`.
                    neighbour->*owner = nullptr;
                    piece.PushBack(neighbour);
                }
        pieces.PushBack(std::move(piece));
    }
    return pieces;
}

// --- Elements and connections coming and going ---

void Regrouping::AddElement(PrimitiveElement& element, const Matrix3D& world) {
    // A new element starts alone, with an assembly, a body and a group of its own. The body takes
    // the world place, so group and element both stay at identity; connections merge it with
    // others later.
    RigidElement& body = MakeRigidElement(MakeHingedElement(), Straightened(world));
    const RefPointer<PrimitiveRigidElement> group(new PrimitiveRigidElement(Matrix3D::Identity()));
    Append(body, *group);
    element.transform.SetIdentity();
    Append(*group, element);
    // Needs the element in the group's list and the group in its body, so it follows both Append
    // calls.
    HandOverShapes(*group);
    group->UpdateBounds();
    body.UpdateBounds();
}

void Regrouping::TakeOver(Scene& other, const Matrix3D& move) {
    // Whole assemblies change scenes. The groupings and connections inside them stay as they are,
    // so nothing has to be split or merged.
    for (const RefPointer<HingedElement>& assembly : other.hingedElements) {
        assembly->scene = &scene;
        assembly->listNumber = Element::NextNumber();
        scene.hingedElements.PushBack(assembly);
        // Joints are released before any of their bodies leaves the old physics scene, and Finish
        // builds them again. Each connection is met from both of its bodies, but only the first
        // Add succeeds.
        for (const RefPointer<RigidElement>& body : assembly->rigidElements)
            for (const auto& [neighbour, connection] : body->connections)
                if (jointsToBuild.Add(connection.Get()))
                    connection->ReleasePhysicsConnection();
        for (const RefPointer<RigidElement>& body : assembly->rigidElements) {
            const Matrix3D world = Straightened(move * body->GetTransform());
            // The body keeps its physics element with all its shapes; only the scene around it
            // changes.
            other.physicsScene->RemoveRigidElement(body->physicsElement.Get());
            scene.physicsScene->AddRigidElement(body->physicsElement.Get(), world);
            body->indexedTransform = world;
            other.changes.MarkRigidElementRemoved(*body);
            scene.changes.MarkRigidElementAdded(*body);
        }
    }
    other.hingedElements.Clear();
}

void Regrouping::RemoveElements(const BasicArray<RefPointer<PrimitiveElement>>& elements) {
    BasicMap<PrimitiveRigidElement*, BasicArray<RefPointer<PrimitiveElement>>> gone;
    for (const RefPointer<PrimitiveElement>& element : elements) {
        // Disconnect takes the connection out of this map, so the loop comes to an end. It reads
        // the bodies of both ends, which is why no element leaves its group before the second
        // loop.
        while (!element->connections.IsEmpty())
            Disconnect(*element->connections.begin()->second);
        gone[element->primitiveRigidElement].PushBack(element);
        // Noted even when the element had no connections, since the group may be empty now.
        loosePrimitiveRigidElements.Add(element->primitiveRigidElement);
        scene.changes.MarkRigidElementChanged(*element->GetRigidElement());
    }
    for (const auto& [group, members] : gone) {
        EraseAll(group->elements, members);
        // Comes after the erasing, as it takes the group's list for those that are left, and
        // before the transforms below turn from relative to world places.
        ShrinkBounds(*group, members);
        for (const RefPointer<PrimitiveElement>& element : members) {
            // The world place must be read while the element still has its group. Without one, the
            // transform itself counts as the place in the world.
            element->transform = element->GetWorldTransform();
            element->primitiveRigidElement = nullptr;
            group->rigidElement->physicsElement->RemovePrimitiveElement(element->physicsElement.Get());
        }
    }
}

// A side of the box stays where it is unless one of those that have gone reached it, and then as soon as another
// element is found that reaches it too. The outermost ones tend to be the first and the last that were built.
void Regrouping::ShrinkBounds(PrimitiveRigidElement& group, const BasicArray<RefPointer<PrimitiveElement>>& gone) {
    const BoundingBox old = group.boundingBox;
    // One bit for each side.
    const auto getReachedSides = [&](const BoundingBox& box) {
        constexpr float rounding = 0.001f;
        unsigned sides = 0;
        for (int axis = 0; axis < 3; ++axis) {
            // Bits 0 and 1 are the lower and upper side in x, 2 and 3 those in y, 4 and 5 those in
            // z. A box that reaches only the upper y side gives 8.
            sides |= unsigned(box.minimum.Data()[axis] < old.minimum.Data()[axis] + rounding) << 2 * axis;
            sides |= unsigned(box.maximum.Data()[axis] > old.maximum.Data()[axis] - rounding) << (2 * axis + 1);
        }
        return sides;
    };
    BoundingBox lost = BoundingBox::Empty(), left = BoundingBox::Empty();
    for (const RefPointer<PrimitiveElement>& element : gone)
        lost = Join(lost, element->GetBone().bounds, element->transform);
    // Sides that none of the lost elements touched can't move. If there are no others, the loop
    // returns at once and the old box stays.
    const unsigned doubtful = getReachedSides(lost), count = group.elements.Size();
    for (unsigned i = 0; i < count; ++i) {
        // Every doubtful side is held by an element that is left, so the old box is still right.
        if ((doubtful & ~getReachedSides(left)) == 0)
            return;
        // Takes turns from both ends towards the middle: with 5 elements the order is 0, 4, 1, 3,
        // 2.
        const PrimitiveElement& element = *group.elements[i % 2 == 0 ? i / 2 : count - 1 - i / 2];
        left = Join(left, element.GetBone().bounds, element.transform);
    }
    // All elements have been joined by now, so `left` is the new box. An empty group keeps its old
    // one until Finish removes it.
    if (count > 0)
        group.SetBounds(left);
}

void Regrouping::Connect(const PrimitiveConnectionInfo& info) {
    bool changed;
    const RefPointer<PrimitiveConnection> connection = PrimitiveConnection::Connect(info, changed);
    scene.ReportChange(*info.elementA);
    scene.ReportChange(*info.elementB);
    // Holding makes the connection rigid whatever its fields allow, so it has to be placed again
    // even if the fields changed nothing. One that is held already is not touched.
    if (info.fieldA->GetFieldType() == ConnectionField::Planar && !connection->IsHeld() &&
        (IsHeldByKnobs(info.elementA->GetPrimitive().designID) ||
         IsHeldByKnobs(info.elementB->GetPrimitive().designID))) {
        connection->SetHeld(true);
        changed = true;
    }
    // Another pair of fields that joins the elements in the same way as before leaves the
    // groupings alone.
    if (changed)
        Place(*connection);
}

// Whether observers that draw neighbours together must hear of it: what sits on knobs hides them.
static bool HasFaces(const PrimitiveConnection& connection) {
    const auto& connections = connection.GetConnections();
    return std::any_of(connections.begin(), connections.end(), [](const PrimitiveConnection::Connection& pair) {
        return pair.fieldA->GetFieldType() == ConnectionField::Planar;
    });
}

void Regrouping::Disconnect(PrimitiveConnection& connection) {
    // Release and Destroy both let go of the connection, which is still needed in between.
    const RefPointer<PrimitiveConnection> kept(&connection);
    RigidElement &bodyA = *connection.GetA()->GetRigidElement(), &bodyB = *connection.GetB()->GetRigidElement();
    // Only rigid connections hold a group together, so losing another kind can't split one.
    if (connection.IsRigid())
        NoteCut(connection);
    if (connection.GetOwner()) {
        Release(connection);
        // Not only the two bodies may come apart, but also what the joint has locked within each of them.
        looseRigidElements.Add(&bodyA);
        looseRigidElements.Add(&bodyB);
    }
    // A connection within one body may have been what held it together. Between two bodies it only
    // matters to observers that draw neighbours together.
    if (&bodyA == &bodyB || (scene.reportNeighbourRigidChanges && HasFaces(connection))) {
        scene.changes.MarkRigidElementChanged(bodyA);
        scene.changes.MarkRigidElementChanged(bodyB);
    }
    scene.ReportChange(*connection.GetA());
    scene.ReportChange(*connection.GetB());
    // Last, because all steps above still read the two ends.
    connection.Destroy();
}

void Regrouping::SetHeld(PrimitiveConnection& connection, bool held) {
    if (held == connection.IsHeld())
        return;
    // Noted while both ends share a group. If the fields are rigid by themselves, Finish finds the
    // ends still connected and splits nothing.
    if (!held)
        NoteCut(connection);
    connection.SetHeld(held);
    // Merges the groups when the connection is now held. When it has been let go, both ends are
    // still in one group and nothing happens yet; the split in Finish places it anew.
    Place(connection);
}

void Regrouping::NoteCut(const PrimitiveConnection& connection) {
    // The group of one end is enough, as a rigid connection has both of its ends in the same
    // group.
    loosePrimitiveRigidElements.Add(connection.GetA()->primitiveRigidElement);
    cutEnds.Add(connection.GetA());
    cutEnds.Add(connection.GetB());
}

void Regrouping::Finish() {
    BasicMap<PrimitiveRigidElement*, BasicArray<const PrimitiveElement*>> ends;
    // The ends are sorted by the group they are in now, which a merge since the cut may have
    // changed. Elements that were removed have none.
    for (const RefPointer<PrimitiveElement>& element : cutEnds.Take())
        if (element->primitiveRigidElement)
            ends[element->primitiveRigidElement].PushBack(element.Get());
    // Groups that were merged into others meanwhile have no body any more.
    for (const RefPointer<PrimitiveRigidElement>& group : loosePrimitiveRigidElements.Take())
        if (group->rigidElement)
            SplitPrimitiveRigidElement(*group, ends[group.Get()]);
    // Bodies fall apart by what joins their groups now.
    for (const RefPointer<PrimitiveRigidConnection>& connection : changedPrimitiveRigidConnections.GetItems())
        if (connection->members.IsEmpty())
            Dissolve(*connection);
        else
            connection->Update();
    // Splitting a body can loosen its neighbours, which enter the set while the current batch is
    // worked through. Hence the outer loop.
    while (!looseRigidElements.IsEmpty())
        for (const RefPointer<RigidElement>& body : looseRigidElements.Take()) {
            // Groups that became empty have only lost their pointer to the body; here they leave
            // its list, so that SplitRigidElement can tell whether anything is left.
            DropStrangers(body->rigids, &PrimitiveRigidElement::rigidElement, *body);
            if (body->hingedElement)
                SplitRigidElement(*body);
        }
    // Only bodies that are gone are swept out. The set stays filled, because Resolve may still
    // join or separate what is in these assemblies.
    for (const RefPointer<HingedElement>& assembly : looseHingedElements.GetItems())
        DropStrangers(assembly->rigidElements, &RigidElement::hingedElement, *assembly);
    Resolve();
    // Once for each body, after all merges. Those that were merged away have no assembly.
    for (const RefPointer<RigidElement>& body : resizedRigidElements.Take())
        if (body->hingedElement)
            body->UpdateBounds();
    if (!looseHingedElements.IsEmpty()) {
        for (const RefPointer<HingedElement>& assembly : looseHingedElements.Take())
            if (assembly->scene)
                SplitHingedElement(*assembly);
        DropStrangers(scene.hingedElements, &HingedElement::scene, scene);
    }
    // Physics joints wait until the bodies are final, so none is built for a state in between. A
    // connection that was dissolved since it was noted has no ends.
    for (const RefPointer<RigidConnection>& connection : jointsToBuild.Take())
        if (connection->GetA())
            connection->UpdatePhysicsConnection();
}

// --- Putting connections where they belong ---

void Regrouping::Release(PrimitiveConnection& connection) {
    if (!connection.GetOwner())
        return;
    // An owner that loses a member is looked at again: it is dissolved if that was the last one,
    // otherwise its joint is worked out anew.
    changedPrimitiveRigidConnections.Add(connection.GetOwner());
    connection.GetOwner()->Remove(connection);
}

void Regrouping::Release(PrimitiveRigidConnection& connection) {
    if (!connection.GetOwner())
        return;
    changedRigidConnections.Add(connection.GetOwner());
    connection.GetOwner()->Remove(connection);
}

void Regrouping::Dissolve(PrimitiveRigidConnection& connection) {
    // Clearing takes it out of the maps of both groups, which may hold the last references. Its
    // members have no owner afterwards, so callers have to place those that still matter.
    const RefPointer<PrimitiveRigidConnection> kept(&connection);
    Release(connection);
    connection.Clear();
}

void Regrouping::Dissolve(RigidConnection& connection) {
    const RefPointer<RigidConnection> kept(&connection);
    // The members outlive this connection without an owner, so they are noted for Resolve to place
    // them again. This has to happen before Clear empties the list.
    for (PrimitiveRigidConnection* member : connection.members)
        changedPrimitiveRigidConnections.Add(member);
    connection.ReleasePhysicsConnection();
    connection.Clear();
}

void Regrouping::Place(PrimitiveConnection& connection) {
    PrimitiveRigidElement &a = *connection.GetA()->primitiveRigidElement,
                          &b = *connection.GetB()->primitiveRigidElement;
    // Three cases: within one group a connection needs no owner; a rigid one between groups makes
    // them one; any other is gathered with the rest between the same two groups.
    if (&a == &b)
        return Release(connection);
    if (connection.IsRigid())
        return MergePrimitiveRigidElements(b, a);
    auto& owner = PrimitiveRigidConnection::FindOrMake(a, b);
    if (connection.GetOwner() != &owner) {
        Release(connection);
        owner.Add(connection);
    }
    // Noted even when the owner is the same as before, as the connection itself may join in
    // another way now.
    changedPrimitiveRigidConnections.Add(&owner);
}

// The angles of a joint are those of its end B against its end A. They mean the same when it is made anew, as by an
// undo or out of a file, because end A doesn't depend on who has found whom: it is the brick's earlier part, as the
// frame of a door, and between two bricks the even side.
static RigidElement& GetEndA(const PrimitiveRigidConnection& joint) {
    // The first member and its first pair of fields stand for the whole joint, so there must be
    // one. Resolve dissolves empty connections before it gets here.
    const PrimitiveConnection& connection = *joint.GetMembers().Front();
    PrimitiveElement &a = *connection.GetA(), &b = *connection.GetB();
    // Between two bricks, an odd field A makes the body of element B end A.
    const bool isAFirst = a.GetPart()->GetBrick() == b.GetPart()->GetBrick()
                              ? CreationOrder()(&a, &b)
                              : !connection.GetConnections().Front().fieldA->IsOddSide();
    return *(isAFirst ? a : b).GetRigidElement();
}

void Regrouping::Place(PrimitiveRigidConnection& connection) {
    RigidElement &a = *connection.GetA()->rigidElement, &b = *connection.GetB()->rigidElement;
    // The same three cases as for single connections, one level higher. IsRigid relies on Update
    // having been called since the members last changed.
    if (&a == &b)
        return Release(connection);
    if (connection.IsRigid())
        return MergeRigidElements(a, b);
    RigidElement& first = GetEndA(connection);
    auto& owner = RigidConnection::FindOrMake(first, &first == &a ? b : a);
    if (connection.GetOwner() != &owner) {
        Release(connection);
        owner.Add(connection);
    }
    changedRigidConnections.Add(&owner);
    // Bodies with a joint between them always share an assembly.
    MergeHingedElements(*a.hingedElement, *b.hingedElement);
}

void Regrouping::Resolve() {
    // A merge dissolves connections and so fills the sets again for another round. Each one also
    // leaves one body less, and a round without merges leaves both sets empty, so this comes to an
    // end.
    while (!changedPrimitiveRigidConnections.IsEmpty() || !changedRigidConnections.IsEmpty()) {
        for (const RefPointer<PrimitiveRigidConnection>& connection : changedPrimitiveRigidConnections.Take()) {
            // Dissolved since it was noted, so it has no ends.
            if (!connection->GetA())
                continue;
            if (connection->members.IsEmpty()) {
                Dissolve(*connection);
                continue;
            }
            connection->Update();
            Place(*connection);
        }
        // All joints must be known before any two of them are compared.
        const BasicArray<RefPointer<RigidConnection>> changed = changedRigidConnections.Take();
        for (const RefPointer<RigidConnection>& connection : changed)
            if (!connection->members.IsEmpty())
                connection->Update();
        for (const RefPointer<RigidConnection>& connection : changed) {
            if (!connection->GetA())
                continue;
            if (connection->members.IsEmpty()) {
                // This may have been the only link between two parts of the assembly. It must be
                // read before Dissolve takes the ends away.
                looseHingedElements.Add(connection->GetA()->hingedElement);
                Dissolve(*connection);
            } else if (connection->IsRigid()) {
                MergeRigidElements(*connection->GetA(), *connection->GetB());
            } else {
                // Finish builds the physics joint, unless a merge dissolves the connection first.
                jointsToBuild.Add(connection.Get());
                ResolveLocks(*connection);
            }
        }
    }
}

namespace {
// A joint in the world.
struct PlacedJoint {
    Joint::Kind kind;
    Vector3 axis, anchor;

    explicit PlacedJoint(const RigidConnection& connection) : kind(connection.GetJoint().kind) {
        // Each joint is stored in the frames of its bodies. Taking end A's into the world gives
        // all three of a triangle a common frame.
        const Matrix3D world = connection.GetA()->GetTransform();
        axis = world.TransformVector(connection.GetJoint().a.axis);
        anchor = world.TransformPoint(connection.GetJoint().a.anchor);
    }

    // Whether both can turn about the same axis.
    static bool Agree(const PlacedJoint& a, const PlacedJoint& b) {
        constexpr float tolerance = 0.01f;
        // Two ball joints can always turn about the line through their centres.
        if (a.kind == Joint::Ball && b.kind == Joint::Ball)
            return true;
        // A ball joint agrees with an axis that passes through its centre.
        if (a.kind == Joint::Ball)
            return Vector3::IsPointNearLine(b.axis, b.anchor, a.anchor, tolerance);
        if (b.kind == Joint::Ball)
            return Vector3::IsPointNearLine(a.axis, a.anchor, b.anchor, tolerance);
        return Vector3::AreLinesCoincident(a.axis, b.axis, b.anchor, a.anchor, tolerance);
    }
};
}

// Where three bodies are joined in a triangle, a joint that agrees with neither of the other two can't turn: it locks
// its bodies.
void Regrouping::ResolveLocks(RigidConnection& connection) {
    RigidElement &a = *connection.GetA(), &b = *connection.GetB();
    // A triangle needs a neighbour of `b` that is joined to `a` as well. `a` itself is among the
    // neighbours of `b` and is passed over.
    for (const auto& [third, toThird] : b.connections) {
        const auto back = third->connections.find(&a);
        if (third == &a || back == third->connections.end())
            continue;
        RigidConnection* const joints[] = {&connection, toThird.Get(), back->second.Get()};
        // Those that have changed too will come to the same triangle once they are up to date.
        const bool isUpToDate = std::none_of(std::begin(joints), std::end(joints), [&](RigidConnection* joint) {
            return joint->IsRigid() || changedRigidConnections.Contains(joint);
        });
        if (!isUpToDate)
            continue;
        const PlacedJoint placed[] = {PlacedJoint(*joints[0]), PlacedJoint(*joints[1]), PlacedJoint(*joints[2])};
        const auto isKind = [&](Joint::Kind kind) {
            return [=](const PlacedJoint& joint) { return joint.kind == kind; };
        };
        // No triangle with a slider is locked here. With three ball joints each pair agrees, so
        // there is nothing to compare.
        if (std::any_of(std::begin(placed), std::end(placed), isKind(Joint::Slider)) ||
            std::all_of(std::begin(placed), std::end(placed), isKind(Joint::Ball)))
            continue;
        for (int i = 0; i < 3; ++i)
            if (!PlacedJoint::Agree(placed[i], placed[(i + 1) % 3]) &&
                !PlacedJoint::Agree(placed[i], placed[(i + 2) % 3]))
                return MergeRigidElements(*joints[i]->GetA(), *joints[i]->GetB());
    }
}

// --- Taking groupings apart ---

void Regrouping::SplitPrimitiveRigidElement(PrimitiveRigidElement& group,
                                            const BasicArray<const PrimitiveElement*>& ends) {
    RigidElement& body = *group.rigidElement;
    const RefPointer<PrimitiveRigidElement> kept(&group);
    // An empty group gives up its connections and its body. Finish takes it off the body's list
    // afterwards.
    if (group.elements.IsEmpty()) {
        while (!group.connections.IsEmpty())
            Dissolve(*group.connections.begin()->second);
        group.rigidElement = nullptr;
        looseRigidElements.Add(&body);
        return;
    }
    // Even if the group holds together, elements may have left it and the body may be smaller.
    resizedRigidElements.Add(&body);
    // Each piece that it could have fallen into has an end of a cut.
    if (AreRigidlyConnected(ends))
        return;

    const auto pieces = FindPieces(group.elements, &PrimitiveElement::primitiveRigidElement,
                                   [](const PrimitiveConnection& connection) { return connection.IsRigid(); });
    looseRigidElements.Add(&body);
    // These connections were gathered for the group as a whole, but their members may now belong
    // to different pieces. They are placed again at the end.
    while (!group.connections.IsEmpty())
        Dissolve(*group.connections.begin()->second);
    const auto makeOwner = [&] {
        // The same transform as the old group, in the same body: the elements keep their
        // transforms, and no shape has to move in physics.
        const RefPointer<PrimitiveRigidElement> owner(new PrimitiveRigidElement(group.transform));
        Append(body, *owner);
        return owner.Get();
    };
    for (PrimitiveRigidElement* owner : Distribute(pieces, group, &PrimitiveRigidElement::elements, makeOwner))
        owner->UpdateBounds();
    // Connections without an owner are those from the dissolved ones and those that were inside
    // the group. Place ignores the ones whose ends are still together and gathers the rest; met
    // from its other end, a gathered one already has an owner.
    for (const auto& piece : pieces)
        for (const RefPointer<PrimitiveElement>& element : piece)
            for (const auto& [neighbour, connection] : element->connections)
                if (!connection->GetOwner())
                    Place(*connection);
}

void Regrouping::SplitRigidElement(RigidElement& body) {
    HingedElement& assembly = *body.hingedElement;
    const RefPointer<RigidElement> kept(&body);
    // Without groups the body leaves physics. Its cleared assembly pointer tells Finish that it is
    // gone.
    if (body.rigids.IsEmpty()) {
        while (!body.connections.IsEmpty())
            Dissolve(*body.connections.begin()->second);
        scene.physicsScene->RemoveRigidElement(body.physicsElement.Get());
        scene.changes.MarkRigidElementRemoved(body);
        body.hingedElement = nullptr;
        looseHingedElements.Add(&assembly);
        return;
    }
    resizedRigidElements.Add(&body);
    // Only rigid connections count, so groups that were merged by a locked triangle come apart
    // here. Their joints are noted below, and Resolve locks them again if the triangle still
    // exists.
    const auto pieces = FindPieces(body.rigids, &PrimitiveRigidElement::rigidElement,
                                   [](const PrimitiveRigidConnection& connection) { return connection.IsRigid(); });
    if (pieces.Size() == 1)
        return;

    looseHingedElements.Add(&assembly);
    while (!body.connections.IsEmpty()) {
        // The neighbour has to be used before Dissolve, which removes the map entry that these
        // names refer to.
        const auto& [neighbour, connection] = *body.connections.begin();
        // What this body has locked in its neighbours may be free now.
        if (neighbour->rigids.Size() > 1)
            looseRigidElements.Add(neighbour);
        Dissolve(*connection);
    }
    // All new bodies start at the old one's place, so the groups keep their transforms and nothing
    // moves.
    const auto makeOwner = [&, world = body.GetTransform()] { return &MakeRigidElement(assembly, world); };
    for (RigidElement* owner : Distribute(pieces, body, &RigidElement::rigids, makeOwner)) {
        // The first piece stays in `body` together with its shapes. Those of the other pieces go
        // over to the new physics bodies.
        if (owner != &body)
            for (const RefPointer<PrimitiveRigidElement>& group : owner->rigids)
                HandOverShapes(*group);
        owner->UpdateBounds();
        scene.changes.MarkRigidElementChanged(*owner);
    }
    // Noted and not placed at once, since Resolve brings each connection up to date before it
    // decides between a joint and a merge.
    for (const auto& piece : pieces)
        for (const RefPointer<PrimitiveRigidElement>& group : piece)
            for (const auto& [neighbour, connection] : group->connections)
                if (!connection->GetOwner())
                    changedPrimitiveRigidConnections.Add(connection.Get());
}

void Regrouping::SplitHingedElement(HingedElement& assembly) {
    // Finish takes assemblies without a scene off the scene's list.
    if (assembly.rigidElements.IsEmpty()) {
        assembly.scene = nullptr;
        return;
    }
    // Any joint holds an assembly together, not only a rigid connection.
    const auto pieces =
        FindPieces(assembly.rigidElements, &RigidElement::hingedElement, [](const RigidConnection&) { return true; });
    if (pieces.Size() > 1)
        Distribute(pieces, assembly, &HingedElement::rigidElements, [&] { return &MakeHingedElement(); });
}

// Gives the first piece to `first` and each further one to a new owner. The answer has the order
// of the pieces. `makeOwner` must put the new owner into a list that keeps it, as only plain
// pointers are returned.
template <class Node, class Owner, class Make>
BasicArray<Owner*> Regrouping::Distribute(const BasicArray<BasicArray<RefPointer<Node>>>& pieces, Owner& first,
                                          BasicArray<RefPointer<Node>> Owner::* members, Make&& makeOwner) {
    BasicArray<Owner*> owners{&first};
    while (owners.Size() < pieces.Size()) {
        Owner* const owner = makeOwner();
        (owner->*members).Reserve(pieces[owners.Size()].Size());
        owners.PushBack(owner);
    }
    // There is room for all by now: nothing breaks off while some of them are nowhere.
    (first.*members).Clear();
    // `pieces` holds the references while the list of `first` is empty.
    for (unsigned i = 0; i < pieces.Size(); ++i)
        for (const RefPointer<Node>& node : pieces[i])
            Append(*owners[i], *node);
    return owners;
}

// --- Putting them together ---

void Regrouping::MergePrimitiveRigidElements(PrimitiveRigidElement& a, PrimitiveRigidElement& b) {
    // The larger group stays, so that fewer elements and shapes have to move: with 200 and 3
    // elements, the 3 do. If they are equal, `a` stays.
    PrimitiveRigidElement& keeper = a.elements.Size() >= b.elements.Size() ? a : b;
    PrimitiveRigidElement& donor = &keeper == &a ? b : a;
    const RefPointer<PrimitiveRigidElement> kept(&donor);
    RigidElement &body = *keeper.rigidElement, &donorBody = *donor.rigidElement;

    // Goes through the world, since the two groups may be in different bodies.
    const Matrix3D relative = GetRelative(keeper.GetWorldTransform(), donor.GetWorldTransform());
    keeper.SetBounds(Join(keeper.boundingBox, donor.boundingBox, relative));
    const BasicArray<RefPointer<PrimitiveElement>> moved = std::move(donor.elements);
    for (const RefPointer<PrimitiveElement>& element : moved) {
        // The element's place in the world stays the same; only the frame that it is given in
        // changes.
        element->transform = Straightened(relative * element->transform);
        Append(keeper, *element);
        body.physicsElement->AddPrimitiveElement(element->physicsElement.Get(), keeper.transform * element->transform);
    }
    body.SetBounds(Join(body.boundingBox, keeper.boundingBox, keeper.transform));

    BasicArray<PrimitiveConnection*> connections;
    // The members are collected before Dissolve clears them, for they have to be placed again
    // between the keeper and the donor's neighbours.
    while (!donor.connections.IsEmpty()) {
        PrimitiveRigidConnection& connection = *donor.connections.begin()->second;
        connections.Append(connection.members);
        Dissolve(connection);
    }
    RemoveFrom(donorBody.rigids, donor);
    donor.rigidElement = nullptr;
    // A split that is still due passes to the keeper. The noted ends need no such care, as Finish
    // reads their group from the elements.
    if (loosePrimitiveRigidElements.Remove(&donor))
        loosePrimitiveRigidElements.Add(&keeper);
    // Within one body the shapes have stayed in it. Otherwise the rest of the donor's body has to
    // follow, even if no group is left there.
    if (&body == &donorBody)
        scene.changes.MarkRigidElementChanged(body);
    else
        MergeRigidElements(body, donorBody);
    // Waits until groups and bodies are consistent again, because Place reads both and may find
    // the two ends in one group now.
    for (PrimitiveConnection* connection : connections)
        Place(*connection);
}

void Regrouping::MergeRigidElements(RigidElement& a, RigidElement& b) {
    // The body with more groups stays; if they are equal, it is `b`.
    RigidElement& keeper = a.rigids.Size() > b.rigids.Size() ? a : b;
    RigidElement& donor = &keeper == &a ? b : a;
    const RefPointer<RigidElement> kept(&donor);

    // The donor has no groups when its only one has just been merged into a group of the keeper.
    if (!donor.rigids.IsEmpty()) {
        const Matrix3D relative = GetRelative(keeper.GetTransform(), donor.GetTransform());
        keeper.SetBounds(Join(keeper.boundingBox, donor.boundingBox, relative));
        for (const RefPointer<PrimitiveRigidElement>& group : donor.rigids) {
            group->transform = Straightened(relative * group->transform);
            Append(keeper, *group);
            // Follows the new transform and owner, from which it takes the place of each shape and
            // the body that receives it.
            HandOverShapes(*group);
        }
        donor.rigids.Clear();
    }
    // Notes the members, so that Resolve joins the keeper to the donor's former neighbours. A
    // joint between the two bodies themselves ends up inside one body and is released.
    while (!donor.connections.IsEmpty())
        Dissolve(*donor.connections.begin()->second);
    scene.physicsScene->RemoveRigidElement(donor.physicsElement.Get());
    scene.changes.MarkRigidElementChanged(keeper);
    scene.changes.MarkRigidElementRemoved(donor);
    // As with groups, a split that is still due passes to the keeper.
    if (looseRigidElements.Remove(&donor))
        looseRigidElements.Add(&keeper);

    HingedElement& donorAssembly = *donor.hingedElement;
    RemoveFrom(donorAssembly.rigidElements, donor);
    // Whoever still holds the donor recognises by this that it is gone.
    donor.hingedElement = nullptr;
    // The donor's assembly may be empty by now. It then has fewer bodies than the keeper's and is
    // the one that disappears.
    MergeHingedElements(donorAssembly, *keeper.hingedElement);
}

void Regrouping::MergeHingedElements(HingedElement& a, HingedElement& b) {
    if (&a == &b)
        return;
    // Only pointers, numbers and lists change here. Bodies and joints in physics know nothing of
    // assemblies.
    HingedElement& keeper = a.rigidElements.Size() >= b.rigidElements.Size() ? a : b;
    HingedElement& donor = &keeper == &a ? b : a;
    const RefPointer<HingedElement> kept(&donor);
    for (const RefPointer<RigidElement>& body : donor.rigidElements)
        Append(keeper, *body);
    donor.rigidElements.Clear();
    RemoveFrom(scene.hingedElements, donor);
    // Finish skips assemblies without a scene.
    donor.scene = nullptr;
    if (looseHingedElements.Remove(&donor))
        looseHingedElements.Add(&keeper);
}

// --- The groupings themselves ---

HingedElement& Regrouping::MakeHingedElement() {
    const RefPointer<HingedElement> assembly(new HingedElement(&scene));
    assembly->listNumber = Element::NextNumber();
    // The scene's list holds the assembly after this method returns, so the reference stays valid.
    scene.hingedElements.PushBack(assembly);
    return *assembly;
}

RigidElement& Regrouping::MakeRigidElement(HingedElement& owner, const Matrix3D& world) {
    const RefPointer<RigidElement> body(new RigidElement(scene.physics->CreateRigidElement()));
    // The assembly's list keeps the body alive beyond this method. Its physics body has no shapes
    // until HandOverShapes or a merge brings some.
    Append(owner, *body);
    body->indexedTransform = world;
    scene.physicsScene->AddRigidElement(body->physicsElement.Get(), world);
    scene.changes.MarkRigidElementAdded(*body);
    return *body;
}

void Regrouping::Append(PrimitiveRigidElement& owner, PrimitiveElement& element) {
    // Doesn't touch the former owner's list: callers clear it or erase the entry themselves. The
    // same holds for the other two below.
    element.primitiveRigidElement = &owner;
    element.listNumber = Element::NextNumber();
    owner.elements.PushBack(&element);
}

void Regrouping::Append(RigidElement& owner, PrimitiveRigidElement& group) {
    group.rigidElement = &owner;
    group.listNumber = Element::NextNumber();
    owner.rigids.PushBack(&group);
}

void Regrouping::Append(HingedElement& owner, RigidElement& body) {
    body.hingedElement = &owner;
    body.listNumber = Element::NextNumber();
    owner.rigidElements.PushBack(&body);
}

void Regrouping::HandOverShapes(PrimitiveRigidElement& group) {
    // The group needs its body and its final transform first. A group at x = 8 in the body with an
    // element at x = 3 in the group, neither turned, puts the shapes at x = 11.
    for (const RefPointer<PrimitiveElement>& element : group.elements)
        group.rigidElement->physicsElement->AddPrimitiveElement(element->physicsElement.Get(),
                                                                group.transform * element->transform);
}
}
