#pragma once
#include "Physics/Kit/KitForm.h"

namespace PLOQ {
// Finds the items whose bounds touch a box. Adding, removing and finding take a time that hardly grows with the number
// of items, in whatever order they come, and the order of what is found depends on nothing but the order of the
// changes. (Bullet's own tree becomes a list when a wall is built brick after brick, and mending it depends on
// addresses.)
class KitTree {
public:
    using Item = int; // a handle; stays the same until the item is removed
    static constexpr Item None = -1;

    Item Add(const KitBounds& bounds, void* data);
    void Remove(Item item);
    void Update(Item item, const KitBounds& bounds);
    void Clear();
    // Worth it before very many items are added.
    void Reserve(unsigned count) { nodes.Reserve(2 * count); }

    bool IsEmpty() const { return root == None; }
    // Of all items together.
    const KitBounds& GetBounds() const { return nodes[root].bounds; }

    // Calls visit(void* data) for each item that touches the bounds, until it answers false. The tree must not change
    // meanwhile. Answers whether it came to the end.
    template <class Visit> bool ForEach(const KitBounds& bounds, Visit&& visit) const;
    // Calls visit(void* ownData, void* otherData) for each item of this tree and each of another one that may touch.
    // `transform` leads from the other tree's frame to this one's.
    template <class Visit> bool ForEachPair(const KitTree& other, const btTransform& transform, Visit&& visit) const;

private:
    struct Node {
        KitBounds bounds;
        int parent = None;
        int children[2] = {None, None}; // None for an item
        int height = 0;
        void* data = nullptr;
        bool IsItem() const { return children[0] == None; }
    };
    // Balanced as it is, a tree of all items that fit into memory is less high than this.
    static constexpr int MaxHeight = 64;

    int Allocate();
    void Free(int node);
    void InsertLeaf(int leaf);
    void RemoveLeaf(int leaf);
    int FindSibling(const KitBounds& bounds) const;
    void ReplaceChild(int parent, int oldChild, int newChild);
    void Refresh(int node);
    void RefreshUpwards(int node);
    int Balance(int node);

    BasicArray<Node> nodes;
    int root = None;
    int firstFree = None; // linked through `parent`
};

template <class Visit> bool KitTree::ForEach(const KitBounds& bounds, Visit&& visit) const {
    int open[MaxHeight + 1], count = 0;
    if (root != None)
        open[count++] = root;
    while (count > 0) {
        const Node& node = nodes[open[--count]];
        if (!node.bounds.Touches(bounds))
            continue;
        if (!node.IsItem()) {
            open[count++] = node.children[1];
            open[count++] = node.children[0];
        } else if (!visit(node.data)) {
            return false;
        }
    }
    return true;
}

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
        if (!own.bounds.Touches(foreign.bounds.In(transform)))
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
