/*
 * Counts nested updates, gathers what changes meanwhile and tells the observers when the outermost
 * update ends. Edits of the structure open a StructureUpdate, which puts the scene's update around
 * that of the physics, renews the index, makes the dragging forget and detaches the manipulator.
 * Tests and searches for a place during a drag are passed on to ScenePlacement.
 */
#include "Model/Scene.h"
#include "Foundation/FourCharacterCode.h"
#include "Foundation/TimeSampler.h"
#include "Model/Brick.h"
#include "Model/BrickConnect.h"
#include "Model/BrickGroup.h"
#include "Model/ConnectionManipulator.h"
#include "Model/HingedElement.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Model/ScenePlacement.h"
#include <cassert>

namespace PLOQ {
Scene::Scene(BrickConnect* newBrickConnect, BrickPhysics* newPhysics, PhysicsScene* newPhysicsScene)
    : brickConnect(newBrickConnect), physics(newPhysics), physicsScene(newPhysicsScene),
      dragging(std::make_unique<ScenePlacement>(*this)) {}

Scene::~Scene() = default;

void Scene::OnFinalRelease() {
    Notifier::OnFinalRelease();
    Clear();
}

// --- What is in it ---

void Scene::GetParts(BasicArray<RefPointer<Part>>& parts) const {
    // A part with several bones is met once for each of its elements, and this list keeps it from
    // being added twice.
    UniqueList<Part> found;
    for (const RefPointer<PrimitiveElement>& element : primitiveElements)
        if (element->GetPart())
            found.Add(element->GetPart());
    parts = found.Take();
}

BoundingBox Scene::GetBoundingBox(Bounds bounds) const {
    if (hingedElements.IsEmpty())
        return {};
    BoundingBox box = BoundingBox::Empty();
    for (const RefPointer<HingedElement>& assembly : hingedElements)
        box.Expand(assembly->GetBoundingBox(bounds));
    return box;
}

void Scene::AddBehaviors(const BehaviorElement& element) {
    for (const RefPointer<Behavior>& behavior : element.behaviors)
        AddBehavior(behavior.Get());
}

void Scene::RemoveBehaviors(const BehaviorElement& element) {
    for (const RefPointer<Behavior>& behavior : element.behaviors)
        RemoveBehavior(behavior.Get());
}

// --- Dragging ---

void Scene::BeginPlacement(Scene& placed, const PrimitiveElement* lead, Lead use) {
    dragging->Begin(placed, lead, use);
}

void Scene::EndPlacement() {
    dragging->End();
}

bool Scene::CanPlace(const Matrix3D& transform, Placement& placement) {
    return dragging->CanPlace(transform, placement);
}

bool Scene::SnapNear(const Matrix3D& transform, float maxDistanceSquared, Placement& placement) {
    return dragging->SnapNear(transform, maxDistanceSquared, placement);
}

bool Scene::SnapAlongRay(const BasicArray<PrimitiveElement*>& candidates, const Ray& ray, const Matrix3D& transform,
                         float maxDistanceSquared, Placement& placement, bool& fallback) {
    return dragging->SnapAlongRay(candidates, ray, transform, maxDistanceSquared, placement, fallback);
}

// --- Updates and their news ---

void Scene::BeginUpdate() {
    if (updateCount++ == 0 && monitor)
        monitor->ClearGroup(FourCharacterCode("msdb"));
}

void Scene::EndUpdate() {
    assert(updateCount > 0);
    // After two calls of BeginUpdate the first EndUpdate goes from 2 to 1 and keeps silent; the
    // second reaches 0 and tells.
    if (--updateCount == 0)
        FlushChanges();
}

static BasicArray<RigidElement*> GetPointers(const BasicArray<RefPointer<RigidElement>>& elements) {
    BasicArray<RigidElement*> pointers;
    for (const RefPointer<RigidElement>& element : elements)
        pointers.PushBack(element.Get());
    return pointers;
}

void Scene::ReportChange(PrimitiveElement& element) {
    if (reportElementChanges)
        changes.changedElements.Add(&element);
}

void Scene::FlushChanges() {
    // An observer may edit the scene and so bring us here again. All hear the old news before the new ones, or one of
    // them would hear that something has gone, and then that it has come.
    if (isTelling)
        return;
    // An observer may let go of the last reference to the scene, and the loop still needs its
    // members.
    const RefPointer<Scene> kept(this);
    isTelling = true;
    // What observers change while they are told makes another round. If one of them leaves an
    // update open, the loop stops, and the end of that update brings the rest.
    while (updateCount == 0 && !changes.IsEmpty())
        TellChanges();
    isTelling = false;
}

void Scene::TellChanges() {
    // Everything is taken out before the first observer hears of it, so edits made by observers
    // collect in emptied lists for the next round. The local lists hold references, so removed
    // bodies live until all have been told.
    const bool content = std::exchange(changes.content, false);
    const auto elements = changes.changedElements.Take();
    const auto added = changes.addedRigidElements.Take(), changed = changes.changedRigidElements.Take(),
               removed = changes.removedRigidElements.Take();
    const auto addedGroups = changes.addedGroups.Take(), changedGroups = changes.changedGroups.Take(),
               reparentedGroups = changes.reparentedGroups.Take(), removedGroups = changes.removedGroups.Take();
    if (content)
        Notify(&SceneObserver::OnContentChanged);
    if (!elements.IsEmpty())
        Notify(&SceneObserver::OnElementsChanged, elements);
    if (!added.IsEmpty() || !changed.IsEmpty() || !removed.IsEmpty())
        Notify(&SceneObserver::OnRigidElementsChanged, GetPointers(added), GetPointers(changed), GetPointers(removed));
    if (!addedGroups.IsEmpty() || !changedGroups.IsEmpty() || !reparentedGroups.IsEmpty() || !removedGroups.IsEmpty())
        Notify(&SceneObserver::OnGroupsChanged, addedGroups, changedGroups, reparentedGroups, removedGroups);
}

void Scene::NotifyTransformsChanged() {
    // Index and dragging come first, so that an observer that searches the scene doesn't meet them
    // as they were before the move. This news isn't held back by an open update.
    index.OnTransformsChanged();
    dragging->Forget();
    Notify(&SceneObserver::OnTransformsChanged);
}

// --- Changes of the structure ---

Scene::GroupingUpdate::GroupingUpdate(Scene& changedScene) : scene(changedScene) {
    scene.BeginUpdate();
    scene.physicsScene->BeginUpdate();
    scene.RefreshIndex();
}

Scene::GroupingUpdate::~GroupingUpdate() {
    // The physics finishes first, because the end of the scene's update may call observers, and
    // they should find its changes done.
    scene.physicsScene->EndUpdate();
    scene.EndUpdate();
}

Scene::StructureUpdate::StructureUpdate(Scene& changedScene) : GroupingUpdate(changedScene) {
    scene.DetachManipulator();
    scene.dragging->Forget();
    // Set in advance, so OnContentChanged goes out even when the edit comes to nothing.
    scene.changes.content = true;
}

void Scene::DetachManipulator() {
    if (connectionManipulator)
        connectionManipulator->Detach();
}

void Scene::Clear() {
    static TimeSampler sampler("Scene::Clear", TimeSampler::Detail::EverySample);
    sampler.Restart();
    // Declared before clearedGroups and so destroyed after it, at the end of the function:
    // observers hear of the clearing when all of it is done, and their time isn't in the sample.
    const StructureUpdate update(*this);
    const BasicArray<RefPointer<BrickGroup>> clearedGroups = std::move(groups);
    for (const RefPointer<BrickGroup>& top : clearedGroups)
        for (BrickGroup* group : top->GetWithAllBelow())
            group->LeaveScene();
    // Hands over a copy, since the scene's own list changes while its elements are taken out.
    RemoveElements(BasicArray<RefPointer<PrimitiveElement>>(primitiveElements));
    bricks.Clear();
    behaviors.Clear();
    allBehaviors.Clear();
    sampler.AddSample();
}
}
