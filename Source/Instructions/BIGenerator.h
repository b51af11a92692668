#pragma once
#include "Instructions/BGScene.h"
#include "Instructions/BIEvent.h"

namespace PLOQ {
class BIEngine;

// The events that build one part (the model, or a substep), and how far they have been played. The cursor counts the
// events that are applied; their bricks are what is present in the scene. Pointers to events last until the list
// changes.
class BIGenerator {
public:
    BIGenerator(BIEngine& newEngine, BIBrick& newPart);

    BIEngine& GetEngine() const { return engine; }
    BIBrick& GetPart() const { return part; }
    BGScene& GetScene() { return scene; }
    const BGScene& GetScene() const { return scene; }

    const BIEventList& GetEvents() const { return events; }
    BIEventSpan GetAppliedEvents() const { return BIEventSpan(events).first(cursor); }
    BIEventSpan GetPendingEvents() const { return BIEventSpan(events).subspan(cursor); }
    enum class Extent { Applied, WholeLevel };
    BIEventSpan GetEvents(Extent extent) const { return extent == Extent::Applied ? GetAppliedEvents() : events; }
    // Empty unless a marker is pending.
    BIEventSpan GetEventsFromMarker() const;
    // Offset 1 is the next one, 0 the last applied one. Null outside the list.
    const BIEvent* GetEvent(int offset) const;
    // The offset of the brick's event, for GetEvent.
    std::optional<int> FindEvent(const BIBrick& brick) const;
    // The offset of the first primitive or substep from `start` on, in steps of 1 or of -1.
    enum class Kind { Primitive, Substep };
    std::optional<int> FindEventOf(Kind kind, int start, int step) const;
    // The substeps with which the list ends.
    BasicArray<BIBrickSubstep*> CollectTrailingSubsteps() const;
    // All that the events from `first` until before `end` add, as one brick. Null for none.
    BIBrick* MakeRangeBrick(unsigned first, unsigned end) const;
    // The bricks, applied or not, of the step that the last brick belongs to.
    BasicArray<BIBrick*> CollectCurrentStepBricks() const;

    unsigned GetCursor() const { return cursor; }
    bool IsAtStart() const { return cursor == 0; }
    bool IsAtEnd() const { return cursor == events.Size() && IsComplete(); }
    // Whether each primitive of the part has an event.
    bool IsComplete() const;
    // What of the part has nothing in common with the events of this extent, nor with the `further` ones. Units are
    // primitives and substeps; to them, what follows a pending marker is taken as well.
    BIPrimitiveSet CollectRemainingPrimitives(Extent extent = Extent::WholeLevel, BIEventSpan further = {}) const;
    BIBrickSet CollectRemainingUnits(Extent extent = Extent::WholeLevel, BIEventSpan further = {}) const;

    // They answer the event that was applied or taken back; null at the end and at the start.
    const BIEvent* StepForward();
    const BIEvent* StepBack();
    void Rewind() { SetCursor(0); }
    void FastForward() { SetCursor(events.Size()); }

    void SetEvents(BIEventList newEvents, unsigned newCursor = 0);
    // At the cursor, as applied.
    void InsertEvent(const BIEvent& event);
    std::optional<BIEvent> TakeNextEvent();
    void DropPendingEvents();
    // A list has at most one marker.
    void AppendMarker();
    void RemoveMarker();

    // Grows with each move of the cursor and each change of the list.
    unsigned GetChangeCount() const { return changeCount; }

private:
    void SetCursor(unsigned newCursor);

    BIEngine& engine;
    BIBrick& part;
    BGScene scene;
    BIEventList events;
    unsigned cursor = 0, changeCount = 0;
};
}
