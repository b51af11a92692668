/*
 * Copies a BrickGeometry into a new vertex buffer of the renderer. The round-edge setting decides
 * which creation arguments are used and whether the extra edge data is uploaded; positions,
 * normals, texture coordinates and indices then follow for both kinds. Sealing comes last, after
 * everything has been written.
 */
#include "Render/BrickVertexBuffer.h"
#include "Catalogue/BrickGeometry.h"
#include "Render/Render.h"

namespace PLOQ {
RefPointer<VertexBuffer> CreateBrickVertexBuffer(Render& render, const BrickGeometry& geometry, bool dynamic) {
    const unsigned vertexCount = geometry.GetVertexCount(), indexCount = geometry.GetIndexCount();
    // Takes the base type by reference, so that both kinds of arguments get the same settings.
    // Room for texture coordinates is asked for under the same condition as they are uploaded
    // below.
    const auto prepare = [&](VertexBuffer::CreateArgs& args) {
        args.dynamic = dynamic;
        args.withNormals = true;
        if (!geometry.textureCoordinates.IsEmpty())
            args.texCoordDims.PushBack(2);
        return render.CreateVertexBuffer(args);
    };
    RefPointer<VertexBuffer> buffer;
    if (BrickGeometry::GetLoadRoundEdgeData()) {
        VertexBuffer::CreateArgsRoundEdge args(vertexCount, indexCount, geometry.GetRoundEdgeValueCount(),
                                               geometry.GetAverageNormalCount());
        buffer = prepare(args);
        if (!buffer)
            return nullptr;
        buffer->SetAverageNormalsRaw(geometry.averageNormals.Data(), geometry.GetAverageNormalCount());
        buffer->SetRoundEdgeDataRaw(geometry.roundEdgeValues.Data(), geometry.GetRoundEdgeValueCount());
        // With one average normal there is nothing to choose between, so no indices are sent.
        if (geometry.GetAverageNormalCount() > 1)
            buffer->SetAverageNormalIndicesRaw(geometry.averageNormalIndices.Data(), indexCount);
        // Counted by indexCount, not vertexCount: corners that share a vertex can have different
        // edge data.
        buffer->SetRoundEdgeDataOffsetsRaw(geometry.roundEdgeValueIndices.Data(), indexCount);
    } else {
        VertexBuffer::CreateArgs args(vertexCount, indexCount);
        buffer = prepare(args);
        if (!buffer)
            return nullptr;
    }
    buffer->SetPositionsRaw(geometry.positions.Data(), 0, vertexCount, 0);
    if (!geometry.normals.IsEmpty())
        buffer->SetNormalsRaw(geometry.normals.Data(), 0, vertexCount);
    if (!geometry.textureCoordinates.IsEmpty())
        buffer->SetTexCoordsRaw(geometry.textureCoordinates.Data(), 0);
    buffer->SetIndices(reinterpret_cast<const int*>(geometry.indices.Data()), 0, indexCount, 0);
    // A dynamic buffer skips Seal and stays open to changes. If sealing fails, the caller gets
    // null.
    return dynamic || buffer->Seal() ? buffer : nullptr;
}
}
