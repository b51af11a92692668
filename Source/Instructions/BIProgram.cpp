/*
 * Picks the next brick in two stages: weighted strategies add up scores in a BIScores, then the
 * candidates are tested against the vetoes from the best score down. When nothing passes, Relax
 * drops the first veto, after which Select can be tried again with fewer rules.
 */
#include "Instructions/BIProgram.h"
#include "Foundation/TraceHook.h"
#include "Instructions/BIProgress.h"
#include <algorithm>

namespace PLOQ {
void BIProgram::AddStrategy(std::shared_ptr<const BIStrategy> strategy, float weight) {
    if (weight >= Epsilon)
        rules.PushBack({std::move(strategy), weight});
}

// Overlapping one substep or several costs the same single factor: 0.8 becomes 0.08 either way.
// This runs after all strategies have scored, so it cuts the whole sum.
static void Penalise(std::span<BIBrickSubstep* const> substeps, BIScores& scores) {
    if (substeps.empty())
        return;
    for (BIScores::Candidate& candidate : scores.GetCandidates())
        if (std::ranges::any_of(substeps, [&](const BIBrick* substep) { return substep->Overlaps(*candidate.brick); }))
            candidate.score *= 0.1f;
}

BIBrick* BIProgram::Select(const BISituation& situation, const BIBrickSet& candidates,
                           const BIProgress& progress) const {
    BIScores scores(candidates);
    for (const Rule& rule : rules) {
        scores.SetWeight(rule.weight);
        rule.strategy->Score(situation, scores);
    }
    Penalise(situation.penalised, scores);

    // Mostly one of the first is taken: a heap spares sorting the others.
    const auto isWorse = [](const BIScores::Candidate& a, const BIScores::Candidate& b) {
        // Serials break ties, so the choice doesn't depend on the order of the candidates.
        return a.score != b.score ? a.score < b.score : a.brick->GetSerial() < b.brick->GetSerial();
    };
    std::span<BIScores::Candidate> heap = scores.GetCandidates();
    std::ranges::make_heap(heap, isWorse);
    // The front holds the highest score left, so once it counts as a veto, no better one is behind
    // it.
    while (!heap.empty() && !BIScores::IsVeto(heap.front().score) && !progress.IsCancelled()) {
        if (TestCandidate(situation, *heap.front().brick))
            return heap.front().brick;
        // Moves the rejected candidate to the end of the span, which is then cut off. The rest
        // stays a heap.
        std::ranges::pop_heap(heap, isWorse);
        heap = heap.first(heap.size() - 1);
    }
    return nullptr;
}

bool BIProgram::TestCandidate(const BISituation& situation, BIBrick& candidate) const {
    return std::ranges::all_of(vetoes, [&](const auto& veto) { return veto->Passes(situation, candidate); });
}

void BIProgram::Relax() {
    if (vetoes.IsEmpty())
        return;
    TraceLine(String("Building Guide: Going on without the veto ") + vetoes.Front()->GetName());
    // Changes this program only; copies have their own list of vetoes.
    vetoes.Erase(vetoes.begin());
}

BIProgramGeneric::BIProgramGeneric(const BIProgramSettings& settings) {
    AddStrategy(std::make_shared<BIStrategySubsteps>(), 1);
    AddStrategy(std::make_shared<BIStrategySweeping>(), 0.1f);
    AddStrategy(std::make_shared<BIStrategyIntegration>(), 1);
    AddStrategy(std::make_shared<BIStrategyGroundUp>(BIBrick::Point::BoxMinimum), settings.groundUpWeight);
    AddStrategy(std::make_shared<BIStrategyNearby>(2), settings.nearbyWeight);
    AddStrategy(std::make_shared<BIStrategyBalance>(), settings.balanceWeight);
    if (settings.isArticulationVeto)
        AddVeto(std::make_shared<BIStrategyArticulation>());
    else
        AddStrategy(std::make_shared<BIStrategyArticulation>(), 1);
    // Comes after the articulation veto, so that Relax gives up articulation first and
    // connectivity last.
    AddVeto(std::make_shared<BIStrategyConnectivity>(settings.sweep));
}
}
