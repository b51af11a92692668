#pragma once
#include "Physics/ActiveRigidElement.h"

namespace PLOQ {
class BaseBrickPhysicsConnectionHelper;

// Finds out who moves when a joint turns, by walking along the joints of a scene. See
// BaseBrickPhysicsScene::CollectHingeGroups.
class HingeGroupCollector {
public:
    using HelperList = BasicArray<BaseBrickPhysicsConnectionHelper*>;

    HingeGroupCollector(const BasicArray<BaseBrickPhysicsRigidElement*>& allElements, const HelperList& allHelpers)
        : elements(allElements), helpers(allHelpers) {}

    void Collect(BaseBrickPhysicsConnectionHelper* helper, BaseBrickPhysicsRigidElement* start,
                 BasicArray<ActiveRigidElement>& groups, HelperList& chain);

private:
    void FindLoops(BaseBrickPhysicsConnectionHelper* helper, BaseBrickPhysicsRigidElement* start,
                   BasicArray<HelperList>& loops);
    // Cuts each loop out of those that contain it as a whole.
    static void ThinLoops(BasicArray<HelperList>& loops);
    static void CollectAttached(ActiveRigidElement& group);

    const BasicArray<BaseBrickPhysicsRigidElement*>& elements;
    const HelperList& helpers;
};
}
