/*
 * Builds the collision shapes of a bone and translates between their indices and the knobs of its
 * faces. The list of knobs runs parallel to the tail of the geometries, so the lookups in both
 * directions work with the difference of the two sizes. This holds because the constructor adds
 * all volumes before the first knob and nothing is added afterwards.
 */
#include "Model/BoneTemplate.h"
#include "Connectivity/ConnectionFieldPlanar.h"
#include "Model/BrickConnect.h"
#include "Model/FilterConnectionFieldObserver.h"
#include <algorithm>

namespace PLOQ {
// The filter is made from GetBone(), which reads primitive and boneIndex. Both are declared before
// filter in the class, so they are set by then.
BoneTemplate::BoneTemplate(const Primitive& newPrimitive, unsigned newBoneIndex, BrickConnect& brickConnect)
    : primitive(&newPrimitive), boneIndex(newBoneIndex),
      filter(FilterConnectionFieldObserver::Create(newPrimitive.designID, GetBone().connectionFields)) {
    AddVolumes(brickConnect);
    AddKnobs(brickConnect);
}

// Defined here because the unique_ptr to the filter can only be destroyed where the filter's class
// is complete.
BoneTemplate::~BoneTemplate() = default;

void BoneTemplate::AddVolumes(BrickConnect& brickConnect) {
    using Volume = Primitive::CollisionVolume;
    for (const Volume& volume : GetBone().collisionVolumes) {
        const float* sizes = volume.sizes;
        PhysicsGeometry* geometry = nullptr;
        switch (volume.kind) {
        case Volume::Box: geometry = brickConnect.GetBox({sizes[0], sizes[1], sizes[2]}); break;
        case Volume::Sphere: geometry = brickConnect.GetSphere(sizes[0]); break;
        // The volume stores the length first, while GetCapsule takes the radius first.
        case Volume::Capsule: geometry = brickConnect.GetCapsule(sizes[1], sizes[0]); break;
        }
        geometries.PushBack({geometry, volume.transform, 1});
    }
}

void BoneTemplate::AddKnobs(BrickConnect& brickConnect) {
    const auto& fields = GetBone().connectionFields;
    for (int index = 0; index < static_cast<int>(fields.Size()); ++index) {
        if (fields[index]->GetFieldType() != ConnectionField::Planar || !fields[index]->IsOddSide())
            continue;
        const auto& face = static_cast<const ConnectionFieldPlanar&>(*fields[index]);
        // On the rim of a face there is no room for one.
        for (int row = 1; row < face.GetHeight(); ++row)
            for (int column = 1; column < face.GetWidth(); ++column) {
                // With a width and height of 4, rows and columns 1 to 3 are looked at.
                // FindGeometry searches the knobs by halves, so these loops must visit the cells
                // in ascending order of their index.
                const int cellIndex = face.GetCellIndex(column, row);
                const ConnectionPoint& cell = face.GetCells()[cellIndex];
                if ((cell.flags & ConnectionPoint::HasKnob) == 0)
                    continue;
                Matrix3D place;
                place.SetPosition(face.GetCellPosition(cellIndex));
                geometries.PushBack(
                    {brickConnect.GetConnectionShapes(), face.GetTransformation() * place, GetFreeConfiguration(cell)});
                knobs.PushBack({index, cellIndex});
            }
    }
}

const BoneTemplate::Knob* BoneTemplate::FindKnob(int geometry) const {
    // With 3 volumes and 5 knobs there are 8 geometries and first is 3, so geometry 4 is knobs[1];
    // FindGeometry gets back to 8 - 5 + 1 = 4.
    const int first = static_cast<int>(geometries.Size() - knobs.Size());
    return geometry >= first && geometry < static_cast<int>(geometries.Size()) ? &knobs[geometry - first] : nullptr;
}

int BoneTemplate::FindGeometry(const Knob& knob) const {
    const Knob* found = std::lower_bound(knobs.begin(), knobs.end(), knob);
    // lower_bound gives the first knob that isn't less, which may be a different one, hence the
    // second test.
    if (found == knobs.end() || *found != knob)
        return -1;
    return static_cast<int>(geometries.Size() - knobs.Size() + (found - knobs.begin()));
}

int BoneTemplate::GetFreeConfiguration(const ConnectionPoint& cell) {
    switch (cell.type) {
    case 30: return 5;
    case 31: return 6;
    case 36: return 7;
    default: break;
    }
    // The type goes first; after it, bit 2, 3 or 4 of the flags selects the configuration of the
    // same number, and the lowest one set wins. Flags of 24 have bits 3 and 4 and give 3.
    for (const int configuration : {2, 3, 4})
        if ((cell.flags & 1u << configuration) != 0)
            return configuration;
    return 1;
}
}
