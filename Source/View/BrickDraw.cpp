/*
 * Builds the meshes of single parts from their design and look, and hands them to a render queue.
 * Parts of a scene, a storage scene or a brick are first reduced to a list of bone transforms;
 * AddBones then takes the stiff or the flexible way, and Add files the result with its bounds and
 * triangle count. A part that can't be built completely is not added at all. Parts are numbered in
 * the order in which they were added, and opacities and drawing orders refer to these numbers.
 */
#include "View/BrickDraw.h"
#include "Model/Part.h"
#include "Render/RenderQueue.h"
#include "Render/SkinnedVertexBuffer.h"
#include "Render/VertexBuffer.h"
#include "View/DesignGeometries.h"
#include "View/PartAppearances.h"
#include "View/PartSurfaces.h"
#include "View/PrimitiveElementBrick.h"
#include "View/SceneResources.h"

namespace PLOQ {
static Material* FindMaterial(const PartLook& look, unsigned face, SceneResources& resources) {
    if (look.materials.IsEmpty())
        return nullptr;
    // A face without a material of its own, or with 0, takes that of face 0: with materials 5, 0,
    // 7, face 1 gets 5, face 2 gets 7 and face 3 gets 5.
    const bool hasOwn = face < look.materials.Size() && look.materials[face] != 0;
    Material* material = resources.GetMaterial(look.materials[hasOwn ? face : 0], look.set);
    // The substitute may be null as well, and then AddFace fails and with it the whole part.
    return material ? material : look.substitute;
}

// With its print, if that can be had.
static bool AddFace(VertexBuffer* buffer, unsigned face, const PartLook& look, SceneResources& resources,
                    BasicArray<RefPointer<Mesh>>& meshes) {
    Material* material = FindMaterial(look, face, resources);
    if (!buffer || !material)
        return false;
    meshes.PushBack(new SingleMesh(material, buffer));
    // Face 0 never gets a print, whatever the first entry of the list says, and 0 stands for none.
    const unsigned decoration = face > 0 && face < look.decorations.Size() ? look.decorations[face] : 0;
    if (Material* print = decoration ? resources.GetDecalMaterial(decoration) : nullptr) {
        // The print is a second mesh on the same buffer, right after the one it lies on. If its
        // material can't be had, the face stays plain and the part is still built.
        meshes.PushBack(new SingleMesh(print, buffer));
        meshes.Back()->liesOnSeeThrough = !material->IsOpaque();
    }
    return true;
}

// After a failure the array may already hold the meshes of earlier faces, so the caller has to
// drop it. The box is in the design's own frame.
bool BuildPartMeshes(const Primitive& design, const PartLook& look, SceneResources& resources,
                     BasicArray<RefPointer<Mesh>>& meshes, BoundingBox& box) {
    // The test in BuildFlexPartMeshes is the exact opposite, so the two hand over to each other
    // once at most. Without transforms the bones stand as the design has them.
    if (design.bones.Size() > 1)
        return BuildFlexPartMeshes(design, {}, look, resources, meshes, box);
    for (unsigned face = 0; face < DesignGeometries::CountFaces(design); ++face)
        if (!AddFace(resources.GetPartMesh(design, face), face, look, resources, meshes))
            return false;
    box = design.geometryBounds;
    return true;
}

bool BuildFlexPartMeshes(const Primitive& design, const BasicArray<Matrix3D>& transforms, const PartLook& look,
                         SceneResources& resources, BasicArray<RefPointer<Mesh>>& meshes, BoundingBox& box) {
    if (design.bones.Size() < 2)
        return BuildPartMeshes(design, look, resources, meshes, box);
    BasicArray<Matrix3D> bones = transforms;
    // No transform gives the design's own shape, and a single one moves that shape as a whole. For
    // a design of 12 bones one transform thus becomes 12 products, whereas 5 transforms are
    // refused below.
    if (transforms.Size() < 2) {
        bones.Clear();
        for (const Primitive::Bone& bone : design.bones)
            bones.PushBack(transforms.IsEmpty() ? bone.transform : transforms.Front() * bone.transform);
    }
    if (bones.Size() != design.bones.Size())
        return false;
    for (unsigned face = 0; face < DesignGeometries::CountFaces(design); ++face) {
        const BrickGeometry* geometry = resources.GetFlexGeometry(design, face);
        // Made anew for these bones, unlike the buffers of stiff parts, which come from the
        // resources.
        const RefPointer<VertexBuffer> buffer =
            geometry ? CreateFlexibleElementVertexBuffer(resources.GetRender(), design, *geometry, bones) : nullptr;
        if (!AddFace(buffer.Get(), face, look, resources, meshes))
            return false;
    }
    box.SetEmpty();
    // Each bone carries its own bounds along, so the box is in the frame that the bone transforms
    // lead to.
    for (unsigned bone = 0; bone < bones.Size(); ++bone)
        box.Expand(BoundingBox::Transform(design.bones[bone].bounds, bones[bone]));
    return true;
}

bool BrickDraw::AddPart(unsigned design, const Matrix3D& transform, const PartLook& look) {
    const Primitive* primitive = resources.GetDatabase().GetPrimitive(design);
    SubPart part{{}, transform, {}};
    BoundingBox box;
    if (!primitive || !BuildPartMeshes(*primitive, look, resources, part.meshes, box))
        return false;
    Add(std::move(part), box);
    return true;
}

bool BrickDraw::AddFlexPart(unsigned design, const BasicArray<Matrix3D>& bones, const PartLook& look) {
    const Primitive* primitive = resources.GetDatabase().GetPrimitive(design);
    // The bones already place the vertices, so the sub-part's transform is left at its default;
    // the placement would otherwise count twice.
    SubPart part;
    BoundingBox box;
    if (!primitive || !BuildFlexPartMeshes(*primitive, bones, look, resources, part.meshes, box))
        return false;
    Add(std::move(part), box);
    return true;
}

void BrickDraw::Add(SubPart&& part, const BoundingBox& box) {
    part.center = box.Center();
    // The cast relies on AddFace, which makes nothing but SingleMesh. A print counts its triangles
    // once more, on top of the face below it.
    for (const RefPointer<Mesh>& mesh : part.meshes)
        part.triangleCount += static_cast<const SingleMesh&>(*mesh).GetVertexBuffer()->GetIndexCount() / 3;
    triangleCount += part.triangleCount;
    bounds.Expand(BoundingBox::Transform(box, part.transform));
    parts.PushBack(std::move(part));
}

bool BrickDraw::AddBones(unsigned design, const BasicArray<Matrix3D>& bones, const PartLook& look) {
    if (bones.IsEmpty())
        return false;
    // A single transform goes with the sub-part and leaves the vertices alone, so stiff parts of
    // one design can share their buffers.
    return bones.Size() == 1 ? AddPart(design, bones.Front(), look) : AddFlexPart(design, bones, look);
}

bool BrickDraw::AddScenePart(const Part& part, MaterialSet set) {
    return AddBones(part.GetDesignID(), GetBoneTransforms(part),
                    {part.GetMaterials(), part.GetDecorations(), set, GetUnknownMaterial(resources, set)});
}

bool BrickDraw::AddStoragePart(const StorageScene2::Part& part, MaterialSet set) {
    BasicArray<Matrix3D> bones;
    for (const RefPointer<StorageScene2::Bone>& bone : part.bones)
        bones.PushBack(bone->transformation);
    return AddBones(part.designID, bones, {part.materials, part.decorations, set, GetUnknownMaterial(resources, set)});
}

bool BrickDraw::AddBrickPart(const PrimitiveElementBrick& brick, unsigned part, MaterialSet set) {
    // No substitute is given here, so a brick part whose material can't be found is not added.
    return AddBones(brick.GetPartDesignID(part), brick.GetPartTransforms(part),
                    {brick.GetPartMaterials(part), brick.GetPartDecorations(part), set});
}

void BrickDraw::Clear() {
    parts.Clear();
    bounds.SetEmpty();
    triangleCount = 0;
}

void BrickDraw::SetMaterial(Material* material) {
    for (const SubPart& part : parts)
        for (const RefPointer<Mesh>& mesh : part.meshes) {
            // Prints get the material too. The meshes belong to this object alone, even where
            // their buffers are shared, so nothing else changes its look.
            mesh->SetMaterial(material);
            mesh->liesOnSeeThrough = false;
        }
}

template <class Visit> void BrickDraw::ForEachMesh(const Vector3& eye, const Matrix3D& placement, Visit&& visit) const {
    for (unsigned number = 0; number < parts.Size(); ++number) {
        const SubPart& part = parts[number];
        const Matrix3D world = placement * part.transform;
        // One depth for the whole part keeps its face meshes together when sorted. The square of
        // the distance gives the same order as the distance.
        const float depth = Vector3::DistanceSquared(world.TransformPoint(part.center), eye);
        for (const RefPointer<Mesh>& mesh : part.meshes)
            visit(mesh.Get(), world, depth, number);
    }
}

void BrickDraw::QueueAt(RenderQueue& queue, const Vector3& eye, const Matrix3D& placement) const {
    ForEachMesh(eye, placement,
                [&](Mesh* mesh, const Matrix3D& world, float depth, unsigned) { queue.Add(mesh, world, depth, 0, 1); });
}

void BrickDraw::QueueTransparentAt(RenderQueue& queue, const Vector3& eye, const Matrix3D& placement,
                                   const BasicArray<float>& opacities) const {
    ForEachMesh(eye, placement, [&](Mesh* mesh, const Matrix3D& world, float depth, unsigned number) {
        // There must be an opacity for each part, by its number; the index is not checked. Parts
        // at 0 or below are not queued.
        if (opacities[number] > 0)
            queue.AddFaded(mesh, world, depth, 0, opacities[number], false);
    });
}

float BrickDraw::SubPart::GetDepthFrom(const Vector3& eye) const {
    return Vector3::DistanceSquared(transform.TransformPoint(center), eye);
}

// What is see-through comes last, from the farthest on.
BasicArray<unsigned> BrickDraw::ListInDrawingOrder(const Vector3& eye) const {
    // A print is not opaque either, but it doesn't make its part see-through.
    const auto isSeeThrough = [](const RefPointer<Mesh>& mesh) { return !mesh->IsOpaque() && !mesh->IsDecal(); };
    BasicArray<unsigned> order;
    BasicMultimap<float, unsigned> seeThrough;
    for (unsigned number = 0; number < parts.Size(); ++number)
        if (std::ranges::any_of(parts[number].meshes, isSeeThrough))
            seeThrough.insert({-parts[number].GetDepthFrom(eye), number});
        else
            order.PushBack(number);
    for (const auto& [depth, number] : seeThrough)
        order.PushBack(number);
    return order;
}

// Draws the part without any further placement, so the eye must be given in the frame of the
// parts. The answer is the number of triangles queued.
unsigned BrickDraw::QueuePart(unsigned number, RenderQueue& queue, const Vector3& eye) const {
    const SubPart& part = parts[number];
    for (const RefPointer<Mesh>& mesh : part.meshes)
        queue.Add(mesh.Get(), part.transform, part.GetDepthFrom(eye), 0, 1);
    return part.triangleCount;
}
}
