/*
 * Finds the cheapest way through layers of cameras, with one node from each layer, by Dijkstra's
 * algorithm. AddLayer stores the nodes, FindCosts spreads costs and predecessors from the first
 * layer on, and FindPath walks back from the cheapest node of the last layer. The nodes point at
 * each other, so the layers must not change until the path is read.
 */
#include "Instructions/BICameraGraph.h"
#include "Foundation/Containers.h"
#include <algorithm>

namespace PLOQ {
static constexpr unsigned CostOfGoingBelow = 6;

// Above, a step costs 1 with the same camera and 2 with another; below, 4 and 5. Coming up costs
// 3, so it is cheaper than staying below.
static unsigned GetCost(const BICameraGraph::Camera& from, const BICameraGraph::Camera& to) {
    if (from.isAbove != to.isAbove)
        return to.isAbove ? 3 : CostOfGoingBelow;
    return (to.isAbove ? 1 : 4) + (from.number != to.number);
}

void BICameraGraph::AddLayer(const BasicArray<Camera>& cameras) {
    BasicArray<Node> layer;
    for (const Camera& camera : cameras)
        layer.PushBack({camera, layers.Size()});
    layers.PushBack(std::move(layer));
}

void BICameraGraph::FindCosts() {
    // Of equally cheap nodes the one that came first goes on first.
    BasicMultimap<unsigned, const Node*> open;
    for (Node& node : layers.Front()) {
        node.cost = node.camera.isAbove ? 0 : CostOfGoingBelow;
        open.emplace(node.cost, &node);
    }
    while (!open.IsEmpty()) {
        const auto [cost, node] = *open.begin();
        open.erase(open.begin());
        // A node that gets cheaper is queued again; its older entry still has the higher cost and
        // is skipped here.
        const bool hasBecomeCheaper = node->cost < cost;
        if (hasBecomeCheaper || node->layer + 1 == layers.Size())
            continue;
        for (Node& next : layers[node->layer + 1]) {
            if (const unsigned sum = cost + GetCost(node->camera, next.camera); sum < next.cost) {
                next.cost = sum;
                next.predecessor = node;
                open.emplace(sum, &next);
            }
        }
    }
}

BasicArray<unsigned> BICameraGraph::FindPath() {
    BasicArray<unsigned> path;
    if (layers.IsEmpty())
        return path;
    FindCosts();
    path.Resize(layers.Size());
    for (const Node* node = std::ranges::min_element(layers.Back(), {}, &Node::cost); node; node = node->predecessor)
        path[node->layer] = node->camera.number;
    layers.Clear();
    return path;
}
}
