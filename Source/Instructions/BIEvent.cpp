/*
 * Gathers bricks and primitives from spans of events, and derives new lists from them: one in
 * which neighbouring steps are merged, or records that hold the events between steps. The input is
 * left as it is.
 */
#include "Instructions/BIEvent.h"

namespace PLOQ {
const BIEventList* BIEventMap::Find(BIBrickSubstep& substep) const {
    const auto found = substeps.find(&substep);
    return found != substeps.end() ? &found->second : nullptr;
}

BasicArray<BIBrick*> CollectEventBricks(BIEventSpan events) {
    BasicArray<BIBrick*> bricks;
    for (const BIEvent& event : events)
        if (event.GetBrick())
            bricks.PushBack(event.GetBrick());
    return bricks;
}

BIPrimitiveSet CollectEventPrimitives(BIEventSpan events) {
    BIPrimitiveSet primitives;
    for (const BIBrick* brick : CollectEventBricks(events))
        brick->CollectPrimitives(primitives);
    return primitives;
}

BIPrimitiveSet CollectEventPrimitives(std::initializer_list<BIEventSpan> lists) {
    BIPrimitiveSet primitives;
    for (const BIEventSpan events : lists)
        primitives.merge(CollectEventPrimitives(events));
    return primitives;
}

// Steps with the cameras none, A, B in a row become one with A: a step without a camera gives way
// to the next, one with a camera stays.
BIEventList MergeStepEvents(BIEventSpan events) {
    BIEventList merged;
    for (const BIEvent& event : events) {
        if (!event.IsStep() || merged.IsEmpty() || !merged.Back().IsStep())
            merged.PushBack(event);
        else if (!merged.Back().GetCamera())
            merged.Back() = event;
    }
    return merged;
}

BasicArray<BIStepRecord> SplitIntoSteps(BIEventSpan events) {
    BasicArray<BIStepRecord> steps;
    StorageScene2::Camera* camera = nullptr;
    bool beginsStep = true;
    for (const BIEvent& event : events) {
        if (event.IsStep()) {
            camera = event.GetCamera();
            beginsStep = true;
            continue;
        }
        // The flag starts as true, so there is a record before Back() is called. After one step,
        // the primitives p and q, a substep s and a primitive r give {p, q} and {s, r}, both with
        // the same camera.
        if (std::exchange(beginsStep, false) || event.GetSubstep())
            steps.PushBack({{}, camera});
        steps.Back().events.PushBack(event);
    }
    return steps;
}
}
