#pragma once
#include "Foundation/Matrix3D.h"
#include "Render/SceneElementRecord.h"

namespace PLOQ {
// Thousands of bricks are drawn quickly when all that have one material are one vertex buffer, a batch:
//
//     ElementPatches patches;
//     for (every element) CollectElementPatches(cache, element, AllPieces, place, patches);
//     BrickGeometry merged;
//     for (const auto& [material, batch] : patches.byMaterial) {
//         MergePatches(batch, merged);
//         ... CreateBrickVertexBuffer(render, merged, false), drawn with that material ...
//     }

// A piece of the geometry of a design, placed in the scene. It points into the cache, which must outlive it.
struct GeometryPatch {
    // Where its vertices and indices lie...
    const BrickGeometry* geometry = nullptr;
    unsigned firstVertex = 0, vertexCount = 0;
    unsigned firstIndex = 0, indexCount = 0;
    // ... and the tables of its round edges.
    const BrickGeometry* tables = nullptr;
    unsigned kinds = 0;
    unsigned face = 0;
    const AbstractPart* part = nullptr;
    Matrix3D placement;
};

struct PatchBatch {
    void Add(const GeometryPatch& patch);

    BasicArray<GeometryPatch> patches;
    // Of all patches.
    unsigned vertexCount = 0, indexCount = 0;
};

struct ElementPatches {
    BasicMap<unsigned, PatchBatch> byMaterial, byDecoration;
};

// Which kinds of pieces are wanted. A mesh without pieces is of the kind WholeMesh.
enum PieceMask : unsigned {
    WholeMesh = 0x2,
    // Handed on to the clip tests.
    DetailedClipping = 0x40000000,
    // Takes pieces whether or not they can be seen.
    NoClipping = 0x80000000,
    AllPieces = 0x3FFFFFFF,
};

// What is to be seen of one face of an element, in the design's own frame.
BasicArray<GeometryPatch> FindFacePatches(const CachedFaceGeometry& geometry, unsigned face,
                                          const SceneElementRecord& element, unsigned mask);
// Adds what is to be seen of an element to the batches of its materials and decorations.
void CollectElementPatches(const GeometryCache& cache, const SceneElementRecord& element, unsigned mask,
                           const Matrix3D& placement, ElementPatches& patches);

// Makes one geometry of all patches. It has what every patch has: normals, texture coordinates, round edges. A
// single average normal has no entries. What
// `merged` held before is gone, but its memory is used again, so give it to one batch after another.
void MergePatches(const PatchBatch& batch, BrickGeometry& merged);
}
