#pragma once
#include "Instructions/BIGenerator.h"
#include "Instructions/BIGeneratorDestructive.h"

namespace PLOQ {
// Finds the events that build its part. Where the engine's program gets stuck it tries again: with all analyzers, then
// with the part in the hand instead of on the table, then with one veto after the other given up.
class BIGeneratorConstructive : public BIGenerator {
public:
    using BIGenerator::BIGenerator;

    // All three answer how many attempts failed first, or Failed, as after a cancel. They leave the cursor at the
    // start.
    static constexpr int Failed = -1;
    // Of a part that doesn't hang together, each piece becomes one brick, whatever `substeps` says. Only
    // where pieces are shut in by each other, as a loose brick is between floor and roof, are they built in one go.
    int Generate(Substeps substeps);
    // Keeps the events that there are, and adds those for the rest of the part.
    int Regenerate();
    int Restart();

private:
    // The order in which the pieces come off upwards, the highest first. None when some are shut in.
    std::optional<BasicArray<BIBrick*>> LiftOff(const BasicArray<BIPrimitiveSet>& pieces) const;
    int MakeStepOfEach(const BasicArray<BIBrick*>& lifted);
    BIBrickSet FindUnits(Substeps substeps) const;
    int GenerateUnits(const BIBrickSet& units, Substeps substeps);
    bool Attempt(BIBrickSet units, const BIProgram& program, Substeps substeps);
};
}
