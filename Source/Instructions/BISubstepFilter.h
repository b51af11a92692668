#pragma once
#include "Instructions/BIBrick.h"

namespace PLOQ {
class BIBrickRepository;

// Takes the substeps out of `units` that would make a poor guide: those with a ground plate, and those that share
// anything with a figure without being one. `units` has all their primitives as well.
void FilterSubsteps(const BIBrickRepository& repository, BIBrickSet& units);
}
