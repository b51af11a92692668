/*
 * Finds the connections that elements, bricks or whole scenes would make at a given place, and
 * brings elements and bricks into the scene or out of it. The tests gather connections field by
 * field into a Placement; those for bricks and scenes then ask the physics whether there is room.
 * Insertion takes such a Placement, adds the elements first and connects them afterwards through
 * Regrouping, so it must have been found for the same object in a scene that hasn't changed since.
 * Deleting bricks takes the behaviors of parts and elements away first, then the elements, and the
 * bricks themselves last.
 */
#include "Connectivity/ConnectionFieldPointHelper.h"
#include "Foundation/TimeSampler.h"
#include "Model/Brick.h"
#include "Model/CanConnectPhysicsCollisionCallback.h"
#include "Model/EraseAll.h"
#include "Model/PrimitiveElement.h"
#include "Model/Regrouping.h"
#include "Model/ScenePickers.h"
#include "Model/ScenePlacement.h"

// What connects with what, and elements coming and going with their connections.
namespace PLOQ {
// --- Tests ---

bool Scene::CanConnectElement(const PrimitiveElement& element, const Matrix3D& world, Placement& placement,
                              Blocked blocked) const {
    static TimeSampler sampler("Scene::CanConnect", TimeSampler::Detail::EverySample);
    sampler.Restart();
    placement = {world, {}};
    const bool canConnect = CollectElementConnections(element, world, placement.connections, blocked);
    if (!canConnect)
        placement = {};
    sampler.AddSample();
    return canConnect;
}

// Picks the elements near the bounding sphere and tests each field of the element against their
// fields of the same type. With Blocked::Fails a single blocked pair ends the search with false,
// and `connections` keeps what was found until then, so callers must throw it away. With
// Blocked::IsLeftOut the answer is always true.
bool Scene::CollectElementConnections(const PrimitiveElement& element, const Matrix3D& world,
                                      BasicArray<PrimitiveConnectionInfo>& connections, Blocked blocked,
                                      const BasicArray<RigidElement*>& excluded) const {
    const Sphere& sphere = element.GetBoundingSphere();
    PrimitiveSpherePicker::Hits neighbours;
    // The joints of thin bones lie at the very rim of their spheres, and hold across a gap.
    const float reach = sphere.radius + ConnectionFieldPointHelper::Leeway;
    // The centre is brought into the world but the radius is taken as it is, so `world` must not
    // scale.
    PrimitiveSpherePicker picker({world.TransformPoint(sphere.center), reach}, neighbours);
    PickExcluding(picker, excluded);

    for (const RefPointer<ConnectionField>& field : element.GetFields()) {
        const Matrix3D fieldWorld = world * field->GetTransformation();
        for (const auto& [neighbour, neighbourWorld] : neighbours) {
            // Pairs that are connected already would otherwise be found again and connected twice.
            // CollectFurtherCells looks at those.
            if (element.GetConnections().Contains(neighbour))
                continue;
            for (const RefPointer<ConnectionField>& other : neighbour->GetFields()) {
                if (other->GetFieldType() != field->GetFieldType())
                    continue;
                PrimitiveConnectionInfo info{
                    const_cast<PrimitiveElement*>(&element), neighbour, field.Get(), other.Get(), {}};
                const int rule = field->TestConnection(fieldWorld, *other, neighbourWorld * other->GetTransformation(),
                                                       &info.indices);
                if (rule == ConnectionField::Blocked && blocked == Blocked::Fails)
                    return false;
                // Fields of one type that merely lie near each other end here too, so the rule and
                // the cells decide whether anything is recorded.
                if (ConnectionField::HoldsWhereNotBlocked(rule, info.indices))
                    connections.PushBack(std::move(info));
            }
        }
    }
    return true;
}

bool Scene::FindConnections(const Brick& brick, const Matrix3D& transform, Placement& found, Blocked blocked) const {
    found = {transform, {}};
    for (const RefPointer<Part>& part : brick.GetParts())
        for (const RefPointer<PrimitiveElement>& element : part->GetElements())
            if (!CollectElementConnections(*element, transform * element->GetTransform(), found.connections, blocked)) {
                found = {};
                return false;
            }
    // The picker finds what stands in the scene, not the other elements of a brick that is still
    // outside. The brick itself adds the joints between its own elements.
    brick.FindInternalConnections(found.connections);
    return true;
}

// For a brick whose connections have been found.
static bool HasRoom(const Brick& brick, const Placement& tested, PhysicsScene& physicsScene) {
    BasicArray<PhysicsPrimitiveElement*> shapes;
    BasicArray<Matrix3D> worlds;
    for (const RefPointer<Part>& part : brick.GetParts())
        for (const RefPointer<PrimitiveElement>& element : part->GetElements()) {
            shapes.PushBack(&element->GetPhysicsElement());
            worlds.PushBack(tested.transform * element->GetTransform());
        }
    BasicArray<const Matrix3D*> places;
    // A second loop, as PushBack may move the matrices of `worlds` while it grows, and pointers
    // taken before would dangle.
    for (const Matrix3D& world : worlds)
        places.PushBack(&world);
    // The callback gets the connections just found, since connected parts touch and the test has
    // to know which pairs belong together.
    CanConnectPhysicsCollisionCallback callback(tested.connections);
    return physicsScene.TestInsertPrimitiveElements(shapes.Size(), shapes.Data(), places.Data(), &callback, nullptr);
}

// True doesn't mean that anything connects: a brick that stands free passes with no connections to
// the scene. The connections come first because the physics test needs them. On false `tested` is
// empty.
bool Scene::CanConnect(const Brick& brick, const Matrix3D& transform, Placement& tested) {
    if (!FindConnections(brick, transform, tested, Blocked::Fails))
        return false;
    if (!physicsChecks || HasRoom(brick, tested, *physicsScene))
        return true;
    tested = {};
    return false;
}

bool Scene::FindConnections(const Scene& other, const Matrix3D& transform, Placement& found, Blocked blocked) const {
    found = {transform, {}};
    for (const RefPointer<HingedElement>& assembly : other.hingedElements)
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements())
            for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements()) {
                // The groups stand in the space of the other scene, so `transform` goes on the
                // left and moves that scene as a whole. Unlike with a brick, connections within it
                // aren't collected.
                const Matrix3D world = transform * group->GetWorldTransform();
                for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                    if (!CollectElementConnections(*element, world * element->GetTransform(), found.connections,
                                                   blocked)) {
                        found = {};
                        return false;
                    }
            }
    return true;
}

bool Scene::CanConnectScene(const Scene& other, const Matrix3D& transform, Placement& placement) {
    if (!FindConnections(other, transform, placement, Blocked::Fails))
        return false;
    if (!physicsChecks)
        return true;
    CanConnectPhysicsCollisionCallback callback(placement.connections);
    // HitTest isn't handed the other scene, so it serves only for the one that `dragging` is
    // placing. Any other scene is passed to the physics for the test.
    const bool hasRoom = dragging->IsPlacing(other)
                             ? physicsScene->HitTest(transform, &callback)
                             : physicsScene->TestInsertScene(other.physicsScene.Get(), transform, &callback);
    if (!hasRoom)
        placement = {};
    return hasRoom;
}

// Identity, as the lifted elements are looked up at the transforms they have in their own scene.
// Blocked pairs are left out, so the search can't fail and its answer needs no look.
Placement Scene::FindFormerPlacement(const Scene& lifted) const {
    Placement former;
    FindConnections(lifted, Matrix3D::Identity(), former, Blocked::IsLeftOut);
    return former;
}

// What is turned on one knob may come to stand on more of the same brick.
static void CollectFurtherCells(PrimitiveElement& element, const BasicArray<RigidElement*>& excluded,
                                BasicArray<PrimitiveConnectionInfo>& connections) {
    const auto getWorld = [](const ConnectionField& field) {
        return field.GetContext()->GetWorldTransformation() * field.GetTransformation();
    };
    for (const auto& [neighbour, connection] : element.GetConnections()) {
        const PrimitiveConnection::Connection& made = connection->GetConnections().Front();
        // Only a neighbour held by a single pair of cells is of interest. Bodies in `excluded`
        // were dealt with in an earlier turn or are the element's own.
        if (connection->GetConnections().Size() > 1 || made.indices.Size() != 1 ||
            excluded.Contains(neighbour->GetRigidElement()))
            continue;
        // The fields keep the order of the existing connection, so that `first` and `second` mean
        // the same side in the new cells as in the old ones.
        PrimitiveConnectionInfo info{connection->GetA(), connection->GetB(), made.fieldA, made.fieldB, {}};
        const int rule =
            made.fieldA->TestConnection(getWorld(*made.fieldA), *made.fieldB, getWorld(*made.fieldB), &info.indices);
        const auto isTaken = [&](const ConnectionField::ConnectionIndex& cells) {
            return cells.first == made.indices.Front().first || cells.second == made.indices.Front().second;
        };
        // Cells that share either side with the existing pair are dropped. If (3, 7) is connected
        // and the test gives (3, 7), (4, 8) and (3, 9), only (4, 8) is left.
        info.indices.EraseRange(std::remove_if(info.indices.begin(), info.indices.end(), isTaken), info.indices.end());
        if (!info.indices.IsEmpty() && ConnectionField::HoldsWhereNotBlocked(rule, info.indices))
            connections.PushBack(std::move(info));
    }
}

// Looks for new connections of bodies where they stand now. Unlike CanConnect it answers false
// when there are none.
bool Scene::CanConnectRigidElements(const BasicArray<RigidElement*>& elements, Placement& found) const {
    found = {};
    // Those of the list that connect with each other are found once.
    BasicArray<RigidElement*> tested;
    for (RigidElement* body : elements) {
        // Added before its own test, so a body never connects with itself. With A and B in the
        // list, A is tested while B can still be found; B is then tested with both excluded, and
        // their connection is recorded once.
        tested.PushBack(body);
        for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
            for (const RefPointer<PrimitiveElement>& element : group->GetElements()) {
                CollectElementConnections(*element, element->GetWorldTransform(), found.connections, Blocked::IsLeftOut,
                                          tested);
                CollectFurtherCells(*element, tested, found.connections);
            }
    }
    return !found.connections.IsEmpty();
}

// --- Insertion ---

void Scene::InsertUnconnected(PrimitiveElement& element, const Matrix3D& world) {
    Regrouping(*this).AddElement(element, world);
    primitiveElements.PushBack(&element);
    index.Add(element);
    ReportChange(element);
    AddBehaviors(element);
    // This runs for each element, so a part with three elements comes by three times, and its
    // brick too. AddBehaviors must bear being called again for the same owner.
    if (const Part* part = element.GetPart()) {
        AddBehaviors(*part);
        if (part->GetBrick())
            AddBehaviors(*part->GetBrick());
    }
}

void Scene::ApplyPrimitiveConnections(const BasicArray<PrimitiveConnectionInfo>& connections) {
    if (connections.IsEmpty())
        return;
    // Held until the regrouping is finished. InsertElement and InsertBrick hold one of their own
    // around this, so these updates nest.
    const StructureUpdate update(*this);
    Regrouping regrouping(*this);
    for (const PrimitiveConnectionInfo& info : connections)
        regrouping.Connect(info);
    regrouping.Finish();
}

void Scene::InsertElement(PrimitiveElement& element, const Placement& tested) {
    const StructureUpdate update(*this);
    InsertUnconnected(element, tested.transform);
    ApplyPrimitiveConnections(tested.connections);
}

void Scene::InsertBrick(Brick& brick, const Placement& tested) {
    static TimeSampler sampler("Scene::Insert", TimeSampler::Detail::EverySample);
    sampler.Restart();
    const StructureUpdate update(*this);
    // Before its elements, as it leaves after them.
    bricks.PushBack(&brick);
    InsertElementsOf(brick, tested);
    sampler.AddSample();
}

// Doesn't list the brick, which is up to the caller. The connections wait until the last element
// is in, as some of them join elements of this same brick.
void Scene::InsertElementsOf(const Brick& brick, const Placement& tested) {
    for (const RefPointer<Part>& part : brick.GetParts())
        for (const RefPointer<PrimitiveElement>& element : part->GetElements())
            InsertUnconnected(*element, tested.transform * element->GetTransform());
    ApplyPrimitiveConnections(tested.connections);
}

// --- Removal ---

void Scene::RemoveElements(const BasicArray<RefPointer<PrimitiveElement>>& elements) {
    if (elements.IsEmpty())
        return;
    const StructureUpdate update(*this);
    Regrouping regrouping(*this);
    regrouping.RemoveElements(elements);
    regrouping.Finish();
    for (const RefPointer<PrimitiveElement>& element : elements) {
        index.Remove(*element);
        ReportChange(*element);
    }
    // The regrouping and the index are done with the elements before the scene's list lets go of
    // them.
    EraseAll(primitiveElements, elements);
}

void Scene::UnlistBricks(const BasicArray<RefPointer<Brick>>& gone) {
    for (const RefPointer<Brick>& brick : gone)
        RemoveBehaviors(*brick);
    EraseAll(bricks, gone);
}

void Scene::DeleteBricks(const BasicArray<RefPointer<Brick>>& deleted) {
    if (deleted.IsEmpty())
        return;
    static TimeSampler sampler("Scene::Remove(Brick/Bricks)", TimeSampler::Detail::EverySample);
    sampler.Restart();
    const StructureUpdate update(*this);
    UniqueList<Brick> gone;
    BasicArray<RefPointer<PrimitiveElement>> elements;
    for (const RefPointer<Brick>& brick : deleted) {
        // Single parts may be somewhere else: in the user's hand, or taken out before.
        BasicArray<RefPointer<PrimitiveElement>> present;
        for (const RefPointer<Part>& part : brick->GetParts())
            for (const RefPointer<PrimitiveElement>& element : part->GetElements())
                if (element->GetScene() == this)
                    present.PushBack(element);
        // Bricks with nothing in this scene stay listed and keep their behaviors. One that is
        // named twice is handled once; otherwise its elements would be removed twice.
        if (present.IsEmpty() || !gone.Add(brick.Get()))
            continue;
        elements.Append(present);
        for (const RefPointer<Part>& part : brick->GetParts())
            RemoveBehaviors(*part);
        for (const RefPointer<PrimitiveElement>& element : present)
            RemoveBehaviors(*element);
    }
    RemoveElements(elements);
    // Last, as RescueToStorageScene2 goes by the list of bricks.
    UnlistBricks(gone.GetItems());
    sampler.AddSample();
}
}
