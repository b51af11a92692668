#pragma once
#include "Connectivity/ConnectionFieldPlanar.h"

namespace PLOQ {
// Beside a cell of this partner kind one can look in between two bricks, so that neither covers anything of the other
// there; see "Pieces" in Content/README.md.
inline constexpr unsigned OpenCellKind = 2;

inline bool IsOpenCell(const ConnectionPoint& cell) {
    return (cell.flags & ConnectionPoint::PartnerKind) == OpenCellKind;
}
}
