#pragma once
#include "Foundation/BasicArray.h"
#include <cstdlib>

namespace PLOQ {
// Finds items by the room that they take up. Adding, removing and finding take a time that hardly grows with the number
// of items, in whatever order they come, and the order of what is found depends on nothing but the order of the
// changes.
//
// Beside the type of the volumes there must be two functions:
//
//     Volume Join(const Volume&, const Volume&);   // a volume around both
//     auto GetCost(const Volume&);                 // how likely it is that a question concerns it, up to a factor
template <class Volume> class VolumeTree {
public:
    using Item = int; // a handle; stays the same until the item is removed
    static constexpr Item None = -1;

    Item Add(const Volume& volume, void* data) {
        const int leaf = Allocate();
        nodes[leaf].volume = volume;
        nodes[leaf].data = data;
        InsertLeaf(leaf);
        return leaf;
    }
    void Remove(Item item) {
        RemoveLeaf(item);
        Free(item);
    }
    void Update(Item item, const Volume& volume) {
        RemoveLeaf(item);
        nodes[item].volume = volume;
        InsertLeaf(item);
    }
    void Clear() {
        nodes.Clear();
        root = firstFree = None;
    }
    // Worth it before very many items are added.
    void Reserve(unsigned count) { nodes.Reserve(2 * count); }

    bool IsEmpty() const { return root == None; }
    // Around all items together.
    const Volume& GetVolume() const { return nodes[root].volume; }

    // Calls visit(void* data) for each item whose volume is accepted, until it answers false. accepts(const Volume&) is
    // asked for volumes around many items as well, to pass them by all at once. The tree must not change meanwhile.
    // Answers whether it came to the end.
    template <class Accepts, class Visit> bool ForEach(Accepts&& accepts, Visit&& visit) const;

protected:
    struct Node {
        Volume volume{};
        int parent = None;
        int children[2] = {None, None}; // None for an item
        int height = 0;
        void* data = nullptr;
        bool IsItem() const { return children[0] == None; }
    };
    // Balanced as it is, a tree of all items that fit into memory is less high than this.
    static constexpr int MaxHeight = 64;

    BasicArray<Node> nodes;
    int root = None;

private:
    int Allocate();
    void Free(int node) {
        nodes[node].parent = firstFree;
        firstFree = node;
    }
    void InsertLeaf(int leaf);
    void RemoveLeaf(int leaf);
    int FindSibling(const Volume& volume) const;
    void ReplaceChild(int parent, int oldChild, int newChild);
    void Refresh(int node);
    void RefreshUpwards(int node);
    int Balance(int node);

    int firstFree = None; // linked through `parent`
};

template <class Volume>
template <class Accepts, class Visit>
bool VolumeTree<Volume>::ForEach(Accepts&& accepts, Visit&& visit) const {
    int open[MaxHeight + 1], count = 0;
    if (root != None)
        open[count++] = root;
    while (count > 0) {
        const Node& node = nodes[open[--count]];
        if (!accepts(node.volume))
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

template <class Volume> int VolumeTree<Volume>::Allocate() {
    if (firstFree == None) {
        nodes.PushBack(Node());
        return static_cast<int>(nodes.Size()) - 1;
    }
    const int node = firstFree;
    firstFree = nodes[node].parent;
    nodes[node] = Node();
    return node;
}

template <class Volume> void VolumeTree<Volume>::InsertLeaf(int leaf) {
    if (root == None) {
        root = leaf;
        nodes[leaf].parent = None;
        return;
    }
    const int sibling = FindSibling(nodes[leaf].volume);
    const int parent = Allocate();
    const int grandparent = nodes[sibling].parent;
    nodes[parent].parent = grandparent;
    nodes[parent].children[0] = sibling;
    nodes[parent].children[1] = leaf;
    ReplaceChild(grandparent, sibling, parent);
    nodes[sibling].parent = nodes[leaf].parent = parent;
    RefreshUpwards(parent);
}

template <class Volume> void VolumeTree<Volume>::RemoveLeaf(int leaf) {
    if (leaf == root) {
        root = None;
        return;
    }
    const int parent = nodes[leaf].parent;
    const int sibling = nodes[parent].children[nodes[parent].children[0] == leaf];
    const int grandparent = nodes[parent].parent;
    ReplaceChild(grandparent, parent, sibling);
    nodes[sibling].parent = grandparent;
    Free(parent);
    RefreshUpwards(grandparent);
}

// Goes down to where the new volume makes those on the way grow least.
template <class Volume> int VolumeTree<Volume>::FindSibling(const Volume& volume) const {
    int node = root;
    while (!nodes[node].IsItem()) {
        const auto joined = GetCost(Join(nodes[node].volume, volume));
        const auto growthAbove = joined - GetCost(nodes[node].volume);
        const auto costBelow = [&](int child) {
            const auto grown = GetCost(Join(nodes[child].volume, volume));
            return growthAbove + (nodes[child].IsItem() ? grown : grown - GetCost(nodes[child].volume));
        };
        const auto first = costBelow(nodes[node].children[0]), second = costBelow(nodes[node].children[1]);
        if (joined < first && joined < second)
            break;
        node = nodes[node].children[second < first];
    }
    return node;
}

template <class Volume> void VolumeTree<Volume>::ReplaceChild(int parent, int oldChild, int newChild) {
    if (parent == None)
        root = newChild;
    else
        nodes[parent].children[nodes[parent].children[1] == oldChild] = newChild;
}

template <class Volume> void VolumeTree<Volume>::Refresh(int node) {
    const Node &a = nodes[nodes[node].children[0]], &b = nodes[nodes[node].children[1]];
    nodes[node].volume = Join(a.volume, b.volume);
    nodes[node].height = 1 + std::max(a.height, b.height);
}

template <class Volume> void VolumeTree<Volume>::RefreshUpwards(int node) {
    while (node != None) {
        node = Balance(node);
        Refresh(node);
        node = nodes[node].parent;
    }
}

// Where one side of a node is higher than the other by more than 1, its root takes the node's place and the node takes
// over the lower of that root's children. Answers who stands there now.
template <class Volume> int VolumeTree<Volume>::Balance(int node) {
    if (nodes[node].IsItem())
        return node;
    const int lean = nodes[nodes[node].children[1]].height - nodes[nodes[node].children[0]].height;
    if (std::abs(lean) <= 1)
        return node;
    const int highSide = lean > 0;
    const int risen = nodes[node].children[highSide];
    const int grandchildren[2] = {nodes[risen].children[0], nodes[risen].children[1]};
    const int lower = nodes[grandchildren[0]].height > nodes[grandchildren[1]].height;

    ReplaceChild(nodes[node].parent, node, risen);
    nodes[risen].parent = nodes[node].parent;
    nodes[risen].children[0] = node;
    nodes[risen].children[1] = grandchildren[!lower];
    nodes[node].parent = risen;
    nodes[node].children[highSide] = grandchildren[lower];
    nodes[grandchildren[lower]].parent = node;
    Refresh(node);
    return risen;
}
}
