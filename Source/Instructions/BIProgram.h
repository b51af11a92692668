#pragma once
#include "Instructions/BIStrategy.h"

namespace PLOQ {
class BIProgress;

// Chooses the next brick: strategies score all candidates, and the best one that no veto rejects is taken. A plain
// value; copies share their strategies.
class BIProgram {
public:
    // One with a weight of 0 or less is left out.
    void AddStrategy(std::shared_ptr<const BIStrategy> strategy, float weight);
    // They are asked in this order, and given up in this order.
    void AddVeto(std::shared_ptr<const BIStrategyTest> veto) { vetoes.PushBack(std::move(veto)); }

    // Null when all are rejected, or the work is cancelled. Of equal ones the last is taken. Vetoes may be slow, and
    // are asked about no more candidates than it takes.
    BIBrick* Select(const BISituation& situation, const BIBrickSet& candidates, const BIProgress& progress) const;
    // Whether no veto rejects it.
    bool TestCandidate(const BISituation& situation, BIBrick& candidate) const;

    bool HasNoVetoStrategy() const { return vetoes.IsEmpty(); }
    // Gives up the first veto, if there is one.
    void Relax();

private:
    struct Rule {
        std::shared_ptr<const BIStrategy> strategy;
        float weight;
    };
    BasicArray<Rule> rules;
    BasicArray<std::shared_ptr<const BIStrategyTest>> vetoes;
};

struct BIProgramSettings {
    // Otherwise it only scores.
    bool isArticulationVeto = true;
    BGScene::Sweep sweep = BGScene::Sweep::Yes;
    float groundUpWeight = 0.5f, nearbyWeight = 0.5f, balanceWeight = 0.5f;
};

// With the default settings, the program of all guides.
class BIProgramGeneric : public BIProgram {
public:
    explicit BIProgramGeneric(const BIProgramSettings& settings = {});
};
}
