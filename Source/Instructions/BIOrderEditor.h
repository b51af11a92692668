#pragma once
#include "Instructions/BIGenerator.h"

namespace PLOQ {
// Changes the order of a generator's events at its cursor, as far as the engine's program allows. What it refuses
// changes nothing. It must not outlive the generator.
class BIOrderEditor {
public:
    explicit BIOrderEditor(BIGenerator& newGenerator) : generator(newGenerator) {}

    // What has happened to the scene, in this order.
    struct Change {
        BIBrick* brick;
        bool isAdded;
    };
    using Changes = BasicArray<Change>;

    // Puts another brick in place of the last one. Calls that follow each other go through all that would do.
    bool TryAnotherBrick(Changes& changes);
    // Adds a missing brick now, or takes a present one out so that it is the next to come.
    bool MoveBrickToCursor(BIBrick& brick, Changes& changes);
    // Makes the brick the next one; all others keep their order. A substep that it was part of falls apart.
    bool InsertBrick(BIBrick& brick);

    // What could be taken out or added now: all of it, or what has to do with one brick.
    BasicArray<BIBrick*> CollectSelectable() const;
    BasicArray<BIBrick*> CollectSelectable(BIBrick& brick) const;

private:
    // With the new brick as the next event.
    std::optional<BIEventList> FindNextBrick() const;
    std::optional<BIEventList> PlaceBrickNext(BIBrick& brick, BIEventSpan order) const;
    BIEventSpan GetEventsInFront() const;

    BIGenerator& generator;
    // Of the search for another brick, which ends when somebody else moves or changes the generator.
    BIBrickSet tried;
    BIEventList reference; // the list when it began
    std::optional<unsigned> changeCountOfSearch;
};
}
