#pragma once
#include "Workshop/Solid.h"
#include <array>
#include <cstdint>
#include <string>

namespace PLOQ::Workshop {
// How far from an edge its record in the table of edges reaches; see "Round edges" in Content/README.md.
inline constexpr double EdgeReach = 0.05;

// The triangles of one surface, as they go into a geometry file.
struct Mesh {
    std::vector<Vec> positions, normals;
    std::vector<std::array<float, 2>> textureCoordinates; // empty for the body
    std::vector<std::uint32_t> indices;
    std::vector<float> edges;               // groups of sixteen
    std::vector<std::uint32_t> edgeEntries; // one an index: where its group begins
    // One behind another: the body itself, then the design's pieces. None for a mesh that is drawn as a whole.
    struct Range {
        std::size_t vertexCount, indexCount;
        bool isAlwaysSeen = false;
    };
    std::vector<Range> ranges;

    bool IsEmpty() const { return indices.empty(); }
};

// The whole skin of a design: fragments that cuts have left are joined again, neighbours share all their corners.
struct Skin {
    std::vector<Mesh> surfaces;              // the body, then the surfaces that take a decoration
    std::vector<std::vector<Vec>> edgeLines; // along the sharp edges
    std::vector<std::string> faults;         // places where the skin is open
    double volume = 0;
    Vec centreOfMass;
    double inertia[3][3] = {}; // about the centre of mass, for a density of 1
};
Skin MakeSkin(const std::vector<Polygon>&);
}
