/*
 * Works out which pieces of a part can be seen and groups them into slices by material.
 * FindVisibleSlices makes a FieldCover for each connection field of the part's first element;
 * FindFacePatches gets these as clip objects and returns the patches of a face, which AddSlices
 * joins and cuts into slices. The covers refer to the fields and the appearances and last only for
 * that call.
 */
#include "View/VisibleSlices.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Connectivity/OpenCell.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Render/Material.h"
#include "View/DesignGeometries.h"
#include "View/SceneResources.h"

namespace PLOQ {
bool VisibleSlice::StandsAlone() const {
    // A print on an opaque surface doesn't stand alone although its material isn't opaque, because
    // it is a decal. The same print on a see-through surface does.
    return liesOnSeeThrough || (!material->IsOpaque() && !material->IsDecal());
}

unsigned VisibleSlice::CountTriangles() const {
    unsigned indexCount = 0;
    for (const GeometryPatch& patch : patches)
        indexCount += patch.indexCount;
    return indexCount / 3;
}

// The vertex ranges are not compared: patches with the same indices in the same geometry show the
// same triangles.
bool operator==(const VisibleSlice& a, const VisibleSlice& b) {
    const auto areAlike = [](const GeometryPatch& x, const GeometryPatch& y) {
        return x.geometry == y.geometry && x.firstIndex == y.firstIndex && x.indexCount == y.indexCount;
    };
    return a.material == b.material && a.role == b.role && a.liesOnSeeThrough == b.liesOnSeeThrough &&
           std::ranges::equal(a.patches, b.patches, areAlike);
}

namespace {
// Answers for the cells of one connection field. Before there is a scene, Program/SceneMemory.cpp guesses the same from
// the places of the bricks alone: what changes here changes there, too.
class FieldCover final : public ClipObject {
public:
    FieldCover(const ConnectionField& coveredField, PartRole ownRole, const PartAppearances& shownParts)
        : field(coveredField), role(ownRole), appearances(shownParts) {}

    Visibility Test(bool, int cell, unsigned) const override {
        if (field.GetFieldType() != ConnectionField::Planar)
            return Visibility::Whole;
        const auto& planar = static_cast<const ConnectionFieldPlanar&>(field);
        if (!IsCovered(planar, cell))
            return Visibility::Whole;
        const ConnectionPoint& point = planar.GetCells()[cell];
        const bool isKnob = point.flags & ConnectionPoint::HasKnob;
        // Only a covered cell gets here, so its partner exists. A covered knob still stays whole
        // if the underside that holds it is open next to it; other covered pieces vanish.
        return isKnob && IsOpenBeside(*point.partner, point.partnerCell) ? Visibility::Whole : Visibility::None;
    }

private:
    bool IsCovered(const ConnectionFieldPlanar& face, int cell) const {
        ConnectionField::LinkRecord record{static_cast<unsigned>(cell), {}};
        record.covering[OpenCellKind] = ConnectionField::Uncovered;
        if (face.GetLinkState(false, {&record, 1}) != ConnectionField::Covered || IsOpenCell(face.GetCells()[cell]))
            return false;
        const Part* part = PrimitiveElement::FromField(face).GetPart();
        Part* other = PrimitiveElement::FromField(*face.GetCells()[cell].partner).GetPart();
        // A field whose element belongs to no part covers nothing and isn't covered.
        return part && other && appearances.IsCoveredBy(*part, role, *other);
    }

    // Where a brick hangs over, one can look up into it, and sees the knobs that it holds next to the opening.
    bool IsOpenBeside(const ConnectionFieldPlanar& underside, int cell) const {
        constexpr int knob = 2; // cells
        // A row has one cell more than the width. With a width of 4, cell 7 is column 2 in row 1,
        // and its neighbours are columns 0 and 4 of that row and column 2 of rows -1 and 3; the
        // row -1 is skipped below.
        const int column = cell % (underside.GetWidth() + 1), row = cell / (underside.GetWidth() + 1);
        for (const auto& [x, z] :
             {std::pair{column - knob, row}, {column + knob, row}, {column, row - knob}, {column, row + knob}}) {
            if (x < 0 || x > underside.GetWidth() || z < 0 || z > underside.GetHeight())
                continue;
            const int beside = underside.GetCellIndex(x, z);
            if (underside.GetCells()[beside].type == ReceptacleCell && !IsCovered(underside, beside))
                return true;
        }
        return false;
    }

    const ConnectionField& field;
    const PartRole role;
    const PartAppearances& appearances;
};
}

// Both the indices and the vertices must follow on, since the joined patch describes each of them
// by one start and one count.
static bool IsContinuedBy(const GeometryPatch& patch, const GeometryPatch& next) {
    return patch.geometry == next.geometry && patch.firstIndex + patch.indexCount == next.firstIndex &&
           patch.firstVertex + patch.vertexCount == next.firstVertex;
}

// `empty` tells what they are drawn with.
static void AddSlices(const BasicArray<GeometryPatch>& patches, const VisibleSlice& empty,
                      BasicArray<VisibleSlice>& slices) {
    // By the places in the whole mesh, so that a slice stays as it is when a knob of another one is covered.
    constexpr unsigned indicesInSlice = 3 * 3000;
    const bool standsAlone = empty.StandsAlone();
    // Empty at first, so that the first patch opens a slice in any case and slices.Back() is one
    // of this call's own.
    std::optional<unsigned> lastStretch;
    for (const GeometryPatch& patch : patches) {
        // Patches that start at the indices 6000 and 9600 fall into the stretches 0 and 1. The
        // start alone decides: a patch is not cut where it reaches into the next stretch. What
        // stands alone remains one slice, as it is sorted as a whole.
        const unsigned stretch = standsAlone ? 0 : patch.firstIndex / indicesInSlice;
        if (std::exchange(lastStretch, stretch) != stretch)
            slices.PushBack(empty);
        BasicArray<GeometryPatch>& taken = slices.Back().patches;
        if (taken.IsEmpty() || !IsContinuedBy(taken.Back(), patch)) {
            taken.PushBack(patch);
            continue;
        }
        taken.Back().vertexCount += patch.vertexCount;
        taken.Back().indexCount += patch.indexCount;
    }
}

void ForEachPartBeneath(const Part& part, const std::function<void(Part&)>& visit) {
    for (const RefPointer<PrimitiveElement>& element : part.GetElements())
        for (const RefPointer<ConnectionField>& field : element->GetFields()) {
            if (field->GetFieldType() != ConnectionField::Planar || field->IsOddSide())
                continue;
            const ConnectionField* last = nullptr;
            // This drops only repeats in a row: the partners A, A, B, A lead to A, B and A again.
            // Cells without a partner don't interrupt a row.
            for (const ConnectionPoint& cell : static_cast<const ConnectionFieldPlanar&>(*field).GetCells())
                if (cell.partner && std::exchange(last, cell.partner) != cell.partner)
                    if (Part* beneath = PrimitiveElement::FromField(*cell.partner).GetPart())
                        visit(*beneath);
        }
}

BasicArray<VisibleSlice> FindVisibleSlices(Part& part, const PartAppearances& appearances, SceneResources& resources) {
    BasicArray<VisibleSlice> slices;
    const PartRole role = appearances.GetRole(part);
    if (role == PartRole::Absent)
        return slices;
    BasicArray<FieldCover> covers;
    // All covers are in place before the record takes their addresses, because a growing array may
    // move its elements.
    for (const RefPointer<ConnectionField>& field : part.GetElements().Front()->GetFields())
        covers.PushBack({*field, role, appearances});
    SceneElementRecord record{&part, false, {}};
    for (const FieldCover& cover : covers)
        record.clipObjects.PushBack(&cover);

    for (unsigned face = 0; face < DesignGeometries::CountFaces(part.GetPrimitive()); ++face) {
        const DesignGeometries::Face* geometry = resources.GetGeometries().GetFace(part.GetPrimitive(), face);
        const auto [surface, print] = appearances.GetMaterials(part, face);
        // Without a surface material the print of the face is left out as well.
        if (!geometry || !surface)
            continue;
        const BasicArray<GeometryPatch> patches =
            FindFacePatches(*geometry, face, record, appearances.options.geometryOptions & AllPieces);
        AddSlices(patches, {surface, role, false, {}}, slices);
        // The print takes the same patches and comes after its surface. It must know whether that
        // surface is see-through, which decides in StandsAlone how it is drawn.
        if (print)
            AddSlices(patches, {print, role, !surface->IsOpaque(), {}}, slices);
    }
    return slices;
}
}
