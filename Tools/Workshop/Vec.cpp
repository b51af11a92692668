/*
 * Placements are made from turns, inverted and read back as an axis and an angle, and boxes grow
 * around points. The columns x, y and z must stay unit vectors at right angles, since inverting
 * and reading back rely on it.
 */
#include "Workshop/Vec.h"
#include <algorithm>

namespace PLOQ::Workshop {
Placement Placement::Turn(Vec axis, double degrees) {
    axis = Unit(axis);
    double c = std::cos(degrees * Pi / 180), s = std::sin(degrees * Pi / 180);
    // Makes quarter turns exact; the cosine of 90 degrees would otherwise come out slightly off
    // zero.
    if (std::fmod(std::abs(degrees), 90) == 0) {
        c = std::round(c);
        s = std::round(s);
    }
    const auto turn = [&](Vec v) { return v * c + Cross(axis, v) * s + axis * (Dot(axis, v) * (1 - c)); };
    return {turn(Right), turn(Up), turn(Front), {}};
}

Placement Placement::Along(Vec direction) {
    direction = Unit(direction);
    const Vec axis = Cross(Up, direction);
    // Straight up or down the cross product vanishes and gives no axis.
    if (Length(axis) < 1e-9)
        return direction.y > 0 ? Placement{} : Turn(Right, 180);
    return Turn(axis, std::acos(std::clamp(direction.y, -1.0, 1.0)) * 180 / Pi);
}

Placement Placement::Inverse() const {
    // Swapping rows and columns inverts a pure turn.
    Placement inverse{{x.x, y.x, z.x}, {x.y, y.y, z.y}, {x.z, y.z, z.z}, {}};
    inverse.origin = -inverse.Direction(origin);
    return inverse;
}

void Placement::GetTurn(Vec& axis, double& degrees) const {
    const Vec twice{y.z - z.y, z.x - x.z, x.y - y.x}; // 2 sin(angle) times the axis
    const double cosine = std::clamp((x.x + y.y + z.z - 1) / 2, -1.0, 1.0);
    degrees = std::atan2(Length(twice) / 2, cosine) * 180 / Pi;
    if (degrees < 1e-9) {
        axis = Up;
        degrees = 0;
    } else if (Length(twice) > 1e-6) {
        axis = Unit(twice);
    } else { // a half turn is 2 axis axis' - 1: its longest column shows the axis
        // A half turn about Up makes x + Right zero, so a fixed choice of column could fail.
        const Vec columns[] = {x + Right, y + Up, z + Front};
        axis = Unit(*std::max_element(columns, columns + 3, [](Vec a, Vec b) { return Length(a) < Length(b); }));
        degrees = 180;
    }
}

void Box::Add(Vec p) {
    low = {std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z)};
    high = {std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z)};
}
}
