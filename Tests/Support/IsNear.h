/*
 * Lets tests compare values within a tolerance and read both sides when they differ. IsNear works
 * for a type that has AlmostEqual and can be printed; the operators stand in the namespace of the
 * printed types, where argument-dependent lookup finds them, also from inside GoogleTest.
 */
#pragma once
#include "Foundation/Color.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/String.h"
#include <gtest/gtest.h>
#include <ostream>

// Comparisons that print both sides, and how our values look in a failure.
namespace PLOQ {
// The quotes make an empty text, or blanks at its ends, visible.
inline std::ostream& operator<<(std::ostream& out, const AString& text) {
    return out << '"' << text.Data() << '"';
}
inline std::ostream& operator<<(std::ostream& out, const String& text) {
    return out << text.ToUTF8();
}
inline std::ostream& operator<<(std::ostream& out, const Vector2& v) {
    return out << '(' << v.x << ", " << v.y << ')';
}
inline std::ostream& operator<<(std::ostream& out, const Vector3& v) {
    return out << '(' << v.x << ", " << v.y << ", " << v.z << ')';
}
inline std::ostream& operator<<(std::ostream& out, const Color& color) {
    return out << "rgba(" << color.r << ", " << color.g << ", " << color.b << ", " << color.a << ')';
}
// The values lie column by column, so the first printed row is m[0], m[4], m[8] and m[12].
inline std::ostream& operator<<(std::ostream& out, const Matrix3D& matrix) {
    for (int row = 0; row < 4; ++row)
        out << "\n  " << matrix.m[row] << '\t' << matrix.m[row + 4] << '\t' << matrix.m[row + 8] << '\t'
            << matrix.m[row + 12];
    return out;
}

template <class Value>
testing::AssertionResult IsNear(const Value& value, const Value& expected, float tolerance = 0.0001f) {
    if (value.AlmostEqual(expected, tolerance))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << value << " is not " << expected;
}
}
