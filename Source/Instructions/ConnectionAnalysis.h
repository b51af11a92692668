#pragma once
#include "Instructions/BIBrick.h"

namespace PLOQ {
class BIBrickRepository;

// For each primitive that holds the brick: in which directions their joints let the brick go, and how firm they are.
// Unless `only` is empty, no others count.
BIBrick::Connections AnalyzeConnections(const BIBrick& brick, const BIBrickRepository& repository,
                                        const BIPrimitiveSet& only = {});
}
