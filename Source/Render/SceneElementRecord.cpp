/*
 * Reads the list of pieces from the extra data of a mesh, adding up their counts to find where
 * each one starts, and answers none at all as soon as one record doesn't fit.
 */
#include "Render/SceneElementRecord.h"
#include <cstring>
#include <span>

namespace PLOQ {
// Whether it is whole triangles of the mesh, made of its own vertices.
static bool Fits(const GeometryPiece& piece, const BrickGeometry& geometry) {
    // Earlier pieces have passed this test, so the subtractions can't go below 0. A vertex below
    // firstVertex wraps to a huge number, so one comparison checks both ends.
    return piece.vertexCount <= geometry.GetVertexCount() - piece.firstVertex &&
           piece.indexCount <= geometry.GetIndexCount() - piece.firstIndex && piece.indexCount % 3 == 0 &&
           std::ranges::all_of(std::span(geometry.indices).subspan(piece.firstIndex, piece.indexCount),
                               [&](std::uint32_t vertex) { return vertex - piece.firstVertex < piece.vertexCount; });
}

BasicArray<GeometryPiece> ReadGeometryPieces(const BrickGeometry& geometry) {
    constexpr std::uint32_t piecesMark = 1;
    constexpr std::size_t headSize = 5;
    BasicArray<std::uint32_t> numbers;
    numbers.Resize(geometry.extraData.Size() / sizeof(std::uint32_t));
    if (geometry.extraValue != piecesMark || numbers.IsEmpty())
        return {};
    std::memcpy(numbers.Data(), geometry.extraData.Data(), numbers.Size() * sizeof(std::uint32_t));

    BasicArray<GeometryPiece> pieces;
    unsigned vertex = 0, index = 0;
    for (std::span<const std::uint32_t> rest = numbers; !rest.empty(); rest = rest.subspan(headSize + rest[4])) {
        if (rest.size() < headSize || rest[4] > rest.size() - headSize)
            return {};
        // A record is kinds, vertex count, index count, clip object and number of cells, then the
        // cells. After 1, 24, 36, 0, 2, 5, 6 the next piece starts at vertex 24 and index 36.
        GeometryPiece piece{rest[0], vertex, rest[1], index, rest[2], nullptr, {}};
        if (!Fits(piece, geometry))
            return {};
        if (rest[4] > 0)
            piece.clipGroups.Resize(1);
        for (const std::uint32_t cell : rest.subspan(headSize, rest[4]))
            piece.clipGroups.Front().PushBack({rest[3], static_cast<int>(cell), 0});
        vertex += piece.vertexCount;
        index += piece.indexCount;
        pieces.PushBack(std::move(piece));
    }
    // Triangles outside all pieces would go missing, so the list counts only if it covers every
    // index.
    return index == geometry.GetIndexCount() ? pieces : BasicArray<GeometryPiece>();
}
}
