#pragma once
#include "Foundation/Matrix3D.h"
#include <array>

// Where a part stands, in the numbers of its LDraw line: x, y, z, then the 3 x 3 block row by row. 25 units of LDraw
// are one of ours, and its y and z axes point the other way.
namespace PLOQ {
using LDrawPlacement = std::array<float, 12>;

LDrawPlacement ToLDrawPlacement(const Matrix3D& placement);
// False when the block mirrors, stretches or shears: no brick can do that. Rounded numbers are straightened.
[[nodiscard]] bool FromLDrawPlacement(const LDrawPlacement& numbers, Matrix3D& placement);
}
