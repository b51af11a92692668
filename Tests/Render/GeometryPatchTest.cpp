/*
 * Checks the way from a part's meshes to one merged mesh. CollectElementPatches looks the part up
 * in a geometry cache, tests its pieces against clip objects and files what can be seen as
 * patches, by material and by decoration; MergePatches then joins a batch into a single mesh.
 * ReadGeometryPieces, which finds the pieces of a mesh, and SkinVertices, which bends a mesh with
 * its bones, are checked by themselves. The small strips built here carry numbers that tell one
 * triangle's round edges from another's.
 */
#include "Render/GeometryPatch.h"
#include "Catalogue/Primitive.h"
#include "Render/SkinnedVertexBuffer.h"
#include "Support/IsNear.h"

namespace PLOQ {
namespace {
// Red (21) with a yellow (24) face that shows a star (514).
class StarPart : public AbstractPart {
public:
    // The cache is keyed by this number, so the tests file their meshes under 1205.
    unsigned GetDesignID() const override { return 1205; }
    unsigned GetMaterialCount() const override { return 2; }
    unsigned GetMaterial(unsigned face) const override { return face ? 24 : 21; }
    // 0 means no decoration: face 0 must not turn up in byDecoration.
    unsigned GetDecoration(unsigned face) const override { return face ? 514 : 0; }
    bool IsFlexible() const override { return false; }
};

// Answers as a test asks it to.
class EchoClipObject : public ClipObject {
public:
    Visibility Test(bool detailed, int value, unsigned) const override {
        // The cast makes 0 covered, 1 partly seen and 2 whole, as the clipping cases use them. The
        // detailed answer ignores the value, so a piece with answer 0 can show up whole only if
        // the detailed flag has reached this call.
        return detailed ? Visibility::Whole : static_cast<Visibility>(value);
    }
};
}

// A strip of triangles in the x-y plane, with a round-edge entry of its own for each index.
static RefPointer<BrickGeometry> MakeStrip(unsigned triangleCount, bool isTextured) {
    RefPointer<BrickGeometry> strip(new BrickGeometry);
    // Neighbouring triangles share two corners, so 4 triangles need 6 vertices, though 12 indices.
    for (unsigned i = 0; i < triangleCount + 2; ++i) {
        strip->positions.PushBack({static_cast<float>(i), static_cast<float>(i % 2), 0});
        strip->normals.PushBack({0, 0, 1});
        if (isTextured)
            strip->textureCoordinates.PushBack({static_cast<float>(i), 0});
    }
    strip->averageNormals = {{0, 1, 0}, {1, 0, 0}};
    for (unsigned triangle = 0; triangle < triangleCount; ++triangle)
        for (unsigned corner = 0; corner < 3; ++corner) {
            strip->indices.PushBack(triangle + corner);
            strip->averageNormalIndices.PushBack(corner % 2);
            // An entry is 16 values long and this is the offset of its first, so it must be taken
            // before they are pushed. Triangle 2, corner 1 is entry 7: offset 112, filled with
            // 201.
            strip->roundEdgeValueIndices.PushBack(strip->roundEdgeValues.Size());
            for (unsigned value = 0; value < 16; ++value)
                strip->roundEdgeValues.PushBack(triangle * 100 + corner);
        }
    return strip;
}

// The strip's third and fourth triangle, which one clip test after another may hide.
static GeometryPiece MakePiece(const BasicArray<BasicArray<int>>& answers) {
    GeometryPiece piece;
    // The piece is taken only if the caller's mask shares this bit.
    piece.kinds = 0x8;
    // Triangles 2 and 3 use indices 6 to 11, and these name vertices 2 to 5. The two ranges have
    // to agree in this way for the piece to stand alone.
    piece.firstVertex = 2;
    piece.vertexCount = 4;
    piece.firstIndex = 6;
    piece.indexCount = 6;
    // Takes the piece's place when it is only partly seen. Its 3 vertices tell it from the 4 of
    // the whole piece.
    piece.partial = MakeStrip(1, false);
    for (const auto& group : answers) {
        piece.clipGroups.PushBack({});
        for (int answer : group)
            piece.clipGroups.Back().PushBack({0, answer, 0});
    }
    return piece;
}

TEST(GeometryPatch, GoesToItsMaterialAndDecoration) {
    const StarPart part;
    GeometryCache cache;
    // One mesh for each face: 6 vertices and 12 indices for face 0, 4 and 6 for face 1. Neither is
    // divided into pieces, so both are taken whole.
    cache[1205] = {{MakeStrip(4, false), {}}, {MakeStrip(2, true), {}}};
    SceneElementRecord element;
    element.part = &part;
    ElementPatches patches;
    CollectElementPatches(cache, element, AllPieces, Matrix3D::Identity(), patches);
    // A second round must add to the batches, not replace them: 2 * 6 vertices for material 21 and
    // 2 * 6 indices for 24. The face with the star goes to its decoration as well, with 2 * 4
    // vertices.
    CollectElementPatches(cache, element, AllPieces, Matrix3D::Identity(), patches);
    ASSERT_EQ(patches.byMaterial.Size(), 2u);
    EXPECT_EQ(patches.byMaterial[21].patches.Size(), 2u);
    EXPECT_EQ(patches.byMaterial[21].vertexCount, 12u);
    EXPECT_EQ(patches.byMaterial[24].indexCount, 12u);
    ASSERT_EQ(patches.byDecoration.Size(), 1u);
    EXPECT_EQ(patches.byDecoration[514].vertexCount, 8u);

    ElementPatches nothing;
    element.isHidden = true;
    CollectElementPatches(cache, element, AllPieces, Matrix3D::Identity(), nothing);
    element.isHidden = false;
    // With an empty cache the part has no meshes to offer, and it is passed over without a batch
    // being made for it.
    CollectElementPatches({}, element, AllPieces, Matrix3D::Identity(), nothing);
    EXPECT_TRUE(nothing.byMaterial.IsEmpty());
}

TEST(GeometryPatch, LeavesOutWhatIsCovered) {
    constexpr unsigned whole = 4, partial = 3, none = 0;
    // A group counts as its best answer and a piece as its worst group: {2} and {0, 1} give min(2,
    // 1) = 1, partly seen. It follows that a piece without groups is whole, while a group with
    // nothing in it covers the piece. The last two cases hold an answer of 0, so their 4 vertices
    // show that the flag in the mask was heeded.
    const struct {
        const char* name;
        BasicArray<BasicArray<int>> answers;
        unsigned mask, vertexCount;
    } cases[] = {
        {"without tests", {}, 0x8, whole},
        {"another kind", {}, 0x4, none},
        {"the best answer of a group", {{1, 2}}, 0x8, whole},
        {"the worst group", {{2}, {0, 1}}, 0x8, partial},
        {"all covered", {{2}, {0, 0}}, 0x8, none},
        {"a group that lets nothing through", {{}}, 0x8, none},
        {"no clipping", {{0}}, 0x8 | NoClipping, whole},
        {"detailed clipping", {{0}}, 0x8 | DetailedClipping, whole},
    };
    const StarPart part;
    const EchoClipObject echo;
    SceneElementRecord element;
    element.part = &part;
    element.clipObjects = {&echo};
    for (const auto& c : cases) {
        GeometryCache cache;
        cache[1205] = {{MakeStrip(4, false), {MakePiece(c.answers)}}};
        ElementPatches patches;
        CollectElementPatches(cache, element, c.mask, Matrix3D::Identity(), patches);
        EXPECT_EQ(patches.byMaterial[21].vertexCount, c.vertexCount) << c.name;
    }
}

TEST(GeometryPatch, TakesPiecesFromAFileOnlyWhenTheyFitItsMesh) {
    // A piece is written as five numbers and then its cells: the second counts vertices, the third
    // indices and the fifth cells. The first case reads as 2, 3, 3, 0, 0 and then 1, 3, 3, 7, 2
    // with cells 4 and 6. One bad piece makes the whole list void, so no triangle is lost or drawn
    // with vertices of another piece.
    const struct {
        const char* name;
        std::vector<std::uint32_t> list;
        unsigned pieceCount;
    } cases[] = {
        {"a body and a knob", {2, 3, 3, 0, 0, 1, 3, 3, 7, 2, 4, 6}, 2},
        {"triangles left over", {2, 3, 3, 0, 0}, 0},
        {"another's vertices", {2, 4, 3, 0, 0, 1, 2, 3, 7, 0}, 0},
        {"half a triangle", {2, 3, 2, 0, 0, 1, 3, 4, 7, 0}, 0},
        {"beyond the mesh", {2, 3, 3, 0, 0, 1, 3, ~0u, 7, 0}, 0},
        {"more cells than bytes", {2, 6, 6, 0, ~0u}, 0},
        {"cut off", {2, 6, 6, 0, 0, 1}, 0},
    };
    for (const auto& c : cases) {
        BrickGeometry mesh;
        mesh.positions.Resize(6);
        // Two triangles that share nothing. In "another's vertices" the counts do add up to 6 and
        // 6, but the second piece owns vertices 4 and 5 while its triangle also names 3. In
        // "beyond the mesh" ~0u divides by 3, and 3 + ~0u wraps round to 2, so a bound tested on
        // that sum would let it pass.
        mesh.indices = {0, 1, 2, 3, 4, 5};
        mesh.extraValue = 1;
        const auto* bytes = reinterpret_cast<const unsigned char*>(c.list.data());
        mesh.extraData.Append(bytes, bytes + 4 * c.list.size());
        EXPECT_EQ(ReadGeometryPieces(mesh).Size(), c.pieceCount) << c.name;
    }
}

// However they are cut and joined, triangles keep their shape and their round edges.
TEST(GeometryPatch, MergesIntoTheSameTriangles) {
    const RefPointer<BrickGeometry> strip = MakeStrip(4, true), other = MakeStrip(2, true);
    PatchBatch batch;
    GeometryPatch patch;
    patch.geometry = patch.tables = other.Get();
    patch.vertexCount = 4;
    patch.indexCount = 6;
    batch.Add(patch);
    // The strip's second half, twice. The counts of 4 and 6 stay as they were set for the first
    // patch, which has no placement of its own, so moved and unmoved triangles meet in one mesh.
    for (float x : {10.0f, 20.0f}) {
        patch.geometry = patch.tables = strip.Get();
        patch.firstVertex = 2;
        patch.firstIndex = 6;
        patch.placement.SetRotationAboutX(HalfPi);
        patch.placement.SetPosition({x, 0, 0});
        batch.Add(patch);
    }
    BrickGeometry merged;
    MergePatches(batch, merged);
    // Merging again must replace what the mesh holds; appending would give 24 vertices.
    MergePatches(batch, merged);
    ASSERT_EQ(merged.GetVertexCount(), 12u);
    ASSERT_EQ(merged.GetIndexCount(), 18u);
    // The strip is in two patches, yet its table of 2 average normals goes in once: 2 + 2, not 6.
    EXPECT_EQ(merged.GetAverageNormalCount(), 4u) << "one table for each mesh";
    unsigned index = 0;
    for (const GeometryPatch& p : batch.patches)
        for (unsigned i = p.firstIndex; i < p.firstIndex + p.indexCount; ++i, ++index) {
            const BrickGeometry& source = *p.geometry;
            const unsigned from = source.indices[i], to = merged.indices[index];
            EXPECT_TRUE(IsNear(merged.positions[to], p.placement.TransformPoint(source.positions[from])));
            EXPECT_TRUE(IsNear(merged.normals[to], p.placement.TransformVector(source.normals[from])));
            EXPECT_TRUE(IsNear(merged.textureCoordinates[to], source.textureCoordinates[from]));
            // Average normals are compared as they stand, without the placement that positions and
            // normals go through.
            EXPECT_TRUE(IsNear(merged.averageNormals[merged.averageNormalIndices[index]],
                               source.averageNormals[source.averageNormalIndices[i]]));
            // An index points at the first of 16 values, so reading the last one shows that
            // entries arrive at full length.
            EXPECT_EQ(merged.roundEdgeValues[merged.roundEdgeValueIndices[index] + 15],
                      source.roundEdgeValues[source.roundEdgeValueIndices[i] + 15]);
        }
}

// A hose of two bones: what hangs on both goes half way with each.
TEST(SkinnedVertexBuffer, FollowsTheBones) {
    Primitive design(nullptr, 3801);
    design.inverseBoneTransforms.Resize(2);
    // Takes a vertex from the mesh into the bone's own space, whose origin lies at x = 4.
    design.inverseBoneTransforms[1].SetTranslation({-4, 0, 0});
    BrickGeometry hose;
    hose.positions = {{0, 0, 0}, {2, 0, 0}, {4, 1, 0}, {9, 9, 9}};
    hose.normals = {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}};
    // The count comes first, then the weights. Room for two in each makes the lists equally long,
    // so vertex i finds its own at byte i * sizeof(List).
    struct List {
        std::uint32_t count;
        BrickGeometry::FlexWeight weights[2];
    };
    // The last one hangs on a bone that the design doesn't have.
    const List lists[] = {
        {1, {{0, 1.0f}, {}}}, {2, {{0, 0.5f}, {1, 0.5f}}}, {1, {{1, 1.0f}, {}}}, {2, {{0, 0.0f}, {1000, 1.0f}}}};
    const auto* bytes = reinterpret_cast<const unsigned char*>(lists);
    hose.flexWeightData.Append(bytes, bytes + sizeof lists);
    for (unsigned i = 0; i < 4; ++i)
        hose.vertexFlexWeights.PushBack(i * sizeof(List));

    BasicArray<Matrix3D> bones;
    bones.Resize(2);
    bones[1].SetRotation({0, 0, 1}, HalfPi);
    bones[1].SetPosition({4, 2, 0});
    BasicArray<Vector3> positions, normals;
    SkinVertices(design, hose, bones, positions, normals);
    EXPECT_TRUE(IsNear(positions[0], Vector3(0, 0, 0)));
    // Bone 0 leaves this vertex at (2, 0, 0). In the space of bone 1 it is (-2, 0, 0), which turns
    // to (0, -2, 0) and moves to (4, 0, 0). Half of each makes (3, 0, 0).
    EXPECT_TRUE(IsNear(positions[1], Vector3(3, 0, 0)));
    EXPECT_TRUE(IsNear(positions[2], Vector3(3, 2, 0)));
    // Bone 1000 is out of range and must be skipped, not read. The other bone has weight 0, so the
    // sum stays at zero.
    EXPECT_TRUE(IsNear(positions[3], Vector3(0, 0, 0)));
    // Normals turn with the bone but don't move with it: (0, 1, 0) turned by 90° about z.
    EXPECT_TRUE(IsNear(normals[2], Vector3(-1, 0, 0)));
}
}
