#pragma once
#include "Instructions/BIGeneratorConstructive.h"

namespace PLOQ {
// Moves through a guide, forwards and backwards. Where a substep comes, playback goes inside: to a new level that
// starts empty, on which the substep is put together. One more move leaves that level and adds the substep to the one
// around it. Where nothing stands there yet, that move would show nothing new: its last brick does both. What is to be
// seen is GetShownPrimitives.
class BGPlayback {
public:
    // At the start of the guide, which builds `model`. Substeps that it lacks are generated when they are entered.
    BGPlayback(BIEngine& newEngine, BIBrick& model, BIEventMap newGuide);

    struct Move {
        // Added by a move forwards, taken away by one backwards, in that order. A move backwards into a substep has
        // none: it only changes the level.
        BasicArray<BIBrick*> bricks;
        // Where to look from now; null leaves the view as it is.
        StorageScene2::Camera* camera = nullptr;
    };
    Move NextStep();
    Move PreviousStep();
    // Without crossing, a substep comes and goes as one brick, and the level stays.
    enum class CrossParts { No, Yes };
    Move NextBrick(CrossParts cross = CrossParts::Yes);
    Move PreviousBrick(CrossParts cross = CrossParts::Yes);
    // On the current level, until the event of this index is the last applied one; -1 for none.
    Move SeekTo(int index);
    // For the slider. `bricks` stays empty.
    Move SeekToStep(unsigned step);
    // For the bricks that the last move has added: afterwards each has a direction, even one that has no free way.
    void FindDirections(const BasicArray<BIBrick*>& added);

    bool IsAtStart() const { return !IsInsidePart() && GetCurrentGenerator().IsAtStart(); }
    bool IsAtEnd() const { return !hasSceneMoved && !IsInsidePart() && GetCurrentGenerator().IsAtEnd(); }
    // Steps are counted from 1, as NextStep goes through them; 0 is the start. One that is begun is the current one.
    unsigned GetCurrentStep() const;
    unsigned GetTotalSteps() const;
    // The bricks that the current step still lacks.
    unsigned CountMissingInStep() const;
    // Offset 1 is the next event of this level, 0 the last applied one. Null where there is none.
    const BIEvent* Peek(int offset) const { return GetCurrentGenerator().GetEvent(offset); }
    // The last one that this level has passed, or its first part while that is alone; null for none.
    StorageScene2::Camera* GetLastCamera() const;

    const BIPrimitiveSet& GetShownPrimitives() const { return GetCurrentGenerator().GetScene().GetPresent(); }
    // Lets each level show what the outer ones have built too, until it is left or rewound.
    void ShowPlayedBricks();
    // What is spoken for: all that the outer levels build beside the current part, and of this level what is applied
    // or everything.
    using Extent = BIGenerator::Extent;
    BIPrimitiveSet CollectPlacedPrimitives(Extent extent) const;
    // What is not, as a generator tells it for its part, but of the whole model.
    BIPrimitiveSet CollectRemainingPrimitives(Extent extent, BIEventSpan further = {}) const;
    BIBrickSet CollectRemainingUnits(Extent extent, BIEventSpan further = {}) const;

    // The model is level 0.
    unsigned GetLevelCount() const { return levels.Size(); }
    BIGeneratorConstructive& GetCurrentGenerator() const { return *levels.Back(); }
    bool IsInsidePart() const { return levels.Size() > 1; }
    // Enters the substep that comes next, after a step event or at once. False when none does.
    bool EnterPart();
    // Adds the current part to the level around it, however far it is. Null on level 0.
    BIBrick* LeavePart();

    // For following the levels with a preview of the substep. The pieces of a model that has several get none.
    void MarkStackDepth() { mark = levels.Size(); }
    bool IsDeeperThanMark() const { return levels.Size() > std::max(mark, HasPieces() ? 2u : 1u); }
    bool IsShallowerThanMark() const { return levels.Size() < mark && (IsInsidePart() || !HasPieces()); }

    // Takes the next event, or the last brick, out of the guide, and leaves a marker at the end of its list. A substep
    // that is used is never offered again.
    enum class Take { Next, LastBrick };
    enum class MarkUsed { No, Yes };
    std::optional<BIEvent> TakeEvent(Take take, MarkUsed markUsed);

    // With all changes that were made to the lists.
    const BIEventMap& GetGuide();

    // Bricks of the model have been moved. The next move by one brick is left out, for the view to catch up.
    void OnSceneMoved() { hasSceneMoved = true; }

private:
    bool HasPieces() const;
    void PassStepsForward(Move& move);
    void PassStepsBack();
    // After a brick was taken away: back to where the one before it was added.
    void Settle(CrossParts cross, Move& move);
    bool ReenterPart();
    void LeaveInto(Move& move);
    void LeaveFirstParts();
    void KeepEvents(const BIGenerator& level);
    void ClosePart();
    unsigned CountSteps(BIEventSpan events) const;

    BIEngine& engine;
    BIEventMap guide;
    BasicArray<std::unique_ptr<BIGeneratorConstructive>> levels; // at least one
    unsigned mark = 0;
    bool hasSceneMoved = false;
};
}
