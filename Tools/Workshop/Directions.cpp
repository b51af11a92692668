/*
 * Reads direction words and places from a step and builds frames whose y axis runs along the first
 * direction read. A misspelt word ends in Fail.
 */
#include "Workshop/Directions.h"

namespace PLOQ::Workshop {
Vec ReadDirection(Step& step) {
    const std::string word = step.Word();
    const std::pair<const char*, Vec> directions[] = {{"up", Up},       {"down", -Up},    {"right", Right},
                                                      {"left", -Right}, {"front", Front}, {"back", -Front}};
    for (const auto& [name, direction] : directions)
        if (word == name)
            return direction;
    step.Fail("\"" + word + "\" is no direction: up, down, left, right, front or back");
}

Placement ReadLine(Step& step) {
    const Vec place = step.Place();
    return Placement::At(place) * Placement::Along(ReadDirection(step));
}

Placement ReadJoint(Step& step) {
    // Declared in one line, but still read from left to right: place, y, then x.
    const Vec place = step.Place(), y = ReadDirection(step), x = ReadDirection(step);
    if (Dot(x, y) != 0)
        step.Fail("the two directions must stand square to each other");
    return {x, y, Cross(x, y), place};
}

Placement ReadFacing(Step& step) {
    const Vec y = ReadDirection(step);
    // Cross(Up, y) has no length for up and down, so those take Right; for front it gives Right as
    // well.
    const Vec x = std::abs(y.y) > 0.5 ? Right : Cross(Up, y);
    return {x, y, Cross(x, y), {}};
}
}
