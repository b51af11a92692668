#include "Physics/Kit/KitTree.h"
#include <algorithm>

namespace PLOQ {
// How likely it is that a box touches these bounds, up to a factor.
static btScalar GetCost(const KitBounds& bounds) {
    const btVector3 size = bounds.high - bounds.low;
    return size.x() * size.y() + size.y() * size.z() + size.z() * size.x();
}

static KitBounds Join(const KitBounds& a, const KitBounds& b) {
    KitBounds both = a;
    both.Add(b);
    return both;
}

KitTree::Item KitTree::Add(const KitBounds& bounds, void* data) {
    const int leaf = Allocate();
    nodes[leaf].bounds = bounds;
    nodes[leaf].data = data;
    InsertLeaf(leaf);
    return leaf;
}

void KitTree::Remove(Item item) {
    RemoveLeaf(item);
    Free(item);
}

void KitTree::Update(Item item, const KitBounds& bounds) {
    RemoveLeaf(item);
    nodes[item].bounds = bounds;
    InsertLeaf(item);
}

void KitTree::Clear() {
    nodes.Clear();
    root = firstFree = None;
}

int KitTree::Allocate() {
    if (firstFree == None) {
        nodes.PushBack(Node());
        return static_cast<int>(nodes.Size()) - 1;
    }
    const int node = firstFree;
    firstFree = nodes[node].parent;
    nodes[node] = Node();
    return node;
}

void KitTree::Free(int node) {
    nodes[node].parent = firstFree;
    firstFree = node;
}

void KitTree::InsertLeaf(int leaf) {
    if (root == None) {
        root = leaf;
        nodes[leaf].parent = None;
        return;
    }
    const int sibling = FindSibling(nodes[leaf].bounds);
    const int parent = Allocate();
    const int grandparent = nodes[sibling].parent;
    nodes[parent].parent = grandparent;
    nodes[parent].children[0] = sibling;
    nodes[parent].children[1] = leaf;
    ReplaceChild(grandparent, sibling, parent);
    nodes[sibling].parent = nodes[leaf].parent = parent;
    RefreshUpwards(parent);
}

void KitTree::RemoveLeaf(int leaf) {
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

// Goes down to where the new bounds make the boxes on the way grow least.
int KitTree::FindSibling(const KitBounds& bounds) const {
    int node = root;
    while (!nodes[node].IsItem()) {
        const btScalar joined = GetCost(Join(nodes[node].bounds, bounds));
        const btScalar growthAbove = joined - GetCost(nodes[node].bounds);
        const auto costBelow = [&](int child) {
            const btScalar grown = GetCost(Join(nodes[child].bounds, bounds));
            return growthAbove + (nodes[child].IsItem() ? grown : grown - GetCost(nodes[child].bounds));
        };
        const btScalar first = costBelow(nodes[node].children[0]), second = costBelow(nodes[node].children[1]);
        if (joined < first && joined < second)
            break;
        node = nodes[node].children[second < first];
    }
    return node;
}

void KitTree::ReplaceChild(int parent, int oldChild, int newChild) {
    if (parent == None)
        root = newChild;
    else
        nodes[parent].children[nodes[parent].children[1] == oldChild] = newChild;
}

void KitTree::Refresh(int node) {
    const Node &a = nodes[nodes[node].children[0]], &b = nodes[nodes[node].children[1]];
    nodes[node].bounds = Join(a.bounds, b.bounds);
    nodes[node].height = 1 + std::max(a.height, b.height);
}

void KitTree::RefreshUpwards(int node) {
    while (node != None) {
        node = Balance(node);
        Refresh(node);
        node = nodes[node].parent;
    }
}

// Where one side of a node is higher than the other by more than 1, its root takes the node's place and the node takes
// over the lower of that root's children. Answers who stands there now.
int KitTree::Balance(int node) {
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
