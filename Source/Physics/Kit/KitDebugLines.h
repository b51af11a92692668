#pragma once
#include "Physics/PhysicsSceneDebugInfo.h"

namespace PLOQ {
class KitWorld;

// Shows developers the joints of a world, with the forces on them, and the bounds of all shapes.
void AddDebugLines(const KitWorld& world, BasicArray<PhysicsSceneDebugInfo::Line>& lines);
}
