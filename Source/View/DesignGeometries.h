#pragma once
#include "Foundation/Locks.h"
#include "Render/SceneElementRecord.h"
#include "View/TriangleTree.h"

namespace PLOQ {
class BrickDatabase;
class Primitive;

// The meshes of the designs in the program's memory, each read once. What it answers never changes and lives as long as
// it does. Any thread may ask.
class DesignGeometries {
public:
    struct Face : CachedFaceGeometry {
        explicit Face(const RefPointer<BrickGeometry>& mesh);

        const TriangleTree triangles;
    };

    explicit DesignGeometries(const BrickDatabase& catalogue) : database(catalogue) {}

    // At least one: the body.
    static unsigned CountFaces(const Primitive& design);
    // Null when there is no such face, or its file can't be read.
    const Face* GetFace(const Primitive& design, unsigned face);
    bool HasRead(const Primitive& design, unsigned face) const { return Find(design, face) != nullptr; }

private:
    const Face* Find(const Primitive& design, unsigned face) const;

    const BrickDatabase& database;
    mutable CriticalSection lock;
    // By design and face.
    BasicMap<Pair<unsigned, unsigned>, std::unique_ptr<const Face>> faces;
};
}
