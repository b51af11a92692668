#include "Workshop/Triangulate.h"
#include <algorithm>
#include <map>

namespace PLOQ::Workshop {
namespace {
struct Flat {
    double x, y;
};
}

// Twice the area, positive when counter-clockwise.
static double Area(Flat a, Flat b, Flat c) {
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

// Clips ears off a polygon whose holes have been joined to it by bridges.
namespace {
class EarClipper {
public:
    EarClipper(const std::vector<Flat>& newPlaces, std::vector<int> newRing)
        : places(newPlaces), ring(std::move(newRing)) {
        const int count = static_cast<int>(ring.size());
        next.resize(count);
        previous.resize(count);
        for (int i = 0; i < count; ++i) {
            next[i] = (i + 1) % count;
            previous[i] = (i + count - 1) % count;
        }
        MakeGrid();
    }

    // Empty when the ring crosses itself.
    std::vector<Triangle> Clip() {
        std::vector<Triangle> triangles;
        int left = static_cast<int>(ring.size()), at = 0, sinceLastEar = 0;
        double leastArea = 1e-9;
        while (left > 2) {
            if (IsEar(at, leastArea)) {
                const int before = previous[at], after = next[at];
                triangles.push_back({ring[before], ring[at], ring[after]});
                next[before] = after;
                previous[after] = before;
                next[at] = -1;
                --left;
                sinceLastEar = 0;
                // Going on behind the new side keeps the triangles from becoming a fan.
                at = next[after];
            } else {
                at = next[at];
                if (++sinceLastEar > left) {
                    // Only corners on straight lines are left: they take flat triangles.
                    if (leastArea < 0)
                        return {};
                    leastArea = -1e-9;
                    sinceLastEar = 0;
                }
            }
        }
        return triangles;
    }

private:
    // The places lie in a grid, so that an ear is compared only with corners near it.
    void MakeGrid() {
        low = high = places[ring[0]];
        for (int index : ring) {
            low = {std::min(low.x, places[index].x), std::min(low.y, places[index].y)};
            high = {std::max(high.x, places[index].x), std::max(high.y, places[index].y)};
        }
        cellsAcross = std::clamp(static_cast<int>(std::sqrt(ring.size() / 4.0)), 1, 200);
        cells.resize(static_cast<std::size_t>(cellsAcross) * cellsAcross);
        for (int i = 0; i < static_cast<int>(ring.size()); ++i)
            cells[CellX(places[ring[i]].x) + cellsAcross * CellY(places[ring[i]].y)].push_back(i);
    }
    int CellX(double x) const { return CellOf(x - low.x, high.x - low.x); }
    int CellY(double y) const { return CellOf(y - low.y, high.y - low.y); }
    int CellOf(double offset, double size) const {
        return size > 0 ? std::clamp(static_cast<int>(offset / size * cellsAcross), 0, cellsAcross - 1) : 0;
    }

    bool IsEar(int at, double leastArea) const {
        const Flat a = places[ring[previous[at]]], b = places[ring[at]], c = places[ring[next[at]]];
        if (Area(a, b, c) <= leastArea)
            return false;
        const int x0 = CellX(std::min({a.x, b.x, c.x})), x1 = CellX(std::max({a.x, b.x, c.x}));
        const int y0 = CellY(std::min({a.y, b.y, c.y})), y1 = CellY(std::max({a.y, b.y, c.y}));
        for (int y = y0; y <= y1; ++y)
            for (int x = x0; x <= x1; ++x)
                for (int other : cells[x + cellsAcross * y])
                    if (next[other] >= 0 && Blocks(other, a, b, c))
                        return false;
        return true;
    }

    bool Blocks(int other, Flat a, Flat b, Flat c) const {
        const Flat p = places[ring[other]];
        const auto isSame = [](Flat f, Flat g) { return f.x == g.x && f.y == g.y; };
        if (isSame(p, a) || isSame(p, b) || isSame(p, c))
            return false; // the ear's own corners, or their twins at the other side of a bridge
        constexpr double slack = -1e-12;
        return Area(a, b, p) >= slack && Area(b, c, p) >= slack && Area(c, a, p) >= slack;
    }

    const std::vector<Flat>& places;
    std::vector<int> ring; // corner numbers; a bridge's ends stand in it twice
    std::vector<int> next, previous;
    Flat low{}, high{};
    int cellsAcross = 1;
    std::vector<std::vector<int>> cells;
};
}

// Joins a hole to the ring around it: from the hole's rightmost corner to the nearest corner that sees it. False when
// the hole lies outside.
static bool BridgeHole(const std::vector<Flat>& places, std::vector<int>& ring, const std::vector<int>& hole) {
    const std::size_t start =
        std::max_element(
            hole.begin(), hole.end(),
            [&](int a, int b) { return std::pair(places[a].x, places[a].y) < std::pair(places[b].x, places[b].y); }) -
        hole.begin();
    const Flat from = places[hole[start]];
    // Where the ray to the right first meets the ring.
    double nearest = 1e30;
    std::size_t candidate = ring.size();
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Flat a = places[ring[i]], b = places[ring[(i + 1) % ring.size()]];
        if (a.y > from.y || b.y < from.y || a.y == b.y) // the region lies left of a side that goes up
            continue;
        const double x = a.x + (b.x - a.x) * (from.y - a.y) / (b.y - a.y);
        if (x < from.x - 1e-12 || x >= nearest)
            continue;
        nearest = x;
        candidate = a.x > b.x ? i : (i + 1) % ring.size();
    }
    if (candidate == ring.size())
        return false;
    // A corner inside the triangle (hole corner, meeting point, candidate) hides the candidate; the one at the
    // smallest angle to the ray is free.
    const Flat meeting{nearest, from.y}, far = places[ring[candidate]];
    double bestSlope = 1e30, bestDistance = 1e30;
    const auto slopeOf = [&](Flat p) { return std::abs(p.y - from.y) / std::max(p.x - from.x, 1e-300); };
    std::size_t chosen = candidate;
    for (std::size_t i = 0; i < ring.size(); ++i) {
        const Flat p = places[ring[i]];
        if (p.x < from.x)
            continue;
        double s = Area(from, meeting, p), t = Area(meeting, far, p), u = Area(far, from, p);
        if (Area(from, meeting, far) < 0) {
            s = -s;
            t = -t;
            u = -u;
        }
        if (s < -1e-12 || t < -1e-12 || u < -1e-12)
            continue;
        // Of a corner that stands twice in the ring, the one whose inside holds the hole's corner.
        const Flat before = places[ring[(i + ring.size() - 1) % ring.size()]],
                   after = places[ring[(i + 1) % ring.size()]];
        const bool isConvex = Area(before, p, after) > 0;
        const bool seesLeft = Area(before, p, from) > -1e-12, seesRight = Area(p, after, from) > -1e-12;
        if (isConvex ? !(seesLeft && seesRight) : !(seesLeft || seesRight))
            continue;
        const double slope = slopeOf(p), distance = p.x - from.x;
        if (slope < bestSlope - 1e-12 || (slope < bestSlope + 1e-12 && distance < bestDistance)) {
            bestSlope = slope;
            bestDistance = distance;
            chosen = i;
        }
    }
    std::vector<int> bridge{ring[chosen]};
    for (std::size_t i = 0; i <= hole.size(); ++i)
        bridge.push_back(hole[(start + i) % hole.size()]);
    ring.insert(ring.begin() + static_cast<std::ptrdiff_t>(chosen), bridge.begin(), bridge.end());
    return true;
}

// Turns the shared side of two triangles where that makes the smallest angle larger.
static void FlipSlivers(const std::vector<Flat>& places, std::vector<Triangle>& triangles) {
    std::map<std::pair<int, int>, int> triangleOf; // by directed side
    for (int t = 0; t < static_cast<int>(triangles.size()); ++t)
        for (int i = 0; i < 3; ++i)
            triangleOf[{triangles[t][i], triangles[t][(i + 1) % 3]}] = t;
    std::vector<std::pair<int, int>> waiting;
    for (const auto& [side, t] : triangleOf)
        if (side.first < side.second)
            waiting.push_back(side);
    const auto third = [&](int t, int a, int b) {
        return triangles[t][0] != a && triangles[t][0] != b   ? triangles[t][0]
               : triangles[t][1] != a && triangles[t][1] != b ? triangles[t][1]
                                                              : triangles[t][2];
    };
    const auto cosineAt = [&](int tip, int a, int b) {
        const double ax = places[a].x - places[tip].x, ay = places[a].y - places[tip].y;
        const double bx = places[b].x - places[tip].x, by = places[b].y - places[tip].y;
        return (ax * bx + ay * by) / std::sqrt((ax * ax + ay * ay) * (bx * bx + by * by));
    };
    // Every turn makes the filling better, so this ends; the limit guards against rounding.
    for (std::size_t turns = 0; !waiting.empty() && turns < triangles.size() * 20; ++turns) {
        const auto [a, b] = waiting.back();
        waiting.pop_back();
        const auto left = triangleOf.find({a, b}), right = triangleOf.find({b, a});
        if (left == triangleOf.end() || right == triangleOf.end())
            continue;
        const int l = left->second, r = right->second, c = third(l, a, b), d = third(r, a, b);
        // Opposite angles of more than a half turn together.
        if (Area(places[d], places[b], places[c]) < 1e-9 || Area(places[c], places[a], places[d]) < 1e-9)
            continue;
        const double angles =
            std::acos(std::clamp(cosineAt(c, a, b), -1.0, 1.0)) + std::acos(std::clamp(cosineAt(d, a, b), -1.0, 1.0));
        const bool isFlat =
            Area(places[a], places[b], places[c]) < 1e-9 || Area(places[b], places[a], places[d]) < 1e-9;
        if (!isFlat && angles < Pi + 1e-6)
            continue;
        triangleOf.erase({a, b});
        triangleOf.erase({b, a});
        triangles[l] = {a, d, c};
        triangles[r] = {d, b, c};
        for (const int t : {l, r})
            for (int i = 0; i < 3; ++i)
                triangleOf[{triangles[t][i], triangles[t][(i + 1) % 3]}] = t;
        waiting.insert(waiting.end(), {{a, d}, {d, b}, {b, c}, {c, a}});
    }
}

std::vector<Triangle> Triangulate(const std::vector<std::vector<Vec>>& loops, Vec normal) {
    // Seen from the tip of the normal, x to the right and y up.
    const Placement face = Placement::Along(normal);
    std::vector<Flat> places;
    std::vector<std::vector<int>> rings;
    for (const std::vector<Vec>& loop : loops) {
        std::vector<int>& ring = rings.emplace_back();
        for (const Vec place : loop) {
            ring.push_back(static_cast<int>(places.size()));
            places.push_back({Dot(face.z, place), Dot(face.x, place)});
        }
    }
    std::vector<int> ring = rings[0];
    std::vector<std::vector<int>> holes(rings.begin() + 1, rings.end());
    const auto rightmost = [&](const std::vector<int>& hole) {
        double x = -1e30;
        for (int index : hole)
            x = std::max(x, places[index].x);
        return x;
    };
    std::stable_sort(holes.begin(), holes.end(),
                     [&](const auto& a, const auto& b) { return rightmost(a) > rightmost(b); });
    for (const std::vector<int>& hole : holes)
        if (!BridgeHole(places, ring, hole))
            return {};
    std::vector<Triangle> triangles = EarClipper(places, std::move(ring)).Clip();
    // Loops that cross each other can still be filled, but not with the area that they enclose.
    double area = 0, filled = 0;
    for (const std::vector<int>& loop : rings)
        for (std::size_t i = 0; i < loop.size(); ++i)
            area += Area({0, 0}, places[loop[i]], places[loop[(i + 1) % loop.size()]]);
    for (const Triangle& t : triangles)
        filled += std::abs(Area(places[t[0]], places[t[1]], places[t[2]]));
    if (std::abs(area - filled) > 1e-6 * (1 + area))
        return {};
    FlipSlivers(places, triangles);
    return triangles;
}
}
