/*
 * The longer calculations on 3D vectors: angles, perpendiculars, lines and a tolerant order.
 * Tolerances keep nearly equal input from being told apart.
 */
#include "Foundation/Vector3.h"

namespace PLOQ {
float Vector3::Heading() const {
    // Avoids dividing by almost zero; with x at zero too, the answer is HalfPi.
    if (Abs(z) < Epsilon)
        return x >= 0 ? HalfPi : -HalfPi;
    const float angle = Atan(x / z);
    if (z >= 0)
        return angle;
    // Atan can't tell opposite directions apart: x 1 and z -1 give -Pi/4, and adding Pi makes it
    // 3Pi/4.
    return x >= 0 ? angle + Pi : angle - Pi;
}

Vector3 Vector3::NormalOfTriangle(const Vector3& p0, const Vector3& p1, const Vector3& p2) {
    Vector3 normal = Cross(p0 - p1, p0 - p2);
    // If the points make the cross product zero, it stays zero.
    normal.Normalize();
    return normal;
}

Vector3 Vector3::AnyPerpendicular(const Vector3& v) {
    // The axis that v follows least is far from parallel to it.
    const Vector3 alongX(1, 0, 0), alongY(0, 1, 0), alongZ(0, 0, 1);
    const float x = Abs(v.x), y = Abs(v.y), z = Abs(v.z);
    if (y > x)
        return Cross(z > x ? alongX : alongZ, v);
    return Cross(z > y ? alongY : alongZ, v);
}

bool Vector3::IsPointNearLine(const Vector3& direction, const Vector3& origin, const Vector3& point, float threshold) {
    const Vector3 foot = origin + direction * Dot(direction, point - origin);
    return DistanceSquared(point, foot) < threshold;
}

bool Vector3::AreLinesCoincident(const Vector3& directionA, const Vector3& directionB, const Vector3& originB,
                                 const Vector3& originA, float threshold) {
    // `threshold` serves twice: at 0.01, direction components may differ by 0.01, and originA must
    // be within 0.1 of line B.
    return (directionB.AlmostEqual(directionA, threshold) || directionB.AlmostEqual(-directionA, threshold)) &&
           IsPointNearLine(directionB, originB, originA, threshold);
}

bool Vector3::Less(const Vector3& a, const Vector3& b) {
    if (Abs(a.x - b.x) > Epsilon)
        return a.x < b.x;
    if (Abs(a.y - b.y) > Epsilon)
        return a.y < b.y;
    return Abs(a.z - b.z) > Epsilon && a.z < b.z;
}
}
