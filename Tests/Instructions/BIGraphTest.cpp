/*
 * Compares a list of graphs, kept up to date while bricks come and go, with answers worked out
 * afresh by plain walks. The helpers are the slow yardstick: one finds the small side of a cut,
 * one copies the pieces in list order, and one predicts that order after a change. Each round of
 * the random test changes the list and a plain set alike, then compares pieces, cuts and sides.
 */
#include "TestGuide.h"
#include <random>

namespace PLOQ {
// The side of an articulation point, found by walking from each neighbour.
static BIPrimitiveSet FindSmallSideByWalking(const BIGraph& graph, BIBrickPrimitive& node) {
    const BIPrimitiveSet others = Without(graph.GetNodes(), {&node});
    BIPrimitiveSet best;
    if (IsConnected(others))
        return best;
    for (BIBrickPrimitive* neighbour : graph.GetNeighbours(node)) {
        BIPrimitiveSet side = neighbour->CollectComponent(others);
        side.insert(&node);
        // A side includes the node and may hold at most half of the nodes, rounded down. In a
        // chain of 5 the middle brick has two sides of 3, both above 2, so the result is empty
        // although the brick is a cut.
        if (side.Size() <= graph.GetNodeCount() / 2 && side.Size() > best.Size())
            best = side;
    }
    return best;
}

static std::vector<BIPrimitiveSet> GetPieces(const BIGraphList& list) {
    std::vector<BIPrimitiveSet> pieces;
    for (const std::unique_ptr<BIGraph>& graph : list.GetGraphs())
        pieces.push_back(graph->GetNodes());
    return pieces;
}

// Only those that were joined, fell apart or are new leave the order that they had, for the end.
static std::vector<BIPrimitiveSet> OrderPieces(const BasicArray<BIPrimitiveSet>& pieces,
                                               const std::vector<BIPrimitiveSet>& before) {
    // The sort key is a position in "before". A piece keeps its place if it overlaps a single
    // earlier piece and that one overlaps no other present piece; the rest get the end.
    const auto getPlace = [&](const BIPrimitiveSet& piece) {
        const auto overlaps = [](const BIPrimitiveSet& other) {
            // A set gets smaller without "other" exactly when the two share a node.
            return [&](const BIPrimitiveSet& set) { return Without(set, other).Size() < set.Size(); };
        };
        const auto own = std::ranges::find_if(before, overlaps(piece));
        // The count over "before" has to be tested first: it ensures that "own" points at a piece
        // before it is dereferenced.
        const bool isSame =
            std::ranges::count_if(before, overlaps(piece)) == 1 && std::ranges::count_if(pieces, overlaps(*own)) == 1;
        return isSame ? own : before.end();
    };
    std::vector<BIPrimitiveSet> ordered(pieces.begin(), pieces.end());
    // The sort must be stable, so that pieces with the end as their key stay in the order of the
    // split. If Q of P, Q, R falls in two, the result is P, R and then both halves.
    std::ranges::stable_sort(ordered, {}, getPlace);
    return ordered;
}

TEST(BIGraph, AgreesWithPlainWalksWhileBricksComeAndGo) {
    std::mt19937 random(7);
    TestGuide test;
    for (int i = 0; i < 900; ++i)
        test.AddBrick({2 + int(random() % 3), 2}, {int(random() % 30), int(random() % 12), int(random() % 2)});
    const BIPrimitiveSet& all = test.GetRepository().GetPrimitives();
    // The set must not be empty, or the remainder would be taken by zero.
    const auto pick = [&](const BIPrimitiveSet& set) { return *std::next(set.begin(), random() % set.Size()); };

    BIGraphList list;
    BIPrimitiveSet present = all;
    list.Add(present);
    unsigned cutCount = 0, sideCount = 0;
    for (int round = 0; round < 400; ++round) {
        BIPrimitiveSet changed{pick(all)};
        if (round % 5 == 0) {
            // These are the neighbours of another random brick, without that brick itself, so one
            // call can change several places at once.
            const BasicArray<BIBrickPrimitive*>& besides = pick(all)->GetNeighbours();
            changed.insert(besides.begin(), besides.end());
        }
        const std::vector<BIPrimitiveSet> before = GetPieces(list);
        // The bricks are picked from the full set, so some may be gone already when they are
        // removed, or present when they are added. The list has to cope with both.
        if (round % 3 == 0) {
            list.Remove(changed);
            present = Without(present, changed);
        } else {
            list.Add(changed);
            present.insert(changed.begin(), changed.end());
        }

        const BasicArray<BIPrimitiveSet> pieces = SplitIntoComponents(present);
        ASSERT_EQ(list.GetGraphs().Size(), pieces.Size());
        for (const BIPrimitiveSet& piece : pieces)
            ASSERT_EQ(list.FindGraph(**piece.rbegin())->GetNodes(), piece);
        // The order is predicted just for rounds that change a single brick.
        ASSERT_TRUE(changed.Size() > 1 || GetPieces(list) == OrderPieces(pieces, before));

        BIBrickPrimitive* node = pick(present);
        const BIGraph& graph = *list.FindGraph(*node);
        const bool isCut = !IsConnected(Without(graph.GetNodes(), {node}));
        ASSERT_EQ(graph.IsCut({node}), isCut);
        ASSERT_EQ(graph.IsArticulationPoint(*node), isCut);
        // The picks may coincide, so this holds one to three bricks.
        const BIPrimitiveSet several{node, pick(graph.GetNodes()), pick(graph.GetNodes())};
        ASSERT_EQ(graph.IsCut(several), !IsConnected(Without(graph.GetNodes(), several)));
        const BIPrimitiveSet side = graph.CollectSmallSide(*node);
        ASSERT_EQ(side, FindSmallSideByWalking(graph, *node));
        cutCount += isCut;
        sideCount += !side.IsEmpty();
    }
    // With hardly any cuts or small sides, the comparisons above would have agreed on trivial
    // answers.
    EXPECT_GT(cutCount, 20u);
    EXPECT_GT(sideCount, 10u);
}

TEST(BIGraph, FindsCutsFarFromBothEnds) {
    TestGuide tower(300);
    const BIPrimitiveSet& all = tower.GetRepository().GetPrimitives();
    BIBrickPrimitive* brick = *std::next(all.begin(), 100);
    const BIGraph graph(all);
    EXPECT_TRUE(graph.IsCut({brick}));
    // The 100 bricks below and the brick itself make 101, within the limit of 150. The side above
    // would have 200.
    EXPECT_EQ(graph.CollectSmallSide(*brick).Size(), 101u);
}
}
