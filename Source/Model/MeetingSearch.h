#pragma once
#include "Foundation/BasicArray.h"

namespace PLOQ {
class PrimitiveElement;

// Whether rigid connections lead from each of these elements to all others. Searches set out from all of them in turn,
// and end as soon as they have met or one of them has nowhere to go: around a hole in a wall, that is after a few
// bricks, however large the wall is. Each element is listed once.
bool AreRigidlyConnected(const BasicArray<const PrimitiveElement*>& starts);
}
