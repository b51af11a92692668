#pragma once
#include "Foundation/BoundingBox.h"
#include "ModelFiles/StorageScene2.h"
#include "Render/Mesh.h"
#include "View/LazyLoader.h"

namespace PLOQ {
class Material;
class Part;
class Primitive;
class PrimitiveElementBrick;
class RenderQueue;

// What a part looks like, by face. A material of 0, or none, is that of the body; the body takes no decoration.
struct PartLook {
    const BasicArray<unsigned>& materials;
    const BasicArray<unsigned>& decorations;
    MaterialSet set = MaterialSet::Scene;
    // For colours that the catalogue doesn't have. Null where the part can't be drawn then.
    Material* substitute = nullptr;
};

// Both append the meshes of one part and tell its box. False when a mesh or a material is missing; a
// print that is missing is left out.
//
// In the design's own frame.
[[nodiscard]] bool BuildPartMeshes(const Primitive& design, const PartLook& look, SceneResources& resources,
                                   BasicArray<RefPointer<Mesh>>& meshes, BoundingBox& box);
// Bent to one transform for each bone. With a single one it lies straight there, with none at the origin.
[[nodiscard]] bool BuildFlexPartMeshes(const Primitive& design, const BasicArray<Matrix3D>& transforms,
                                       const PartLook& look, SceneResources& resources,
                                       BasicArray<RefPointer<Mesh>>& meshes, BoundingBox& box);

// The meshes of some bricks, part by part, as they were when they were added: for thumbnails and for what the user
// carries. A whole scene is better drawn by a SceneView.
//
//     BrickDraw draw(resources);
//     if (draw.AddScenePart(part, MaterialSet::Scene))
//         draw.Queue(queue, eye);
class BrickDraw {
public:
    // They outlive it.
    explicit BrickDraw(SceneResources& caches) : resources(caches) {}

    // False, with nothing added, when the part can't be drawn.
    bool AddPart(unsigned design, const Matrix3D& transform, const PartLook& look);
    bool AddFlexPart(unsigned design, const BasicArray<Matrix3D>& bones, const PartLook& look);
    bool AddScenePart(const Part& part, MaterialSet set);
    bool AddStoragePart(const StorageScene2::Part& part, MaterialSet set);
    bool AddBrickPart(const PrimitiveElementBrick& brick, unsigned part, MaterialSet set);
    void Clear();
    // For all that is there.
    void SetMaterial(Material* material);

    bool IsEmpty() const { return parts.IsEmpty(); }
    unsigned Size() const { return parts.Size(); }
    Vector3 GetMiddle(unsigned number) const { return parts[number].transform.TransformPoint(parts[number].center); }
    const BoundingBox& GetBounds() const { return bounds; }
    std::uint64_t CountTriangles() const { return triangleCount; }

    // `eye`: where the camera stands.
    void Queue(RenderQueue& queue, const Vector3& eye) const { QueueAt(queue, eye, Matrix3D::Identity()); }
    void QueueAt(RenderQueue& queue, const Vector3& eye, const Matrix3D& placement) const;
    // Only their nearest surface, see-through. There is an opacity for each part; 0 leaves it out.
    void QueueTransparentAt(RenderQueue& queue, const Vector3& eye, const Matrix3D& placement,
                            const BasicArray<float>& opacities) const;

    // For drawing a few parts at a time: their numbers, in an order in which they cover each other right.
    BasicArray<unsigned> ListInDrawingOrder(const Vector3& eye) const;
    // Answers its number of triangles.
    unsigned QueuePart(unsigned number, RenderQueue& queue, const Vector3& eye) const;

private:
    struct SubPart {
        BasicArray<RefPointer<Mesh>> meshes;
        Matrix3D transform;
        // In the frame of the transform.
        Vector3 center;
        unsigned triangleCount = 0;

        float GetDepthFrom(const Vector3& eye) const;
    };

    bool AddBones(unsigned design, const BasicArray<Matrix3D>& bones, const PartLook& look);
    // The box is in the frame of the transform.
    void Add(SubPart&& part, const BoundingBox& box);
    // Calls visit(mesh, world, depth, number of the part).
    template <class Visit> void ForEachMesh(const Vector3& eye, const Matrix3D& placement, Visit&& visit) const;

    SceneResources& resources;
    BasicArray<SubPart> parts;
    BoundingBox bounds = BoundingBox::Empty();
    std::uint64_t triangleCount = 0;
};
}
