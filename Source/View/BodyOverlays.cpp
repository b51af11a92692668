/*
 * Makes debug meshes for each rigid body of a scene and queues them with the view. Rebuild throws
 * away the former records and reads scene, options and isolation from the PartAppearances it
 * shares with the view. Queue multiplies the stored placements by each body's present transform,
 * so that a moved body needs no rebuild. The edge lines are kept by design and outlive a rebuild.
 */
#include "View/BodyOverlays.h"
#include "Model/HingedElement.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/PrimitiveRigidElement.h"
#include "Model/RigidElement.h"
#include "Model/Scene.h"
#include "Physics/PhysicsSceneDebugInfo.h"
#include "Render/RenderQueue.h"
#include "View/DebugMeshes.h"
#include "View/MaterialCache.h"
#include "View/PartAppearances.h"

namespace PLOQ {
BodyOverlays::BodyOverlays(SceneResources& caches, PartAppearances& shownParts)
    : resources(caches), appearances(shownParts) {}
BodyOverlays::~BodyOverlays() = default;

static unsigned GetVolumeFlags(const SceneViewOptions& options) {
    using namespace RigidElementDebug;
    if (!options.ShowsCollisionVolumes())
        return 0;
    const bool isByElement = options.debugMode == SceneViewOptions::DebugMode::CollisionElements;
    // The detail option only adds a bit to a volume display that is already on; by itself it gives
    // 0, through the return above.
    return (isByElement ? ColoredElements : CollisionVolumes) | (options.physicsDebugDetail ? Inflated : 0u);
}

void BodyOverlays::Rebuild() {
    records.Clear();
    const SceneViewOptions& options = appearances.options;
    const unsigned volumeFlags = GetVolumeFlags(options);
    // The records are empty by now, so leaving here is also what takes away overlays that were
    // shown before.
    if (!appearances.scene || appearances.shown || !(volumeFlags || options.physicsDebugFlags || options.drawEdges))
        return;
    // One object for the whole rebuild, passed on by reference, so that whatever state it has
    // carries over from body to body.
    DebugColors colors;
    for (const RefPointer<HingedElement>& assembly : appearances.scene->GetHingedElements())
        for (const RefPointer<RigidElement>& body : assembly->GetRigidElements()) {
            Record record{body, {}, {}, {}};
            AddDebugInfo(*body, volumeFlags, colors, record.volumes);
            AddDebugInfo(*body, options.physicsDebugFlags, colors, record.marks);
            if (options.drawEdges)
                AddEdges(*body, record.edges);
            records.PushBack(std::move(record));
        }
}

void BodyOverlays::AddDebugInfo(const RigidElement& body, unsigned flags, DebugColors& colors,
                                BasicArray<PlacedMesh>& meshes) {
    if (flags == 0)
        return;
    const RefPointer<SimplePhysicsSceneDebugInfo> info(new SimplePhysicsSceneDebugInfo);
    // Identity stands in place of the body's own transform, because Queue multiplies by that one
    // later; given here as well, it would count twice. Null for the items means that no parts are
    // isolated.
    AddRigidElementDebugInfo(*info, body, Matrix3D::Identity(), flags,
                             appearances.isolated ? &appearances.isolated->GetItems() : nullptr, colors);
    BuildPhysicsDebugMeshes(*info, resources, meshes);
}

void BodyOverlays::AddEdges(const RigidElement& body, BasicArray<PlacedMesh>& meshes) {
    for (const RefPointer<PrimitiveRigidElement>& group : body.GetPrimitiveRigidElements())
        for (const RefPointer<PrimitiveElement>& element : group->GetElements()) {
            const Primitive& design = element->GetPrimitive();
            // The lines of a flexible design don't bend.
            if (design.bones.Size() > 1 || element->IsHidden() ||
                (appearances.isolated && !appearances.isolated->Contains(element->GetPart())))
                continue;
            // Parts of one design share one mesh, and only the placement differs. A design that
            // yields no mesh is passed over.
            if (SingleMesh* lines =
                    FindOrMake(edgeLines, design.designID, [&] { return BuildEdgeLines(design, resources); }))
                meshes.PushBack({lines, group->GetTransform() * element->GetTransform()});
        }
}

void BodyOverlays::Queue(RenderQueue& queue) const {
    for (const Record& record : records) {
        const Matrix3D world = record.body->GetTransform();
        for (const BasicArray<PlacedMesh>* meshes : {&record.volumes, &record.edges})
            for (const auto& [mesh, transform] : *meshes)
                queue.Add(mesh.Get(), world * transform, 0, 0, 1);
        for (const auto& [mesh, transform] : record.marks)
            queue.AddTransparent(mesh.Get(), world * transform, 0, 0, 1);
    }
}

unsigned BodyOverlays::CountTriangles() const {
    unsigned count = 0;
    for (const Record& record : records)
        for (const PlacedMesh& volume : record.volumes)
            count += volume.CountTriangles();
    return count;
}
}
