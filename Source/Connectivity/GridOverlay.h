#pragma once
#include "Connectivity/ConnectionFieldPlanar.h"

// Two grids laid on one another: which cells meet, and what comes of it. The answers are those of TestConnection.
namespace PLOQ {
// The rule of two cells as they are occupied now.
int GetCellRule(const ConnectionPoint& cell, const ConnectionPoint& otherCell);

// How a grid lies on another one: turned by quarters from X to Z, its cell 0 in this column and row.
struct GridPlacement {
    int quarter, column, row;
};
// The pairs that hold are added to `indices`, unless that is null, even where other cells are in each other's way.
int OverlayGrids(const ConnectionFieldPlanar& base, const ConnectionFieldPlanar& other, const GridPlacement& placement,
                 ConnectionField::ConnectionIndices* indices);

// The same for a grid at any angle from X to Z, its cell 0 at x and z. Only cells that come to lie on one another
// count.
int OverlayGridsAtAngle(const ConnectionFieldPlanar& base, const ConnectionFieldPlanar& other, float angle, float x,
                        float z, ConnectionField::ConnectionIndices* indices);
}
