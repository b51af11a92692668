#pragma once
#include "Physics/BrickPhysics.h"

namespace PLOQ {
// The program's physics engine. All calls share one engine, which lives as long as anybody holds it.
RefPointer<BrickPhysics> CreateKitBrickPhysics();
}
