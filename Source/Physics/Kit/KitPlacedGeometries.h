#pragma once
#include "Physics/Kit/KitShape.h"
#include "Physics/PhysicsGeometry.h"

namespace PLOQ {
// The geometries of an element, as its owner gave them, and the shapes that the kit makes of them. Both have the same
// indices.
class KitPlacedGeometries {
public:
    // `element` is null for scenery.
    KitPlacedGeometries(const PhysicsPlacedConfiguredGeometry* newItems, int count, PhysicsPrimitiveElement* element);
    KitPlacedGeometries(const KitPlacedGeometries&) = delete;
    KitPlacedGeometries& operator=(const KitPlacedGeometries&) = delete;

    int GetCount() const { return static_cast<int>(items.Size()); }
    bool Get(int index, PhysicsPlacedConfiguredGeometry& found) const;
    void SetConfiguration(int index, int configuration, const PhysicsPrimitiveElement* cover);
    // -1 for all.
    void SetEnabled(int index, bool enabled);
    void SetSceneryFlags(unsigned flags) { composite.SetSceneryFlags(flags); }

    const KitComposite& GetComposite() const { return composite; }
    KitPartners& GetPartners() { return partners; }

private:
    BasicArray<PhysicsPlacedConfiguredGeometry> items;
    KitPartners partners;
    KitComposite composite;
};
}
