/*
 * Keeps groups in a tree and parts in at most one group each. A group holds references to its
 * children and parts, while their pointers back to it are plain, so both sides have to be changed
 * together. Adopting, releasing and leaving the scene all select parts in MoveParts and regroup
 * them in SetPartGroups. Changes are marked in the scene within a SceneUpdate; a group without a
 * scene reports nothing.
 */
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Model/Scene.h"

namespace PLOQ {
BrickGroup::BrickGroup(Scene* newScene) : scene(newScene) {}

BrickGroup::~BrickGroup() {
    // Parts and children can outlive the group, and their plain pointers back to it would then
    // dangle.
    for (const RefPointer<Part>& part : parts)
        part->group = nullptr;
    for (const RefPointer<BrickGroup>& child : children)
        child->parent = nullptr;
}

void BrickGroup::ReportChange() {
    const SceneUpdate update(scene);
    if (scene)
        scene->changes.MarkGroupChanged(*this);
}

void BrickGroup::LeaveScene() {
    // Needs a scene. The removal is marked while the pointer is still there; once it is null,
    // taking out the parts marks no further change of this group. Child groups aren't touched
    // here.
    scene->changes.MarkGroupRemoved(*this);
    scene = nullptr;
    MoveParts(BasicArray<RefPointer<Part>>(parts), true, nullptr, nullptr);
}

void BrickGroup::SetName(const String& newName) {
    if (newName == name)
        return;
    name = newName;
    ReportChange();
}

void BrickGroup::SetFrame(const Matrix3D& newTransformation, const Vector3& newPivot) {
    transformation = newTransformation;
    pivot = newPivot;
    ReportChange();
}

// --- The tree ---

bool BrickGroup::IsBelow(const BrickGroup& other) const {
    // Starts at the parent, so a group isn't below itself; SetParent and Contains test for that
    // case separately.
    for (const BrickGroup* above = parent; above; above = above->parent)
        if (above == &other)
            return true;
    return false;
}

BasicArray<RefPointer<BrickGroup>>* BrickGroup::GetSiblings(BrickGroup* above) const {
    // Groups without a parent stand in the scene's own list. With neither parent nor scene there
    // is no list, and the result is null.
    if (above)
        return &above->children;
    return scene ? &scene->groups : nullptr;
}

void BrickGroup::SetParent(BrickGroup* newParent) {
    // A group can't go under itself or anything below it, which would close the tree into a ring
    // and make IsBelow run forever.
    if (newParent == parent || newParent == this || (newParent && newParent->IsBelow(*this)))
        return;
    // Erasing the group from its old list may drop the last reference to it; this one carries it
    // over into the new list.
    const RefPointer<BrickGroup> kept(this);
    const SceneUpdate update(scene);
    // A new group is in no list yet.
    bool wasListed = false;
    if (BasicArray<RefPointer<BrickGroup>>* oldSiblings = GetSiblings(parent)) {
        const auto place = oldSiblings->Find(kept);
        wasListed = place != oldSiblings->end();
        if (wasListed)
            oldSiblings->Erase(place);
    }
    BrickGroup* oldParent = std::exchange(parent, newParent);
    if (BasicArray<RefPointer<BrickGroup>>* newSiblings = GetSiblings(parent))
        newSiblings->PushBack(kept);

    if (oldParent)
        oldParent->ReportChange();
    if (newParent)
        newParent->ReportChange();
    // A move between two groups shows in the changes of both parents. The extra mark is for moves
    // to or from the top level, where one side has no group to report, and is left out for a group
    // that was in no list before.
    if (scene && wasListed && (!oldParent || !newParent))
        scene->changes.MarkGroupReparented(*this);
}

unsigned BrickGroup::GetPlace() const {
    const BasicArray<RefPointer<BrickGroup>>* siblings = GetSiblings(parent);
    // A group that isn't in the list gets the size of the list as its place, which SetPlace takes
    // as a sign to do nothing.
    return siblings ? static_cast<unsigned>(std::find(siblings->begin(), siblings->end(), this) - siblings->begin())
                    : 0;
}

void BrickGroup::SetPlace(unsigned place) {
    BasicArray<RefPointer<BrickGroup>>* siblings = GetSiblings(parent);
    const unsigned former = GetPlace();
    if (!siblings || former == siblings->Size() || former == place)
        return;
    const RefPointer<BrickGroup> kept(this);
    siblings->Erase(siblings->begin() + former);
    // The place counts in the list without the group: in A, B, C, D, moving A to 2 leaves B, C, D
    // and gives B, C, A, D. Places past the end mean the end.
    siblings->Insert(siblings->begin() + std::min(place, siblings->Size()), 1, kept);
    if (parent) {
        parent->ReportChange();
    } else {
        // Without a parent the siblings came from the scene, so scene can't be null here.
        const SceneUpdate update(scene);
        scene->changes.MarkGroupReparented(*this);
    }
}

BasicArray<BrickGroup*> BrickGroup::GetWithAllBelow() const {
    BasicArray<BrickGroup*> found, open{const_cast<BrickGroup*>(this)};
    while (!open.IsEmpty()) {
        BrickGroup* group = open.Back();
        open.PopBack();
        found.PushBack(group);
        // Children are pushed last to first, so the first is taken next and each group comes
        // before those below it: G with children A and B, and A1 under A, gives G, A, A1, B.
        for (unsigned i = group->children.Size(); i-- > 0;)
            open.PushBack(group->children[i].Get());
    }
    return found;
}

// --- Parts ---

void BrickGroup::SetPartGroups(const BasicArray<RefPointer<Part>>& moved,
                               const BasicArray<RefPointer<BrickGroup>>& targets) {
    // The two arrays run in parallel: moved[i] goes to targets[i], or out of all groups if that is
    // null. Groups that lose parts are only noted in the loop and cleaned up once afterwards.
    UniqueList<BrickGroup> left, touched;
    for (unsigned i = 0; i < moved.Size(); ++i) {
        if (moved[i]->group == targets[i].Get())
            continue;
        if (moved[i]->group && left.Add(moved[i]->group))
            touched.Add(moved[i]->group);
        moved[i]->group = targets[i].Get();
        if (targets[i]) {
            targets[i]->parts.PushBack(moved[i]);
            touched.Add(targets[i].Get());
        }
    }
    for (const RefPointer<BrickGroup>& group : left.GetItems()) {
        // The parts already point to their new groups, so whichever points elsewhere has left.
        // This also holds for an exchange: if p goes from A to B and q from B to A, A briefly
        // lists both and then drops p.
        const auto hasLeft = [&](const RefPointer<Part>& part) { return part->group != group.Get(); };
        group->parts.EraseRange(std::remove_if(group->parts.begin(), group->parts.end(), hasLeft), group->parts.end());
    }
    // Spans the reports of all touched groups, using the scene of the first one.
    const SceneUpdate update(touched.IsEmpty() ? nullptr : touched.GetItems().Front()->scene);
    for (const RefPointer<BrickGroup>& group : touched.GetItems())
        group->ReportChange();
}

bool BrickGroup::Contains(const Part& part) const {
    const BrickGroup* group = part.GetGroup();
    return group && (group == this || group->IsBelow(*this));
}

void BrickGroup::CollectParts(BasicArray<RefPointer<Part>>& collected) const {
    for (const BrickGroup* group : GetWithAllBelow())
        collected.Append(group->parts);
}

void BrickGroup::AdoptParts(const BasicArray<RefPointer<Part>>& adopted, MovedParts* moved) {
    // Parts that are already in this group or in one below it stay where they are.
    MoveParts(adopted, false, this, moved);
}

void BrickGroup::ReleaseParts(const BasicArray<RefPointer<Part>>& released, MovedParts* moved) {
    // Parts go up to the parent, or out of all groups from a top-level one. Those that aren't in
    // this group or below it are passed over.
    MoveParts(released, true, parent, moved);
}

void BrickGroup::MoveParts(const BasicArray<RefPointer<Part>>& candidates, bool contained, BrickGroup* target,
                           MovedParts* moved) {
    const SceneUpdate update(scene);
    MovedParts found;
    for (const RefPointer<Part>& part : candidates) {
        if (Contains(*part) != contained)
            continue;
        found.parts.PushBack(part);
        // The former group, null for none, must be noted before SetPartGroups overwrites it. The
        // caller gets it at the same index as its part.
        found.groups.PushBack(part->GetGroup());
    }
    BasicArray<RefPointer<BrickGroup>> targets;
    targets.Insert(targets.end(), found.parts.Size(), target);
    SetPartGroups(found.parts, targets);
    if (moved) {
        moved->parts.Append(found.parts);
        moved->groups.Append(found.groups);
    }
}

BoundingBox BrickGroup::GetBoundingBox(Bounds bounds) const {
    BoundingBox box = BoundingBox::Empty();
    for (const BrickGroup* group : GetWithAllBelow())
        for (const RefPointer<Part>& part : group->parts)
            if (part->GetScene()) // those that were taken out keep their groups
                box.Expand(part->GetBoundingBox(bounds));
    return box;
}
}
