#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/BoundingBox.h"
#include "Foundation/Containers.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include <cstdint>

namespace PLOQ {
class Scene;

// Whatever stands in a scene: what the user knows of (bricks, parts, groups), and the groupings in which it moves.
class Element : public virtual Object {
public:
    // Groupings keep a box that may be a little too large. The exact one is worked out from all bones.
    enum class Bounds { Kept, Exact };
    virtual BoundingBox GetBoundingBox(Bounds bounds) const = 0;
    // Null while it is in none.
    virtual Scene* GetScene() const = 0;

    // Grows from each element to the next one that is made.
    std::uint64_t GetCreationNumber() const { return creationNumber; }

protected:
    Element() : creationNumber(NextNumber()) {}

private:
    friend class Regrouping;
    friend class Scene;
    friend class SceneIndex;

    static std::uint64_t NextNumber();

    const std::uint64_t creationNumber;
    // Grows along the list of the grouping that the element belongs to.
    std::uint64_t listNumber = 0;
};

// Puts what was made first in front. Maps of elements go by it and never by address, or the order in which bricks are
// joined, offered and saved would change from run to run.
struct CreationOrder {
    bool operator()(const Element* a, const Element* b) const {
        return a->GetCreationNumber() < b->GetCreationNumber();
    }
};
class Brick;
class BrickGroup;
class Part;
class PrimitiveElement;
class PrimitiveRigidElement;
class RigidElement;
template <> struct Less<Brick*> : CreationOrder {};
template <> struct Less<const Brick*> : CreationOrder {};
template <> struct Less<BrickGroup*> : CreationOrder {};
template <> struct Less<const BrickGroup*> : CreationOrder {};
template <> struct Less<Part*> : CreationOrder {};
template <> struct Less<const Part*> : CreationOrder {};
template <> struct Less<PrimitiveElement*> : CreationOrder {};
template <> struct Less<const PrimitiveElement*> : CreationOrder {};
template <> struct Less<PrimitiveRigidElement*> : CreationOrder {};
template <> struct Less<RigidElement*> : CreationOrder {};
}
