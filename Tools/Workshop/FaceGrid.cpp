#include "Workshop/FaceGrid.h"
#include "Workshop/Fittings.h"
#include <algorithm>
#include <set>

namespace PLOQ::Workshop {
FaceGrid::FaceGrid(Step& step) : columns(step.Whole()), rows(step.Whole()) {
    if (columns < 1 || rows < 1 || columns > 100 || rows > 100)
        step.Fail("a face has 1 to 100 knobs each way");
    for (const std::string& row : SplitText(step.Option("only", std::string()), '/'))
        for (char place : row)
            isThere.push_back(place == '1');
    if (!isThere.empty() && static_cast<int>(isThere.size()) != columns * rows)
        step.Fail("\"only\" must name every place of every row");
}

FaceGrid FaceGrid::InCircle(int knobs, double radius) {
    FaceGrid grid(knobs, knobs);
    const double middle = (knobs - 1) * Knob / 2;
    for (int row = 0; row < knobs; ++row)
        for (int column = 0; column < knobs; ++column)
            grid.isThere.push_back(std::hypot(column * Knob - middle, row * Knob - middle) < radius);
    return grid;
}

bool FaceGrid::Has(int column, int row) const {
    return column >= 0 && row >= 0 && column < columns && row < rows &&
           (isThere.empty() || isThere[static_cast<std::size_t>(row) * columns + column]);
}

bool FaceGrid::IsWhole() const {
    return std::find(isThere.begin(), isThere.end(), false) == isThere.end();
}

std::uint32_t FaceGrid::GetCell(int column, int row) const {
    return static_cast<std::uint32_t>((2 * row + 1) * (2 * columns + 1) + 2 * column + 1);
}

static bool IsUnderside(FaceKind kind) {
    return kind == FaceKind::Underside || kind == FaceKind::OpenUnderside;
}

// The cells of those places where one can look in between this brick and the one that it is joined with. Knobs have
// them where the body doesn't fill the square around them: the hollow of a square brick hangs over there.
static std::set<std::uint32_t> FindOpenCells(const Workbench& bench, const FaceGrid& grid, const Placement& first,
                                             FaceKind kind) {
    std::set<std::uint32_t> open;
    if (kind == FaceKind::Underside)
        return open;
    const InsideTest body(bench.design.skin);
    const auto fillsSquare = [&](int column, int row) {
        for (const double x : {-0.39, 0.39})
            for (const double z : {-0.39, 0.39})
                if (!body.IsInside((bench.frame * first).Point({column * Knob + x, -0.01, row * Knob + z})))
                    return false;
        return true;
    };
    for (int row = 0; row < grid.rows; ++row)
        for (int column = 0; column < grid.columns; ++column)
            if (grid.Has(column, row) && (kind == FaceKind::OpenUnderside || !fillsSquare(column, row)))
                open.insert(grid.GetCell(column, row));
    return open;
}

// The grid is twice as fine as the knobs: they stand where x and z are both odd. A cell is "type:capacity", with flags
// and the number of its surface where it has any.
static std::string CellText(const FaceGrid& grid, int x, int z, FaceKind kind, bool isOpen) {
    // How many of the places around it are there: itself, the two beside a side, the four around a corner.
    int around = 0, possible = 0;
    for (int column = (x - 1) / 2 - (x == 0); column <= x / 2; ++column)
        for (int row = (z - 1) / 2 - (z == 0); row <= z / 2; ++row) {
            ++possible;
            around += grid.Has(column, row);
        }
    if (around == 0)
        return "29:0";
    const bool isPlace = x % 2 == 1 && z % 2 == 1, isCorner = x % 2 == 0 && z % 2 == 0;
    if (isPlace) {
        constexpr int openFlag = 2, hollowFlag = 4;
        const int flags = (isOpen ? openFlag : 0) | (kind == FaceKind::HollowKnobs ? hollowFlag : 0);
        return (IsUnderside(kind) ? "15:4" : "0:4") + (flags != 0 ? ":" + std::to_string(flags) + ":0" : "");
    }
    if (IsUnderside(kind))
        return around < possible ? "22:4" : isCorner ? "7:4" : "23:4";
    return isCorner ? "18:" + std::to_string(around) : "23:4";
}

std::uint32_t ConnectFace(Workbench& bench, const FaceGrid& grid, const Placement& first, FaceKind kind) {
    static constexpr Vec firstCorner{-0.4, 0, -0.4};
    const int width = grid.columns * 2, height = grid.rows * 2;
    const std::set<std::uint32_t> open = FindOpenCells(bench, grid, first, kind);
    const bool isCustom = kind == FaceKind::HollowKnobs || !grid.IsWhole() || !open.empty();
    std::string type = IsUnderside(kind) ? "22" : "23", cells;
    if (!isCustom) {
        const bool isRow = grid.columns == 1 || grid.rows == 1, isSingle = grid.columns * grid.rows == 1;
        type = kind == FaceKind::Knobs ? "3" : isSingle ? "20" : isRow ? "14" : "12";
    }
    for (int z = 0; z <= height && isCustom; ++z)
        for (int x = 0; x <= width; ++x)
            cells += (cells.empty() ? "" : ",") + CellText(grid, x, z, kind, open.contains(z * (width + 1) + x));
    const Workbench::Attributes attributes{
        {"type", type}, {"width", std::to_string(width)}, {"height", std::to_string(height)}};
    bench.Connect(isCustom ? "Custom2DField" : "Simple2DField", first * Placement::At(firstCorner), attributes, cells,
                  {grid.columns * Knob / 2, 0, grid.rows * Knob / 2});
    return static_cast<std::uint32_t>(bench.design.bones.front().connections.size()) - 1;
}
}
