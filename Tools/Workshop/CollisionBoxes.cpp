#include "Workshop/Design.h"
#include "Workshop/Shapes.h"
#include <algorithm>
#include <array>
#include <optional>

// The solid is cut into cells along its own faces, and into smaller ones where it is slanted or round. Then the boxes
// that cover most of the cells are picked, the largest first. Upright boxes leave steps under a slanted
// face, and nothing at all of a thin slanted wall: so each large slanted face also gets boxes that lie along it.
namespace PLOQ::Workshop {
// Flush bricks keep this distance on both sides; the physics adds a margin of 0.007 to each box.
static constexpr double Clearance = 0.01;
static constexpr std::size_t MostBoxes = 24, MostBoxesOfAFace = 3;

static std::vector<double> MakeCuts(const Solid& solid, int axis) {
    std::vector<double> faces, corners;
    for (const Polygon& polygon : solid.GetPolygons()) {
        if (std::abs(Axis(polygon.normal, axis)) > 1 - 1e-9) {
            faces.push_back(Axis(polygon.corners[0], axis));
        } else if (std::max({std::abs(polygon.normal.x), std::abs(polygon.normal.y), std::abs(polygon.normal.z)}) <
                   1 - 1e-9) {
            double low = 1e30, high = -1e30;
            for (const Vec corner : polygon.corners) {
                low = std::min(low, Axis(corner, axis));
                high = std::max(high, Axis(corner, axis));
            }
            const int steps = static_cast<int>(std::ceil((high - low) / 0.14));
            for (int i = 0; i <= steps; ++i)
                corners.push_back(low + (high - low) * i / std::max(steps, 1));
        }
    }
    std::sort(faces.begin(), faces.end());
    faces.erase(std::unique(faces.begin(), faces.end(), [](double a, double b) { return b - a < 1e-4; }), faces.end());
    std::vector<double> cuts = faces;
    std::sort(corners.begin(), corners.end());
    const Box bounds = solid.GetBounds();
    const double least = std::max(0.06, Axis(bounds.Size(), axis) / 28);
    const std::vector<double> ends{Axis(bounds.low, axis), Axis(bounds.high, axis)};
    for (const std::vector<double>& more : {ends, corners})
        for (double at : more)
            if (std::none_of(cuts.begin(), cuts.end(),
                             [&](double cut) { return std::abs(cut - at) < (&more == &ends ? 1e-4 : least); }))
                cuts.push_back(at);
    std::sort(cuts.begin(), cuts.end());
    return cuts;
}

namespace {
// From one cell to the one behind the last, along each axis.
using Range = std::array<int, 6>;

// Adds up a value over any range of cells in one go: each entry holds the sum from the first cell on.
template <class Value> class RangeSums {
public:
    template <class ValueOf> RangeSums(const std::array<int, 3>& newCounts, ValueOf valueOf) : counts(newCounts) {
        sums.resize(static_cast<std::size_t>(counts[0] + 1) * (counts[1] + 1) * (counts[2] + 1));
        for (int x = 0; x < counts[0]; ++x)
            for (int y = 0; y < counts[1]; ++y)
                for (int z = 0; z < counts[2]; ++z)
                    At(x + 1, y + 1, z + 1) = valueOf(x, y, z) + At(x, y + 1, z + 1) + At(x + 1, y, z + 1) +
                                              At(x + 1, y + 1, z) - At(x, y, z + 1) - At(x, y + 1, z) -
                                              At(x + 1, y, z) + At(x, y, z);
    }
    Value Over(const Range& r) const {
        return At(r[1], r[3], r[5]) - At(r[0], r[3], r[5]) - At(r[1], r[2], r[5]) - At(r[1], r[3], r[4]) +
               At(r[0], r[2], r[5]) + At(r[0], r[3], r[4]) + At(r[1], r[2], r[4]) - At(r[0], r[2], r[4]);
    }

private:
    Value& At(int x, int y, int z) {
        return sums[(static_cast<std::size_t>(x) * (counts[1] + 1) + y) * (counts[2] + 1) + z];
    }
    Value At(int x, int y, int z) const { return const_cast<RangeSums&>(*this).At(x, y, z); }

    std::array<int, 3> counts;
    std::vector<Value> sums;
};

class Cells {
public:
    explicit Cells(const Solid& solid) {
        for (int axis = 0; axis < 3; ++axis) {
            cuts[axis] = MakeCuts(solid, axis);
            counts[axis] = static_cast<int>(cuts[axis].size()) - 1;
        }
        const InsideTest test(solid);
        for (int x = 0; x < counts[0]; ++x)
            for (int y = 0; y < counts[1]; ++y)
                for (int z = 0; z < counts[2]; ++z)
                    isOpen.push_back(IsFilled(test, x, y, z));
        filled.emplace(counts, [&](int x, int y, int z) { return static_cast<int>(isOpen[Index(x, y, z)]); });
        total = OpenVolumes().Over({0, counts[0], 0, counts[1], 0, counts[2]});
    }

    // The box that covers most cells not covered yet; false when what is left isn't worth a box.
    bool TakeLargest(Box& box) {
        const RangeSums<double> open = OpenVolumes();
        double best = 0;
        Range bestRange{};
        for (int x = 0; x < counts[0]; ++x)
            for (int y = 0; y < counts[1]; ++y)
                for (int z = 0; z < counts[2]; ++z)
                    for (int order = 0; order < 6 && isOpen[Index(x, y, z)]; ++order) {
                        const Range range = Grow({x, x + 1, y, y + 1, z, z + 1}, order);
                        const double gain = open.Over(range);
                        if (gain > best * (1 + 1e-9)) {
                            best = gain;
                            bestRange = range;
                        }
                    }
        if (best <= total * 0.008)
            return false;
        for (int x = bestRange[0]; x < bestRange[1]; ++x)
            for (int y = bestRange[2]; y < bestRange[3]; ++y)
                for (int z = bestRange[4]; z < bestRange[5]; ++z)
                    isOpen[Index(x, y, z)] = false;
        for (int axis = 0; axis < 3; ++axis) {
            Axis(box.low, axis) = cuts[axis][bestRange[axis * 2]];
            Axis(box.high, axis) = cuts[axis][bestRange[axis * 2 + 1]];
        }
        return true;
    }

private:
    std::size_t Index(int x, int y, int z) const {
        return (static_cast<std::size_t>(x) * counts[1] + y) * counts[2] + z;
    }

    bool IsFilled(const InsideTest& test, int x, int y, int z) const {
        const int at[] = {x, y, z};
        for (int probe = 0; probe < 9; ++probe) { // all corners and the middle
            Vec place;
            for (int axis = 0; axis < 3; ++axis) {
                const double low = cuts[axis][at[axis]], high = cuts[axis][at[axis] + 1];
                const double inset = std::min(0.004, (high - low) / 4);
                Axis(place, axis) = probe == 8 ? (low + high) / 2 : probe >> axis & 1 ? high - inset : low + inset;
            }
            if (!test.IsInside(place))
                return false;
        }
        return true;
    }

    RangeSums<double> OpenVolumes() const {
        return {counts, [&](int x, int y, int z) {
                    return isOpen[Index(x, y, z)] ? (cuts[0][x + 1] - cuts[0][x]) * (cuts[1][y + 1] - cuts[1][y]) *
                                                        (cuts[2][z + 1] - cuts[2][z])
                                                  : 0;
                }};
    }

    // As far as the body goes along one axis, both ways, then along the next.
    Range Grow(Range range, int order) const {
        static constexpr int orders[6][3] = {{0, 1, 2}, {0, 2, 1}, {1, 0, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}};
        for (const int axis : orders[order]) {
            const int low = axis * 2, high = low + 1;
            int layer = 1; // cells in a layer across the axis
            for (int other = 0; other < 3; ++other)
                layer *= other == axis ? 1 : range[other * 2 + 1] - range[other * 2];
            const auto isFull = [&](int at) {
                Range slice = range;
                slice[low] = at;
                slice[high] = at + 1;
                return filled->Over(slice) == layer;
            };
            while (range[low] > 0 && isFull(range[low] - 1))
                --range[low];
            while (range[high] < counts[axis] && isFull(range[high]))
                ++range[high];
        }
        return range;
    }

    std::vector<double> cuts[3];
    std::array<int, 3> counts;
    std::optional<RangeSums<int>> filled;
    std::vector<bool> isOpen; // filled, and not yet covered
    double total = 0;
};
}

// `solid` is seen from the frame.
static void AddBoxes(const Solid& solid, const Placement& frame, std::size_t most,
                     std::vector<CollisionVolume>& volumes) {
    if (solid.IsEmpty())
        return;
    const std::size_t end = volumes.size() + most;
    Cells cells(solid);
    for (Box box; volumes.size() < end && cells.TakeLargest(box);) {
        const Vec half = box.Size() * 0.5 - Vec{Clearance, Clearance, Clearance};
        if (half.x > 0.005 && half.y > 0.005 && half.z > 0.005)
            volumes.push_back({CollisionVolume::Kind::Box, half, frame * Placement::At(box.Centre())});
    }
}

namespace {
struct SlantedFace {
    Placement frame; // y is the normal, and x runs along one of the design's axes
    double distance;
    Box extent; // seen from the frame
};
}

static std::vector<SlantedFace> FindSlantedFaces(const Solid& solid) {
    std::vector<SlantedFace> faces;
    for (const Polygon& polygon : solid.GetPolygons()) {
        const Vec normal = polygon.normal;
        std::vector<Vec> axesInFace{Right, Up, Front};
        std::erase_if(axesInFace, [&](Vec axis) { return std::abs(Dot(axis, normal)) > 1e-9; });
        if (axesInFace.size() != 1 || !polygon.facet->normals.empty())
            continue;
        auto face = std::find_if(faces.begin(), faces.end(), [&](const SlantedFace& known) {
            return Length(known.frame.y - normal) < 1e-6 && std::abs(known.distance - polygon.distance) < 1e-6;
        });
        if (face == faces.end())
            face =
                faces.insert(face, {{axesInFace[0], normal, Cross(axesInFace[0], normal), {}}, polygon.distance, {}});
        for (const Vec corner : polygon.corners)
            face->extent.Add(face->frame.Inverse().Point(corner));
    }
    constexpr double narrowest = 0.4;
    std::erase_if(faces, [](const SlantedFace& face) {
        return std::min(face.extent.Size().x, face.extent.Size().z) < narrowest;
    });
    return faces;
}

std::vector<CollisionVolume> MakeCollisionBoxes(const Solid& solid) {
    std::vector<CollisionVolume> volumes;
    AddBoxes(solid, {}, MostBoxes, volumes);
    for (const SlantedFace& face : FindSlantedFaces(solid)) {
        constexpr double thickness = 0.07; // less than any wall
        const Solid layer = MakeBox(face.extent.low - Up * thickness, face.extent.high);
        AddBoxes(layer - (layer - solid.Placed(face.frame.Inverse())), face.frame, MostBoxesOfAFace, volumes);
    }
    return volumes;
}
}
