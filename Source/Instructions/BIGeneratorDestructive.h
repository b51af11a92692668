#pragma once
#include "Instructions/BGScene.h"
#include "Instructions/BIEvent.h"

namespace PLOQ {
class BIEngine;
class BIProgram;

// Whether what is put in place may be substeps too, or only primitives.
enum class Substeps { No, Yes };

// Finds the order of building backwards, by taking things apart. It is made for one call.
class BIGeneratorDestructive {
public:
    BIGeneratorDestructive(BIEngine& newEngine, const BIProgram& newProgram);
    ~BIGeneratorDestructive();

    // How the units are added to what is `built` already, with steps and cameras. Units may overlap; each of their
    // primitives comes once. Empty when the program gets stuck or the work is cancelled.
    BIEventList TakeApart(BIBrickSet newUnits, const BIPrimitiveSet& built, Substeps substeps);

    // The applied events, followed by the pending bricks in an order that the program accepts, and as near to their own
    // as it can be. No steps are made for them.
    std::optional<BIEventList> CompleteFromApplied(BIEventSpan pending, BIEventSpan applied);

    // Whether the program accepts this order, beside the `further` primitives, which stay.
    bool CanRemoveInOrder(BIEventSpan events, const BIPrimitiveSet& further);

private:
    void HoldBackFigureParts();
    BIBrick* ChooseUnit(Substeps substeps);
    BIBrick* FindLoosePiece() const;
    bool IsWholeRest(const BIBrick& unit) const { return unit.IsSubstep() && unit.GetPrimitives() == remaining; }
    void UpdateUnits(BIBrick& taken);
    bool CanRemove(BIBrick& brick) const;
    void Remove(BIBrick& brick);

    BIEngine& engine;
    const BIProgram& program;
    BGScene scene;
    BIBrickSet units;
    BIBrickSet heldBack;      // units again when nothing else can be taken
    BIPrimitiveSet remaining; // of both
    BIEventList removed;
    BasicArray<const BIBrickSubstep*> reducedSubsteps;
};
}
