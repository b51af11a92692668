/*
 * Estimates from a stored model and the catalogue's designs how much memory a scene will take and
 * how many triangles its meshes have. Bricks, groups, guide events, bones and connection fields
 * are priced by counting them; meshes are measured by the geometry patches they would be built
 * from. To leave out what is hidden, a first pass over the parts collects the places of knobs and
 * of the cells that take them, and a second pass asks for each cell whether its counterpart is
 * there. The geometry of a design is kept for the length of one estimate, so repeated parts read
 * it once.
 */
#include "Program/SceneMemory.h"
#include "Catalogue/BrickDatabase.h"
#include "Catalogue/Primitive.h"
#include "Connectivity/OpenCell.h"
#include "ModelFiles/StorageScene2.h"
#include "Render/GeometryPatch.h"
#include <algorithm>
#include <cmath>

namespace PLOQ {
// Fitted to scenes of each design. Bench/Editing/OpeningBench.cpp shows whether they still hold.
static constexpr unsigned BoneBytes = 5600, FieldBytes = 500, ShapeBytes = 320, JointBytes = 5800;
static constexpr unsigned BrickBytes = 500, GroupBytes = 2000, GuideEventBytes = 1250;
// A batch has a copy of all that is seen of each of its parts; the room for its vertices is a power of two.
static constexpr unsigned VertexBytes = 36, CornerBytes = 8, PatchBytes = 130, MeshBytes = 500;

// Fields that are not planar have a flat price. Besides its cells, a plane with 8 knobs costs 500
// + 8 * 320 = 3060 bytes, and one with 9 knobs 500 + 9 * (320 + 100) = 4280, since the dearer step
// starts above 8.
static std::uint64_t EstimateField(const ConnectionField& field) {
    if (field.GetFieldType() != ConnectionField::Planar)
        return FieldBytes;
    const BasicArray<ConnectionPoint>& cells = static_cast<const ConnectionFieldPlanar&>(field).GetCells();
    const std::uint64_t knobs =
        std::ranges::count_if(cells, [](const ConnectionPoint& cell) { return cell.flags & ConnectionPoint::HasKnob; });
    // Showing a face takes more for each knob the larger the face is.
    const unsigned shownKnobBytes = knobs > 64 ? 650 : knobs > 8 ? 100 : 0;
    return FieldBytes + cells.Size() * sizeof(ConnectionPoint) + knobs * (ShapeBytes + shownKnobBytes);
}

// A design that the catalogue lacks costs nothing. Otherwise it must have at least one bone: n
// bones are held together by n - 1 joints.
static std::uint64_t EstimateDesign(const Primitive* design) {
    if (!design)
        return 0;
    std::uint64_t bytes = (design->bones.Size() - 1) * JointBytes;
    for (const Primitive::Bone& bone : design->bones) {
        bytes += BoneBytes + bone.collisionVolumes.Size() * ShapeBytes;
        for (const RefPointer<ConnectionField>& field : bone.connectionFields)
            bytes += EstimateField(*field);
    }
    return bytes;
}

static std::uint64_t CountGroups(const StorageScene2& model) {
    BasicArray<const StorageScene2::Group*> groups;
    for (const StorageScene2::GroupSystem& system : model.groupSystems)
        for (const RefPointer<StorageScene2::Group>& group : system.groups)
            groups.PushBack(group.Get());
    // The array is also the queue: children are put at its end while it is walked, so nested
    // groups of any depth are reached without recursion. The index and the fresh look at Size are
    // needed because the array grows within the loop.
    for (unsigned i = 0; i < groups.Size(); ++i)
        for (const RefPointer<StorageScene2::Group>& child : groups[i]->groups)
            groups.PushBack(child.Get());
    return groups.Size();
}

static std::uint64_t CountGuideEvents(const StorageScene2& model) {
    BasicArray<RefPointer<StorageScene2::BIEvent>> events;
    for (const StorageScene2::BI& guide : model.buildingInstructions)
        events.Append(guide.events);
    // Grows while it is walked, like the list in CountGroups. The children belong to the event and
    // not to this array, so they stay where they are when Append has to move the array's elements.
    for (unsigned i = 0; i < events.Size(); ++i)
        if (events[i]->type == StorageScene2::BIEvent::Step)
            events.Append(static_cast<const StorageScene2::BIStep&>(*events[i]).children);
    return events.Size();
}

// Counts the parts of each design first, so that a design is looked up and priced once however
// often it is used. The larger of events and bricks is taken before subtracting, because the
// numbers are unsigned: 130 events for 100 bricks add the price of 30, and 80 events add nothing.
static std::uint64_t EstimateWithoutMeshes(const StorageScene2& model, const BrickDatabase& database) {
    BasicMap<unsigned, std::uint64_t> countByDesign;
    std::uint64_t bytes = CountGroups(model) * GroupBytes;
    // One event for each brick is in the price of the brick.
    bytes +=
        (std::max<std::uint64_t>(CountGuideEvents(model), model.bricks.Size()) - model.bricks.Size()) * GuideEventBytes;
    for (const RefPointer<StorageScene2::Brick>& brick : model.bricks) {
        // The parts of a brick are joined to each other: three parts cost 500 + 2 * 5800 = 12100
        // bytes. A brick without parts is handled apart, as its size minus one would wrap round.
        bytes +=
            brick->parts.IsEmpty() ? BrickBytes : BrickBytes + std::uint64_t{JointBytes} * (brick->parts.Size() - 1);
        for (const RefPointer<StorageScene2::Part>& part : brick->parts)
            ++countByDesign[part->designID];
    }
    for (const auto& [designID, count] : countByDesign)
        bytes += count * EstimateDesign(database.GetPrimitive(designID));
    return bytes;
}

namespace {
// Where the knobs of a model are, and the cells that hold knobs: those that meet cover each other. This is a guess at
// what View/VisibleSlices.cpp will leave out; it passes over the few knobs that can be seen from below.
class KnobPlaces {
public:
    // Looks at the first bone alone, which is enough for the parts that FindCovers passes, as they
    // have just one. Open cells are left out here and in IsCovered, so they neither cover nor
    // count as covered.
    void Add(const Primitive& design, const Matrix3D& transform) {
        for (const RefPointer<ConnectionField>& field : design.bones.Front().connectionFields) {
            if (field->GetFieldType() != ConnectionField::Planar)
                continue;
            const auto& face = static_cast<const ConnectionFieldPlanar&>(*field);
            const Matrix3D world = transform * face.GetTransformation();
            // The side of the face is part of the key. IsCovered asks for the opposite side at the
            // same place, and so finds a counterpart rather than the cell itself.
            for (unsigned cell = 0; cell < face.GetCells().Size(); ++cell)
                if (const ConnectionPoint& point = face.GetCells()[cell];
                    (point.flags & ConnectionPoint::HasKnob || point.type == ReceptacleCell) && !IsOpenCell(point))
                    keys.PushBack(MakeKey(world.TransformPoint(face.GetCellPosition(cell)), face.IsOddSide()));
        }
    }
    // Between the last Add and the first question.
    void Sort() { std::ranges::sort(keys); }
    // Needs sorted keys, as it searches by halves. The cell must be a valid index into the cells
    // of the face.
    bool IsCovered(const ConnectionFieldPlanar& face, const Matrix3D& world, int cell) const {
        return !IsOpenCell(face.GetCells()[cell]) &&
               std::ranges::binary_search(keys,
                                          MakeKey(world.TransformPoint(face.GetCellPosition(cell)), !face.IsOddSide()));
    }

private:
    // A hash. The steps are finer than what still connects.
    static std::uint64_t MakeKey(const Vector3& place, bool isKnob) {
        constexpr double stepsPerUnit = 100;
        std::uint64_t key = isKnob;
        // Coordinates are rounded to hundredths, so 0.801 and 0.8 both give 80 and small errors of
        // the transforms do not matter. Negative numbers wrap round in the unsigned type, which is
        // well defined. Multiplying after each addition makes the order of the coordinates count.
        for (const float coordinate : {place.x, place.y, place.z})
            key = (key + static_cast<std::uint64_t>(std::llround(coordinate * stepsPerUnit))) * 0x9E3779B97F4A7C15;
        return key;
    }

    BasicArray<std::uint64_t> keys;
};

// Answers for the cells of one connection field.
class LikelyCover final : public ClipObject {
public:
    LikelyCover(const ConnectionField& coveredField, const Matrix3D& partTransform, const KnobPlaces& allKnobs)
        : field(coveredField), world(partTransform * field.GetTransformation()), knobs(allKnobs) {}

    // The answer depends on the cell alone. Fields that are not planar have no keys in KnobPlaces
    // and are therefore always seen whole.
    Visibility Test(bool, int cell, unsigned) const override {
        const bool isCovered = field.GetFieldType() == ConnectionField::Planar &&
                               knobs.IsCovered(static_cast<const ConnectionFieldPlanar&>(field), world, cell);
        return isCovered ? Visibility::None : Visibility::Whole;
    }

private:
    // Must stay ahead of the next member, whose initialiser already uses it. The field and the
    // knobs are held by reference and have to outlive this object.
    const ConnectionField& field;
    const Matrix3D world;
    const KnobPlaces& knobs;
};

struct MeshSize {
    std::uint64_t bytes = 0, triangles = 0;
};

// Made for a single estimate. FindCovers has to come before the first EstimatePart, or parts asked
// about earlier would count whole and later ones would not.
class MeshEstimate {
public:
    explicit MeshEstimate(const BrickDatabase& catalogue) : database(catalogue) {}

    // Without it, all parts count whole.
    void FindCovers(const StorageScene2& model) {
        // All parts are added before any is asked about, since a part can be covered by one of a
        // later brick.
        for (const RefPointer<StorageScene2::Brick>& brick : model.bricks)
            for (const RefPointer<StorageScene2::Part>& part : brick->parts)
                if (const Primitive* design = database.GetPrimitive(part->designID); design && IsSolid(*part))
                    knobs.Add(*design, part->bones.Front()->transformation);
        knobs.Sort();
        knowsCovers = true;
    }

    // An unknown design has no bytes and no triangles. Solid parts are measured anew at each
    // place, because what covers them differs; others take the size that is kept for their design.
    MeshSize EstimatePart(const StorageScene2::Part& part) {
        const Primitive* design = database.GetPrimitive(part.designID);
        if (!design)
            return {};
        if (knowsCovers && IsSolid(part))
            return EstimateUncovered(*design, part.bones.Front()->transformation);
        // What bends also stays in the program's own memory.
        const MeshSize& whole = GetDesign(*design).whole;
        return {whole.bytes * (design->bones.Size() > 1 ? 2 : 1), whole.triangles};
    }

private:
    struct Design {
        BasicArray<CachedFaceGeometry> faces;
        MeshSize whole;
    };

    // Only such parts cover, and are covered.
    bool IsSolid(const StorageScene2::Part& part) const {
        // A part without bones fails this test too, so callers may use the first bone of whatever
        // passes.
        return part.bones.Size() == 1 && std::ranges::none_of(part.materials, [&](unsigned material) {
                   return database.IsMaterialTransparent(material);
               });
    }

    // A patch of 24 vertices and 36 indices adds 130 + 24 * 36 + 36 * 8 = 1282 bytes and 12
    // triangles. The price of the mesh itself is added for each face, even if no patch of it is
    // left.
    static MeshSize EstimateFaces(const Design& design, const SceneElementRecord& element) {
        MeshSize size;
        for (const CachedFaceGeometry& face : design.faces) {
            size.bytes += MeshBytes;
            for (const GeometryPatch& patch : FindFacePatches(face, 0, element, AllPieces)) {
                size.bytes += PatchBytes + std::uint64_t{VertexBytes} * patch.vertexCount +
                              std::uint64_t{CornerBytes} * patch.indexCount;
                size.triangles += patch.indexCount / 3;
            }
        }
        return size;
    }

    const Design& GetDesign(const Primitive& primitive) {
        // A new entry starts empty and is filled through the reference. Callers are done with the
        // returned reference before another call can add to the map.
        const auto [place, isNew] = designs.try_emplace(primitive.designID);
        Design& design = place->second;
        if (!isNew)
            return design;
        // Face 0 is the one with the part's material and is read even if the design counts no
        // faces; decorations start at 1. Faces without geometry are passed over.
        for (unsigned face = 0; face == 0 || face < primitive.faceCount; ++face)
            if (const RefPointer<BrickGeometry> mesh = face == 0
                                                           ? database.QueryMaterialGeometry(primitive, 0)
                                                           : database.QueryDecorationFaceGeometry(primitive, face, 0))
                design.faces.PushBack({mesh, ReadGeometryPieces(*mesh)});
        design.whole = EstimateFaces(design, {});
        return design;
    }

    MeshSize EstimateUncovered(const Primitive& design, const Matrix3D& transform) {
        BasicArray<LikelyCover> covers;
        for (const RefPointer<ConnectionField>& field : design.bones.Front().connectionFields)
            covers.PushBack({*field, transform, knobs});
        SceneElementRecord element;
        // Pointers are taken once the list of covers is complete, since adding to it could move
        // its elements. There is a cover for every field, planar or not, so the clip objects run
        // in the same order as the fields.
        for (const LikelyCover& cover : covers)
            element.clipObjects.PushBack(&cover);
        return EstimateFaces(GetDesign(design), element);
    }

    const BrickDatabase& database;
    BasicMap<unsigned, Design> designs;
    KnobPlaces knobs;
    bool knowsCovers = false;
};
}

std::uint64_t EstimateSceneMemory(const StorageScene2& model, const BrickDatabase& database) {
    std::uint64_t bytes = EstimateWithoutMeshes(model, database);
    MeshEstimate meshes(database);
    // Beyond that, looking at every knob would itself take too long.
    constexpr std::uint64_t mostToLookAt = 1 << 30;
    // The limit is 1 GB before any meshes. Above it parts count whole, so the result errs on the
    // high side, where the model is large anyway.
    if (bytes <= mostToLookAt)
        meshes.FindCovers(model);
    for (const RefPointer<StorageScene2::Brick>& brick : model.bricks)
        for (const RefPointer<StorageScene2::Part>& part : brick->parts)
            bytes += meshes.EstimatePart(*part).bytes;
    return bytes;
}

std::uint64_t EstimateDrawnTriangles(const StorageScene2& model, const BrickDatabase& database) {
    std::uint64_t triangles = 0;
    MeshEstimate meshes(database);
    // Has no limit like that of EstimateSceneMemory: covers are looked for however large the model
    // is.
    meshes.FindCovers(model);
    for (const RefPointer<StorageScene2::Brick>& brick : model.bricks)
        for (const RefPointer<StorageScene2::Part>& part : brick->parts)
            triangles += meshes.EstimatePart(*part).triangles;
    return triangles;
}
}
