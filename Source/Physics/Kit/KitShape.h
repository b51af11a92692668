#pragma once
#include "Physics/Kit/KitForm.h"
#include "Physics/PhysicsCallbacks.h"

namespace PLOQ {
class KitPartners;

// One placed geometry of an element: what collides, where it lies in the element, and whose it is.
struct KitShape {
    // Of the geometry; empty while nothing of it can collide.
    const KitOutline* outline;
    btTransform transform;
    PhysicsGeometryIdentifier identity{};
    unsigned sceneryFlags = 0; // of PhysicsScene; 0 for bricks
    bool enabled = true;
    // What it was before a configuration switched it off; null while it is on.
    const KitOutline* covered = nullptr;
    // Who has switched it off, and so is never in its way; may be null.
    const PhysicsPrimitiveElement* cover = nullptr;
};

// All shapes of one element, which come and go together. It can lie in several bodies at once: in the scene, and in
// those that tests make.
class KitComposite {
public:
    explicit KitComposite(const KitPartners* newPartners) : partners(newPartners) {}

    // `bounds` hold everything that the shape's geometry can ever become, in the geometry's own frame.
    void Add(const KitShape& shape, const KitBounds& bounds);
    void Reserve(int count) {
        shapes.Reserve(count);
        bounds.Reserve(count);
    }

    const BasicArray<KitShape>& GetShapes() const { return shapes; }
    KitShape& GetShape(int index) { return shapes[index]; }
    // In the element's frame, like those of the single shapes.
    const KitBounds& GetBounds() const { return wholeBounds; }
    const BasicArray<KitBounds>& GetShapeBounds() const { return bounds; }

    void SetSceneryFlags(unsigned flags);
    bool IsPartnerOf(const KitComposite& other) const;

private:
    BasicArray<KitShape> shapes;
    BasicArray<KitBounds> bounds;
    KitBounds wholeBounds = KitBounds::Empty();
    const KitPartners* partners;
};

// The elements with which an element never collides. Partnership is mutual; who became a partner twice must leave
// twice.
class KitPartners {
public:
    KitPartners() = default;
    KitPartners(const KitPartners&) = delete;
    KitPartners& operator=(const KitPartners&) = delete;
    ~KitPartners();

    void Add(KitPartners& other);
    void Remove(KitPartners& other);
    bool Contains(const KitPartners& other) const { return partners.Contains(const_cast<KitPartners*>(&other)); }

private:
    BasicArray<KitPartners*> partners;
};
}
