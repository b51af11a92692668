#pragma once
#include "Foundation/Ray.h"
#include "Foundation/Vector3.h"
#include <array>

namespace PLOQ {
// The corners of a rectangle, in order round it.
using RectangleCorners = std::array<Vector3, 4>;

// The direction from the eye to the middle of where two rectangles are seen to overlap. False when they are seen side
// by side, or when the moving one is not wholly before the eye; the target may reach behind it.
bool FindSightOfOverlap(const RectangleCorners& target, const RectangleCorners& moving, const Ray& ray, Vector3& sight);
}
