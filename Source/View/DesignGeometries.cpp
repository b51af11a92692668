/*
 * Reads the meshes of faces on demand and keeps them by design and face. GetFace looks under the
 * lock, reads without it, then locks again to store.
 */
#include "View/DesignGeometries.h"
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"

namespace PLOQ {
DesignGeometries::Face::Face(const RefPointer<BrickGeometry>& mesh)
    : CachedFaceGeometry{mesh, ReadGeometryPieces(*mesh)}, triangles(*mesh) {}

unsigned DesignGeometries::CountFaces(const Primitive& design) {
    // A design with a faceCount of 0 still has face 0, the body.
    return std::max(design.faceCount, 1u);
}

const DesignGeometries::Face* DesignGeometries::Find(const Primitive& design, unsigned face) const {
    const CriticalSectionLock locked(lock);
    const auto found = faces.find({design.designID, face});
    // The pointer stays good after the lock is released, because each face is held by a unique_ptr
    // and none is erased.
    return found == faces.end() ? nullptr : found->second.get();
}

const DesignGeometries::Face* DesignGeometries::GetFace(const Primitive& design, unsigned face) {
    if (const Face* known = Find(design, face); known || face >= CountFaces(design))
        return known;
    // Outside the lock, so that nobody waits for another's file. Of two that read the same, the first one counts.
    const RefPointer<BrickGeometry> mesh =
        face == 0 ? database.QueryMaterialGeometry(design, 0) : database.QueryDecorationFaceGeometry(design, face, 0);
    // A failure isn't stored, so the next call tries to read again.
    if (!mesh)
        return nullptr;
    auto read = std::make_unique<const Face>(mesh);
    const CriticalSectionLock locked(lock);
    return faces.try_emplace({design.designID, face}, std::move(read)).first->second.get();
}
}
