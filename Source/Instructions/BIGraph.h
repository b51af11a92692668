#pragma once
#include "Instructions/BIBrick.h"
#include <vector>

namespace PLOQ {
// Some primitives, and the connections that they have with each other. It answers which of them hold the others
// together. One search serves all such questions until a node comes or goes.
class BIGraph {
public:
    explicit BIGraph(const BIPrimitiveSet& newNodes = {});

    const BIPrimitiveSet& GetNodes() const { return nodes; }
    unsigned GetNodeCount() const { return nodes.Size(); }
    bool Contains(const BIBrickPrimitive& primitive) const {
        return primitive.GetSerial() < isNode.size() && isNode[primitive.GetSerial()];
    }
    void AddNode(BIBrickPrimitive& node);
    void RemoveNode(BIBrickPrimitive& node);

    // Those in the graph, in their order.
    BasicArray<BIBrickPrimitive*> GetNeighbours(const BIBrickPrimitive& node) const;

    // The following are for a graph that hangs together.

    // Whether it falls apart without this node, or without these.
    bool IsArticulationPoint(const BIBrickPrimitive& node) const;
    bool IsCut(const BIPrimitiveSet& removed) const;
    // The pieces into which it falls without them, but for one, which may be large. None when it is no cut.
    BasicArray<BIPrimitiveSet> CollectPiecesWithout(const BIPrimitiveSet& removed) const;
    // Of the pieces that hang on an articulation point, each with the point itself, the largest one that is at most
    // half the graph. Empty when there is none.
    BIPrimitiveSet CollectSmallSide(BIBrickPrimitive& node) const;

private:
    class WalksAround;
    // A node in the tree of a depth-first search. Those below it follow it in `visits`.
    struct Visit {
        BIBrickPrimitive* node;
        unsigned parent;
        unsigned lowest;       // the first visit that it, or one below it, has a connection with
        unsigned end = 0;      // behind those below it
        unsigned cutCount = 0; // pieces below it that hold on to nothing above it
    };
    static constexpr unsigned NotVisited = ~0u;
    void Search() const;
    // The children of a visit that begin such pieces.
    BasicArray<unsigned> GetCutChildren(unsigned visit) const;

    BIPrimitiveSet nodes;
    std::vector<char> isNode; // by serial
    mutable bool isSearched = false;
    mutable std::vector<Visit> visits;
    mutable std::vector<unsigned> visitOf; // by serial
};
}
