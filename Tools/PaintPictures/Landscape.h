#pragma once
#include "Workshop/Picture.h"

namespace PLOQ::Workshop {
// What is seen from a meadow in the direction, which has length 1: hills under a summer sky.
Colour SeeMeadow(Vec direction);
// From a sandbank in the sea, at sunset.
Colour SeeSeaside(Vec direction);
}
