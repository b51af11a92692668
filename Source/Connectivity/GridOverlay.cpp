#include "Connectivity/GridOverlay.h"
#include "Connectivity/RoundToMultiple.h"
#include <algorithm>

namespace PLOQ {
static constexpr float Pitch = ConnectionFieldPlanar::Pitch;

int GetCellRule(const ConnectionPoint& cell, const ConnectionPoint& otherCell) {
    const int rule = PlanarConnectionRules[cell.type][otherCell.type];
    if (ConnectionField::Connects(rule) && (cell.IsUsedUp() || otherCell.IsUsedUp()))
        return ConnectionField::Blocked;
    return rule;
}

namespace {
// Takes pairs of cells into one rule for all of them.
class PairCollector {
public:
    PairCollector(const ConnectionFieldPlanar& base, const ConnectionFieldPlanar& other,
                  ConnectionField::ConnectionIndices* connected)
        : cells(base.GetCells().Data()), otherCells(other.GetCells().Data()), indices(connected) {}

    // False when there is no need to look at others: the pair blocks, and nobody asks which ones hold.
    bool Add(int cell, int otherCell) {
        const int pair = GetCellRule(cells[cell], otherCells[otherCell]);
        if (pair == ConnectionField::Unrelated)
            return true;
        if (pair == ConnectionField::Blocked) {
            isBlocked = true;
            return indices != nullptr;
        }
        // One pair that can turn leaves the brick free to turn; two of them hold it.
        const bool isOnlyOne = rule == ConnectionField::Unrelated;
        rule = isOnlyOne ? pair : ConnectionField::Rigid;
        if (indices)
            indices->PushBack({cell, otherCell});
        return true;
    }
    int GetRule() const { return isBlocked ? ConnectionField::Blocked : rule; }

private:
    const ConnectionPoint *cells, *otherCells;
    ConnectionField::ConnectionIndices* indices;
    int rule = ConnectionField::Unrelated;
    bool isBlocked = false;
};
}

int OverlayGrids(const ConnectionFieldPlanar& base, const ConnectionFieldPlanar& other, const GridPlacement& placement,
                 ConnectionField::ConnectionIndices* indices) {
    // For each quarter: how far the other grid reaches from its cell 0 over this one, and how far apart its own cells
    // are in its list when they meet neighbours here, in X and in Z.
    const int w = other.GetWidth(), h = other.GetHeight(), pitch = w + 1;
    const struct {
        int reachX, reachZ, stepX, stepZ;
    } quarters[] = {{w, h, 1, pitch}, {-h, w, -pitch, 1}, {-w, -h, -1, -pitch}, {h, -w, pitch, -1}};
    const auto& turned = quarters[placement.quarter];
    const int firstColumn = std::max(0, placement.column + std::min(0, turned.reachX));
    const int lastColumn = std::min(base.GetWidth(), placement.column + std::max(0, turned.reachX));
    const int firstRow = std::max(0, placement.row + std::min(0, turned.reachZ));
    const int lastRow = std::min(base.GetHeight(), placement.row + std::max(0, turned.reachZ));
    if (firstColumn >= lastColumn || firstRow >= lastRow)
        return ConnectionField::Unrelated; // they touch along an edge at most

    PairCollector pairs(base, other, indices);
    for (int row = firstRow; row <= lastRow; ++row) {
        int cell = base.GetCellIndex(firstColumn, row);
        int otherCell = (firstColumn - placement.column) * turned.stepX + (row - placement.row) * turned.stepZ;
        for (int column = firstColumn; column <= lastColumn; ++column, ++cell, otherCell += turned.stepX)
            if (!pairs.Add(cell, otherCell))
                return ConnectionField::Blocked;
    }
    return pairs.GetRule();
}

int OverlayGridsAtAngle(const ConnectionFieldPlanar& base, const ConnectionFieldPlanar& other, float angle, float x,
                        float z, ConnectionField::ConnectionIndices* indices) {
    float sine, cosine;
    SinCos(angle, sine, cosine);
    PairCollector pairs(base, other, indices);
    int otherCell = 0;
    for (int row = 0; row <= other.GetHeight(); ++row)
        for (int column = 0; column <= other.GetWidth(); ++column, ++otherCell) {
            const float cellX = x + Pitch * (column * cosine - row * sine);
            const float cellZ = z + Pitch * (column * sine + row * cosine);
            const float onColumn = RoundToNearest(cellX / Pitch), onRow = RoundToNearest(cellZ / Pitch);
            const bool isInside =
                onColumn >= 0 && onColumn <= base.GetWidth() && onRow >= 0 && onRow <= base.GetHeight();
            // The distance, not that along each axis: the two grids' axes differ, and both must see the same cells
            // meet.
            const float besideX = cellX - onColumn * Pitch, besideZ = cellZ - onRow * Pitch;
            if (!isInside || besideX * besideX + besideZ * besideZ > 0.01f)
                continue;
            if (!pairs.Add(base.GetCellIndex(static_cast<int>(onColumn), static_cast<int>(onRow)), otherCell))
                return ConnectionField::Blocked;
        }
    return pairs.GetRule();
}
}
