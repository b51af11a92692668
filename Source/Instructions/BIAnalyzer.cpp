/*
 * Searches a graph of primitives for parts that can be built on their own, each analyzer by its
 * own criterion: the model's groups, chains of joints along one axis, bricks that hang from
 * others, rigid bodies, and the small side at a single brick. All hand their candidates to
 * MakeSubstep, which checks the size and records the substep in the shared analysis. A cancelled
 * search returns early and keeps what it has recorded.
 */
#include "Instructions/BIAnalyzer.h"
#include "Instructions/BIBrickRepository.h"
#include "Instructions/BIProgress.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include <algorithm>

namespace PLOQ {
BIBrickSubstep* BIAnalyzer::MakeSubstep(const BIPrimitiveSet& primitives, BIAnalysis& analysis, unsigned minimum,
                                        unsigned maximum, float substepWeight) const {
    // Both limits are inclusive. Sets out of range never reach the repository, which may still
    // return null for the others.
    if (primitives.Size() < minimum || primitives.Size() > maximum)
        return nullptr;
    BIBrickSubstep* substep = analysis.repository.GetSubstep(primitives, this, substepWeight);
    if (substep)
        analysis.substeps.insert(substep);
    return substep;
}

// False when one of them is not in the graph.
static bool CollectPrimitivesOf(const BasicArray<RefPointer<PrimitiveElement>>& elements, const BIGraph& graph,
                                const BIBrickRepository& repository, BIPrimitiveSet& primitives) {
    // On failure, the primitives found before the missing one remain in the set, so callers must
    // throw it away.
    for (const RefPointer<PrimitiveElement>& element : elements) {
        BIBrickPrimitive* primitive = repository.GetPrimitive(*element);
        if (!primitive || !graph.Contains(*primitive))
            return false;
        primitives.insert(primitive);
    }
    return true;
}

static BasicSet<BrickGroup*> CollectGroups(const BIGraph& graph) {
    // A set, because many elements share a group and each group is to be analyzed once. Only the
    // group directly around a part is taken; one that merely contains other groups would be
    // refused later anyway.
    BasicSet<BrickGroup*> groups;
    for (const BIBrickPrimitive* node : graph.GetNodes())
        for (const PrimitiveElement* element : node->GetElements())
            if (const Part* part = element->GetPart(); part && part->GetGroup())
                groups.insert(part->GetGroup());
    return groups;
}

// With the groups below it. Empty unless each of them has parts of its own, and all are in the graph.
static BIPrimitiveSet CollectGroupPrimitives(const BrickGroup& top, const BIGraph& graph,
                                             const BIBrickRepository& repository) {
    BIPrimitiveSet primitives;
    BasicArray<const BrickGroup*> open{&top};
    while (!open.IsEmpty()) {
        const BrickGroup& group = *open.Back();
        open.PopBack();
        if (group.GetParts().IsEmpty())
            return {};
        for (const RefPointer<Part>& part : group.GetParts())
            if (!CollectPrimitivesOf(part->GetElements(), graph, repository, primitives))
                return {};
        for (const RefPointer<BrickGroup>& child : group.GetChildren())
            open.PushBack(child.Get());
    }
    return primitives;
}

void BIAnalyzerGroups::Analyze(const BIGraph& graph, BIAnalysis& analysis) const {
    for (const BrickGroup* group : CollectGroups(graph)) {
        if (analysis.progress.IsCancelled())
            return;
        const BIPrimitiveSet primitives = CollectGroupPrimitives(*group, graph, analysis.repository);
        // A group may consist of loose pieces, which can't be added as one. The limit of one less
        // than the graph keeps a group that is the whole graph from becoming its own substep.
        if (IsConnected(primitives))
            MakeSubstep(primitives, analysis, minimum, graph.GetNodeCount() - 1);
    }
}

namespace {
class ChainFinder {
public:
    explicit ChainFinder(const BIGraph& newGraph) : graph(newGraph) {}

    // Empty when it has been found before.
    BIPrimitiveSet FindChain(BIBrickPrimitive& start, const Vector3& direction) {
        const unsigned number = GetNumber(direction);
        BIPrimitiveSet chain;
        BasicArray<BIBrickPrimitive*> open{&start};
        while (!open.IsEmpty()) {
            BIBrickPrimitive* link = open.Back();
            open.PopBack();
            // A brick can be pushed several times before its turn comes, so it is checked here and
            // not when pushed. The same brick may still join a chain along another axis, since the
            // number is part of the key.
            if (!visited.insert({link->GetSerial(), number}).second)
                continue;
            chain.insert(link);
            for (const auto& [neighbour, connection] : link->GetConnections())
                for (const auto& [joined, weight] : connection.directions)
                    if (graph.Contains(*neighbour) && GetNumber(joined) == number)
                        open.PushBack(neighbour);
        }
        return chain;
    }

private:
    // Opposite directions have the same.
    unsigned GetNumber(const Vector3& direction) {
        // Numbers are positions in `known`, which only grows, so they stay valid. If up comes
        // first it gets 0, down then gets 0 too, and a sideways direction 1.
        for (unsigned number = 0; number < known.Size(); ++number)
            if (IsSameDirection(known[number], direction) || IsSameDirection(known[number], -direction))
                return number;
        known.PushBack(direction);
        return known.Size() - 1;
    }

    const BIGraph& graph;
    BasicArray<Vector3> known;
    BasicSet<Pair<unsigned, unsigned>> visited; // serial and direction
};
}

void BIAnalyzerDirection::Analyze(const BIGraph& graph, BIAnalysis& analysis) const {
    // One finder serves all nodes, since its memory is what keeps a chain from being found again
    // from each of its links.
    ChainFinder finder(graph);
    for (BIBrickPrimitive* node : graph.GetNodes()) {
        for (const auto& [neighbour, connection] : node->GetConnections()) {
            if (analysis.progress.IsCancelled())
                return;
            if (graph.Contains(*neighbour))
                for (const BIBrick::Connection::Direction& joined : connection.directions)
                    MakeSubstep(finder.FindChain(*node, joined.vector), analysis, minimum, graph.GetNodeCount() / 2);
        }
    }
}

// Less than a low body: boxes that differ by no more only touch.
static constexpr float Touching = 0.2f;

// Whether the other one is pushed onto the brick from below.
static bool HoldsFromAbove(const BIBrick::Connection& connection) {
    constexpr float steep = 0.7f;
    // all_of is true when there are no directions, so that case is ruled out first. For vectors of
    // length 1, more than 0.7 upwards means within about 45 degrees, and a single flatter way is
    // enough for a no.
    return !connection.directions.IsEmpty() &&
           std::ranges::all_of(connection.directions, [](const auto& way) { return way.vector.y > steep; });
}

// All that can't be reached from the ground without going down.
static BIPrimitiveSet CollectHanging(const BIGraph& graph) {
    const auto getBottom = [](const BIBrick* brick) { return brick->GetBoundingBox().minimum.y; };
    // The graph needs at least one node, as there is no minimum of nothing. With the lowest bottom
    // at 0, all that begin below 0.2 are on the ground.
    const float ground = getBottom(std::ranges::min(graph.GetNodes(), {}, getBottom)) + Touching;
    BIPrimitiveSet hanging;
    BasicArray<const BIBrickPrimitive*> open;
    for (BIBrickPrimitive* node : graph.GetNodes())
        if (getBottom(node) < ground)
            open.PushBack(node);
        else
            hanging.insert(hanging.end(), node);
    while (!open.IsEmpty()) {
        const BIBrickPrimitive& standing = *open.Back();
        open.PopBack();
        // Erasing is test and mark in one: it fails for neighbours outside the graph and for those
        // already reached, so each is opened once. A lamp pushed onto a ceiling from below stays
        // in the set, unless another brick leads to it.
        for (const auto& [neighbour, connection] : standing.GetConnections())
            if (!HoldsFromAbove(connection) && hanging.erase(neighbour) != 0)
                open.PushBack(neighbour);
    }
    return hanging;
}

// Those with nothing below them can be put on from there at any time.
static bool HasAnyBelow(const BIPrimitiveSet& piece, const BIPrimitiveSet& standing) {
    BoundingBox box = BoundingBox::Empty();
    for (const BIBrickPrimitive* member : piece)
        box.Expand(member->GetBoundingBox());
    // Along x, a piece at 0..4 and a brick at 3.9..8 share 0.1 and only touch; from 3.5 on they
    // share 0.5, which counts if z agrees. The box spans the whole piece, gaps included.
    return std::ranges::any_of(standing, [&](const BIBrickPrimitive* primitive) {
        const BoundingBox& other = primitive->GetBoundingBox();
        const auto overlapsOn = [&](float Vector3::* axis) {
            return Min(box.maximum.*axis, other.maximum.*axis) - Max(box.minimum.*axis, other.minimum.*axis) > Touching;
        };
        return other.minimum.y < box.minimum.y - Touching && overlapsOn(&Vector3::x) && overlapsOn(&Vector3::z);
    });
}

void BIAnalyzerHanging::Analyze(const BIGraph& graph, BIAnalysis& analysis) const {
    const BIPrimitiveSet hanging = CollectHanging(graph), standing = Without(graph.GetNodes(), hanging);
    // What hangs with something below it, and the standing bricks it is joined to. Built together
    // apart from the rest, they can be added without reaching in from below.
    BIPrimitiveSet shutIn, holders;
    for (const BIPrimitiveSet& piece : SplitIntoComponents(hanging)) {
        if (!HasAnyBelow(piece, standing))
            continue;
        shutIn.insert(piece.begin(), piece.end());
        for (const BIBrickPrimitive* member : piece)
            for (BIBrickPrimitive* neighbour : member->GetNeighbours())
                if (standing.Contains(neighbour))
                    holders.insert(neighbour);
    }

    const unsigned half = graph.GetNodeCount() / 2;
    // Each holder is first tried with just its own hanging bricks. The holders must not be in
    // `shutIn` yet, or neighbouring ones would run together into one piece.
    for (BIBrickPrimitive* holder : holders) {
        if (analysis.progress.IsCancelled())
            return;
        MakeSubstep(holder->CollectComponent(shutIn), analysis, minimum, half);
    }
    // Holders that share one thing, and have another each, only come off together. More than half of it all is hardly a
    // part, but still better than a floor that is slipped under the rest.
    shutIn.merge(holders);
    // Of 20 nodes, a piece of 10 has the weight 1, one of 11 to 19 is a last resort, and all 20
    // are refused.
    for (const BIPrimitiveSet& piece : SplitIntoComponents(shutIn))
        MakeSubstep(piece, analysis, minimum, graph.GetNodeCount() - 1, piece.Size() > half ? LastResort : 1);
}

void BIAnalyzerRigid::Analyze(const BIGraph& graph, BIAnalysis& analysis) const {
    BasicSet<RigidElement*> bodies;
    for (const BIBrickPrimitive* node : graph.GetNodes())
        if (RigidElement* body = node->GetElements().Front()->GetRigidElement())
            bodies.insert(body);

    const unsigned maximum = graph.GetNodeCount() / 2;
    for (const RigidElement* body : bodies) {
        BIPrimitiveSet whole;
        bool isComplete = true;
        for (const RefPointer<PrimitiveRigidElement>& member : body->GetPrimitiveRigidElements()) {
            if (analysis.progress.IsCancelled())
                return;
            BIPrimitiveSet primitives;
            if (!CollectPrimitivesOf(member->GetElements(), graph, analysis.repository, primitives)) {
                // One member outside the graph rules out the body as a whole, but the other
                // members can still become substeps.
                isComplete = false;
                continue;
            }
            MakeSubstep(primitives, analysis, minimum, maximum);
            // Merging moves the primitives out of the member's set, so it has to come after
            // MakeSubstep.
            whole.merge(primitives);
        }
        if (isComplete)
            MakeSubstep(whole, analysis, minimum, maximum);
    }
}

void BIAnalyzerArticulation::Analyze(const BIGraph& graph, BIAnalysis& analysis) const {
    for (BIBrickPrimitive* node : graph.GetNodes()) {
        if (analysis.progress.IsCancelled())
            return;
        // No maximum is passed here, so the default of MakeSubstep applies instead of half the
        // graph.
        MakeSubstep(graph.CollectSmallSide(*node), analysis, minimum);
    }
}
}
