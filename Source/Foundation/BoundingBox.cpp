/*
 * Moves the eight corners of a box and grows an empty box around them, so a turned box may come
 * back larger than it was.
 */
#include "Foundation/BoundingBox.h"
#include "Foundation/Matrix3D.h"

namespace PLOQ {
// Bits 0, 1 and 2 of the counter choose the maximum for x, y and z: corner 5 is maximum x, minimum
// y, maximum z.
template <class Move> static BoundingBox AroundMovedCorners(const BoundingBox& box, const Move& move) {
    BoundingBox result = BoundingBox::Empty();
    for (int corner = 0; corner < 8; ++corner)
        result.Expand(
            move(Vector3(corner & 1 ? box.maximum.x : box.minimum.x, corner & 2 ? box.maximum.y : box.minimum.y,
                         corner & 4 ? box.maximum.z : box.minimum.z)));
    return result;
}

BoundingBox BoundingBox::Transform(const BoundingBox& box, const Matrix3D& transform) {
    return AroundMovedCorners(box, [&](const Vector3& p) { return transform.TransformPoint(p); });
}

BoundingBox BoundingBox::TransformLinear(const BoundingBox& box, const Matrix3D& transform) {
    return AroundMovedCorners(box, [&](const Vector3& p) { return transform.TransformVector(p); });
}
}
