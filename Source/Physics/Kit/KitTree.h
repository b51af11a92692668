#pragma once
#include "Foundation/VolumeTree.h"
#include "Physics/Kit/KitForm.h"

namespace PLOQ {
inline KitBounds Join(const KitBounds& a, const KitBounds& b) {
    KitBounds both = a;
    both.Add(b);
    return both;
}
inline btScalar GetCost(const KitBounds& bounds) {
    const btVector3 size = bounds.high - bounds.low;
    return size.x() * size.y() + size.y() * size.z() + size.z() * size.x();
}

// Finds the items whose bounds touch a box. (Bullet's own tree becomes a list when a wall is built brick after brick,
// and mending it depends on addresses.)
class KitTree : public VolumeTree<KitBounds> {
public:
    // Of all items together.
    const KitBounds& GetBounds() const { return GetVolume(); }

    // Calls visit(void* data) for each item that touches the bounds, until it answers false. The tree must not change
    // meanwhile. Answers whether it came to the end.
    template <class Visit> bool ForEach(const KitBounds& bounds, Visit&& visit) const {
        return VolumeTree::ForEach([&](const KitBounds& candidate) { return candidate.Touches(bounds); }, visit);
    }
    // Calls visit(void* ownData, void* otherData) for each item of this tree and each of another one that may touch.
    // `transform` leads from the other tree's frame to this one's.
    template <class Visit> bool ForEachPair(const KitTree& other, const btTransform& transform, Visit&& visit) const;
};

template <class Visit>
bool KitTree::ForEachPair(const KitTree& other, const btTransform& transform, Visit&& visit) const {
    struct Pair {
        int own, foreign;
    } open[2 * MaxHeight + 1];
    int count = 0;
    if (root != None && other.root != None)
        open[count++] = {root, other.root};
    while (count > 0) {
        const Pair pair = open[--count];
        const Node &own = nodes[pair.own], &foreign = other.nodes[pair.foreign];
        if (!own.volume.Touches(foreign.volume.In(transform)))
            continue;
        if (own.IsItem() && foreign.IsItem()) {
            if (!visit(own.data, foreign.data))
                return false;
        } else if (foreign.IsItem() || (!own.IsItem() && own.height >= foreign.height)) {
            open[count++] = {own.children[1], pair.foreign};
            open[count++] = {own.children[0], pair.foreign};
        } else {
            open[count++] = {pair.own, foreign.children[1]};
            open[count++] = {pair.own, foreign.children[0]};
        }
    }
    return true;
}
}
