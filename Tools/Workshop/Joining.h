#pragma once
#include "Workshop/Model.h"

// Where the bricks of a model go, told by their connections.
namespace PLOQ::Workshop {
// The leftmost and rearmost knob that the brick stands on. What has no underside is placed by its origin.
Vec FindFoot(const Model::Brick&, const std::map<int, Design>&);

// How the brick must move to be joined with another one. The step goes on like this:
//     Axel 7                               the first connection of that kind and type of the other brick
//     Axel 7 2                             the second one
//     knobs                                the first knob, whatever its type is
//     turned=30 along=1 flipped            by degrees; along an axle, in knobs; the other way round
//     own=2                                with the brick's own second connection that fits there
Placement FindSeat(const Model::Brick&, const Model::Brick& other, Step&, const std::map<int, Design>&);
}
