/*
 * Computes on the processor where vertices go that hang on several bones, and writes them to a
 * vertex buffer. Creation makes a dynamic buffer and fills it through the same update that later
 * follows each movement of the bones. SkinVertices does the arithmetic and needs no renderer.
 */
#include "Render/SkinnedVertexBuffer.h"
#include "Catalogue/BrickGeometry.h"
#include "Catalogue/Primitive.h"
#include "Render/BrickVertexBuffer.h"
#include "Render/VertexBuffer.h"

namespace PLOQ {
void SkinVertices(const Primitive& design, const BrickGeometry& geometry, const BasicArray<Matrix3D>& bones,
                  BasicArray<Vector3>& positions, BasicArray<Vector3>& normals) {
    // From where the vertices are in the design to where their bones have taken them.
    BasicArray<Matrix3D> moves(bones);
    // The inverse takes a vertex from the design to the space of its bone, and the bone takes it
    // from there to the scene. The shorter of the two arrays ends the loop.
    for (unsigned bone = 0; bone < moves.Size() && bone < design.inverseBoneTransforms.Size(); ++bone)
        moves[bone] *= design.inverseBoneTransforms[bone];

    const unsigned vertexCount = geometry.GetVertexCount();
    const bool hasNormals = !geometry.normals.IsEmpty();
    positions.Resize(vertexCount);
    normals.Resize(vertexCount);
    for (unsigned vertex = 0; vertex < vertexCount; ++vertex) {
        Vector3 position, normal;
        unsigned count;
        const BrickGeometry::FlexWeight* weights = geometry.GetFlexWeights(vertex, count);
        for (unsigned i = 0; i < count; ++i) {
            const auto [bone, weight] = weights[i];
            // The file of the mesh may know more bones than that of the design.
            if (bone >= moves.Size())
                continue;
            // A sum of where each bone alone would take the vertex. With weights of 0.75 and 0.25
            // and bones that take it to x = 4 and x = 8, it ends at 3 + 2 = 5.
            position += moves[bone].TransformPoint(geometry.positions[vertex]) * weight;
            // Normals are directions, so they go through TransformVector and don't pick up the
            // shift of the bone.
            if (hasNormals)
                normal += moves[bone].TransformVector(geometry.normals[vertex]) * weight;
        }
        positions[vertex] = position;
        normals[vertex] = normal;
    }
}

// The buffer must come from the same geometry, since all its vertices are written from the first
// one on. The static arrays are shared by all calls, which ties this to one thread.
void UpdateSkinnedVertexBuffer(const Primitive& design, const BrickGeometry& geometry,
                               const BasicArray<Matrix3D>& bones, VertexBuffer& buffer) {
    // Kept, because a string that is pulled changes with every frame.
    static BasicArray<Vector3> positions, normals;
    SkinVertices(design, geometry, bones, positions, normals);
    buffer.SetPositionsRaw(positions.Data(), 0, positions.Size(), 0);
    buffer.SetNormalsRaw(normals.Data(), 0, normals.Size());
}

RefPointer<VertexBuffer> CreateFlexibleElementVertexBuffer(Render& render, const Primitive& design,
                                                           const BrickGeometry& geometry,
                                                           const BasicArray<Matrix3D>& bones) {
    // Dynamic because positions and normals are written again whenever the bones move.
    const RefPointer<VertexBuffer> buffer = CreateBrickVertexBuffer(render, geometry, /*dynamic*/ true);
    if (buffer)
        UpdateSkinnedVertexBuffer(design, geometry, bones, *buffer);
    return buffer;
}
}
