/*
 * Turns lists of events into a tree of records and back. AppendRecords walks a list and unfolds
 * the substeps that the guide has lists for into inner steps; steps left empty are dropped
 * afterwards. EventReader goes down the tree with functions that call each other: one for lists of
 * steps, one for steps with parts, and one that stores the list of a substep in the map. They
 * share one set of placed primitives, which shows whether something is missing or comes twice. A
 * failure at any depth ends the conversion and empties its target.
 */
#include "Instructions/BIBrickRepository.h"
#include "Instructions/BIEvent.h"
#include "Instructions/BIStorage.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include <algorithm>

// Between the records of a BIStorage and events. A step that holds nothing but steps is a substep:
//
//     step(camera)  a  b  step  S            camera  step { a  b }  step { step { c }  step { d } }
//     S: step  c  step  d
//
// Beside parts, each inner step is a substep of its own.
namespace PLOQ {
using Event = BIStorage::Event;
using Events = BIStorage::Events;

// Records name whole parts, while a brick has elements. The set keeps a part with several elements
// in the brick from being recorded more than once. Elements without a part are left out.
static void AppendParts(const BIBrick& brick, Events& records) {
    BasicSet<Part*> parts;
    for (const PrimitiveElement* element : brick.GetElements())
        if (element->GetPart())
            parts.insert(element->GetPart());
    for (const Part* part : parts) {
        records.PushBack(Event(Event::Kind::Part));
        records.Back().elements = part->GetElements();
    }
}

static Events& AppendStep(Events& records) {
    records.PushBack(Event(Event::Kind::Step));
    return records.Back().children;
}

// Looks from a step event to the next one. The first event is that step itself, and is skipped, or
// the loop would end at once.
static bool HasPrimitiveInStep(BIEventSpan fromStepEvent) {
    for (const BIEvent& event : fromStepEvent.subspan(1)) {
        if (event.IsStep())
            break;
        if (event.GetPrimitive())
            return true;
    }
    return false;
}

// `records` takes the steps of this list, and `step` points to the contents of the latest one.
// Bricks go into `*step` and never into `records`, so only a new step can move what the pointer
// refers to, and it is set anew right then.
static bool AppendRecords(BIEventSpan events, const BIEventMap& guide, Events& records) {
    Events* step = nullptr;
    bool hasPrimitive = false;
    for (unsigned i = 0; i < events.size(); ++i) {
        const BIEvent& event = events[i];
        if (event.IsStep()) {
            // The camera goes in front of its step, where reading expects it.
            if (event.GetCamera()) {
                records.PushBack(Event(Event::Kind::Camera));
                records.Back().camera = event.GetCamera();
            }
            step = &AppendStep(records);
            hasPrimitive = HasPrimitiveInStep(events.subspan(i));
        }
        if (!event.GetBrick())
            continue;
        // A brick before the first step has no place in the tree.
        if (!step)
            return false;

        if (event.GetPrimitive()) {
            AppendParts(*event.GetBrick(), *step);
        } else if (const BIEventList* content = guide.Find(*event.GetSubstep())) {
            // Beside parts, each inner step is read back as a substep of its own. A substep with
            // the steps c and d would thus become two, so one more step is put around them. With a
            // single step, or without parts beside it, the content needs no wrapping.
            const bool needsOwnStep = hasPrimitive && std::ranges::count_if(*content, &BIEvent::IsStep) > 1;
            if (!AppendRecords(*content, guide, needsOwnStep ? AppendStep(*step) : *step))
                return false;
        } else {
            // The guide has no list for this substep, so its parts go into one inner step
            // together.
            AppendParts(*event.GetBrick(), AppendStep(*step));
        }
    }
    return true;
}

// A step that has lost its bricks to another one couldn't be read back.
static void DropEmptySteps(Events& records) {
    Events kept;
    for (Event& record : records) {
        // Children go first, so that a step which holds only empty steps becomes empty itself and
        // is dropped too.
        DropEmptySteps(record.children);
        if (record.kind != Event::Kind::Step || !record.children.IsEmpty())
            kept.PushBack(std::move(record));
    }
    records = std::move(kept);
}

bool BIStorage::SetFromEvents(const BIEventMap& events) {
    Clear();
    if (!AppendRecords(events.root, events, records)) {
        Clear();
        return false;
    }
    DropEmptySteps(records);
    return true;
}

namespace {
// Reads records into `guide`. Place refuses a primitive that is already in `placed`, and Read
// compares the final count with the repository; together they prove that each one comes exactly
// once.
class EventReader {
public:
    EventReader(BIBrickRepository& newRepository, BIEventMap& newGuide) : repository(newRepository), guide(newGuide) {}

    bool Read(const Events& records) {
        const BIPrimitiveSet& all = repository.GetPrimitives();
        BIEventList events;
        if (!ReadSteps(records, all.Size(), events))
            return false;
        guide.root = MergeStepEvents(events);
        return records.IsEmpty() || placed.Size() == all.Size();
    }

private:
    static bool Has(const Events& records, Event::Kind kind) {
        return std::ranges::find(records, kind, &Event::kind) != records.end();
    }

    // The first element stands for the whole part, so a part record must have at least one.
    BIBrickPrimitive* GetPrimitive(const Event& part) const { return repository.GetPrimitive(*part.elements.Front()); }

    // False for a part that the model doesn't have.
    bool CollectPrimitives(const Events& records, BIPrimitiveSet& primitives) const {
        // Gathers from all depths. As this is a set, several parts of one brick count as one
        // primitive.
        for (const Event& record : records) {
            if (record.kind == Event::Kind::Part) {
                if (!GetPrimitive(record))
                    return false;
                primitives.insert(GetPrimitive(record));
            }
            if (!CollectPrimitives(record.children, primitives))
                return false;
        }
        return true;
    }

    // For the steps of the model or of a substep, which has `ownCount` primitives.
    bool ReadSteps(const Events& records, unsigned ownCount, BIEventList& events) {
        // Held until the next step, which takes it and clears it, so a camera serves one step. Of
        // two in a row the later one counts.
        StorageScene2::Camera* camera = nullptr;
        for (const Event& record : records) {
            if (record.kind == Event::Kind::Part)
                return false;
            if (record.kind == Event::Kind::Camera) {
                camera = record.camera.Get();
                continue;
            }
            events.PushBack(BIEvent::Step(std::exchange(camera, nullptr)));
            // One part among the children decides: the inner steps are then substeps beside it.
            // Otherwise the children are the steps of a single substep.
            const bool isRead = Has(record.children, Event::Kind::Part)
                                    ? ReadPartsAndSubsteps(record.children, events)
                                    : ReadStepOfSteps(record.children, ownCount, events);
            if (!isRead)
                return false;
        }
        return true;
    }

    bool ReadStepOfSteps(const Events& records, unsigned ownCount, BIEventList& events) {
        BIPrimitiveSet primitives;
        // A substep needs at least two primitives, so a step without parts of its own fails if it
        // holds fewer.
        if (!CollectPrimitives(records, primitives) || primitives.Size() < 2)
            return false;
        // A substep of all there is would be part of its own list.
        if (primitives.Size() == ownCount)
            return ReadSteps(records, ownCount, events);
        // No camera is passed on, as the step event in front of this substep already has it.
        return ReadSubstep(*repository.GetSubstep(primitives), records, nullptr, events);
    }

    bool ReadPartsAndSubsteps(const Events& records, BIEventList& events) {
        // A camera among parts belongs to an inner step. With no such step there is nothing that
        // it could apply to.
        if (Has(records, Event::Kind::Camera) && !Has(records, Event::Kind::Step))
            return false;
        // New for each step, so naming a brick again is allowed only within the same step.
        BIPrimitiveSet met;
        StorageScene2::Camera* camera = nullptr;
        for (const Event& record : records) {
            bool isRead = true;
            switch (record.kind) {
            case Event::Kind::Camera: camera = record.camera.Get(); break;
            case Event::Kind::Part: isRead = Place(GetPrimitive(record), met, events); break;
            case Event::Kind::Step:
                isRead = ReadInnerStep(record.children, std::exchange(camera, nullptr), met, events);
                break;
            }
            if (!isRead)
                return false;
        }
        return true;
    }

    bool ReadInnerStep(const Events& records, StorageScene2::Camera* camera, BIPrimitiveSet& met, BIEventList& events) {
        BIPrimitiveSet primitives;
        if (!CollectPrimitives(records, primitives))
            return false;
        // No primitives means nothing to add. A single one is placed directly as a brick of the
        // outer step, without a substep; two parts of the same brick end up here too.
        if (primitives.Size() < 2)
            return primitives.IsEmpty() || Place(*primitives.begin(), met, events);
        return ReadSubstep(*repository.GetSubstep(primitives), records, camera, events);
    }

    bool ReadSubstep(BIBrickSubstep& substep, const Events& records, StorageScene2::Camera* camera,
                     BIEventList& events) {
        BIEventList content;
        const bool hasParts = Has(records, Event::Kind::Part);
        // Parts need a step event in front of them, which the records don't supply at this level.
        // Records without parts bring steps of their own.
        if (hasParts)
            content.PushBack(BIEvent::Step(camera));
        if (!(hasParts ? ReadPartsAndSubsteps(records, content)
                       : ReadSteps(records, substep.GetPrimitiveCount(), content)))
            return false;
        // The content goes into the map under the substep, and the outer list gets just one event
        // for it. This happens only after the content has been read without failure.
        guide.substeps[&substep] = MergeStepEvents(content);
        events.PushBack(BIEvent::Brick(substep));
        return true;
    }

    // A brick of several parts is named several times in its step; `met` are those of the step.
    bool Place(BIBrickPrimitive* primitive, BIPrimitiveSet& met, BIEventList& events) {
        if (!primitive)
            return false;
        // For a brick of two parts, the second part ends here without another event. Named again
        // in a later step, the brick is new to `met` but not to `placed`, and the guide fails.
        if (!met.insert(primitive).second)
            return true;
        events.PushBack(BIEvent::Brick(*primitive));
        return placed.insert(primitive).second;
    }

    BIBrickRepository& repository;
    BIEventMap& guide;
    BIPrimitiveSet placed;
};
}

bool BIStorage::ToEventMap(BIBrickRepository& repository, BIEventMap& events) const {
    events = {};
    if (EventReader(repository, events).Read(records))
        return true;
    // A failed read may have stored some substeps already.
    events = {};
    return false;
}
}
