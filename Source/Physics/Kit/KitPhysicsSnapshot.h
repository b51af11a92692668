/*
 * Holds a list of elements, each with the transform last captured for it. The elements are plain
 * pointers and not owned, so they must outlive their entries; after Clear, Capture and Restore do
 * nothing.
 */
#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Matrix3D.h"
#include "Physics/BaseBrickPhysicsSnapshot.h"

namespace PLOQ {
class KitPhysicsSnapshot : public BaseBrickPhysicsSnapshot {
public:
    KitPhysicsSnapshot(BaseBrickPhysicsScene& newScene, PhysicsRigidElement* const* elements, unsigned count);

    void Capture() override;
    int GetCount() const override { return static_cast<int>(entries.Size()); }
    PhysicsRigidElement* GetElement(int index) const override { return entries[index].element; }
    void Clear() override { entries.Clear(); }

    void Restore() const;

private:
    struct Entry {
        PhysicsRigidElement* element;
        Matrix3D transform;
    };
    BasicArray<Entry> entries;
};
}
