/*
 * Finds where a ray meets a part's faces, and makes a mesh of a single face. A stiff part keeps
 * its triangles in the space of its design and is placed by its first element. A flexible one is
 * skinned anew at each call from the transforms of all its elements, whose order gives the bone
 * numbers.
 */
#include "View/PartSurfaces.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Render/SkinnedVertexBuffer.h"
#include "Render/VertexBuffer.h"
#include "View/DesignGeometries.h"
#include "View/SceneResources.h"

namespace PLOQ {
BasicArray<Matrix3D> GetBoneTransforms(const Part& part) {
    BasicArray<Matrix3D> bones;
    for (const RefPointer<PrimitiveElement>& element : part.GetElements())
        bones.PushBack(element->GetWorldTransform());
    return bones;
}

static std::optional<PartHit> HitStiffFace(const Part& part, const DesignGeometries::Face& face, const Ray& ray,
                                           float maxDistance) {
    PrimitiveElement* element = part.GetElements().Front().Get();
    const Matrix3D world = element->GetWorldTransform();
    // Moving the ray is cheaper than moving each triangle. For an unrotated element at (10, 0, 0),
    // a ray from the world's origin starts at (-10, 0, 0). The distance is handed back unchanged,
    // which counts on a transform without scale.
    Ray inDesign{ray.origin - world.GetPosition(), ray.direction};
    world.InverseRotateVector(inDesign.origin);
    world.InverseRotateVector(inDesign.direction);
    const std::optional<TriangleHit> hit = face.triangles.Hit(inDesign, maxDistance);
    if (!hit)
        return {};
    // The face number is a placeholder that HitPart replaces.
    return PartHit{element, 0, hit->distance};
}

static unsigned FindStrongestBone(const BrickGeometry& geometry, unsigned vertex, unsigned boneCount) {
    unsigned count;
    const BrickGeometry::FlexWeight* weights = geometry.GetFlexWeights(vertex, count);
    BrickGeometry::FlexWeight strongest{0, 0};
    // Bones that the part has no element for are passed over, so the result can index its
    // elements. With 4 bones and the weights 0.3 for bone 2 and 0.6 for bone 5, it is 2. Equal
    // weights leave the first, and no usable weight gives bone 0.
    for (unsigned i = 0; i < count; ++i)
        if (weights[i].bone < boneCount && weights[i].weight > strongest.weight)
            strongest = weights[i];
    return strongest.bone;
}

static std::optional<PartHit> HitFlexibleFace(const Part& part, const BrickGeometry& geometry, const Ray& ray,
                                              float maxDistance) {
    BasicArray<Vector3> positions, normals;
    SkinVertices(part.GetPrimitive(), geometry, GetBoneTransforms(part), positions, normals);
    const std::optional<TriangleHit> hit = HitTriangles(ray, positions, geometry.indices, maxDistance);
    if (!hit)
        return {};
    // The skinned positions are in the world like the ray, so the hit can be compared with them
    // directly.
    const std::uint32_t nearest = *std::ranges::min_element(hit->corners, hit->corners + 3, {}, [&](unsigned vertex) {
        return Vector3::DistanceSquared(positions[vertex], ray.At(hit->distance));
    });
    const auto& elements = part.GetElements();
    return PartHit{elements[FindStrongestBone(geometry, nearest, elements.Size())].Get(), 0, hit->distance};
}

std::optional<PartHit> HitPart(const Part& part, const Ray& ray, float maxDistance, SceneResources& resources) {
    std::optional<PartHit> nearest;
    for (unsigned number = 0; number < DesignGeometries::CountFaces(part.GetPrimitive()); ++number) {
        const DesignGeometries::Face* face = resources.GetGeometries().GetFace(part.GetPrimitive(), number);
        // The number still counts on, so the faces after a gap keep theirs.
        if (!face)
            continue;
        if (const auto hit = part.IsFlexible() ? HitFlexibleFace(part, *face->geometry, ray, maxDistance)
                                               : HitStiffFace(part, *face, ray, maxDistance)) {
            nearest = {hit->element, number, hit->distance};
            // Shortens the reach for the faces that follow: after a hit at 12, one at 15 is no
            // longer found, and one at 9 takes its place.
            maxDistance = hit->distance;
        }
    }
    return nearest;
}

PlacedMesh CreateFaceMesh(const Part& part, unsigned face, Material* material, SceneResources& resources) {
    const Primitive& design = part.GetPrimitive();
    if (VertexBuffer* stiff = resources.GetPartMesh(design, face))
        return {new SingleMesh(material, stiff), part.GetElements().Front()->GetWorldTransform()};
    const BrickGeometry* geometry = resources.GetFlexGeometry(design, face);
    if (!geometry)
        return {};
    // The bones' world transforms go into the vertices themselves, so the result must not carry
    // the element's transform a second time.
    const RefPointer<VertexBuffer> bent =
        CreateFlexibleElementVertexBuffer(resources.GetRender(), design, *geometry, GetBoneTransforms(part));
    return {bent ? new SingleMesh(material, bent.Get()) : nullptr, {}};
}
}
