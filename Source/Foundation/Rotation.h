#pragma once
#include "Foundation/Matrix3D.h"

// For turns that have been multiplied often, or come from files with few digits or none that make sense.
namespace PLOQ {
// Whether the upper 3x3 only turns: it neither stretches nor shears by more than `tolerance`, and doesn't mirror.
bool IsRotation(const Matrix3D& matrix, float tolerance);
// Makes the upper 3x3 the rotation that is nearest to it. It must be within a tenth of one.
void StraightenRotation(Matrix3D& matrix);
}
