/*
 * Makes the events of a part by taking it apart and using the order backwards. Generate tries
 * LiftOff and MakeStepOfEach for a part in several pieces; all else goes through FindUnits to
 * GenerateUnits, which calls Attempt under rules that loosen with each failure. Regenerate enters
 * at GenerateUnits with the events that are there.
 */
#include "Instructions/BIGeneratorConstructive.h"
#include "Instructions/BIEngine.h"
#include "Instructions/BISubstepFilter.h"

namespace PLOQ {
int BIGeneratorConstructive::Generate(Substeps substeps) {
    SetEvents({});
    if (const BasicArray<BIPrimitiveSet> pieces = SplitIntoComponents(GetPart().GetPrimitives()); pieces.Size() > 1)
        if (const std::optional<BasicArray<BIBrick*>> lifted = LiftOff(pieces))
            return MakeStepOfEach(*lifted);
    return GenerateUnits(FindUnits(substeps), substeps);
}

// No producer runs here: the units come from what the repository already holds. Pending events
// count as done too, since the whole level is taken off.
int BIGeneratorConstructive::Regenerate() {
    RemoveMarker();
    return GenerateUnits(CollectRemainingUnits(), Substeps::Yes);
}

int BIGeneratorConstructive::Restart() {
    SetEvents({});
    return Regenerate();
}

std::optional<BasicArray<BIBrick*>> BIGeneratorConstructive::LiftOff(const BasicArray<BIPrimitiveSet>& pieces) const {
    BIEngine& shared = GetEngine();
    BasicArray<BIBrick*> bricks;
    for (const BIPrimitiveSet& piece : pieces)
        bricks.PushBack(shared.repository.GetBrick(piece));
    // What lies on something else comes after it. Heights that differ by rounding alone count as one.
    std::ranges::stable_sort(bricks, {},
                             [](const BIBrick* brick) { return std::round(brick->GetBoundingBox().minimum.y * 100); });
    std::ranges::reverse(bricks);

    // What is covered waits for the next round.
    BGScene standing(*shared.scene, shared.repository);
    standing.AddBricks(GetPart().GetPrimitives());
    BasicArray<BIBrick*> lifted;
    while (!bricks.IsEmpty()) {
        BasicArray<BIBrick*> covered;
        for (BIBrick* brick : bricks) {
            // After a cancel each brick counts as covered, so the next round lifts none and the
            // answer is nullopt.
            if (shared.progress.IsCancelled() || !standing.IsPathFree(*brick, {0, 1, 0})) {
                covered.PushBack(brick);
                continue;
            }
            standing.RemoveBricks(brick->GetPrimitives());
            lifted.PushBack(brick);
        }
        // A round that lifts nothing would repeat without end: the rest is shut in.
        if (covered.Size() == bricks.Size())
            return std::nullopt;
        bricks = std::move(covered);
    }
    return lifted;
}

int BIGeneratorConstructive::MakeStepOfEach(const BasicArray<BIBrick*>& lifted) {
    const BIEngine& shared = GetEngine();
    BIEventList steps;
    for (const BIEvent& event : BICameraChangeFinder::FindEvents(lifted, shared.cameraSettings, shared.progress)) {
        // A step, p, q becomes a step, p, a step, q. Back() relies on the first event being a
        // step.
        if (event.GetBrick() && !steps.Back().IsStep())
            steps.PushBack(BIEvent::Step());
        steps.PushBack(event);
    }
    SetEvents(std::move(steps));
    return GetEvents().IsEmpty() ? Failed : 0;
}

BIBrickSet BIGeneratorConstructive::FindUnits(Substeps substeps) const {
    const BIPrimitiveSet& primitives = GetPart().GetPrimitives();
    BIEngine& shared = GetEngine();
    if (substeps == Substeps::No) {
        // Without substeps the primitives are the units, along with what ProduceHanging finds
        // necessary.
        BIBrickSet units(primitives.begin(), primitives.end());
        for (BIBrickSubstep* needed : shared.producer.ProduceHanging(primitives, shared.repository, shared.progress))
            units.insert(needed);
        return units;
    }
    shared.producer.Produce(primitives, shared.repository, shared.progress);
    if (shared.progress.IsCancelled())
        return {};
    BIBrickSet units = shared.repository.CollectAvailableWithin(primitives);
    FilterSubsteps(shared.repository, units);
    return units;
}

int BIGeneratorConstructive::GenerateUnits(const BIBrickSet& units, Substeps substeps) {
    if (IsComplete())
        return 0;
    if (BIBrickPrimitive* single = GetPart().AsPrimitive()) {
        SetEvents({BIEvent::Step(), BIEvent::Brick(*single)});
        return 0;
    }
    BIEngine& shared = GetEngine();
    BIProgram program = shared.program;
    shared.progress.SaveProgress();
    // Attempt 0 leaves out weak analyzers, 1 lets them in, 2 gives up the ground, and from 3 on
    // there is one more Relax each time. An answer of 4 thus means that Relax was called twice.
    // The loop ends at the latest when the program has no veto left and fails without the ground.
    for (int failures = 0;; ++failures) {
        shared.areWeakAnalyzersDisabled = failures == 0;
        shared.isOnGround = failures < 2;
        if (Attempt(units, program, substeps))
            return failures;
        shared.progress.RestoreProgress();
        if (shared.progress.IsCancelled() || (!shared.isOnGround && program.HasNoVetoStrategy()))
            return Failed;
        if (!shared.isOnGround)
            program.Relax();
    }
}

// The units come by value, so those erased here are back for the next attempt. The primitives of
// the present events stand in the scene but are not taken away. A failure leaves the list as it
// was; a success puts the new events behind the old ones and merges steps that meet at the seam.
bool BIGeneratorConstructive::Attempt(BIBrickSet units, const BIProgram& program, Substeps substeps) {
    std::erase_if(units, [&](BIBrick* unit) { return GetEngine().IsDisabled(*unit); });
    BIGeneratorDestructive destructive(GetEngine(), program);
    if (!destructive.TakeApart(std::move(units), CollectEventPrimitives(GetEvents()), substeps))
        return false;
    BIEventList all = GetEvents();
    all.Append(destructive.GetEvents());
    SetEvents(MergeStepEvents(all));
    return true;
}
}
