#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Sphere.h"
#include "Foundation/VolumeTree.h"
#include "Model/HingedElement.h"

namespace PLOQ {
class PrimitiveElement;

// For VolumeTree.
inline float GetCost(const Sphere& sphere) {
    return sphere.radius * sphere.radius;
}

// Where the elements of a scene are, so that a question about one place doesn't take a walk through all of them.
class SceneIndex {
public:
    // Once it has its groupings and its place.
    void Add(PrimitiveElement& element);
    void Remove(PrimitiveElement& element);
    void Clear() { tree.Clear(); }

    // Bodies may have moved since: the next question looks for those that have.
    void OnTransformsChanged() { transformsChanged = true; }
    void Refresh(const BasicArray<RefPointer<HingedElement>>& hingedElements);

    // Calls visit(PrimitiveElement&) for all elements whose spheres the test accepts, and perhaps for some beside them,
    // in no particular order. `accepts` is asked as Scene::Picker::AcceptSphere is.
    template <class Accepts, class Visit> void ForEach(Accepts&& accepts, Visit&& visit) const {
        tree.ForEach(accepts, [&](void* element) {
            visit(*static_cast<PrimitiveElement*>(element));
            return true;
        });
    }

private:
    VolumeTree<Sphere> tree;
    bool transformsChanged = false;
};
}
