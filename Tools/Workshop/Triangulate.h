#pragma once
#include "Workshop/Vec.h"
#include <array>
#include <vector>

namespace PLOQ::Workshop {
using Triangle = std::array<int, 3>;

// Fills a flat face: its outer loop counter-clockwise seen from the tip of `normal`, then its holes clockwise. Numbers
// the corners through all loops. Uses no other corners, and prefers stout triangles to slivers. Empty when the loops
// cross themselves or each other.
std::vector<Triangle> Triangulate(const std::vector<std::vector<Vec>>& loops, Vec normal);
}
