/*
 * Gathers the bricks of small figures and makes a substep of each. Analyze looks in the graph for
 * torsos that touch a head and an arm; a Figure then walks from such a torso over its neighbours
 * to hands, hats, legs and loads. What counts as torso, head, arm or limb is asked of the analyzer
 * by virtual calls, so BGAnalyzerSkeleton changes those tests and shares the walk. IsAnchored
 * keeps a load from running back into the torso.
 */
#include "Instructions/BGAnalyzerDollkin.h"
#include "Instructions/BIProgress.h"
#include "Instructions/GuideDesigns.h"
#include <algorithm>

namespace PLOQ {
static bool ContainsAny(const BIBrick& part, const GuideDesigns::Designs& designs) {
    return std::ranges::any_of(designs, [&](unsigned designID) { return part.ContainsDesign(designID); });
}

// Gathers one figure, from its torso outwards.
class BGAnalyzerDollkin::Figure {
public:
    Figure(const BGAnalyzerDollkin& newKind, const BIGraph& newGraph, BIBrickPrimitive& torso)
        : members{&torso}, kind(newKind), graph(newGraph) {
        for (BIBrickPrimitive* neighbour : graph.GetNeighbours(torso))
            AddNeighbour(torso, *neighbour);
    }

    BIPrimitiveSet members;

private:
    static bool IsHat(const BIBrick& part) { return part.HasMainGroup(GuideDesigns::Hats); }
    static bool IsLeg(const BIBrick& part) { return part.HasMainGroup(GuideDesigns::HipsAndLegs); }
    static bool IsHand(const BIBrick& part) { return part.HasMainGroup(GuideDesigns::HandsAndTools); }

    void AddNeighbour(BIBrickPrimitive& torso, BIBrickPrimitive& part) {
        // The first test that fits decides, so the order matters for a part that several accept.
        // AddFreeLegs adds the legs itself when it answers true; otherwise they are treated like a
        // load.
        if (kind.IsArm(part)) {
            members.insert(&part);
            // Only hands are followed from an arm; anything else that touches it is passed over.
            for (BIBrickPrimitive* neighbour : graph.GetNeighbours(part))
                if (IsHand(*neighbour))
                    AddHand(*neighbour);
        } else if (kind.IsLimb(part)) {
            members.insert(&part);
            for (BIBrickPrimitive* neighbour : graph.GetNeighbours(part))
                AddLegsOrLoad(*neighbour);
        } else if (kind.IsHead(part)) {
            members.merge(CollectChain(part, IsHat));
        } else if (IsHand(part)) {
            AddHand(part);
        } else if (!IsLeg(part) || !AddFreeLegs(torso, part)) {
            AddLegsOrLoad(part);
        }
    }

    // With what it holds: left behind, that would keep the figure from coming off as a whole.
    void AddHand(BIBrickPrimitive& hand) {
        // The hand goes in by itself, since CollectLoad answers an empty set when the load is too
        // great, and the hand would be lost with it.
        members.insert(&hand);
        members.merge(CollectLoad(hand));
    }

    // False when they stand on something.
    bool AddFreeLegs(const BIBrickPrimitive& holder, BIBrickPrimitive& first) {
        BIPrimitiveSet legs = CollectChain(first, IsLeg);
        // The holder may touch the legs, and legs may touch each other. One neighbour beyond these
        // makes the answer false, before anything is added to members.
        for (const BIBrickPrimitive* leg : legs)
            for (BIBrickPrimitive* neighbour : graph.GetNeighbours(*leg))
                if (neighbour != &holder && !legs.Contains(neighbour))
                    return false;
        members.merge(legs);
        return true;
    }

    // Legs belong to their figure even where they stand on more than it could carry.
    void AddLegsOrLoad(BIBrickPrimitive& part) {
        members.merge(CollectLoad(part));
        if (IsLeg(part))
            members.merge(CollectChain(part, IsLeg));
    }

    // The first one, and all of a kind that hang on it by way of each other.
    BIPrimitiveSet CollectChain(BIBrickPrimitive& first, bool (*isOfKind)(const BIBrick&)) const {
        // The first one isn't tested: a head starts a chain of hats without being one. insert
        // tells whether a part is new, so parts that touch in a ring aren't opened again and
        // again.
        BIPrimitiveSet chain{&first};
        BasicArray<const BIBrickPrimitive*> open{&first};
        while (!open.IsEmpty()) {
            const BIBrickPrimitive& link = *open.Back();
            open.PopBack();
            for (BIBrickPrimitive* neighbour : graph.GetNeighbours(link))
                if (isOfKind(*neighbour) && chain.insert(neighbour).second)
                    open.PushBack(neighbour);
        }
        return chain;
    }

    // The first one with all that hangs on it, such as a rucksack. Empty when that is too much for a figure: then it is
    // the model that holds the figure. Sizes add up along each way, with those of the branches passed.
    BIPrimitiveSet CollectLoad(BIBrickPrimitive& first) const {
        // Exactly 40 still passes. Take a first part of 10 and on it a branch of 15 that carries
        // 10: the sums are 25 and 35. Back at the first part the sum is 25, so a second branch of
        // 12 makes 37 and is taken, though all together have 47.
        constexpr float greatestSize = 40;
        struct Open {
            const BIBrickPrimitive* part;
            float size;
            unsigned next = 0;
        };
        BIPrimitiveSet load{&first};
        BasicArray<Open> path{{&first, first.GetSize()}};
        while (!path.IsEmpty()) {
            Open& open = path.Back();
            if (open.next == open.part->GetNeighbours().Size()) {
                path.PopBack();
                continue;
            }
            BIBrickPrimitive* neighbour = open.part->GetNeighbours()[open.next++];
            if (!graph.Contains(*neighbour) || IsAnchored(*neighbour) || !load.insert(neighbour).second)
                continue;
            open.size += neighbour->GetSize();
            if (open.size > greatestSize)
                return {};
            path.PushBack({neighbour, open.size});
        }
        return load;
    }

    // A torso, or a part of a figure that sits right on one.
    bool IsAnchored(const BIBrickPrimitive& part) const {
        // A torso always stops a load. Other parts of a figure do so only next to a torso: a hat
        // held in a hand can be carried along, while the arm behind that hand ends the way back.
        if (kind.IsTorso(part))
            return true;
        const bool isOfFigure =
            kind.IsHead(part) || kind.IsArm(part) || kind.IsLimb(part) || IsHat(part) || IsLeg(part) || IsHand(part);
        return isOfFigure && std::ranges::any_of(graph.GetNeighbours(part),
                                                 [&](const BIBrick* neighbour) { return kind.IsTorso(*neighbour); });
    }

    const BGAnalyzerDollkin& kind;
    const BIGraph& graph;
};

void BGAnalyzerDollkin::Analyze(const BIGraph& graph, BIAnalysis& analysis) const {
    for (BIBrickPrimitive* node : graph.GetNodes()) {
        if (analysis.progress.IsCancelled())
            return;
        if (!IsTorso(*node))
            continue;
        const BasicArray<BIBrickPrimitive*> neighbours = graph.GetNeighbours(*node);
        if (std::ranges::any_of(neighbours, [&](const BIBrick* part) { return IsHead(*part); }) &&
            std::ranges::any_of(neighbours, [&](const BIBrick* part) { return IsArm(*part); }))
            MakeSubstep(Figure(*this, graph, *node).members, analysis)->MarkAsFigure();
    }
}

bool BGAnalyzerDollkin::IsTorso(const BIBrick& part) const {
    return ContainsAny(part, GuideDesigns::Torsos);
}

bool BGAnalyzerDollkin::IsHead(const BIBrick& part) const {
    return part.HasMainGroup(GuideDesigns::Heads);
}

bool BGAnalyzerDollkin::IsArm(const BIBrick& part) const {
    // The main group holds torsos as well as arms, so the torsos are taken out again. FurtherArms
    // counts whatever the group.
    return (part.HasMainGroup(GuideDesigns::TorsosAndArms) && !IsTorso(part)) ||
           ContainsAny(part, GuideDesigns::FurtherArms);
}

bool BGAnalyzerSkeleton::IsTorso(const BIBrick& part) const {
    return ContainsAny(part, GuideDesigns::SkeletonTorsos);
}

bool BGAnalyzerSkeleton::IsHead(const BIBrick& part) const {
    // Ordinary heads count too, whereas the torso and arm tests of this class look at their own
    // lists alone.
    return BGAnalyzerDollkin::IsHead(part) || ContainsAny(part, GuideDesigns::SkeletonHeads);
}

bool BGAnalyzerSkeleton::IsArm(const BIBrick& part) const {
    return ContainsAny(part, GuideDesigns::SkeletonArms);
}

bool BGAnalyzerSkeleton::IsLimb(const BIBrick& part) const {
    return ContainsAny(part, GuideDesigns::SkeletonLimbs);
}
}
