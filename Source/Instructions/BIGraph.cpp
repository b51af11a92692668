#include "Instructions/BIGraph.h"
#include <algorithm>

namespace PLOQ {
BIGraph::BIGraph(const BIPrimitiveSet& newNodes) {
    for (BIBrickPrimitive* node : newNodes)
        AddNode(*node);
}

void BIGraph::AddNode(BIBrickPrimitive& node) {
    nodes.insert(nodes.end(), &node);
    isNode.resize(std::max<std::size_t>(isNode.size(), node.GetSerial() + 1));
    isNode[node.GetSerial()] = true;
    isSearched = false;
}

void BIGraph::RemoveNode(BIBrickPrimitive& node) {
    if (nodes.erase(&node) == 0)
        return;
    isNode[node.GetSerial()] = false;
    isSearched = false;
}

BasicArray<BIBrickPrimitive*> BIGraph::GetNeighbours(const BIBrickPrimitive& node) const {
    BasicArray<BIBrickPrimitive*> neighbours;
    for (BIBrickPrimitive* neighbour : node.GetNeighbours())
        if (Contains(*neighbour))
            neighbours.PushBack(neighbour);
    return neighbours;
}

void BIGraph::Search() const {
    if (std::exchange(isSearched, true))
        return;
    visits.clear();
    visitOf.assign(isNode.size(), NotVisited);
    if (nodes.IsEmpty())
        return;

    struct Open {
        unsigned visit;
        BIBrickPrimitive *const *next, *const *end;
    };
    std::vector<Open> path;
    const auto enter = [&](BIBrickPrimitive* node, unsigned parent) {
        const auto visit = static_cast<unsigned>(visits.size());
        visitOf[node->GetSerial()] = visit;
        visits.push_back({node, parent, visit});
        path.push_back({visit, node->GetNeighbours().begin(), node->GetNeighbours().end()});
    };
    enter(*nodes.begin(), NotVisited);
    while (!path.empty()) {
        Open& open = path.back();
        Visit& visit = visits[open.visit];
        if (open.next != open.end) {
            BIBrickPrimitive* neighbour = *open.next++;
            if (!Contains(*neighbour))
                continue;
            if (const unsigned reached = visitOf[neighbour->GetSerial()]; reached == NotVisited)
                enter(neighbour, open.visit);
            else
                visit.lowest = std::min(visit.lowest, reached);
            continue;
        }
        path.pop_back();
        visit.end = static_cast<unsigned>(visits.size());
        if (visit.parent != NotVisited) {
            Visit& parent = visits[visit.parent];
            parent.lowest = std::min(parent.lowest, visit.lowest);
            parent.cutCount += visit.lowest >= visit.parent;
        }
    }
}

bool BIGraph::IsArticulationPoint(const BIBrickPrimitive& node) const {
    if (!Contains(node))
        return false;
    Search();
    const unsigned visit = visitOf[node.GetSerial()];
    // The first node has nothing above it, so that one piece below it is no cut.
    return visit != NotVisited && visits[visit].cutCount > (visit == 0 ? 1u : 0u);
}

bool BIGraph::IsCut(const BIPrimitiveSet& removed) const {
    if (removed.Size() != 1)
        return *WalkAround(removed, nodes.Size());
    // In a wall there is a short way round each brick, which spares searching the whole model after each change.
    constexpr unsigned shortWalk = 64;
    const std::optional<bool> isCut = isSearched ? std::nullopt : WalkAround(removed, shortWalk);
    return isCut ? *isCut : IsArticulationPoint(**removed.begin());
}

std::optional<bool> BIGraph::WalkAround(const BIPrimitiveSet& removed, unsigned longestWalk) const {
    // The rest hangs together when all that border on the hole can reach each other.
    enum State : char { Barred, Free, Border };
    std::vector<char> states = isNode;
    for (const BIBrickPrimitive* node : removed)
        if (Contains(*node))
            states[node->GetSerial()] = Barred;
    unsigned borderCount = 0;
    const BIBrickPrimitive* start = nullptr;
    for (const BIBrickPrimitive* node : removed) {
        for (const BIBrickPrimitive* neighbour : node->GetNeighbours()) {
            if (Contains(*neighbour) && states[neighbour->GetSerial()] == Free) {
                states[neighbour->GetSerial()] = Border;
                ++borderCount;
                start = neighbour;
            }
        }
    }
    if (borderCount < 2)
        return false;

    BasicArray<const BIBrickPrimitive*> reached;
    const auto reach = [&](const BIBrickPrimitive* node) {
        const char state = Contains(*node) ? std::exchange(states[node->GetSerial()], Barred) : char(Barred);
        borderCount -= state == Border;
        if (state != Barred)
            reached.PushBack(node);
    };
    reach(start);
    for (unsigned next = 0; next < reached.Size() && borderCount != 0; ++next) {
        if (next == longestWalk)
            return std::nullopt;
        std::ranges::for_each(reached[next]->GetNeighbours(), reach);
    }
    return borderCount != 0;
}

BasicArray<unsigned> BIGraph::GetCutChildren(unsigned visit) const {
    BasicArray<unsigned> children;
    for (unsigned child = visit + 1; child < visits[visit].end; child = visits[child].end)
        if (visits[child].lowest >= visit)
            children.PushBack(child);
    return children;
}

BIPrimitiveSet BIGraph::CollectSmallSide(BIBrickPrimitive& node) const {
    if (!IsArticulationPoint(node))
        return {};
    // A side is called by the child that it begins with, or `rest`: all that is in none of theirs.
    constexpr unsigned rest = NotVisited;
    const BasicArray<unsigned> children = GetCutChildren(visitOf[node.GetSerial()]);
    const auto getSideOf = [&](unsigned visit) {
        const unsigned* after = std::ranges::upper_bound(children, visit);
        return after != children.begin() && visit < visits[after[-1]].end ? after[-1] : rest;
    };
    auto restSize = static_cast<unsigned>(visits.size());
    for (const unsigned child : children)
        restSize -= visits[child].end - child;

    unsigned best = rest, bestSize = 0;
    for (const BIBrickPrimitive* neighbour : GetNeighbours(node)) {
        const unsigned side = getSideOf(visitOf[neighbour->GetSerial()]);
        const unsigned size = side == rest ? restSize : visits[side].end - side + 1;
        if (size > bestSize && size <= nodes.Size() / 2) {
            best = side;
            bestSize = size;
        }
    }
    if (bestSize == 0)
        return {};
    BIPrimitiveSet members{&node};
    const unsigned first = best == rest ? 0 : best;
    for (unsigned visit = first; visit < visits[first].end; ++visit)
        if (getSideOf(visit) == best)
            members.insert(visits[visit].node);
    return members;
}
}
