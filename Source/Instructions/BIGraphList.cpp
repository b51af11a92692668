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
    if (touched.Size() == 1) {
        touched.Front()->AddNode(primitive);
        SetGraphOf(primitive, touched.Front());
        return;
    }
    BIPrimitiveSet joined{&primitive};
    for (const BIGraph* graph : touched) {
        joined.insert(graph->GetNodes().begin(), graph->GetNodes().end());
        EraseGraph(*graph);
    }
    AppendGraph(joined);
}

void BIGraphList::Remove(const BIPrimitiveSet& primitives) {
    BasicArray<BIBrickPrimitive*> removed;
    removed.Append(primitives.begin(), primitives.end());
    for (BIGraph* graph : FindGraphsOf(removed)) {
        const bool fallsApart = graph->IsCut(primitives);
        for (BIBrickPrimitive* primitive : removed) {
            if (graph->Contains(*primitive)) {
                graph->RemoveNode(*primitive);
                SetGraphOf(*primitive, nullptr);
            }
        }
        if (fallsApart)
            AppendPieces(graph->GetNodes());
        if (fallsApart || graph->GetNodeCount() == 0)
            EraseGraph(*graph);
    }
}

void BIGraphList::Clear() {
    graphs.Clear();
    graphOf.clear();
}

void BIGraphList::SetGraphOf(const BIBrickPrimitive& primitive, BIGraph* graph) {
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
    graphs.PushBack(std::make_unique<BIGraph>(nodes));
    for (const BIBrickPrimitive* node : nodes)
        SetGraphOf(*node, graphs.Back().get());
}

void BIGraphList::EraseGraph(const BIGraph& graph) {
    graphs.Erase(std::ranges::find(graphs, &graph, &std::unique_ptr<BIGraph>::get));
}
}
