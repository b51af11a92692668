/*
 * Reads the body transforms of a given list of elements and writes them back on request. The
 * constructor already captures once, so that Restore can follow without another call.
 */
#include "Physics/Kit/KitPhysicsSnapshot.h"
#include "Physics/PhysicsElements.h"

namespace PLOQ {
KitPhysicsSnapshot::KitPhysicsSnapshot(BaseBrickPhysicsScene& newScene, PhysicsRigidElement* const* elements,
                                       unsigned count)
    : BaseBrickPhysicsSnapshot(newScene) {
    entries.Reserve(count);
    for (unsigned i = 0; i < count; ++i)
        entries.PushBack({elements[i], {}});
    Capture();
}

void KitPhysicsSnapshot::Capture() {
    for (Entry& entry : entries)
        entry.element->GetBodyTransform(entry.transform);
}

void KitPhysicsSnapshot::Restore() const {
    for (const Entry& entry : entries)
        entry.element->SetTransform(entry.transform);
}
}
