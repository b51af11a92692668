#include "View/MarkerMeshes.h"
#include "Model/Brick.h"
#include "Model/PrimitiveElement.h"
#include "Render/Render.h"

namespace PLOQ {
static Matrix3D MakeBoxTransform(const BoundingBox& box, const Matrix3D& frame, BoxSize size) {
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

Matrix3D MakeBoundingBoxTransform(const Brick& brick, BoxSize size) {
    return brick.GetPartCount() == 1 ? MakeBoundingBoxTransform(brick.GetPart(0), size)
                                     : MakeBoxTransform(brick.GetBoundingBox(Element::Bounds::Exact), {}, size);
}

Matrix3D MakePartBoundingBoxTransform(const PrimitiveElement& element, BoxSize size) {
    return MakeBoxTransform(element.GetBone().bounds, element.GetWorldTransform(), size);
}

RefPointer<SelectableMesh> CreateRingMesh(Render& render, Material* material, PictureHalf half, float height,
                                          unsigned segments) {
    const unsigned count = 2 * segments + 2;
    VertexBuffer::CreateArgs args(count, count);
    args.texCoordDims = {2};
    const RefPointer<VertexBuffer> buffer = segments > 0 ? render.CreateVertexBuffer(args) : nullptr;
    if (!buffer)
        return nullptr;
    BasicArray<Vector3> positions;
    BasicArray<Vector2> texCoords;
    BasicArray<int> indices;
    for (unsigned vertex = 0; vertex < count; ++vertex) {
        const float along = static_cast<float>(vertex / 2) / static_cast<float>(segments), up = vertex % 2 ? 1 : 0;
        positions.PushBack({Cos(2 * TwoPi * along), (up - 0.5f) * height, Sin(2 * TwoPi * along)});
        texCoords.PushBack({(half == PictureHalf::Left ? 0 : 0.5f) + up / 2, 4 * along});
        indices.PushBack(static_cast<int>(vertex));
    }
    buffer->SetPrimitiveType(PrimitiveType::TriangleStrip);
    buffer->SetPositionsRaw(positions.Data(), 0, count, 0);
    buffer->SetTexCoordsRaw(texCoords.Data(), 0);
    buffer->SetIndices(indices.Data(), 0, count, 0);
    return new SelectableMesh(material, buffer.Get());
}
}
