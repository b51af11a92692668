#pragma once
#include "Model/Scene.h"

namespace PLOQ {
// What the bodies of these elements can connect with where they are now. Their former places don't matter, and those
// that are no longer in the scene are left out. None when one of them has no room.
Placement FindNewConnections(Scene& scene, const Scene::Poses& moved);
}
