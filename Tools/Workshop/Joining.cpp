#include "Workshop/Joining.h"
#include "Workshop/Fittings.h"
#include <algorithm>

namespace PLOQ::Workshop {
namespace {
// A connection of a brick, where it stands in the world.
struct Fitting {
    const Connection* connection;
    Placement frame;

    // The first attribute is the type, and those of faces go on with their size in half knobs.
    int Attribute(std::size_t number) const { return std::stoi(connection->attributes[number].second); }
    int Type() const { return Attribute(0); }
    // Takes knobs, or has some.
    bool IsFace() const { return connection->element.ends_with("2DField"); }
    bool HasKnobs() const { return IsFace() && Type() % 2 == 1; }
    bool IsUnderside() const { return IsFace() && Type() % 2 == 0; }
    // The middle of a face's knob, by its column and row.
    Placement KnobOf(int column, int row) const {
        return frame * Placement::At({(column + 0.5) * Knob, 0, (row + 0.5) * Knob});
    }
    // Where another connection meets it, and about what it turns there.
    Placement Joint() const { return IsFace() ? KnobOf(0, 0) : frame; }
};
}

static std::vector<Fitting> FittingsOf(const Model::Brick& brick, const std::map<int, Design>& designs) {
    std::vector<Fitting> fittings;
    for (const Model::Part& part : brick.parts)
        for (std::size_t bone = 0; bone < part.bones.size(); ++bone)
            for (const Connection& connection : designs.at(part.design).bones[bone].connections)
                fittings.push_back({&connection, part.bones[bone] * connection.frame});
    return fittings;
}

// Any underside takes any knobs, and lines have their table. Of the rest an even type takes the odd one above it.
static bool AreMates(const Fitting& a, const Fitting& b) {
    if (a.IsFace() && b.IsFace())
        return a.HasKnobs() != b.HasKnobs();
    const std::string& element = a.connection->element;
    if (element != b.connection->element)
        return false;
    return element == "Axel" ? AreLineMates(a.Type(), b.Type()) : (a.Type() ^ 1) == b.Type();
}

Vec FindFoot(const Model::Brick& brick, const std::map<int, Design>& designs) {
    Box lowest;
    for (const Fitting& fitting : FittingsOf(brick, designs)) {
        const bool isUpright = fitting.frame.y.y > 0.999;
        if (!fitting.IsUnderside() || !isUpright || fitting.frame.origin.y > lowest.low.y + 1e-6)
            continue;
        if (fitting.frame.origin.y < lowest.low.y - 1e-6)
            lowest = {};
        lowest.Add(fitting.KnobOf(0, 0).origin);
        lowest.Add(fitting.KnobOf(fitting.Attribute(1) / 2 - 1, fitting.Attribute(2) / 2 - 1).origin);
    }
    return lowest.IsEmpty() ? brick.parts[0].bones[0].origin : lowest.low;
}

Placement FindSeat(const Model::Brick& brick, const Model::Brick& other, Step& step,
                   const std::map<int, Design>& designs) {
    const std::string element = step.Word();
    const int type = element == "knobs" ? 0 : step.Whole();
    const bool isFlipped = step.Has("flipped");
    const int number = step.HasMore() ? step.Whole() : 1;
    const int own = static_cast<int>(step.Option("own", 1.0));
    const double along = step.Option("along", 0.0) * Knob, turned = step.Option("turned", 0.0);

    const auto findNumber = [](const std::vector<Fitting>& fittings, int wanted, auto isMeant) {
        return std::find_if(fittings.begin(), fittings.end(),
                            [&](const Fitting& fitting) { return isMeant(fitting) && --wanted == 0; });
    };
    const std::vector<Fitting> others = FittingsOf(other, designs), ours = FittingsOf(brick, designs);
    const auto theirs = findNumber(others, number, [&](const Fitting& fitting) {
        return element == "knobs" ? fitting.HasKnobs()
                                  : fitting.connection->element == element && fitting.Type() == type;
    });
    if (theirs == others.end())
        step.Fail("the other brick has no such connection");
    const auto mate = findNumber(ours, own, [&](const Fitting& fitting) { return AreMates(*theirs, fitting); });
    if (mate == ours.end())
        step.Fail("this brick has nothing that fits there");
    const Placement start =
        theirs->Joint() * Placement::At({0, along, 0}) * Placement::Turn(Right, isFlipped ? 180 : 0);
    return Mating{start, mate->Joint(), theirs->Type()}.GetSeat(turned);
}
}
