#pragma once
#include "Instructions/BIGraph.h"
#include <memory>

namespace PLOQ {
// Primitives sorted by what hangs together: one graph for each piece. It stays so while they come and go.
class BIGraphList {
public:
    using Graphs = BasicArray<std::unique_ptr<BIGraph>>;
    // What joins or falls apart moves to the end. Guides take equal pieces in this order.
    const Graphs& GetGraphs() const { return graphs; }
    // That of the brick's first primitive; null when it is in none.
    const BIGraph* FindGraph(const BIBrick& brick) const { return GetGraphOf(**brick.GetPrimitives().begin()); }

    // Those that are there already, or are not there, are passed by.
    void Add(const BIPrimitiveSet& primitives);
    void Remove(const BIPrimitiveSet& primitives);
    void Clear();

private:
    BIGraph* GetGraphOf(const BIBrickPrimitive& primitive) const {
        return primitive.GetSerial() < graphOf.size() ? graphOf[primitive.GetSerial()] : nullptr;
    }
    void SetGraphOf(const BIBrickPrimitive& primitive, BIGraph* graph);
    BasicArray<BIGraph*> FindGraphsOf(const BasicArray<BIBrickPrimitive*>& primitives) const;
    void AddPrimitive(BIBrickPrimitive& primitive);
    void AppendPieces(const BIPrimitiveSet& primitives);
    void AppendGraph(const BIPrimitiveSet& nodes);
    void AddTo(BIGraph& graph, const BIPrimitiveSet& nodes);
    void SplitOff(BIGraph& graph, const BasicArray<BIPrimitiveSet>& pieces);
    std::unique_ptr<BIGraph>* Find(const BIGraph& graph);
    void MoveToEnd(const BIGraph& graph);

    Graphs graphs;
    std::vector<BIGraph*> graphOf; // by serial
};
}
