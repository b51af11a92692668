#pragma once
#include "Physics/IUnknown.h"

namespace PLOQ {
class PhysicsRigidElement;

// Where some rigid elements of a scene stood. PhysicsScene::RestoreSnapshot puts them back. An update of the scene
// empties its snapshots: afterwards the elements may be others.
class PhysicsSnapshot : public IUnknown {
public:
    static constexpr InterfaceId Id{"32819b4a-3662-4909-a525-21222ebf31bf"};

    // Takes the present places of the same elements.
    virtual void Capture() = 0;
    virtual int GetCount() const = 0;
    virtual PhysicsRigidElement* GetElement(int index) const = 0;
    virtual void Clear() = 0;
};
}
