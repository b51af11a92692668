#include "Workshop/Design.h"
#include <algorithm>
#include <array>

// The solid is cut into cells along its own faces, and into smaller ones where it is slanted or round. Then the boxes
// that cover most of the cells are picked, the largest first.
namespace PLOQ::Workshop {
// Flush bricks keep this distance on both sides; the physics adds a margin of 0.007 to each box.
static constexpr double Clearance = 0.01;
static constexpr std::size_t MostBoxes = 24;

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
class Cells {
public:
    explicit Cells(const Solid& solid) {
        for (int axis = 0; axis < 3; ++axis) {
            cuts[axis] = MakeCuts(solid, axis);
            counts[axis] = static_cast<int>(cuts[axis].size()) - 1;
        }
        const InsideTest test(solid);
        inside.resize(static_cast<std::size_t>(counts[0]) * counts[1] * counts[2]);
        for (int x = 0; x < counts[0]; ++x)
            for (int y = 0; y < counts[1]; ++y)
                for (int z = 0; z < counts[2]; ++z)
                    inside[Index(x, y, z)] = IsFilled(test, x, y, z);
        open = inside;
        total = OpenVolume(std::array{0, counts[0], 0, counts[1], 0, counts[2]}.data());
    }

    // The box that covers most cells not covered yet; false when what is left isn't worth a box.
    bool TakeLargest(Box& box) {
        double best = 0;
        int bestRange[6] = {};
        for (int x = 0; x < counts[0]; ++x)
            for (int y = 0; y < counts[1]; ++y)
                for (int z = 0; z < counts[2]; ++z)
                    for (int order = 0; order < 6 && open[Index(x, y, z)]; ++order) {
                        int range[6] = {x, x + 1, y, y + 1, z, z + 1};
                        Grow(range, order);
                        const double gain = OpenVolume(range);
                        if (gain > best * (1 + 1e-9)) {
                            best = gain;
                            std::copy(range, range + 6, bestRange);
                        }
                    }
        if (best <= total * 0.008)
            return false;
        ForEach(bestRange, [&](std::size_t index, double) { open[index] = false; });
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
        for (int probe = 0; probe < 9; ++probe) { // the middle and all corners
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
    template <class Visit> void ForEach(const int* range, Visit visit) const {
        for (int x = range[0]; x < range[1]; ++x)
            for (int y = range[2]; y < range[3]; ++y)
                for (int z = range[4]; z < range[5]; ++z)
                    visit(Index(x, y, z), (cuts[0][x + 1] - cuts[0][x]) * (cuts[1][y + 1] - cuts[1][y]) *
                                              (cuts[2][z + 1] - cuts[2][z]));
    }
    double OpenVolume(const int* range) const {
        double sum = 0;
        ForEach(range, [&](std::size_t index, double volume) { sum += open[index] ? volume : 0; });
        return sum;
    }
    // As far as it goes along one axis, both ways, then the next.
    void Grow(int* range, int order) const {
        static constexpr int orders[6][3] = {
            {0, 1, 2},
            {0, 2, 1},
            {1, 0, 2},
            {1, 2, 0},
            {2, 0, 1},
            {2, 1, 0}
        };
        for (const int axis : orders[order]) {
            int slice[6];
            const auto canTake = [&](int at) {
                std::copy(range, range + 6, slice);
                slice[axis * 2] = at;
                slice[axis * 2 + 1] = at + 1;
                bool isFilled = true;
                ForEach(slice, [&](std::size_t index, double) { isFilled &= static_cast<bool>(inside[index]); });
                return isFilled;
            };
            while (range[axis * 2] > 0 && canTake(range[axis * 2] - 1))
                --range[axis * 2];
            while (range[axis * 2 + 1] < counts[axis] && canTake(range[axis * 2 + 1]))
                ++range[axis * 2 + 1];
        }
    }

    std::vector<double> cuts[3];
    int counts[3];
    std::vector<char> inside, open;
    double total = 0;
};
}

std::vector<CollisionVolume> MakeCollisionBoxes(const Solid& solid) {
    std::vector<CollisionVolume> volumes;
    if (solid.IsEmpty())
        return volumes;
    Cells cells(solid);
    for (Box box; volumes.size() < MostBoxes && cells.TakeLargest(box);) {
        const Vec half = box.Size() * 0.5 - Vec{Clearance, Clearance, Clearance};
        if (half.x > 0.005 && half.y > 0.005 && half.z > 0.005)
            volumes.push_back({CollisionVolume::Kind::Box, half, Placement::At(box.Centre())});
    }
    return volumes;
}
}
