#pragma once
#include "Workshop/Description.h"

namespace PLOQ::Workshop {
// "up", "down", "left", "right", "front" or "back". The front looks to +z.
Vec ReadDirection(Step&);
// A place and the direction in which something runs from there: the y axis of the frame.
Placement ReadLine(Step&);
// A place and two directions square to each other: the y and x axes of the frame.
Placement ReadJoint(Step&);
// A face looks that way, y; x runs to the right of somebody who looks at it, z down. On the ground z runs to the front.
Placement ReadFacing(Step&);
}
