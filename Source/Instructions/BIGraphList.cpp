/*
 * Keeps primitives sorted into connected graphs while they come and go. `graphs` owns the graphs
 * and `graphOf` finds a primitive's graph by its serial, so both must change together: AddTo
 * enters a node in both, and Remove takes it out of both. A new primitive may join graphs through
 * its neighbours; a removed one may split its graph.
 */
#include "Instructions/BIGraphList.h"
#include <algorithm>

namespace PLOQ {
void BIGraphList::Add(const BIPrimitiveSet& primitives) {
    // One by one, pieces would be merged again and again.
    if (graphs.IsEmpty())
        return AppendPieces(primitives);
    for (BIBrickPrimitive* primitive : primitives)
        if (!GetGraphOf(*primitive))
            AddPrimitive(*primitive);
}

void BIGraphList::AddPrimitive(BIBrickPrimitive& primitive) {
    const BasicArray<BIGraph*> touched = FindGraphsOf(primitive.GetNeighbours());
    if (touched.IsEmpty())
        return AppendGraph({&primitive});
    // The largest takes in the others, so that nothing large is ever made anew.
    BIGraph& largest = **std::ranges::max_element(touched, {}, &BIGraph::GetNodeCount);
    // A graph that merely grows by this primitive keeps its place in the order.
    if (touched.Size() > 1)
        MoveToEnd(largest);
    for (const BIGraph* graph : touched) {
        if (graph == &largest)
            continue;
        // This also points the nodes to the largest graph, so it must come before the old one is
        // erased and freed.
        AddTo(largest, graph->GetNodes());
        graphs.Erase(Find(*graph));
    }
    AddTo(largest, {&primitive});
}

void BIGraphList::Remove(const BIPrimitiveSet& primitives) {
    BasicArray<BIBrickPrimitive*> removed;
    removed.Append(primitives.begin(), primitives.end());
    for (BIGraph* graph : FindGraphsOf(removed)) {
        // The walks begin at neighbours of nodes that are still in the graph, so the pieces must
        // be found before any node goes.
        const BasicArray<BIPrimitiveSet> pieces = graph->CollectPiecesWithout(primitives);
        for (BIBrickPrimitive* primitive : removed) {
            if (graph->Contains(*primitive)) {
                graph->RemoveNode(*primitive);
                SetGraphOf(*primitive, nullptr);
            }
        }
        if (graph->GetNodeCount() == 0)
            graphs.Erase(Find(*graph));
        else if (!pieces.IsEmpty())
            SplitOff(*graph, pieces);
    }
}

void BIGraphList::SplitOff(BIGraph& graph, const BasicArray<BIPrimitiveSet>& pieces) {
    MoveToEnd(graph);
    for (const BIPrimitiveSet& piece : pieces) {
        for (BIBrickPrimitive* node : piece)
            graph.RemoveNode(*node);
        AppendGraph(piece);
    }
    // The old graph keeps the one piece that isn't listed. With two pieces split off, the last
    // three places are sorted by the serial of their first node, so the order doesn't depend on
    // which piece stayed.
    std::ranges::sort(graphs.end() - pieces.Size() - 1, graphs.end(), {},
                      [](const std::unique_ptr<BIGraph>& piece) { return (*piece->GetNodes().begin())->GetSerial(); });
}

void BIGraphList::MoveToEnd(const BIGraph& graph) {
    const auto place = Find(graph);
    // For B, the order A, B, C, D becomes A, C, D, B: the others keep theirs.
    std::rotate(place, place + 1, graphs.end());
}

void BIGraphList::Clear() {
    graphs.Clear();
    graphOf.clear();
}

void BIGraphList::SetGraphOf(const BIBrickPrimitive& primitive, BIGraph* graph) {
    // It only grows, and new places hold null, which means no graph.
    graphOf.resize(std::max<std::size_t>(graphOf.size(), primitive.GetSerial() + 1));
    graphOf[primitive.GetSerial()] = graph;
}

BasicArray<BIGraph*> BIGraphList::FindGraphsOf(const BasicArray<BIBrickPrimitive*>& primitives) const {
    BasicArray<BIGraph*> found;
    for (const BIBrickPrimitive* primitive : primitives)
        if (BIGraph* graph = GetGraphOf(*primitive); graph && !found.Contains(graph))
            found.PushBack(graph);
    return found;
}

void BIGraphList::AppendPieces(const BIPrimitiveSet& primitives) {
    for (const BIPrimitiveSet& piece : SplitIntoComponents(primitives))
        AppendGraph(piece);
}

void BIGraphList::AppendGraph(const BIPrimitiveSet& nodes) {
    graphs.PushBack(std::make_unique<BIGraph>());
    AddTo(*graphs.Back(), nodes);
}

void BIGraphList::AddTo(BIGraph& graph, const BIPrimitiveSet& nodes) {
    for (BIBrickPrimitive* node : nodes) {
        graph.AddNode(*node);
        SetGraphOf(*node, &graph);
    }
}

std::unique_ptr<BIGraph>* BIGraphList::Find(const BIGraph& graph) {
    return std::ranges::find(graphs, &graph, &std::unique_ptr<BIGraph>::get);
}
}
