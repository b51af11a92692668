/*
 * Keeps the pending news about rigid elements and groups short by weighing each new event against
 * what is already listed. An addition makes later changes of the same object not worth listing,
 * and a removal strikes entries that it makes pointless. What is left therefore depends on the
 * order in which the Mark methods are called.
 */
#include "Model/SceneChanges.h"
#include "Model/BrickGroup.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"

namespace PLOQ {
SceneChanges::SceneChanges() = default;
SceneChanges::~SceneChanges() = default;

bool SceneChanges::IsEmpty() const {
    return !content && changedElements.IsEmpty() && addedRigidElements.IsEmpty() && changedRigidElements.IsEmpty() &&
           removedRigidElements.IsEmpty() && addedGroups.IsEmpty() && changedGroups.IsEmpty() &&
           reparentedGroups.IsEmpty() && removedGroups.IsEmpty();
}

void SceneChanges::MarkRigidElementAdded(RigidElement& element) {
    addedRigidElements.Add(&element);
}

void SceneChanges::MarkRigidElementChanged(RigidElement& element) {
    if (!addedRigidElements.Contains(&element))
        changedRigidElements.Add(&element);
}

void SceneChanges::MarkRigidElementRemoved(RigidElement& element) {
    changedRigidElements.Remove(&element);
    // Remove also answers whether the element was listed. One that was added, changed and then
    // removed between two reports is in none of the three lists afterwards; one that the observers
    // know of goes to the removed ones.
    if (!addedRigidElements.Remove(&element))
        removedRigidElements.Add(&element);
}

void SceneChanges::MarkGroupAdded(BrickGroup& group) {
    changedGroups.Remove(&group);
    reparentedGroups.Remove(&group);
    addedGroups.Add(&group);
}

void SceneChanges::MarkGroupChanged(BrickGroup& group) {
    if (!addedGroups.Contains(&group))
        changedGroups.Add(&group);
}

void SceneChanges::MarkGroupReparented(BrickGroup& group) {
    if (!addedGroups.Contains(&group))
        reparentedGroups.Add(&group);
}

void SceneChanges::MarkGroupRemoved(BrickGroup& group) {
    addedGroups.Remove(&group);
    changedGroups.Remove(&group);
    reparentedGroups.Remove(&group);
    removedGroups.Add(&group);
}
}
