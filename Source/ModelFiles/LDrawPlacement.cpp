/*
 * Converts a part's pose between a matrix, which has its columns four elements apart and the
 * translation from element 12, and the row-wise numbers of an LDraw line.
 */
#include "ModelFiles/LDrawPlacement.h"
#include "Foundation/Rotation.h"

namespace PLOQ {
static constexpr float LDrawUnits = 25;
static constexpr float Signs[] = {1, -1, -1}; // by axis

LDrawPlacement ToLDrawPlacement(const Matrix3D& placement) {
    LDrawPlacement numbers;
    for (int row = 0; row < 3; ++row) {
        numbers[row] = Signs[row] * placement[12 + row] * LDrawUnits;
        // Row 1, column 2 keeps its sign, as -1 * -1 is 1; row 0, column 1 changes it.
        for (int column = 0; column < 3; ++column)
            numbers[3 + 3 * row + column] = Signs[row] * Signs[column] * placement[row + 4 * column];
    }
    return numbers;
}

bool FromLDrawPlacement(const LDrawPlacement& numbers, Matrix3D& placement) {
    for (int row = 0; row < 3; ++row) {
        placement[12 + row] = Signs[row] * numbers[row] / LDrawUnits;
        for (int column = 0; column < 3; ++column)
            placement[row + 4 * column] = Signs[row] * Signs[column] * numbers[3 + 3 * row + column];
    }
    constexpr float errorOfTwoDecimals = 0.02f;
    // The matrix is filled by now, so after false it holds the refused numbers.
    if (!IsRotation(placement, errorOfTwoDecimals))
        return false;
    StraightenRotation(placement);
    return true;
}
}
