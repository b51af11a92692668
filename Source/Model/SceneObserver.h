#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class BrickGroup;
class PrimitiveElement;
class RigidElement;
class Scene;

// Hears of what happens in a scene, on the main thread. A series of edits is told once, when its outermost update ends,
// in the order of these methods. Observers may edit the scene; that is told when all have heard what came before.
//
//     observer->SetSubject(scene);
class SceneObserver : public Observer<Scene, SceneObserver> {
public:
    // A joint was turned or a solver has moved bodies; the structure is as it was. Told at once.
    virtual void OnTransformsChanged() {}
    // Elements have come or gone, or are joined in another way.
    virtual void OnContentChanged() {}
    // These have come, gone, or got other connections, colours or decorations; or they or a neighbour were hidden or
    // shown, or have become see-through or solid. Only while Scene::reportElementChanges is on.
    virtual void OnElementsChanged(const BasicArray<RefPointer<PrimitiveElement>>&) {}
    // Each element is in one of the lists. Those in `removed` live only as long as this call.
    virtual void OnRigidElementsChanged(const BasicArray<RigidElement*>& /*added*/,
                                        const BasicArray<RigidElement*>& /*changed*/,
                                        const BasicArray<RigidElement*>& /*removed*/) {}
    // Changed groups have other parts, children or names than before, reparented ones have come to the top or left it.
    // A group that was added or removed is in no other list.
    virtual void OnGroupsChanged(const BasicArray<RefPointer<BrickGroup>>& /*added*/,
                                 const BasicArray<RefPointer<BrickGroup>>& /*changed*/,
                                 const BasicArray<RefPointer<BrickGroup>>& /*reparented*/,
                                 const BasicArray<RefPointer<BrickGroup>>& /*removed*/) {}
};
}
