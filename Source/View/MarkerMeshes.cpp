/*
 * Makes the transforms and meshes for what is drawn around bricks, and draws them. The box
 * functions differ in the bounds and the frame they take; each ends in MakeBoxTransform, which
 * fits the unit cube to the box. The ring and the square list their vertices in strip order and
 * share CreateTexturedStrip, which fills the vertex buffer.
 */
#include "View/MarkerMeshes.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Model/RigidElement.h"
#include "Render/Render.h"
#include "Render/RenderQueue.h"

namespace PLOQ {
// The margin goes on both sides: an edge from 0 to 1 grows to a length of 1.05 and starts at
// -0.025. The box is applied before the frame, so box and margin are measured in the frame's own
// axes.
Matrix3D MakeBoxTransform(const BoundingBox& box, const Matrix3D& frame, BoxSize size) {
    const float margin = size == BoxSize::Grown ? 0.025f : 0;
    Matrix3D toBox;
    toBox.SetScale(box.SizeX() + 2 * margin, box.SizeY() + 2 * margin, box.SizeZ() + 2 * margin);
    toBox.SetPosition(box.minimum - Vector3(margin, margin, margin));
    return frame * toBox;
}

Matrix3D MakeBoundingBoxTransform(const Part& part, BoxSize size) {
    BoundingBox box;
    Matrix3D frame;
    part.GetBounds(box, frame);
    return MakeBoxTransform(box, frame, size);
}

// A single part has a frame of its own, and its box turns with it. Several parts share none, so
// their box is taken as it lies in the world.
Matrix3D MakeBoundingBoxTransform(const Brick& brick, BoxSize size) {
    return brick.GetPartCount() == 1 ? MakeBoundingBoxTransform(brick.GetPart(0), size)
                                     : MakeBoxTransform(brick.GetBoundingBox(Element::Bounds::Exact), {}, size);
}

Matrix3D MakeBoundingBoxTransform(const RigidElement& body, BoxSize size) {
    return MakeBoxTransform(body.GetBoundingBox(Element::Bounds::Kept), body.GetTransform(), size);
}

Matrix3D MakePartBoundingBoxTransform(const PrimitiveElement& element, BoxSize size) {
    return MakeBoxTransform(element.GetBone().bounds, element.GetWorldTransform(), size);
}

// Both lists must be equally long, as `count` comes from the positions alone. The indices run 0,
// 1, 2 and so on, so the order of the vertices is that of the strip.
static RefPointer<VertexBuffer> CreateTexturedStrip(Render& render, const BasicArray<Vector3>& positions,
                                                    const BasicArray<Vector2>& texCoords) {
    const unsigned count = positions.Size();
    VertexBuffer::CreateArgs args(count, count);
    args.texCoordDims = {2};
    const RefPointer<VertexBuffer> buffer = render.CreateVertexBuffer(args);
    if (!buffer)
        return nullptr;
    BasicArray<int> indices;
    for (unsigned vertex = 0; vertex < count; ++vertex)
        indices.PushBack(static_cast<int>(vertex));
    buffer->SetPrimitiveType(PrimitiveType::TriangleStrip);
    buffer->SetPositionsRaw(positions.Data(), 0, count, 0);
    buffer->SetTexCoordsRaw(texCoords.Data(), 0);
    buffer->SetIndices(indices.Data(), 0, count, 0);
    return buffer;
}

// Each step along the band has a lower and an upper vertex, and one pair more than there are
// segments closes it. The segments are shared by both turns: 16 of them give 34 vertices, and
// vertex 8, with along = 4 / 16, lies half a turn on at (-1, -height / 2, 0), where the picture
// has run through once.
RefPointer<SelectableMesh> CreateRingMesh(Render& render, Material* material, PictureHalf half, float height,
                                          unsigned segments) {
    // Otherwise `along` would be 0 / 0.
    if (segments == 0)
        return nullptr;
    BasicArray<Vector3> positions;
    BasicArray<Vector2> texCoords;
    for (unsigned vertex = 0; vertex < 2 * segments + 2; ++vertex) {
        const float along = static_cast<float>(vertex / 2) / static_cast<float>(segments), up = vertex % 2 ? 1 : 0;
        positions.PushBack({Cos(2 * TwoPi * along), (up - 0.5f) * height, Sin(2 * TwoPi * along)});
        // Across the band the picture runs from 0 to 0.5 for the left half, and from 0.5 to 1 for
        // the right.
        texCoords.PushBack({(half == PictureHalf::Left ? 0 : 0.5f) + up / 2, 4 * along});
    }
    const RefPointer<VertexBuffer> buffer = CreateTexturedStrip(render, positions, texCoords);
    return buffer ? new SelectableMesh(material, buffer.Get()) : nullptr;
}

RefPointer<SingleMesh> CreateSquareMesh(Render& render, Material* material, float side) {
    BasicArray<Vector3> positions;
    BasicArray<Vector2> texCoords;
    // With u in the inner loop the corners come in strip order: for a side of 2, x and z are (-1,
    // -1), (1, -1), (-1, 1), (1, 1).
    for (const float v : {0.0f, 1.0f})
        for (const float u : {0.0f, 1.0f}) {
            positions.PushBack({(u - 0.5f) * side, 0, (v - 0.5f) * side});
            texCoords.PushBack({u, v});
        }
    const RefPointer<VertexBuffer> buffer = CreateTexturedStrip(render, positions, texCoords);
    return buffer ? new SingleMesh(material, buffer.Get()) : nullptr;
}

MaterialColors GetMarkerColors() {
    const Color black(0, 0, 0, 1);
    return {.diffuse = black, .ambient = black, .specular = black, .emission = Color(1, 1, 1, 1)};
}

void DrawMarkers(Render& render, RenderQueue& queue) {
    queue.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
    queue.Clear();
    // What is drawn next starts at full opacity, whatever the markers have used.
    render.SetOpacity(1);
}
}
