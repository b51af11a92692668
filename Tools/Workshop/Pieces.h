#pragma once
#include "Workshop/Skin.h"

namespace PLOQ::Workshop {
struct Design;

// A knob, or the tubes of an underside: what the program leaves out while other bricks cover it. See "Pieces" in
// Content/README.md.
struct Piece {
    enum Kind : std::uint32_t { Knob = 1, Body = 2, Tubes = 4, HollowKnob = 8 };
    // It lies within these, each of which stands with its foot on the body.
    struct Cylinder {
        Vec foot, direction;
        double radius, height;
    };

    Kind kind = Body;
    std::vector<Cylinder> cylinders;
    // It is out of sight when all these cells of the design's connection number `connection` are taken.
    std::uint32_t connection = 0;
    std::vector<std::uint32_t> cells;
};

// The meshes of a design as they are drawn: the skin without holes where knobs and tubes stand, and behind it in the
// body's mesh these themselves. `whole` is its closed skin with all of them.
std::vector<Mesh> MakeDrawnMeshes(const Design&, const Skin& whole);
}
