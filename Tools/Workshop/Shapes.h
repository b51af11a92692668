#pragma once
#include "Workshop/Solid.h"

namespace PLOQ::Workshop {
// A corner of an outline. With a radius it is rounded: a square whose corners have half its side as radius is a circle.
struct Corner {
    double x = 0, y = 0, radius = 0;
};

// An outline with its rounded corners turned into short sides, and the normals that a smooth skin has at their ends.
// Counter-clockwise, seen with x to the right and y up.
struct Outline {
    struct Side {
        Vec start, end, startNormal, endNormal; // in the plane z = 0
    };
    std::vector<Side> sides;

    explicit Outline(const std::vector<Corner>&);
};
// Into how many pieces a full circle is divided.
int CircleSides(double radius);

Solid MakeBox(Vec low, Vec high);
// The outline lies in the plane z = 0 and grows along z.
Solid MakePrism(const std::vector<Corner>& outline, double fromZ, double toZ);
// Along any axis, the outline as one sees it: along 'x' it lies in z and y, along 'y' in x and z, along 'z' in x and y.
Solid MakePrismAlong(char axis, std::vector<Corner> outline, double from, double to);
// The outline turns about the y axis; x is the distance from it, never negative.
Solid MakeTurned(const std::vector<Corner>& outline);
// A cylinder along y, and one with a hole in it.
Solid MakeRod(double from, double to, double radius);
Solid MakeTube(double innerRadius, double outerRadius, double length);
// A round rod along the points; a corner's radius rounds the bend.
struct Bend {
    Vec place;
    double radius = 0;
};
// Each straight stretch is divided into so many pieces, for pipes that bend later.
Solid MakePipe(const std::vector<Bend>& path, double radius, int pieces = 1);
// Teeth of a height and a width at half height, on the pitch circle.
std::vector<Corner> MakeGear(int teeth, double pitchRadius, double toothHeight);
// The cross section of a cross axle.
std::vector<Corner> MakeCross(double radius, double halfWidth);
}
