/*
 * Moves elements with their bricks, groups and behaviors between scenes, and takes connections
 * apart. Merging hands over everything at a placement found beforehand and tests nothing itself,
 * while MovePartsTo can be refused by a target that isn't empty. Changes to connections go through
 * a Regrouping, which is told of all of them and then finished once.
 */
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/EraseAll.h"
#include "Model/PartSelection.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/Regrouping.h"
#include "Model/ScenePoses.h"

// Moving what is there: from scene to scene, and out of its connections.
namespace PLOQ {
// --- From scene to scene ---

void Scene::MergeScene(Scene& other, const Placement& tested) {
    if (&other == this)
        return;
    const StructureUpdate update(*this), otherUpdate(other);
    // First, as RescueToStorageScene2 goes by the list of bricks.
    bricks.Append(other.bricks);
    primitiveElements.Append(other.primitiveElements);
    // Before the elements enter the index of this scene: Add overwrites the item that an element
    // keeps, and the old index could no longer be told which one to remove.
    other.index.Clear();
    Regrouping regrouping(*this);
    regrouping.TakeOver(other, tested.transform);
    for (const PrimitiveConnectionInfo& info : tested.connections)
        regrouping.Connect(info);
    regrouping.Finish();
    // Only after Finish, as the index takes the place of an element from its world transform,
    // which has to be the one in this scene by then.
    for (const RefPointer<PrimitiveElement>& element : other.primitiveElements) {
        index.Add(*element);
        other.ReportChange(*element);
        ReportChange(*element);
    }

    // The groups still name the other scene here, which is how AddGroups knows whom to tell that
    // they have gone.
    AddGroups(std::exchange(other.groups, {}));
    behaviors.Append(std::exchange(other.behaviors, {}));
    for (const RefPointer<Behavior>& behavior : other.allBehaviors.Take())
        AddBehavior(behavior.Get());
    other.bricks.Clear();
    other.primitiveElements.Clear();
}

void Scene::MergeSceneIfNotEmpty(Scene& other, const Placement& tested) {
    if (!other.IsEmpty())
        MergeScene(other, tested);
}

bool Scene::MovePartsTo(const BasicArray<RefPointer<Part>>& moved, Scene& target) {
    if (moved.IsEmpty() || &target == this)
        return true;
    const SceneUpdate update(this), targetUpdate(&target);
    BasicArray<RefPointer<PrimitiveElement>> elements;
    CollectElementsOfParts(moved, elements);
    // Read while the elements are still where they were, because RemoveElements may come next.
    Poses poses;
    GetElementPoses(elements, poses);
    if (target.IsEmpty()) {
        // There they can only be in each other's way, as they are here.
        RemoveElements(elements);
        ScenePoses(target).PutBack(poses);
    } else if (!target.Insert(poses)) {
        // Behaviors and lists of bricks are dealt with further down, once the elements are in the
        // target.
        return false;
    }

    UniqueList<Brick> touched;
    for (const RefPointer<Part>& part : moved) {
        touched.Add(part->GetBrick());
        RemoveBehaviors(*part);
        for (const RefPointer<PrimitiveElement>& element : part->GetElements())
            RemoveBehaviors(*element);
    }
    // A brick changes lists only when its last part has arrived. If one of two parts moves, the
    // brick stays listed here; when the second follows, both are in the target and the brick goes
    // over.
    BasicArray<RefPointer<Brick>> whole;
    for (const RefPointer<Brick>& brick : touched.GetItems())
        if (brick && std::all_of(brick->GetParts().begin(), brick->GetParts().end(),
                                 [&](const RefPointer<Part>& part) { return part->GetScene() == &target; }))
            whole.PushBack(brick);
    // One whose other parts are there already may be listed there too.
    EraseAll(target.bricks, whole);
    target.bricks.Append(whole);
    UnlistBricks(whole);
    return true;
}

// --- Out of their connections ---

void Scene::RemoveConnections(const BasicArray<RefPointer<PrimitiveConnection>>& connections) {
    if (connections.IsEmpty())
        return;
    const StructureUpdate update(*this);
    Regrouping regrouping(*this);
    // A connection that has no element at A is passed over, so the list may hold such ones.
    for (const RefPointer<PrimitiveConnection>& connection : connections)
        if (connection->GetA())
            regrouping.Disconnect(*connection);
    regrouping.Finish();
}
}
