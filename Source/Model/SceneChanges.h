#pragma once
#include "Model/UniqueList.h"

namespace PLOQ {
class BrickGroup;
class PrimitiveElement;
class RigidElement;

// What has happened in a scene and its observers have not heard yet. It sums up: what was made and has gone again in
// the meantime is not worth telling, and a new element needs no mention that it changed.
class SceneChanges {
public:
    SceneChanges();
    ~SceneChanges();

    bool IsEmpty() const;

    // Elements have come or gone, or are joined in another way.
    bool content = false;

    void MarkRigidElementAdded(RigidElement& element);
    void MarkRigidElementChanged(RigidElement& element);
    void MarkRigidElementRemoved(RigidElement& element);
    void MarkGroupAdded(BrickGroup& group);
    void MarkGroupChanged(BrickGroup& group);
    void MarkGroupReparented(BrickGroup& group);
    // Told even when the group was new.
    void MarkGroupRemoved(BrickGroup& group);

    // For the scene, which tells it on. They keep alive what they name, so that nothing new can take its address before
    // the observers know that it has gone.
    UniqueList<PrimitiveElement> changedElements;
    UniqueList<RigidElement> addedRigidElements, changedRigidElements, removedRigidElements;
    UniqueList<BrickGroup> addedGroups, changedGroups, reparentedGroups, removedGroups;
};
}
