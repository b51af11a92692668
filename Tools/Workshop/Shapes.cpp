/*
 * Builds solids from outlines and paths. An Outline turns rounded corners into short
 * counter-clockwise sides with normals; MakePrism pulls these along z and closes the ends, and
 * MakeTurned sweeps them about the y axis. Boxes, rods and tubes are special cases of those two,
 * while MakePipe carries a ring of points along a path. Facets list their corners
 * counter-clockwise as seen from outside, so the order of points matters throughout.
 */
#include "Workshop/Shapes.h"
#include "Workshop/Triangulate.h"
#include <algorithm>
#include <stdexcept>

namespace PLOQ::Workshop {
int CircleSides(double radius) {
    // Each count is a multiple of four, so a quarter circle gets a whole number of pieces: 6 of 24
    // for a radius of 0.5. A radius on a limit takes the finer division.
    return radius < 0.1 ? 8 : radius < 0.2 ? 12 : radius < 0.36 ? 16 : radius < 1 ? 24 : radius < 2 ? 32 : 48;
}

static Vec OutwardOf(Vec start, Vec end) {
    const Vec along = Unit(end - start);
    // The right-hand side of the way from start to end, which is outside when the outline runs
    // counter-clockwise: a side towards +x gives (0, -1).
    return {along.y, -along.x, 0};
}

// Replaces a rounded corner by points on its arc, `normals` being the arc's own.
static void AddCorner(Vec before, const Corner& corner, Vec after, std::vector<Vec>& points,
                      std::vector<Vec>& normals) {
    const Vec place{corner.x, corner.y, 0};
    const Vec in = Unit(place - before), out = Unit(after - place);
    // Signed: positive for a left turn, which is a convex corner here, negative for a notch.
    const double turn = std::atan2(Cross(in, out).z, Dot(in, out));
    if (corner.radius <= 0 || std::abs(turn) < 1e-6) {
        points.push_back(place);
        // A normal of zero length marks a sharp corner; the Outline constructor tests for it.
        normals.push_back({});
        return;
    }
    // How far from the corner the arc touches both sides. A right angle with a radius of 0.5 takes
    // 0.5 from each, so the sides must be long enough for the arcs at both their ends.
    const double reach = corner.radius * std::tan(std::abs(turn) / 2);
    const double side = turn > 0 ? 1 : -1; // where the arc's centre lies
    const Vec centre = place - in * reach + Vec{-in.y, in.x, 0} * (side * corner.radius);
    const int steps =
        std::max(1, static_cast<int>(std::lround(CircleSides(corner.radius) * std::abs(turn) / (2 * Pi))));
    const Vec first = Vec{in.y, -in.x, 0}; // the outward normal where the arc begins
    for (int i = 0; i <= steps; ++i) {
        const double angle = turn * i / steps, c = std::cos(angle), s = std::sin(angle);
        const Vec normal{first.x * c - first.y * s, first.x * s + first.y * c, 0};
        // In a notch the centre lies outside the outline, so the point is found against its
        // outward normal; `side` turns the sign.
        points.push_back(centre + normal * (side * corner.radius));
        normals.push_back(normal);
    }
}

Outline::Outline(const std::vector<Corner>& corners) {
    const std::size_t count = corners.size();
    const auto place = [&](std::size_t i) { return Vec{corners[i % count].x, corners[i % count].y, 0}; };
    double area = 0;
    for (std::size_t i = 0; i < count; ++i)
        area += Cross(place(i), place(i + 1)).z;
    if (count < 3 || std::abs(area) < 1e-9)
        throw std::runtime_error("an outline needs three corners and an area");

    std::vector<Vec> points, normals;
    for (std::size_t i = 0; i < count; ++i) {
        // Always counter-clockwise, whichever way it was written.
        const std::size_t at = area > 0 ? i : count - 1 - i;
        // Adds count - 1 instead of subtracting 1, because the unsigned index must not fall below
        // zero; `place` wraps it round. For a clockwise outline the neighbours swap along with the
        // order.
        const std::size_t before = area > 0 ? at + count - 1 : at + 1, after = area > 0 ? at + 1 : at + count - 1;
        AddCorner(place(before), corners[at], place(after), points, normals);
    }
    for (std::size_t i = 0; i < points.size(); ++i) {
        const std::size_t next = (i + 1) % points.size();
        if (Length(points[next] - points[i]) < 1e-6) // two arcs that meet
            continue;
        Side side{points[i], points[next], {}, {}};
        const Vec flat = OutwardOf(side.start, side.end);
        // A straight side between two arcs has the arcs' normals at its ends anyway.
        const bool isArc = Length(normals[i]) > 0 && Length(normals[next]) > 0;
        side.startNormal = isArc ? normals[i] : flat;
        side.endNormal = isArc ? normals[next] : flat;
        sides.push_back(side);
    }
}

static bool IsCurved(const Outline::Side& side) {
    // Only a piece of an arc has different normals at its two ends.
    return Length(side.startNormal - side.endNormal) > 1e-6;
}

Solid MakeBox(Vec low, Vec high) {
    const Corner lowLeft{low.x, low.y}, lowRight{high.x, low.y}, highRight{high.x, high.y}, highLeft{low.x, high.y};
    return MakePrism({lowLeft, lowRight, highRight, highLeft}, low.z, high.z);
}

static std::vector<Triangle> FillOutline(const std::vector<Vec>& outline) {
    const std::vector<Triangle> triangles = Triangulate({outline}, Front);
    if (triangles.empty())
        throw std::runtime_error("an outline crosses itself");
    return triangles;
}

Solid MakePrism(const std::vector<Corner>& corners, double fromZ, double toZ) {
    // The cap at `high` faces +z and the one at `low` faces -z, so the ends must be in rising
    // order.
    if (fromZ > toZ)
        std::swap(fromZ, toZ);
    const Outline outline(corners);
    const Vec low{0, 0, fromZ}, high{0, 0, toZ};
    Solid solid;
    std::vector<Vec> cap;
    for (const Outline::Side& side : outline.sides) {
        cap.push_back(side.start);
        std::vector<Vec> normals;
        if (IsCurved(side))
            normals = {side.startNormal, side.endNormal, side.endNormal, side.startNormal};
        // Straight sides pass no normals; pieces of an arc pass their own, so that the shading
        // runs on smoothly from one to the next.
        solid.AddFacet({side.start + low, side.end + low, side.end + high, side.start + high}, std::move(normals));
    }
    const auto addCaps = [&](const std::vector<Vec>& piece) {
        std::vector<Vec> front, back;
        for (const Vec place : piece) {
            front.push_back(place + high);
            // Inserting at the front reverses the order, so the back cap is counter-clockwise when
            // seen from behind.
            back.insert(back.begin(), place + low);
        }
        solid.AddFacet(std::move(front));
        solid.AddFacet(std::move(back));
    };
    bool isConvex = true;
    // Asks for a left turn at each corner. Three corners in a line give 0 and also count as not
    // convex, which sends the cap through the triangulation.
    for (std::size_t i = 0; i < cap.size(); ++i)
        isConvex &= Cross(cap[(i + 1) % cap.size()] - cap[i], cap[(i + 2) % cap.size()] - cap[i]).z > 0;
    if (isConvex)
        addCaps(cap);
    else
        for (const Triangle& t : FillOutline(cap))
            addCaps({cap[t[0]], cap[t[1]], cap[t[2]]});
    return solid;
}

Solid MakePrismAlong(char axis, std::vector<Corner> outline, double from, double to) {
    if (axis == 'z')
        return MakePrism(outline, from, to);
    // The placements below are pure rotations that lay one outline axis along -Front; flipping
    // that coordinate first cancels this. Along x, a corner at z = 2 is built at -2 and ends up at
    // 2 again. The flip also reverses the winding, which Outline puts right.
    for (Corner& corner : outline)
        (axis == 'x' ? corner.x : corner.y) *= -1;
    const Placement place = axis == 'x' ? Placement{-Front, Up, Right, {}} : Placement{Right, -Front, Up, {}};
    return MakePrism(outline, from, to).Placed(place);
}

Solid MakeTurned(const std::vector<Corner>& corners) {
    const Outline outline(corners);
    double greatest = 0;
    for (const Outline::Side& side : outline.sides)
        greatest = std::max(greatest, side.start.x);
    // The widest place sets the division for the whole solid, so that neighbouring rings meet
    // corner to corner.
    const int steps = CircleSides(greatest);
    const auto turn = [&](Vec v, int step) {
        // Half a step off the axes, so that the flat sides of the circle lie square to the brick.
        const double angle = 2 * Pi * (step % steps + 0.5) / steps;
        return Vec{v.x * std::cos(angle), v.y, -v.x * std::sin(angle)};
    };
    Solid solid;
    for (const Outline::Side& side : outline.sides) {
        // A side on the axis sweeps no surface; this is how outlines of full bodies are closed.
        if (side.start.x < 1e-9 && side.end.x < 1e-9)
            continue;
        // Sides square to the axis sweep a flat disc or ring and need no normals of their own.
        const bool isFlat = !IsCurved(side) && std::abs(side.startNormal.x) < 1e-9;
        for (int step = 0; step < steps; ++step) {
            std::vector<Vec> facet, normals;
            const auto add = [&](Vec place, Vec normal, int at) {
                facet.push_back(turn(place, at));
                normals.push_back(turn(normal, at));
            };
            add(side.start, side.startNormal, step);
            // A point on the axis stays put when turned, so it is added once and the facet becomes
            // a triangle.
            if (side.start.x > 1e-9)
                add(side.start, side.startNormal, step + 1);
            add(side.end, side.endNormal, step + 1);
            if (side.end.x > 1e-9)
                add(side.end, side.endNormal, step);
            // At a tip the skin has no single normal: take the facet's own middle.
            if (!isFlat && facet.size() == 3) {
                // The tip was added first if the side starts on the axis, and last if it ends
                // there.
                const std::size_t tip = side.start.x < 1e-9 ? 0 : 2;
                normals[tip] = Unit(normals[(tip + 1) % 3] + normals[(tip + 2) % 3]);
            }
            solid.AddFacet(std::move(facet), isFlat ? std::vector<Vec>{} : std::move(normals));
        }
    }
    return solid;
}

Solid MakeRod(double from, double to, double radius) {
    // The side from (0, to) back to (0, from) lies on the axis and is dropped, leaving the wall
    // and two discs.
    return MakeTurned({{0, from}, {radius, from}, {radius, to}, {0, to}});
}

Solid MakeTube(double innerRadius, double outerRadius, double length) {
    return MakeTurned({{innerRadius, 0}, {outerRadius, 0}, {outerRadius, length}, {innerRadius, length}});
}

// The middle line of a rod, its bends as short pieces.
static std::vector<Vec> RoundPath(const std::vector<Bend>& path, int pieces) {
    std::vector<Vec> points;
    for (std::size_t i = 0; i < path.size(); ++i) {
        const Vec place = path[i].place;
        // Inner points of the stretch from the previous place: with four pieces at 1/4, 1/2 and
        // 3/4, with one piece none. They are spaced between the places themselves, not between the
        // ends of the arcs.
        for (int piece = 1; i > 0 && piece < pieces; ++piece)
            points.push_back(Mix(path[i - 1].place, place, static_cast<double>(piece) / pieces));
        if (path[i].radius <= 0 || i == 0 || i + 1 == path.size()) {
            points.push_back(place);
            continue;
        }
        const Vec in = Unit(place - path[i - 1].place), out = Unit(path[i + 1].place - place);
        // Rounding can carry the dot product just past 1, where acos would give NaN.
        const double turn = std::acos(std::clamp(Dot(in, out), -1.0, 1.0));
        const Vec start = place - in * (path[i].radius * std::tan(turn / 2));
        // Square to the way in and within the plane of the bend, pointing to the arc's centre. It
        // has a direction only if the path really bends here.
        const Vec inward = Unit(out - in * Dot(in, out));
        const int steps = std::max(2, static_cast<int>(std::lround(CircleSides(path[i].radius) * turn / (2 * Pi))));
        for (int step = 0; step <= steps; ++step) {
            const double angle = turn * step / steps;
            points.push_back(start + in * (path[i].radius * std::sin(angle)) +
                             inward * (path[i].radius * (1 - std::cos(angle))));
        }
    }
    return points;
}

Solid MakePipe(const std::vector<Bend>& path, double radius, int pieces) {
    const std::vector<Vec> points = RoundPath(path, pieces);
    const int steps = CircleSides(radius);
    // Needs at least two points, the first two of them apart.
    const Placement first = Placement::Along(points[1] - points[0]);
    std::vector<Vec> ring(steps), normals(steps);
    for (int i = 0; i < steps; ++i) {
        const double angle = 2 * Pi * (i + 0.5) / steps;
        normals[i] = first.Direction({std::cos(angle), 0, -std::sin(angle)});
        ring[i] = points[0] + normals[i] * radius;
    }
    Solid solid;
    // The ring runs counter-clockwise seen from ahead, so the cap at the start takes it backwards
    // to face out; the cap at the end takes it as it is.
    std::vector<Vec> cap(ring.rbegin(), ring.rend());
    solid.AddFacet(cap);
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vec along = Unit(points[i + 1] - points[i]);
        const Vec after = i + 2 < points.size() ? Unit(points[i + 2] - points[i + 1]) : along;
        // The rod is mitred: its sides run on until they meet the plane half way between both directions.
        const Vec mitre = Unit(along + after);
        std::vector<Vec> nextRing(steps), nextNormals(steps);
        for (int k = 0; k < steps; ++k) {
            // Slides each point along the rod until it lies in the mitre plane through the next
            // point. Both stretches share this ring, so no gap opens at the bend. A path that
            // turns straight back would leave the plane undefined.
            nextRing[k] = ring[k] + along * (Dot(points[i + 1] - ring[k], mitre) / Dot(along, mitre));
            const Vec outward = nextRing[k] - points[i + 1];
            // Taking out the part along `mitre` keeps the normal within the plane of the ring.
            nextNormals[k] = Unit(outward - mitre * Dot(outward, mitre));
        }
        for (int k = 0; k < steps; ++k) {
            const int next = (k + 1) % steps;
            solid.AddFacet({ring[k], ring[next], nextRing[next], nextRing[k]},
                           {normals[k], normals[next], nextNormals[next], nextNormals[k]});
        }
        // Only now may the ring be replaced, since the facets above join the old one to the new.
        // After the last stretch it holds the end of the pipe.
        ring = std::move(nextRing);
        normals = std::move(nextNormals);
    }
    solid.AddFacet(ring);
    return solid;
}

std::vector<Corner> MakeGear(int teeth, double pitchRadius, double toothHeight) {
    std::vector<Corner> corners;
    const double foot = pitchRadius - toothHeight / 2, tip = pitchRadius + toothHeight / 2;
    for (int tooth = 0; tooth < teeth; ++tooth) {
        // A quarter of the pitch on each side at half height, wider at the foot.
        for (const auto& [radius, share] : {std::pair{foot, -0.36}, {tip, -0.14}, {tip, 0.14}, {foot, 0.36}}) {
            // Shares are parts of the pitch. With 8 teeth the pitch is 45 degrees, so a tooth
            // spans 16.2 degrees to each side at the foot and 6.3 at the tip.
            const double angle = 2 * Pi * (tooth + share) / teeth;
            corners.push_back({radius * std::cos(angle), radius * std::sin(angle)});
        }
    }
    return corners;
}

std::vector<Corner> MakeCross(double radius, double halfWidth) {
    const double r = radius, w = halfWidth;
    // Twelve corners, counter-clockwise from the lower end of the right arm. `halfWidth` must be
    // less than `radius`, or no arms stand out.
    return {{r, -w}, {r, w}, {w, w}, {w, r}, {-w, r}, {-w, w}, {-r, w}, {-r, -w}, {-w, -w}, {-w, -r}, {w, -r}, {w, -w}};
}
}
