#pragma once
#include "Catalogue/Primitive.h"
#include "Physics/PhysicsGeometry.h"
#include <memory>

namespace PLOQ {
class BrickConnect;
class FilterConnectionFieldObserver;
struct ConnectionPoint;

// What all elements of one bone have in common. BrickConnect makes it with the first of them and keeps it.
class BoneTemplate : public Object {
public:
    BoneTemplate(const Primitive& newPrimitive, unsigned newBoneIndex, BrickConnect& brickConnect);
    ~BoneTemplate() override;

    const Primitive& GetPrimitive() const { return *primitive; }
    unsigned GetBoneIndex() const { return boneIndex; }
    const Primitive::Bone& GetBone() const { return primitive->bones[boneIndex]; }

    // What a bone collides with: first its volumes, then the knobs of its faces. An element's physics has them by the
    // same indices.
    const BasicArray<PhysicsPlacedConfiguredGeometry>& GetGeometries() const { return geometries; }
    // The cell that a knob stands on.
    struct Knob {
        int field, cell;
        friend auto operator<=>(const Knob&, const Knob&) = default;
    };
    // Null for a volume.
    const Knob* FindKnob(int geometry) const;
    // -1 where the cell has no knob.
    int FindGeometry(const Knob& knob) const;
    // The shape of a knob that nothing is pushed onto, as a configuration of BrickConnect's connection shapes.
    static int GetFreeConfiguration(const ConnectionPoint& cell);

    // Null for nearly all bones.
    FilterConnectionFieldObserver* GetFilter() const { return filter.get(); }

private:
    void AddVolumes(BrickConnect& brickConnect);
    void AddKnobs(BrickConnect& brickConnect);

    RefPointer<const Primitive> primitive;
    unsigned boneIndex;
    BasicArray<PhysicsPlacedConfiguredGeometry> geometries;
    BasicArray<Knob> knobs; // ascending; of the last geometries
    std::unique_ptr<FilterConnectionFieldObserver> filter;
};
}
