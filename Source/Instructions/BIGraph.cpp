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

// Finds what a graph falls into without some nodes. A walk begins at each neighbour of the hole. All go on side by
// side, and those that meet become one. One that has nowhere left to go has been through a whole piece; the last one
// needn't end, so that nobody goes through a large piece to find the small ones.
class BIGraph::WalksAround {
public:
    WalksAround(const BIGraph& newGraph, const BIPrimitiveSet& hole)
        : graph(newGraph), walkOf(graph.isNode.size(), None) {
        for (const BIBrickPrimitive* node : hole)
            if (graph.Contains(*node))
                walkOf[node->GetSerial()] = Barred;
        for (const BIBrickPrimitive* node : hole) {
            for (BIBrickPrimitive* neighbour : graph.GetNeighbours(*node)) {
                if (walkOf[neighbour->GetSerial()] != None)
                    continue;
                walks.push_back({walkCount});
                Reach(*neighbour, walkCount++);
            }
        }
    }

    // False when so many steps don't tell.
    bool Go(unsigned mostSteps = ~0u) {
        for (unsigned step = 0; walkCount > 1; ++step) {
            if (step == mostSteps)
                return false;
            GoOnFrom(*reached[step]);
        }
        return true;
    }

    // All but one.
    BasicArray<BIPrimitiveSet> CollectPieces() {
        BasicMap<unsigned, BIPrimitiveSet> pieces;
        for (BIBrickPrimitive* node : reached)
            if (const unsigned walk = GetWalk(*node); walks[walk].openCount == 0)
                pieces[walk].insert(node);
        BasicArray<BIPrimitiveSet> collected;
        for (auto& [walk, piece] : pieces)
            collected.PushBack(std::move(piece));
        return collected;
    }

private:
    struct Walk {
        unsigned joined;        // itself, or one that it has met
        unsigned openCount = 0; // nodes that it hasn't gone on from
    };
    static constexpr unsigned None = ~0u, Barred = None - 1;

    unsigned GetWalk(const BIBrickPrimitive& node) {
        unsigned walk = walkOf[node.GetSerial()];
        while (walks[walk].joined != walk)
            walk = walks[walk].joined = walks[walks[walk].joined].joined;
        return walk;
    }

    void Reach(BIBrickPrimitive& node, unsigned walk) {
        walkOf[node.GetSerial()] = walk;
        ++walks[walk].openCount;
        reached.PushBack(&node);
    }

    void GoOnFrom(const BIBrickPrimitive& node) {
        const unsigned own = GetWalk(node);
        for (BIBrickPrimitive* neighbour : graph.GetNeighbours(node)) {
            if (walkOf[neighbour->GetSerial()] == Barred)
                continue;
            if (walkOf[neighbour->GetSerial()] == None) {
                Reach(*neighbour, own);
            } else if (const unsigned met = GetWalk(*neighbour); met != own) {
                walks[met].joined = own;
                walks[own].openCount += walks[met].openCount;
                --walkCount;
            }
        }
        if (--walks[own].openCount == 0)
            --walkCount;
    }

    const BIGraph& graph;
    std::vector<unsigned> walkOf; // by serial
    std::vector<Walk> walks;
    unsigned walkCount = 0; // that neither ended nor joined another
    BasicArray<BIBrickPrimitive*> reached;
};

BasicArray<BIPrimitiveSet> BIGraph::CollectPiecesWithout(const BIPrimitiveSet& removed) const {
    WalksAround walks(*this, removed);
    walks.Go();
    return walks.CollectPieces();
}

bool BIGraph::IsCut(const BIPrimitiveSet& removed) const {
    if (removed.Size() != 1)
        return !CollectPiecesWithout(removed).IsEmpty();
    if (!isSearched) {
        // In a wall there is a short way round each brick, which spares searching the whole model after each change.
        constexpr unsigned shortWalk = 64;
        WalksAround walks(*this, removed);
        if (walks.Go(shortWalk))
            return !walks.CollectPieces().IsEmpty();
    }
    return IsArticulationPoint(**removed.begin());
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
