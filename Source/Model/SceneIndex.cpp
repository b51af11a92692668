/*
 * Keeps a tree of bounding spheres in world space up to date. Elements enter and leave one by one,
 * while movement is caught up with in Refresh, which does nothing until transformsChanged is set.
 */
#include "Model/SceneIndex.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include <cstring>

namespace PLOQ {
static Sphere GetPlace(const PrimitiveElement& element) {
    // Whenever groupings merge, an element's place is computed anew, and rounded.
    constexpr float drift = 0.01f;
    const Sphere& sphere = element.GetBoundingSphere();
    // A radius of 0.4 is listed as 0.41, so an element that is placed anew up to 0.01 away still
    // lies within its listed sphere.
    return {element.GetWorldTransform().TransformPoint(sphere.center), sphere.radius + drift};
}

void SceneIndex::Add(PrimitiveElement& element) {
    // The element keeps its own item, so it can be in one index at a time.
    element.indexItem = tree.Add(GetPlace(element), &element);
}

void SceneIndex::Remove(PrimitiveElement& element) {
    tree.Remove(element.indexItem);
}

void SceneIndex::Refresh(const BasicArray<RefPointer<HingedElement>>& hingedElements) {
    if (!std::exchange(transformsChanged, false))
        return;
    for (const RefPointer<HingedElement>& assembly : hingedElements)
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements()) {
            // Compared bit by bit with the transform at the last update, so the elements of a body
            // that stayed put cost no work in the tree.
            const Matrix3D world = body->GetTransform();
            if (std::memcmp(world.m, body->indexedTransform.m, sizeof(world.m)) == 0)
                continue;
            body->indexedTransform = world;
            for (const RefPointer<PrimitiveRigidElement>& group : body->GetPrimitiveRigidElements())
                for (const RefPointer<PrimitiveElement>& element : group->GetElements())
                    tree.Update(element->indexItem, GetPlace(*element));
        }
}
}
