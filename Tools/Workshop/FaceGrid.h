#pragma once
#include "Workshop/Workbench.h"

namespace PLOQ::Workshop {
// The knobs of a face, or the places for knobs on its lower side. Mostly all of a rectangle, else some of it.
struct FaceGrid {
    int columns = 1, rows = 1;
    std::vector<bool> isThere; // row by row; empty stands for all

    FaceGrid(int newColumns, int newRows) : columns(newColumns), rows(newRows) {}
    // "3 2", with only=111/110 for some of them.
    explicit FaceGrid(Step&);
    // Those of a square whose middles lie within the radius around its middle.
    static FaceGrid InCircle(int knobs, double radius);

    bool Has(int column, int row) const;
    bool IsWhole() const;
    // The number of that place among the cells of its connection.
    std::uint32_t GetCell(int column, int row) const;
};

// Their connection, by the first place of the rectangle, the face looking along y. Hollow knobs let bars in.
// Answers its number among the connections of a design that doesn't bend. Knobs come after the body that they stand on.
// An open underside lacks a wall, or its hollow is wider than its places, so that one sees the knobs in it.
enum class FaceKind { Knobs, HollowKnobs, Underside, OpenUnderside };
std::uint32_t ConnectFace(Workbench&, const FaceGrid&, const Placement& first, FaceKind);
}
