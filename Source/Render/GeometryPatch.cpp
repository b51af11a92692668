/*
 * Picks the pieces of an element that can be seen and joins those that share a material or
 * decoration into one mesh. CollectElementPatches goes face by face through FindFacePatches, which
 * runs the clip tests and yields patches. A patch holds only pointers and ranges, so nothing is
 * copied until MergePatches reads the cached meshes again; they must not change in between. The
 * tables of round edges travel apart from the vertices, because a patch may take its vertices from
 * a different mesh.
 */
#include "Render/GeometryPatch.h"
#include "Render/RoundEdgeDataTextureCreator.h"
#include <algorithm>

namespace PLOQ {
// MergePatches sizes its arrays from these sums and then writes patch by patch, so patches must be
// added here and not pushed directly.
void PatchBatch::Add(const GeometryPatch& patch) {
    patches.PushBack(patch);
    vertexCount += patch.vertexCount;
    indexCount += patch.indexCount;
}

using Visibility = ClipObject::Visibility;

// The groups must all let the piece through, while within a group the most open test wins. This
// needs the enumerators in the order None, Partial, Whole. With one group of None and Partial and
// another of Whole, the result is min(Partial, Whole), which is Partial.
static Visibility FindVisibility(const GeometryPiece& piece, const SceneElementRecord& element, unsigned mask) {
    Visibility visible = Visibility::Whole;
    if (mask & NoClipping)
        return visible;
    for (const auto& group : piece.clipGroups) {
        // A group without tests stays at None and hides the piece, whereas a piece without groups
        // is seen whole.
        Visibility let = Visibility::None;
        for (const GeometryPiece::ClipTest& test : group)
            if (test.clipObject >= element.clipObjects.Size())
                let = Visibility::Whole; // nothing is known to cover it
            else if (let != Visibility::Whole)
                let = std::max(
                    let, element.clipObjects[test.clipObject]->Test(mask & DetailedClipping, test.value, test.data));
        visible = std::min(visible, let);
        if (visible == Visibility::None)
            break;
    }
    return visible;
}

// Leaves `tables` alone on purpose: the round edge indices of a partial mesh count into the tables
// of the face's full mesh.
static void TakeWhole(const BrickGeometry& geometry, GeometryPatch& patch) {
    patch.geometry = &geometry;
    patch.firstVertex = patch.firstIndex = 0;
    patch.vertexCount = geometry.GetVertexCount();
    patch.indexCount = geometry.GetIndexCount();
}

// False when there is nothing to see.
static bool TakePiece(const GeometryPiece& piece, const SceneElementRecord& element, unsigned mask,
                      GeometryPatch& patch) {
    const Visibility visible = piece.kinds & mask ? FindVisibility(piece, element, mask) : Visibility::None;
    if (visible == Visibility::None)
        return false;
    patch.kinds = piece.kinds;
    // A piece that is partly covered but has no mesh for that case falls through and is taken
    // whole.
    if (visible == Visibility::Partial && piece.partial) {
        TakeWhole(*piece.partial, patch);
        return true;
    }
    // The caller uses one patch for all pieces, so this also undoes what a partial mesh before it
    // has set.
    patch.geometry = patch.tables;
    patch.firstVertex = piece.firstVertex;
    patch.vertexCount = piece.vertexCount;
    patch.firstIndex = piece.firstIndex;
    patch.indexCount = piece.indexCount;
    return true;
}

BasicArray<GeometryPatch> FindFacePatches(const CachedFaceGeometry& geometry, unsigned face,
                                          const SceneElementRecord& element, unsigned mask) {
    BasicArray<GeometryPatch> patches;
    // Filled anew by TakePiece and copied into the result. Its placement stays at the default
    // here; CollectElementPatches sets it.
    GeometryPatch patch;
    patch.tables = geometry.geometry.Get();
    patch.face = face;
    patch.part = element.part;
    for (const GeometryPiece& piece : geometry.pieces)
        if (TakePiece(piece, element, mask, patch) && patch.vertexCount)
            patches.PushBack(patch);
    // A mesh without pieces has no clip groups either, so it is taken untested, whatever covers
    // it.
    if (geometry.pieces.IsEmpty() && mask & WholeMesh && patch.tables->GetVertexCount()) {
        patch.kinds = WholeMesh;
        TakeWhole(*patch.tables, patch);
        patches.PushBack(patch);
    }
    return patches;
}

void CollectElementPatches(const GeometryCache& cache, const SceneElementRecord& element, unsigned mask,
                           const Matrix3D& placement, ElementPatches& patches) {
    const auto found = cache.find(element.part->GetDesignID());
    if (element.isHidden || found == cache.end())
        return;
    const BasicArray<CachedFaceGeometry>& faces = found->second;
    for (unsigned face = 0; face < faces.Size(); ++face) {
        // The entry is made before anything is known to be visible, so a batch may stay empty.
        // MergePatches then yields empty arrays.
        PatchBatch& batch = patches.byMaterial[element.part->GetMaterial(face)];
        // Number 0 means no decoration, and face 0 is never asked for one. A decorated face goes
        // into both batches.
        const unsigned decoration = face ? element.part->GetDecoration(face) : 0;
        PatchBatch* decorated = decoration ? &patches.byDecoration[decoration] : nullptr;
        for (GeometryPatch& patch : FindFacePatches(faces[face], face, element, mask)) {
            patch.placement = placement;
            batch.Add(patch);
            if (decorated)
                decorated->Add(patch);
        }
    }
}

namespace {
// Where the tables of a mesh lie in the merged ones. Bricks of one design share them.
struct TablePlaces {
    std::uint32_t averageNormals = 0, roundEdgeValues = 0;
};
using Tables = BasicMap<const BrickGeometry*, TablePlaces>;
}

// Works in two passes: the first gives each distinct mesh its place and adds up the sizes, the
// second copies. Meshes with 3 and 5 average normals get the places 0 and 3, and the merged table
// has 8.
static Tables MergeTables(const PatchBatch& batch, BrickGeometry& merged) {
    Tables tables;
    BasicArray<const BrickGeometry*> order;
    TablePlaces end;
    for (const GeometryPatch& patch : batch.patches)
        if (tables.insert({patch.tables, end}).second) {
            order.PushBack(patch.tables);
            end.averageNormals += patch.tables->GetAverageNormalCount();
            // The place of the next mesh follows from the aligned count, not the raw one, so
            // places must be looked up and never summed from the table sizes.
            end.roundEdgeValues += AlignRoundEdgeDataCount(patch.tables->GetRoundEdgeValueCount());
        }
    merged.averageNormals.Resize(end.averageNormals);
    merged.roundEdgeValues.Resize(end.roundEdgeValues);
    for (const BrickGeometry* source : order) {
        const TablePlaces& places = tables[source];
        std::copy(source->averageNormals.begin(), source->averageNormals.end(),
                  merged.averageNormals.Data() + places.averageNormals);
        std::copy(source->roundEdgeValues.begin(), source->roundEdgeValues.end(),
                  merged.roundEdgeValues.Data() + places.roundEdgeValues);
    }
    return tables;
}

static void CopyAdding(const BasicArray<std::uint32_t>& source, unsigned first, unsigned count, std::uint32_t addend,
                       std::uint32_t* target) {
    const std::uint32_t* from = source.Data() + first;
    for (unsigned i = 0; i < count; ++i)
        target[i] = from[i] + addend;
}

// An attribute is kept for the whole batch or not at all: a single patch without normals drops
// them for all others, since the arrays must run parallel to the positions.
void MergePatches(const PatchBatch& batch, BrickGeometry& merged) {
    const auto everyPatch = [&](auto has) { return std::all_of(batch.patches.begin(), batch.patches.end(), has); };
    const bool hasNormals = everyPatch([](const GeometryPatch& p) { return !p.geometry->normals.IsEmpty(); });
    const bool isTextured =
        everyPatch([](const GeometryPatch& p) { return !p.geometry->textureCoordinates.IsEmpty(); });
    const bool hasRoundEdges = everyPatch([](const GeometryPatch& p) {
        return !p.geometry->roundEdgeValueIndices.IsEmpty() && !p.geometry->averageNormalIndices.IsEmpty();
    });
    // Meshes mostly have one and the same, which then needs no entries.
    const bool hasOneAverageNormal = !batch.patches.IsEmpty() && everyPatch([&](const GeometryPatch& p) {
        // The first patch is tested first, so its table is known to have an entry before others
        // are compared with it.
        const BasicArray<Vector3>& table = p.tables->averageNormals;
        return table.Size() == 1 &&
               Vector3::DistanceSquared(table[0], batch.patches.Front().tables->averageNormals[0]) == 0;
    });
    // Attributes that this batch lacks are resized to 0, or those of the batch before would
    // remain.
    merged.positions.Resize(batch.vertexCount);
    merged.normals.Resize(hasNormals ? batch.vertexCount : 0);
    merged.textureCoordinates.Resize(isTextured ? batch.vertexCount : 0);
    merged.indices.Resize(batch.indexCount);
    merged.averageNormalIndices.Resize(hasRoundEdges && !hasOneAverageNormal ? batch.indexCount : 0);
    merged.roundEdgeValueIndices.Resize(hasRoundEdges ? batch.indexCount : 0);
    merged.averageNormals.Clear();
    merged.roundEdgeValues.Clear();
    Tables tables;
    if (hasRoundEdges)
        tables = MergeTables(batch, merged);
    // MergeTables has put the same vector there once for each mesh; one is enough when no index
    // refers to it.
    if (hasRoundEdges && hasOneAverageNormal)
        merged.averageNormals.Resize(1);

    unsigned vertex = 0, index = 0;
    for (const GeometryPatch& patch : batch.patches) {
        const BrickGeometry& source = *patch.geometry;
        // Indices count from the start of the source mesh and must move with the vertices. If a
        // patch begins at vertex 30 and is written at 10, index 32 becomes 12.
        const unsigned first = patch.firstVertex, count = patch.vertexCount;
        for (unsigned i = 0; i < count; ++i)
            merged.positions[vertex + i] = patch.placement.TransformPoint(source.positions[first + i]);
        if (hasNormals)
            for (unsigned i = 0; i < count; ++i)
                merged.normals[vertex + i] = patch.placement.TransformVector(source.normals[first + i]);
        if (isTextured)
            std::copy_n(source.textureCoordinates.Data() + first, count, merged.textureCoordinates.Data() + vertex);

        // What runs below 0 here comes back when it is added.
        CopyAdding(source.indices, patch.firstIndex, patch.indexCount, vertex - first, merged.indices.Data() + index);
        if (hasRoundEdges) {
            // Found by the mesh that owns the tables, not by `geometry`, which may be a partial
            // mesh that MergeTables never saw.
            const TablePlaces& places = tables[patch.tables];
            if (!hasOneAverageNormal)
                CopyAdding(source.averageNormalIndices, patch.firstIndex, patch.indexCount, places.averageNormals,
                           merged.averageNormalIndices.Data() + index);
            CopyAdding(source.roundEdgeValueIndices, patch.firstIndex, patch.indexCount, places.roundEdgeValues,
                       merged.roundEdgeValueIndices.Data() + index);
        }
        vertex += count;
        index += patch.indexCount;
    }
}
}
