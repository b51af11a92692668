/*
 * Turns the placed geometries of one element into collision shapes and keeps both lists in step.
 * The constructor fills them together, one shape for each item, so that later changes find a shape
 * under the index of its item. SetConfiguration swaps outlines but leaves the bounds, which hold
 * for all configurations.
 */
#include "Physics/Kit/KitPlacedGeometries.h"
#include "Physics/Kit/KitMessage.h"
#include "Physics/Kit/KitPhysicsGeometry.h"
#include "Physics/Kit/KitTransform.h"

namespace PLOQ {
KitPlacedGeometries::KitPlacedGeometries(const PhysicsPlacedConfiguredGeometry* newItems, int count,
                                         PhysicsPrimitiveElement* element)
    : composite(&partners) {
    // Shared by the shapes without a kit geometry: they keep their index, and their outline is
    // never null.
    static const KitOutline nothing;
    items.Append(newItems, newItems + count);
    composite.Reserve(count);
    for (int i = 0; i < count; ++i) {
        const KitPhysicsGeometry* geometry = GetKitSide(items[i].geometry.Get());
        KitShape shape{&nothing, ToKitTransform(items[i].transform)};
        shape.identity = {element, i};
        if (geometry)
            shape.outline = &geometry->GetOutline(items[i].configuration);
        composite.Add(shape, geometry ? geometry->GetBounds() : KitBounds::Of({0, 0, 0}, {0, 0, 0}));
    }
}

bool KitPlacedGeometries::Get(int index, PhysicsPlacedConfiguredGeometry& found) const {
    if (index < 0 || index >= GetCount() || !items[index].geometry)
        return false;
    found = items[index];
    return true;
}

void KitPlacedGeometries::SetConfiguration(int index, int configuration, const PhysicsPrimitiveElement* cover) {
    if (index < 0 || index >= GetCount() || items[index].configuration == configuration)
        return;
    PhysicsGeometry* geometry = items[index].geometry.Get();
    if (!geometry || geometry->GetType() != PhysicsGeometry::Configable) {
        KitMessage("KitPhysicsPlacedGeometry::setConfiguration: was called on a non-configable geometry.\n");
        return;
    }
    items[index].configuration = configuration;
    KitShape& shape = composite.GetShape(index);
    // Must come before the outline is replaced: going from configuration 1 to 0 keeps the outline
    // of 1 here, and going on from 0 to 2 drops it.
    shape.covered = configuration == 0 ? shape.outline : nullptr;
    shape.cover = cover;
    shape.outline = &GetKitSide(geometry)->GetOutline(configuration);
}

void KitPlacedGeometries::SetEnabled(int index, bool enabled) {
    // Apart from -1, an index out of range matches nothing.
    for (int i = 0; i < GetCount(); ++i)
        if (i == index || index == -1)
            composite.GetShape(i).enabled = enabled;
}
}
