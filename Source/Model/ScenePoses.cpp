/*
 * Brings elements to given poses and makes the connections they have there. The list methods
 * record world transforms and compare them with the present ones; ScenePoses acts on such lists.
 * Elements that are in a scene all come out before the first goes back in, so none is tested
 * against a place that another is leaving. Insert and ReconnectMoved can refuse, and then bring
 * back the former poses with the help of PutBack, which has no way to refuse.
 */
#include "Model/ScenePoses.h"
#include "Model/PrimitiveConnection.h"
#include "Model/PrimitiveElement.h"
#include <cassert>

namespace PLOQ {
// --- Where elements are ---

void Scene::GetAllElementPoses(Poses& poses) const {
    GetElementPoses(primitiveElements, poses);
}

void Scene::GetElementPoses(const BasicArray<RefPointer<PrimitiveElement>>& elements, Poses& poses) const {
    poses.Clear();
    poses.Reserve(elements.Size());
    for (const RefPointer<PrimitiveElement>& element : elements)
        poses.PushBack({element.Get(), element->GetWorldTransform()});
}

// Keeps the order, so entry i of both lists is the same element. They must be two arrays, as
// current is emptied before poses is read.
void Scene::GetCurrentPoses(const Poses& poses, Poses& current) const {
    current.Clear();
    current.Reserve(poses.Size());
    for (const ElementPose& pose : poses)
        current.PushBack({pose.element, pose.element->GetWorldTransform()});
}

// Entry i of changed is the old pose and entry i of current the present one of the same element.
// Those that haven't moved are in neither.
void Scene::DiffPoses(const Poses& poses, Poses& changed, Poses* current) const {
    changed.Clear();
    if (current)
        current->Clear();
    for (const ElementPose& pose : poses) {
        const Matrix3D world = pose.element->GetWorldTransform();
        if (world == pose.transform)
            continue;
        changed.PushBack(pose);
        if (current)
            current->PushBack({pose.element, world});
    }
}

// --- Moving them ---

void Scene::ApplyPoses(const Poses& poses) {
    Poses changed;
    DiffPoses(poses, changed);
    // Elements that have since gone to another scene, or to none, are left alone.
    const auto isElsewhere = [&](const ElementPose& pose) { return pose.element->GetScene() != this; };
    changed.EraseRange(std::remove_if(changed.begin(), changed.end(), isElsewhere), changed.end());
    if (!changed.IsEmpty())
        ScenePoses(*this).PutBack(changed);
}

bool Scene::Insert(const Poses& poses) {
    return ScenePoses(*this).Insert(poses);
}

bool ScenePoses::Insert(const Poses& poses) {
    const Scene::StructureUpdate update(scene);
    // Those that are in a scene come out of it first.
    Scene* home = nullptr;
    // Noted before anything is removed or moved, for the way back. Only homePoses goes through
    // PutBack, as the others were in no scene.
    Poses oldPoses, homePoses;
    BasicArray<RefPointer<PrimitiveElement>> present, inserted;
    for (const ElementPose& pose : poses) {
        oldPoses.PushBack({pose.element, pose.element->GetWorldTransform()});
        if (Scene* former = pose.element->GetScene()) {
            assert(!home || home == former);
            home = former;
            homePoses.PushBack(oldPoses.Back());
            present.PushBack(pose.element);
        }
    }
    if (home)
        home->RemoveElements(present);

    Placement tested;
    // Each is tested with the earlier ones already inserted. If the third of three fails, the
    // first two come out, all three get their old transforms, and those from home are connected
    // there again.
    for (const ElementPose& pose : poses) {
        if (scene.CanConnectElement(*pose.element, pose.transform, tested)) {
            scene.InsertElement(*pose.element, tested);
            inserted.PushBack(pose.element);
            continue;
        }
        scene.RemoveElements(inserted);
        for (const ElementPose& oldPose : oldPoses)
            oldPose.element->SetTransform(oldPose.transform);
        if (home)
            ScenePoses(*home).PutBack(homePoses);
        return false;
    }
    return true;
}

void ScenePoses::PutBack(const Poses& poses) {
    const Scene::StructureUpdate update(scene);
    BasicArray<RefPointer<PrimitiveElement>> present;
    for (const ElementPose& pose : poses)
        if (pose.element->GetScene())
            present.PushBack(pose.element);
    scene.RemoveElements(present);
    Placement tested;
    for (const ElementPose& pose : poses) {
        // The result isn't asked for: the element goes in with what was tested, whatever came of
        // it.
        scene.CanConnectElement(*pose.element, pose.transform, tested, Scene::Blocked::IsLeftOut);
        scene.InsertElement(*pose.element, tested);
    }
}

bool ScenePoses::ReconnectMoved(const Poses& before) {
    scene.index.OnTransformsChanged();
    Poses old, current;
    scene.DiffPoses(before, old, &current);
    if (old.IsEmpty())
        return true;
    const SceneUpdate update(&scene);
    // Cells that block count only between those that meet anew: a turn may have left them so in one body, or at a
    // joint.
    bool fits = true;
    BasicArray<Pair<const PrimitiveElement*, PrimitiveElement*>> joined;
    BasicArray<PrimitiveConnectionInfo> found;
    for (const auto& [element, world] : current) {
        fits = fits && scene.CollectElementConnections(*element, world, found, Scene::Blocked::Fails,
                                                       {element->GetRigidElement()});
        // Noted while the old connections still exist, since PutBack takes the elements out. Every
        // pair must be connected again afterwards, or the move is undone.
        for (const auto& [neighbour, connection] : element->GetConnections())
            joined.PushBack({element, neighbour});
    }
    if (fits) {
        PutBack(current);
        const auto isKept = [](const auto& pair) { return pair.first->GetConnections().Contains(pair.second); };
        if (std::all_of(joined.begin(), joined.end(), isKept))
            return true;
    }
    PutBack(old);
    return false;
}
}
