#include "Connectivity/SightOfOverlap.h"

namespace PLOQ {
namespace {
// A convex outline, seen from the origin. Each cut leaves half as many corners again at the very most, so that there is
// room for four cuts through a rectangle.
struct Outline {
    Vector3 corners[20];
    int count = 0;

    void Add(const Vector3& corner) { corners[count++] = corner; }
};
}

// What is left on the side of a plane through the origin that its normal points to.
static Outline Cut(const Outline& outline, const Vector3& normal) {
    Outline left;
    for (int i = 0; i < outline.count; ++i) {
        const Vector3 &from = outline.corners[i], &to = outline.corners[(i + 1) % outline.count];
        const float height = Vector3::Dot(normal, from), nextHeight = Vector3::Dot(normal, to);
        if (height >= 0)
            left.Add(from);
        if ((height > 0 && nextHeight < 0) || (height < 0 && nextHeight > 0))
            left.Add(from + (to - from) * (height / (height - nextHeight)));
    }
    return left;
}

bool FindSightOfOverlap(const RectangleCorners& target, const RectangleCorners& moving, const Ray& ray,
                        Vector3& sight) {
    // Whatever lies in the pyramid from the eye through the moving rectangle is seen with it.
    Vector3 rays[4], middle;
    for (int i = 0; i < 4; ++i) {
        rays[i] = moving[i] - ray.origin;
        middle += rays[i];
        if (Vector3::Dot(rays[i], ray.direction) < Epsilon)
            return false;
    }
    Outline overlap;
    for (const Vector3& corner : target)
        overlap.Add(corner - ray.origin);
    for (int i = 0; i < 4; ++i) {
        const Vector3 side = Vector3::Cross(rays[i], rays[(i + 1) % 4]);
        overlap = Cut(overlap, Vector3::Dot(side, middle) < 0 ? -side : side);
    }

    // The middle as it is seen: of the corners on a screen before the eye.
    sight = {};
    for (int i = 0; i < overlap.count; ++i) {
        const float depth = Vector3::Dot(overlap.corners[i], ray.direction);
        if (depth < Epsilon)
            return false;
        sight += overlap.corners[i] / depth;
    }
    sight.Normalize();
    return overlap.count > 0;
}
}
