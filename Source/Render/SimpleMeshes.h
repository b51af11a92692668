#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Color.h"
#include "Foundation/Matrix3D.h"
#include "Render/SingleMesh.h"
#include "Render/VertexBuffer.h"

namespace PLOQ {
// Small meshes of coloured lines, for markers. Null when the renderer can't make them. With `dynamic` they stay in the
// program's memory.

// The edges of the cube from (0, 0, 0) to (1, 1, 1).
RefPointer<SingleMesh> CreateBoxMesh(Render& render, const Color& color, Material* material, bool dynamic);
// An even triangle in the x-z plane, its corners at a distance of 1 from the origin; the first one lies on x.
RefPointer<SingleMesh> CreateTriangleMesh(Render& render, const Color& color, Material* material);
// From the origin to 1 on each axis.
RefPointer<SingleMesh> CreateAxesMesh(Render& render, const Color& x, const Color& y, const Color& z,
                                      Material* material, bool dynamic);

// Any mesh whose vertices have a colour each.
struct ColoredVertices {
    // One more vertex, and its index.
    void Add(const Vector3& position, const Color& color);
    // As lines. `box` takes the cube from (0, 0, 0) to (1, 1, 1) to its place.
    void AddBoxEdges(const Matrix3D& box, const Color& color);

    BasicArray<Vector3> positions;
    // As many as positions.
    BasicArray<Color> colors;
    // As many, or none.
    BasicArray<Vector3> normals;
    BasicArray<int> indices;
    PrimitiveType type = PrimitiveType::Lines;
};
RefPointer<SingleMesh> CreateColoredMesh(Render& render, const ColoredVertices& vertices, Material* material,
                                         bool dynamic);
}
