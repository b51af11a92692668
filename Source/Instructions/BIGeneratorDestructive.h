#pragma once
#include "Instructions/BGScene.h"
#include "Instructions/BIEvent.h"

namespace PLOQ {
class BIEngine;
class BIProgram;

// Whether what is put in place may be substeps too, or only primitives and bricks with what hangs under them.
enum class Substeps { No, Yes };

// Finds the order of building backwards, by taking things apart. It is made for one such call.
class BIGeneratorDestructive {
public:
    BIGeneratorDestructive(BIEngine& newEngine, const BIProgram& newProgram);
    ~BIGeneratorDestructive();

    // Finds how the units are added to what is `built` already, with steps and cameras. Units may overlap; each of
    // their primitives comes once. False, without events, when the program gets stuck or the work is cancelled.
    [[nodiscard]] bool TakeApart(BIBrickSet newUnits, const BIPrimitiveSet& built, Substeps substeps);
    // The same for a whole part: with all units that the repository has within it.
    [[nodiscard]] bool Load(const BIBrick& part);
    // With its primitives alone. What the analyzers find in it only goes to the repository.
    [[nodiscard]] bool Generate(const BIBrick& part);

    // What these three have found, and a cursor in it, which moves no bricks. Steps answer the event that they pass.
    const BIEventList& GetEvents() const { return result; }
    const BIEvent* StepForward() { return cursor < result.Size() ? &result[cursor++] : nullptr; }
    const BIEvent* StepBack() { return cursor > 0 ? &result[--cursor] : nullptr; }
    void Rewind() { cursor = 0; }
    void FastForward() { cursor = result.Size(); }

    // The applied events, followed by the pending bricks in an order that the program accepts, and as near to their own
    // as it can be. No steps are made for them.
    std::optional<BIEventList> CompleteFromApplied(BIEventSpan pending, BIEventSpan applied);

    // Whether the program accepts this order, beside the `further` primitives, which stay.
    bool CanRemoveInOrder(BIEventSpan events, const BIPrimitiveSet& further);

private:
    void HoldBackFigureParts();
    void HoldBackFooting();
    BIBrick* ChooseUnit(Substeps substeps);
    BIBrick* FindLoosePiece() const;
    // Whether nothing that still stands is joined with it.
    bool IsLoose(const BIBrick& unit) const {
        return scene.GetGroups().FindGraph(unit)->GetNodes() == unit.GetPrimitives();
    }
    BIBrickSet CollectHigherAround(const BIBrick& piece) const;
    bool IsWholeRest(const BIBrick& unit) const { return unit.IsSubstep() && unit.GetPrimitives() == remaining; }
    void UpdateUnits(BIBrick& taken);
    bool CanRemove(BIBrick& brick) const;
    void Remove(BIBrick& brick);

    BIEngine& engine;
    const BIProgram& program;
    BGScene scene;
    BIBrickSet units;
    BIBrickSet figureParts, footing; // units again, one after the other, when nothing else can be taken
    BIPrimitiveSet remaining;        // of all three
    BIEventList removed, result;
    unsigned cursor = 0;
    BasicArray<const BIBrickSubstep*> reducedSubsteps;
};
}
