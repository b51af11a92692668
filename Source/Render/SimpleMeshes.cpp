/*
 * Builds small meshes in two steps: vertices are gathered in a ColoredVertices, then
 * CreateColoredMesh copies them to a new vertex buffer and wraps that in a SingleMesh. The box,
 * the triangle and the axes differ only in how they fill the arrays.
 */
#include "Render/SimpleMeshes.h"
#include "Render/Render.h"

namespace PLOQ {
void ColoredVertices::Add(const Vector3& position, const Color& color) {
    // Must precede the push of the position: the size before it is the index of the new vertex, 2
    // for the third one.
    indices.PushBack(static_cast<int>(positions.Size()));
    positions.PushBack(position);
    colors.PushBack(color);
}

RefPointer<SingleMesh> CreateColoredMesh(Render& render, const ColoredVertices& vertices, Material* material,
                                         bool dynamic) {
    // The number of positions counts for colours and normals too, so a shorter array of either
    // would be read past its end.
    const unsigned vertexCount = vertices.positions.Size(), indexCount = vertices.indices.Size();
    VertexBuffer::CreateArgs args(vertexCount, indexCount);
    args.dynamic = dynamic;
    args.colorSetCount = 1;
    args.withNormals = !vertices.normals.IsEmpty();
    const RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(args);
    if (!buffer)
        return nullptr;
    buffer->SetPrimitiveType(vertices.type);
    buffer->SetPositionsRaw(vertices.positions.Data(), 0, vertexCount, 0);
    if (args.withNormals)
        buffer->SetNormalsRaw(vertices.normals.Data(), 0, vertexCount);
    buffer->SetIndices(vertices.indices.Data(), 0, indexCount, 0);
    buffer->SetColorsRaw(vertices.colors.Data(), 0, vertexCount, 0);
    return new SingleMesh(material, buffer.Get());
}

void ColoredVertices::AddBoxEdges(const Matrix3D& box, const Color& color) {
    // Twelve edges as pairs of corners: four around z = 0, four around z = 1 and four between
    // them. The size is read before the corners are added, so in a second box, after 8 vertices,
    // the pair 0, 4 becomes 8, 12.
    for (const int corner : {0, 1, 1, 2, 2, 3, 3, 0, 4, 5, 5, 6, 6, 7, 7, 4, 0, 4, 1, 5, 2, 6, 3, 7})
        indices.PushBack(static_cast<int>(positions.Size()) + corner);
    for (const float z : {0.0f, 1.0f})
        for (const Vector3& corner : {Vector3(0, 0, z), Vector3(1, 0, z), Vector3(1, 1, z), Vector3(0, 1, z)}) {
            // The order matters for the pairs above: corners 0 to 3 go around z = 0, and 4 to 7
            // lie opposite them at z = 1.
            positions.PushBack(box.TransformPoint(corner));
            colors.PushBack(color);
        }
}

RefPointer<SingleMesh> CreateBoxMesh(Render& render, const Color& color, Material* material, bool dynamic) {
    ColoredVertices box;
    box.AddBoxEdges(Matrix3D::Identity(), color);
    return CreateColoredMesh(render, box, material, dynamic);
}

RefPointer<SingleMesh> CreateTriangleMesh(Render& render, const Color& color, Material* material) {
    ColoredVertices triangle;
    for (int corner = 0; corner < 3; ++corner) {
        // Steps of 120 degrees, which give the corners (1, 0, 0), about (-0.5, 0, 0.87) and (-0.5,
        // 0, -0.87).
        const float angle = static_cast<float>(corner) * TwoPi / 3;
        triangle.positions.PushBack({Cos(angle), 0, Sin(angle)});
    }
    triangle.colors = {color, color, color};
    triangle.indices = {0, 1, 2};
    triangle.type = PrimitiveType::TriangleStrip;
    return CreateColoredMesh(render, triangle, material, false);
}

RefPointer<SingleMesh> CreateAxesMesh(Render& render, const Color& x, const Color& y, const Color& z,
                                      Material* material, bool dynamic) {
    ColoredVertices axes;
    // The origin is there three times because each line needs it in its own colour; a shared one
    // would make the colours run into each other.
    axes.positions = {{0, 0, 0}, {1, 0, 0}, {0, 0, 0}, {0, 1, 0}, {0, 0, 0}, {0, 0, 1}};
    axes.colors = {x, x, y, y, z, z};
    axes.indices = {0, 1, 2, 3, 4, 5};
    return CreateColoredMesh(render, axes, material, dynamic);
}
}
