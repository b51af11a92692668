/*
 * Splits the closed skin of a design into a body and its pieces, such as knobs and tubes, each a
 * range of its own in one mesh. MakeDrawnMeshes builds the body without pieces, SortTriangles
 * finds each piece's triangles in the whole skin by the cylinders it lies in, and TriangleCopier
 * appends them behind the body. Ranges are stored as counts, so they must be pushed in the order
 * in which their vertices and indices follow each other.
 */
#include "Workshop/Pieces.h"
#include "Workshop/Design.h"
#include <algorithm>

namespace PLOQ::Workshop {
// Not what lies under its foot: that is the body's.
static bool Holds(const Piece::Cylinder& cylinder, const Mesh& mesh, std::size_t firstIndex) {
    constexpr double margin = 1e-4;
    double highest = 0;
    for (std::size_t corner = 0; corner < 3; ++corner) {
        const Vec offset = mesh.positions[mesh.indices[firstIndex + corner]] - cylinder.foot;
        const double height = Dot(offset, cylinder.direction), radius = cylinder.radius + margin;
        // Pythagoras gives the squared distance from the axis, which holds only while `direction`
        // has length 1.
        if (height < -margin || height > cylinder.height + margin ||
            Dot(offset, offset) - height * height > radius * radius)
            return false;
        highest = std::max(highest, height);
    }
    // A triangle flat on the foot has all heights near 0 and is refused; one with heights 0, 0 and
    // 0.2 is a side and is kept.
    return highest > margin;
}

// For each piece the first indices of its triangles.
static std::vector<std::vector<std::size_t>> SortTriangles(const std::vector<Piece>& pieces, const Mesh& whole) {
    std::vector<std::vector<std::size_t>> triangles(pieces.size());
    // Neighbours in the mesh are mostly of one piece.
    std::size_t last = 0;
    for (std::size_t first = 0; first < whole.indices.size(); first += 3)
        for (std::size_t step = 0; step < pieces.size(); ++step) {
            // Starts at the piece that took the last triangle and wraps round, so each piece is
            // tried once. A triangle that none holds is left out here.
            const std::size_t piece = (last + step) % pieces.size();
            if (std::ranges::any_of(pieces[piece].cylinders,
                                    [&](const auto& one) { return Holds(one, whole, first); })) {
                triangles[last = piece].push_back(first);
                break;
            }
        }
    return triangles;
}

namespace {
// Copies triangles from one mesh to the end of another.
class TriangleCopier {
public:
    TriangleCopier(const Mesh& from, Mesh& to) : source(from), target(to) {}

    // With vertices of their own.
    Mesh::Range Copy(const std::vector<std::size_t>& triangles) {
        const std::size_t firstVertex = target.positions.size(), firstIndex = target.indices.size();
        // Made anew for each call, so no two ranges share a vertex; `edgeGroups` lives as long as
        // the copier, so ranges do share edge groups.
        std::map<std::uint32_t, std::uint32_t> vertices;
        for (const std::size_t first : triangles)
            for (std::size_t index = first; index < first + 3; ++index) {
                // The size is read before anything is pushed and is thus the index the new vertex
                // will get. For a known vertex emplace changes nothing and returns the earlier
                // index.
                const auto [vertex, isNew] = vertices.emplace(source.indices[index], target.positions.size());
                if (isNew) {
                    target.positions.push_back(source.positions[vertex->first]);
                    target.normals.push_back(source.normals[vertex->first]);
                }
                target.indices.push_back(vertex->second);
                target.edgeEntries.push_back(CopyEdgeGroup(source.edgeEntries[index]));
            }
        return {target.positions.size() - firstVertex, target.indices.size() - firstIndex};
    }

private:
    std::uint32_t CopyEdgeGroup(std::uint32_t entry) {
        // An entry is the offset of a group's first float, not the group's number, hence the plain
        // size as the new one.
        const auto [group, isNew] = edgeGroups.emplace(entry, target.edges.size());
        if (isNew)
            target.edges.insert(target.edges.end(), &source.edges[entry], &source.edges[entry] + 16);
        return group->second;
    }

    const Mesh& source;
    Mesh& target;
    std::map<std::uint32_t, std::uint32_t> edgeGroups;
};
}

std::vector<Mesh> MakeDrawnMeshes(const Design& design, const Skin& whole) {
    // What bends is always drawn whole.
    if (design.pieces.empty() || design.bones.size() > 1)
        return whole.surfaces;
    std::vector<Mesh> meshes = MakeSkin(design.skin.GetPolygons()).surfaces;
    Mesh& body = meshes.front();
    // Must come before the first copy, while the mesh still holds the body alone. The range at i +
    // 1 then belongs to piece i, even if that piece got no triangles.
    body.ranges.push_back({body.positions.size(), body.indices.size()});
    TriangleCopier copier(whole.surfaces.front(), body);
    const InsideTest skin(design.skin);
    const auto triangles = SortTriangles(design.pieces, whole.surfaces.front());
    for (std::size_t piece = 0; piece < triangles.size(); ++piece) {
        body.ranges.push_back(copier.Copy(triangles[piece]));
        // Through a hole in the body, one looks into a tube from above.
        body.ranges.back().isAlwaysSeen = std::ranges::any_of(design.pieces[piece].cylinders, [&](const auto& one) {
            // Looks 0.01 below the foot: if that point is not inside the body's skin, the piece
            // stands over an opening.
            return !skin.IsInside(one.foot - one.direction * 0.01);
        });
    }
    return meshes;
}
}
