/*
 * Changes the building order at the generator's cursor, by exchanging the last placed brick,
 * putting a chosen brick next or taking a present one out. Each change is first worked out as a
 * new event list, which a BIGeneratorDestructive completes or tests against the program; only then
 * does SetEvents put it into the generator. When no order is found, the old list stays. The two
 * CollectSelectable methods change nothing and tell which bricks can be offered.
 */
#include "Instructions/BIOrderEditor.h"
#include "Foundation/TraceHook.h"
#include "Instructions/BIEngine.h"
#include "Instructions/BIGeneratorDestructive.h"

namespace PLOQ {
// A substep that loses some of its primitives falls apart into the others.
static BIEventList WithoutPrimitives(BIEventSpan events, const BIPrimitiveSet& removed) {
    // Steps and cameras stay where they are. A substep of five primitives that loses two leaves
    // three single events in its place, and a brick that loses all leaves none.
    BIEventList rest;
    for (const BIEvent& event : events) {
        if (!event.GetBrick() || !event.GetBrick()->OverlapsAny(removed))
            rest.PushBack(event);
        else
            for (BIBrickPrimitive* primitive : Without(event.GetBrick()->GetPrimitives(), removed))
                rest.PushBack(BIEvent::Brick(*primitive));
    }
    return rest;
}

bool BIOrderEditor::TryAnotherBrick(Changes& changes) {
    BIBrick* old = generator.GetEvent(0) ? generator.GetEvent(0)->GetBrick() : nullptr;
    if (!old)
        return false;
    // While nobody else changes the events, repeated calls go on with one search: `tried` grows,
    // and each attempt starts from the same `reference` instead of the order that the last attempt
    // left.
    if (changeCountOfSearch != generator.GetChangeCount()) {
        tried.Clear();
        reference = generator.GetEvents();
    }

    // The old brick must be out of the scene before the search, since FindNextBrick passes by
    // whatever overlaps the scene.
    generator.StepBack();
    tried.insert(old);
    std::optional<BIEventList> events = FindNextBrick();
    if (!events) {
        // All have had their turn, so the round begins again. The old brick is a candidate now
        // too, which is why the result is compared with it below.
        tried.Clear();
        events = FindNextBrick();
    }
    const bool isAnother = events && (*events)[generator.GetCursor()].GetBrick() != old;
    if (isAnother)
        generator.SetEvents(std::move(*events), generator.GetCursor());
    // Places the new brick, or puts the old one back when there is no other.
    BIBrick* placed = generator.StepForward()->GetBrick();
    // Read after this call's own SetEvents, so that the next call doesn't take that for a foreign
    // change.
    changeCountOfSearch = generator.GetChangeCount();
    if (isAnother)
        changes.Append({{old, false}, {placed, true}});
    return isAnother;
}

std::optional<BIEventList> BIOrderEditor::FindNextBrick() const {
    const BIEngine& engine = generator.GetEngine();
    BIBrickSet candidates;
    for (BIBrick* brick : CollectEventBricks(reference))
        if (!generator.GetScene().Overlaps(*brick) && !tried.Contains(brick) && !engine.IsDisabled(*brick))
            candidates.insert(brick);

    const BISituation situation{BISituation::Adding, generator.GetAppliedEvents(), generator.GetScene()};
    while (!candidates.IsEmpty()) {
        BIBrick* brick = engine.program.Select(situation, candidates, engine.progress);
        // The program may turn down all that are left, which ends the search. Otherwise each
        // failed round drops one candidate, so the loop ends.
        if (!brick)
            return std::nullopt;
        if (std::optional<BIEventList> events = PlaceBrickNext(*brick, reference)) {
            TraceLine("Brick found");
            return events;
        }
        candidates.erase(brick);
        TraceLine("Trying another...");
    }
    TraceLine("No bricks found!");
    return std::nullopt;
}

// Of a brick that is put at the cursor. Even at the start there is the opening step: no list can be stored without it.
BIEventSpan BIOrderEditor::GetEventsInFront() const {
    const bool isBeforeFirstStep = generator.IsAtStart() && generator.GetEvent(1) && generator.GetEvent(1)->IsStep();
    return isBeforeFirstStep ? generator.GetPendingEvents().first(1) : generator.GetAppliedEvents();
}

// For a brick that is not present. The others come as near to `order` as they can.
std::optional<BIEventList> BIOrderEditor::PlaceBrickNext(BIBrick& brick, BIEventSpan order) const {
    // The brick becomes the last of the applied events. Whatever these contain is taken out of
    // `order`, so it may be the full list, and no primitive comes twice.
    const BIEventSpan inFront = GetEventsInFront();
    BIEventList applied;
    applied.Append(inFront.begin(), inFront.end());
    applied.PushBack(BIEvent::Brick(brick));
    return BIGeneratorDestructive(generator.GetEngine(), generator.GetEngine().program)
        .CompleteFromApplied(WithoutPrimitives(order, CollectEventPrimitives(applied)), applied);
}

bool BIOrderEditor::MoveBrickToCursor(BIBrick& brick, Changes& changes) {
    // A brick that isn't there yet is put in front of the cursor. One that is there, even in part,
    // goes right behind it and so leaves the scene.
    if (!generator.GetScene().Overlaps(brick)) {
        std::optional<BIEventList> events = PlaceBrickNext(brick, generator.GetEvents());
        if (!events)
            return false;
        // Counted before the list is replaced. The one more is the brick itself, so at the start,
        // behind the opening step, the cursor becomes 2.
        generator.SetEvents(std::move(*events), static_cast<unsigned>(GetEventsInFront().size()) + 1);
        changes.PushBack({&brick, true});
        return true;
    }

    if (!InsertBrick(brick))
        return false;
    changes.PushBack({&brick, false});
    return true;
}

bool BIOrderEditor::InsertBrick(BIBrick& brick) {
    // Both spans look into the generator's present list, so they must not be used after SetEvents.
    const BIEventSpan applied = GetEventsInFront(),
                      pending = BIEventSpan(generator.GetEvents()).subspan(applied.size());
    BIEventList events = WithoutPrimitives(applied, brick.GetPrimitives());
    // The brick comes right here, as the first pending event.
    const unsigned cursor = events.Size();
    events.PushBack(BIEvent::Brick(brick));
    events.Append(WithoutPrimitives(pending, brick.GetPrimitives()));

    // What comes before the first change needs no test.
    const auto keptCount = static_cast<unsigned>(std::ranges::mismatch(applied, events).in1 - applied.begin());
    // The test must know what else stands: the remaining primitives and those of the kept events.
    BIPrimitiveSet further = generator.CollectRemainingPrimitives();
    further.merge(CollectEventPrimitives(applied.first(keptCount)));
    if (!BIGeneratorDestructive(generator.GetEngine(), generator.GetEngine().program)
             .CanRemoveInOrder(BIEventSpan(events).subspan(keptCount), further))
        return false;
    generator.SetEvents(std::move(events), cursor);
    return true;
}

BasicArray<BIBrick*> BIOrderEditor::CollectSelectable() const {
    const BGScene& scene = generator.GetScene();
    BasicArray<BIBrick*> selectable;
    // Present bricks are taken without a test. The others must pass this one strategy, not the
    // whole program, so MoveBrickToCursor can still refuse one of them.
    selectable.Append(scene.GetPresent().begin(), scene.GetPresent().end());
    const BISituation situation{BISituation::Adding, generator.GetAppliedEvents(), scene};
    for (BIBrick* unit : generator.CollectRemainingUnits(BIGenerator::Extent::Applied))
        if (!generator.GetEngine().IsDisabled(*unit) && BIStrategyArticulation().Passes(situation, *unit))
            selectable.PushBack(unit);
    return selectable;
}

BasicArray<BIBrick*> BIOrderEditor::CollectSelectable(BIBrick& brick) const {
    const bool isPresent = generator.GetScene().Overlaps(brick);
    BasicArray<BIBrick*> related;
    if (isPresent) {
        related = CollectEventBricks(generator.GetAppliedEvents());
    } else {
        const BIBrickSet units = generator.CollectRemainingUnits(BIGenerator::Extent::Applied);
        related.Append(units.begin(), units.end());
    }
    // The brick may be no unit of its own here, such as a primitive within a placed substep.
    if (!related.Contains(&brick))
        related.PushBack(&brick);

    // A present brick is tested for being taken away, another for being added, together with the
    // units that share primitives with it.
    const BISituation situation{isPresent ? BISituation::Removing : BISituation::Adding, generator.GetAppliedEvents(),
                                generator.GetScene()};
    BasicArray<BIBrick*> selectable;
    for (BIBrick* unit : related)
        if (unit->Overlaps(brick) && generator.GetEngine().program.TestCandidate(situation, *unit))
            selectable.PushBack(unit);
    return selectable;
}
}
