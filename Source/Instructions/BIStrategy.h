#pragma once
#include "Instructions/BGScene.h"
#include "Instructions/BIEvent.h"

namespace PLOQ {
// In which the next brick is chosen.
struct BISituation {
    // Guides are found by taking the model apart; bricks are added where the user changes their order.
    enum Work { Removing, Adding };
    Work work;
    // The bricks that have been removed, or added, so far.
    BIEventSpan events;
    const BGScene& scene;
    // Candidates that share a primitive with one of these keep only a tenth of their score.
    std::span<BIBrickSubstep* const> penalised = {};
};

// The candidates of one choice, and how they stand.
class BIScores {
public:
    struct Candidate {
        BIBrick* brick;
        float factor;
        float score = 0;
    };
    explicit BIScores(const BIBrickSet& bricks);

    std::span<Candidate> GetCandidates() { return candidates; }
    // Of the strategy whose turn it is.
    void SetWeight(float newWeight) { weight = newWeight; }
    // A substep gets it for each of its primitives, times its weight and that of its analyzer; a figure counts as one.
    // A negative score is a veto, which nothing makes up for.
    void Accumulate(Candidate& candidate, float score) const {
        const float lower = Min(candidate.score, score);
        candidate.score = IsVeto(lower) ? lower : candidate.score + score * candidate.factor * weight;
    }
    static bool IsVeto(float score) { return score < -Epsilon; }

private:
    std::vector<Candidate> candidates;
    float weight = 1;
};

// Judges candidates from one point of view, mostly with scores from 0 to 1. It keeps nothing but its settings.
class BIStrategy {
public:
    virtual ~BIStrategy() = default;
    virtual void Score(const BISituation& situation, BIScores& scores) const = 0;
};

// Substeps come off before any single brick does, the largest first: they are the last thing to be added. Not so
// figures, which have their place among the bricks.
class BIStrategySubsteps : public BIStrategy {
public:
    void Score(const BISituation& situation, BIScores& scores) const override;
};

// From one corner of the ground to the opposite one.
class BIStrategySweeping : public BIStrategy {
public:
    void Score(const BISituation& situation, BIScores& scores) const override;
};

// Small loose pieces come off first.
class BIStrategyIntegration : public BIStrategy {
public:
    void Score(const BISituation& situation, BIScores& scores) const override;
};

// Models grow upwards.
class BIStrategyGroundUp : public BIStrategy {
public:
    explicit BIStrategyGroundUp(BIBrick::Point newPoint) : point(newPoint) {}
    void Score(const BISituation& situation, BIScores& scores) const override;

private:
    BIBrick::Point point;
};

// Work goes on near the last `depth` bricks.
class BIStrategyNearby : public BIStrategy {
public:
    explicit BIStrategyNearby(unsigned newDepth) : depth(newDepth) {}
    void Score(const BISituation& situation, BIScores& scores) const override;

private:
    unsigned depth;
};

// What is far from the middle comes off first.
class BIStrategyBalance : public BIStrategy {
public:
    void Score(const BISituation& situation, BIScores& scores) const override;
};

// A strategy that a candidate passes or fails, and that can therefore be a veto. Where it only scores, those that fail
// get 1.
class BIStrategyTest : public BIStrategy {
public:
    virtual const char* GetName() const = 0;
    virtual bool Passes(const BISituation& situation, BIBrick& candidate) const = 0;
    void Score(const BISituation& situation, BIScores& scores) const override;
};

// What is in place hangs together, before and afterwards, or else each piece stands on the ground.
class BIStrategyArticulation : public BIStrategyTest {
public:
    const char* GetName() const override { return "Articulation"; }
    bool Passes(const BISituation& situation, BIBrick& candidate) const override;
};

// There is a direction in which the brick can leave or come. It keeps that as its direction.
class BIStrategyConnectivity : public BIStrategyTest {
public:
    explicit BIStrategyConnectivity(BGScene::Sweep newSweep) : sweep(newSweep) {}
    const char* GetName() const override { return "Connectivity"; }
    bool Passes(const BISituation& situation, BIBrick& candidate) const override;

private:
    BGScene::Sweep sweep;
};
}
