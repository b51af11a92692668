/*
 * Keeps one record for each part that Renew accepts, with meshes whose vertices are already bent
 * to the part's bone transforms. FollowMoves rewrites the vertices when the transforms differ from
 * those recorded, and Queue draws what the records hold. Role and materials are taken in Renew, so
 * a change of either shows only after another Renew.
 */
#include "View/FlexibleParts.h"
#include "Model/Part.h"
#include "Render/GeometryPatch.h"
#include "Render/SkinnedVertexBuffer.h"
#include "Render/VertexBuffer.h"
#include "View/DesignGeometries.h"
#include "View/PartSurfaces.h"
#include "View/SceneResources.h"

namespace PLOQ {
FlexibleParts::FlexibleParts(SceneResources& caches, const PartAppearances& shownParts)
    : resources(caches), appearances(shownParts) {}
FlexibleParts::~FlexibleParts() = default;

void FlexibleParts::Renew(Part& part) {
    const PartRole role = appearances.GetRole(part);
    // A view whose options lack WholeMesh keeps no records either.
    if (role == PartRole::Absent || !(appearances.options.geometryOptions & WholeMesh)) {
        records.erase(&part);
        return;
    }
    Record record{&part, role, GetBoneTransforms(part), {}};
    for (unsigned face = 0; face < DesignGeometries::CountFaces(part.GetPrimitive()); ++face) {
        const auto [surface, print] = appearances.GetMaterials(part, face);
        const BrickGeometry* geometry = resources.GetFlexGeometry(part.GetPrimitive(), face);
        // A face without a material or geometry is left out but doesn't count as refused, so
        // RenewRefused won't come back for it.
        if (!surface || !geometry)
            continue;
        const RefPointer<SingleMesh> mesh = CreateFaceMesh(part, face, surface, resources).mesh;
        record.isRefused |= !mesh;
        if (!mesh)
            continue;
        // The print shares the vertex buffer of its face, so FollowMoves bends both with one
        // update.
        const RefPointer<SingleMesh> decalMesh = print ? new SingleMesh(print, mesh->GetVertexBuffer()) : nullptr;
        if (decalMesh)
            decalMesh->liesOnSeeThrough = !surface->IsOpaque();
        record.surfaces.PushBack({geometry, mesh, decalMesh});
    }
    records.insert_or_assign(&part, std::move(record));
}

BasicArray<RefPointer<Part>> FlexibleParts::GetParts() const {
    BasicArray<RefPointer<Part>> parts;
    for (const auto& [part, record] : records)
        parts.PushBack(record.part);
    return parts;
}

void FlexibleParts::FollowMoves() {
    for (auto& [part, record] : records) {
        BasicArray<Matrix3D> bones = GetBoneTransforms(*part);
        if (bones == record.boneTransforms)
            continue;
        for (const FlexSurface& surface : record.surfaces)
            UpdateSkinnedVertexBuffer(part->GetPrimitive(), *surface.geometry, bones, *surface.mesh->GetVertexBuffer());
        record.boneTransforms = std::move(bones);
    }
}

void FlexibleParts::RenewRefused() {
    const auto refused = std::ranges::find_if(records, [](const auto& entry) { return entry.second.isRefused; });
    // The temporary RefPointer keeps the part alive while Renew erases or replaces the record that
    // held it.
    if (refused != records.end())
        Renew(*RefPointer<Part>(refused->second.part));
}

void FlexibleParts::Queue(RenderQueue& queue, const Vector3& eye, float fadedOpacity) const {
    for (const auto& [part, record] : records) {
        // The middle bone stands for the whole part when depth is measured: number 2 of 5. There
        // must be at least one. The vertices carry the bone transforms already, hence the identity
        // placement below.
        const Vector3 middle = record.boneTransforms[record.boneTransforms.Size() / 2].GetPosition();
        for (const FlexSurface& surface : record.surfaces)
            for (SingleMesh* mesh : {surface.mesh.Get(), surface.decalMesh.Get()})
                if (mesh)
                    QueueInRole(queue, *mesh, Matrix3D::Identity(), Vector3::DistanceSquared(middle, eye), record.role,
                                fadedOpacity);
    }
}

unsigned FlexibleParts::CountTriangles() const {
    unsigned count = 0;
    // A print draws its face a second time: 300 indices count as 100 triangles, or as 200 with a
    // print.
    for (const auto& [part, record] : records)
        for (const FlexSurface& surface : record.surfaces)
            count += surface.geometry->GetIndexCount() / 3 * (surface.decalMesh ? 2 : 1);
    return count;
}
}
