/*
 * Rates the candidates for the next brick of a guide. BIScores gives each candidate a factor from
 * its size and weights; a strategy then passes raw scores to Accumulate, which multiplies them by
 * that factor and the current weight and adds them up. Range turns measured values into shares
 * from 0 to 1, so that heights and distances become comparable. Several strategies do nothing
 * unless bricks are being removed, while GroundUp, Nearby and the tests serve both kinds of work.
 */
#include "Instructions/BIStrategy.h"
#include "Instructions/BIAnalyzer.h"
#include <algorithm>

namespace PLOQ {
// Nobody counts the parts of a figure: it would come last, into a room that is all but shut.
static bool IsFigure(BIBrick& brick) {
    return brick.IsSubstep() && brick.AsSubstep()->IsFigure();
}

// A brick without an analyzer counts as if its analyzer weighed 1. Six primitives, a weight of 2
// and an analyzer weight of 0.5 make a factor of 6; a figure with the same weights gets 1.
BIScores::BIScores(const BIBrickSet& bricks) {
    candidates.reserve(bricks.Size());
    for (BIBrick* brick : bricks) {
        const float analyzerWeight = brick->GetAnalyzer() ? brick->GetAnalyzer()->GetWeight() : 1;
        const unsigned count = IsFigure(*brick) ? 1 : brick->GetPrimitiveCount();
        candidates.push_back({brick, static_cast<float>(count) * brick->GetWeight() * analyzerWeight});
    }
}

namespace {
// Where something that can be measured lies between the least and the greatest that the candidates have.
class Range {
public:
    // Keeps a pointer to the first candidate, so the scores must outlive the range and their list
    // must not grow meanwhile. Measures of 2, 4 and 10 give shares of 0, 0.25 and 1.
    template <class Measure> Range(BIScores& scores, Measure measure) : first(scores.GetCandidates().data()) {
        values.resize(scores.GetCandidates().size());
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i] = measure(*first[i].brick);
        for (const float value : values) {
            least = Min(least, value);
            greatest = Max(greatest, value);
        }
    }

    // Also true without candidates, as greatest then stays below least. It keeps GetShare from
    // dividing by nearly nothing.
    bool IsEmpty() const { return greatest - least < Epsilon; }
    // From 0 to 1.
    float GetShare(const BIScores::Candidate& candidate, float ifEmpty) const {
        // The candidate's distance from the first is its index in the values, so it has to be an
        // element of the same list and not a copy.
        return IsEmpty() ? ifEmpty : (values[&candidate - first] - least) / (greatest - least);
    }

private:
    const BIScores::Candidate* first;
    std::vector<float> values;
    float least = MaxFloat, greatest = -MaxFloat;
};
}

void BIStrategySubsteps::Score(const BISituation& situation, BIScores& scores) const {
    if (situation.work != BISituation::Removing || std::ranges::any_of(situation.events, &BIEvent::GetPrimitive))
        return;
    // The factor holds the primitive count already, so size counts squared: with weights of 1, ten
    // primitives give 100 and four give 16.
    for (BIScores::Candidate& candidate : scores.GetCandidates())
        if (candidate.brick->IsSubstep() && !IsFigure(*candidate.brick))
            scores.Accumulate(candidate, static_cast<float>(candidate.brick->GetPrimitiveCount()));
}

void BIStrategySweeping::Score(const BISituation& situation, BIScores& scores) const {
    if (situation.work != BISituation::Removing)
        return;
    const Range x(scores, [](const BIBrick& brick) { return brick.GetBoundingBox().minimum.x; });
    const Range z(scores, [](const BIBrick& brick) { return brick.GetBoundingBox().minimum.z; });
    for (BIScores::Candidate& candidate : scores.GetCandidates())
        scores.Accumulate(candidate, (x.GetShare(candidate, 0) + z.GetShare(candidate, 0)) / 2);
}

void BIStrategyIntegration::Score(const BISituation& situation, BIScores& scores) const {
    if (situation.work != BISituation::Removing)
        return;
    for (BIScores::Candidate& candidate : scores.GetCandidates())
        if (const BIGraph* piece = situation.scene.GetGroups().FindGraph(*candidate.brick))
            scores.Accumulate(candidate, 1 / static_cast<float>(piece->GetNodeCount()));
}

void BIStrategyGroundUp::Score(const BISituation& situation, BIScores& scores) const {
    const Range height(scores, [&](const BIBrick& brick) { return brick.GetPoint(point).y; });
    // Without this, adding would give 1 to candidates of equal height, and their factors would
    // favour the large ones.
    if (height.IsEmpty())
        return;
    for (BIScores::Candidate& candidate : scores.GetCandidates()) {
        const float share = height.GetShare(candidate, 0);
        scores.Accumulate(candidate, situation.work == BISituation::Removing ? share : 1 - share);
    }
}

void BIStrategyNearby::Score(const BISituation& situation, BIScores& scores) const {
    if (scores.GetCandidates().size() == 1)
        return;
    BasicArray<Vector3> recent;
    // Events without a brick are passed over and don't use up the depth.
    for (auto event = situation.events.rbegin(); event != situation.events.rend() && recent.Size() < depth; ++event)
        if (event->GetBrick())
            recent.PushBack(event->GetBrick()->GetCentroid());

    // The last brick counts once, the one before it twice, and so on.
    const auto total = static_cast<float>(recent.Size() * (recent.Size() + 1) / 2);
    float count = 0;
    // With three places the total is 6 and they count 1/6, 2/6 and 3/6, so the shares add up to 1
    // at most. Without places the loop doesn't run and nothing is divided by 0.
    for (const Vector3& place : recent) {
        ++count;
        const Range closeness(
            scores, [&](const BIBrick& brick) { return -Vector3::DistanceSquared(place, brick.GetCentroid()); });
        for (BIScores::Candidate& candidate : scores.GetCandidates())
            scores.Accumulate(candidate, count * closeness.GetShare(candidate, 1) / total);
    }
}

void BIStrategyBalance::Score(const BISituation& situation, BIScores& scores) const {
    if (situation.work != BISituation::Removing || situation.events.empty() || scores.GetCandidates().size() == 1)
        return;
    const Vector3 center = situation.scene.GetCenter();
    const Range distance(scores,
                         [&](const BIBrick& brick) { return Vector3::DistanceSquared(center, brick.GetCentroid()); });
    for (BIScores::Candidate& candidate : scores.GetCandidates())
        scores.Accumulate(candidate, distance.GetShare(candidate, 1));
}

void BIStrategyTest::Score(const BISituation& situation, BIScores& scores) const {
    for (BIScores::Candidate& candidate : scores.GetCandidates())
        if (!Passes(situation, *candidate.brick))
            scores.Accumulate(candidate, 1);
}

bool BIStrategyArticulation::Passes(const BISituation& situation, BIBrick& candidate) const {
    if (situation.work == BISituation::Removing) {
        const BIGraph* piece = situation.scene.GetGroups().FindGraph(candidate);
        // A piece that would be cut is still allowed if the scene stands without the candidate;
        // that question is asked last, when the cut is certain.
        return !piece || !piece->IsCut(candidate.GetPrimitives()) || situation.scene.StandsWithout(candidate);
    }
    return situation.scene.IsEmpty() ||
           std::ranges::any_of(candidate.GetNeighbours(),
                               [&](const BIBrickPrimitive* other) { return situation.scene.IsPresent(*other); });
}

bool BIStrategyConnectivity::Passes(const BISituation& situation, BIBrick& candidate) const {
    const std::optional<Vector3> direction = situation.work == BISituation::Removing
                                                 ? situation.scene.FindRemovalDirection(candidate, sweep)
                                                 : situation.scene.FindInsertionDirection(candidate, 1, sweep);
    // Written on failure too, as a zero vector, so the candidate's direction is that of the latest
    // test.
    candidate.SetDirection(direction.value_or(Vector3()));
    return direction.has_value();
}
}
