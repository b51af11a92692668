/*
 * Keeps a list of events, a cursor into it and a scene that holds the bricks of the events before
 * the cursor. StepForward and StepBack change the scene by one event, while SetCursor clears it
 * and fills it anew. The methods that edit the list keep the two in line: they change what is
 * pending, apply what they insert, or go through SetCursor.
 */
#include "Instructions/BIGenerator.h"
#include "Instructions/BIEngine.h"
#include <cassert>

namespace PLOQ {
BIGenerator::BIGenerator(BIEngine& newEngine, BIBrick& newPart)
    : engine(newEngine), part(newPart), scene(*engine.scene, engine.repository) {}

BIEventSpan BIGenerator::GetEventsFromMarker() const {
    return {std::find(events.begin() + cursor, events.end(), BIEvent::Marker()), events.end()};
}

// With the cursor at 3, offset 1 is index 3, offset 0 is index 2 and offset -2 is index 0; -3 is
// outside and gives null. The sum is signed because offsets may lead before the start.
const BIEvent* BIGenerator::GetEvent(int offset) const {
    const int index = static_cast<int>(cursor) + offset - 1;
    return index >= 0 && index < static_cast<int>(events.Size()) ? &events[index] : nullptr;
}

// The reverse of the sum in GetEvent: with the cursor at 3, index 3 gives offset 1. Applied events
// thus have offsets of 0 or less.
std::optional<int> BIGenerator::FindEvent(const BIBrick& brick) const {
    const BIEvent* found = std::ranges::find(events, &brick, &BIEvent::GetBrick);
    if (found == events.end())
        return std::nullopt;
    return static_cast<int>(found - events.begin()) - static_cast<int>(cursor) + 1;
}

std::optional<int> BIGenerator::FindEventOf(Kind kind, int start, int step) const {
    for (int offset = start; const BIEvent* event = GetEvent(offset); offset += step)
        if (event->GetBrick() && event->GetBrick()->IsSubstep() == (kind == Kind::Substep))
            return offset;
    return std::nullopt;
}

BasicArray<BIBrickSubstep*> BIGenerator::CollectTrailingSubsteps() const {
    BasicArray<BIBrickSubstep*> substeps;
    for (unsigned i = events.Size(); i-- > 0 && events[i].GetSubstep();)
        substeps.PushBack(events[i].GetSubstep());
    std::ranges::reverse(substeps);
    return substeps;
}

BIBrick* BIGenerator::MakeRangeBrick(unsigned first, unsigned end) const {
    if (first >= end || end > events.Size())
        return nullptr;
    return engine.repository.GetBrick(CollectEventPrimitives(BIEventSpan(events).subspan(first, end - first)));
}

BasicArray<BIBrick*> BIGenerator::CollectCurrentStepBricks() const {
    const BIEvent* first = events.begin() + cursor;
    const BIEvent* end = std::find_if(first, events.end(), std::mem_fn(&BIEvent::IsStep));
    while (first != events.begin() && first[-1].IsStep())
        --first;
    while (first != events.begin() && !first[-1].IsStep())
        --first;
    return CollectEventBricks({first, end});
}

// Compares counts instead of sets, which relies on no primitive being in two events.
bool BIGenerator::IsComplete() const {
    unsigned count = 0;
    for (const BIEvent& event : events)
        count += event.GetBrick() ? event.GetBrick()->GetPrimitiveCount() : 0;
    return count >= part.GetPrimitiveCount();
}

BIPrimitiveSet BIGenerator::CollectRemainingPrimitives(Extent extent, BIEventSpan further) const {
    return Without(part.GetPrimitives(), CollectEventPrimitives({GetEvents(extent), further}));
}

BIBrickSet BIGenerator::CollectRemainingUnits(Extent extent, BIEventSpan further) const {
    // The events from the marker on matter for Extent::Applied; the whole level has them already.
    return WithoutOverlapping(engine.repository.CollectAvailableWithin(part.GetPrimitives()),
                              CollectEventPrimitives({GetEvents(extent), GetEventsFromMarker(), further}));
}

const BIEvent* BIGenerator::StepForward() {
    const BIEvent* event = GetEvent(1);
    if (!event)
        return nullptr;
    if (event->GetBrick())
        scene.AddBricks(event->GetBrick()->GetPrimitives());
    ++cursor;
    ++changeCount;
    return event;
}

const BIEvent* BIGenerator::StepBack() {
    const BIEvent* event = GetEvent(0);
    if (!event)
        return nullptr;
    if (event->GetBrick())
        scene.RemoveBricks(event->GetBrick()->GetPrimitives());
    --cursor;
    ++changeCount;
    return event;
}

// The cursor is set first, because GetAppliedEvents reads it. The scene is rebuilt from nothing,
// so this also works when the list has just been replaced and the old scene has no relation to it.
void BIGenerator::SetCursor(unsigned newCursor) {
    assert(newCursor <= events.Size());
    cursor = newCursor;
    scene.Clear();
    scene.AddBricks(CollectEventPrimitives(GetAppliedEvents()));
    ++changeCount;
}

void BIGenerator::SetEvents(BIEventList newEvents, unsigned newCursor) {
    events = std::move(newEvents);
    SetCursor(newCursor);
}

// The new event becomes the one at offset 1, so StepForward applies it, adds its brick to the
// scene and raises the change count.
void BIGenerator::InsertEvent(const BIEvent& event) {
    events.Insert(events.begin() + cursor, 1, event);
    StepForward();
}

std::optional<BIEvent> BIGenerator::TakeNextEvent() {
    if (!GetEvent(1))
        return std::nullopt;
    // Copied before the erasure ends the life of the entry. The event was pending, so the scene
    // has nothing to give back.
    const BIEvent taken = events[cursor];
    events.Erase(events.begin() + cursor);
    ++changeCount;
    return taken;
}

void BIGenerator::DropPendingEvents() {
    events.EraseRange(events.begin() + cursor, events.end());
    ++changeCount;
}

void BIGenerator::AppendMarker() {
    RemoveMarker();
    events.PushBack(BIEvent::Marker());
    ++changeCount;
}

void BIGenerator::RemoveMarker() {
    BIEvent* marker = events.Find(BIEvent::Marker());
    if (marker == events.end())
        return;
    // A marker that was applied counts in the cursor: with the marker at index 2, a cursor of 5
    // becomes 4 and still stands before the same event. The comparison must come before the
    // erasure, which makes the pointer invalid.
    cursor -= marker < events.begin() + cursor;
    events.Erase(marker);
    ++changeCount;
}
}
