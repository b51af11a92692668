/*
 * Keeps the shapes of a composite beside their bounds, index for index, and the mutual lists of
 * partners by which queries leave out pairs of composites.
 */
#include "Physics/Kit/KitShape.h"

namespace PLOQ {
void KitComposite::Add(const KitShape& shape, const KitBounds& geometryBounds) {
    shapes.PushBack(shape);
    bounds.PushBack(geometryBounds.In(shape.transform));
    wholeBounds.Add(bounds.Back());
}

void KitComposite::SetSceneryFlags(unsigned flags) {
    for (KitShape& shape : shapes)
        shape.sceneryFlags = flags;
}

bool KitComposite::IsPartnerOf(const KitComposite& other) const {
    return partners && other.partners && partners->Contains(*other.partners);
}

KitPartners::~KitPartners() {
    // Remove takes an entry from both lists, so the loop ends and no partner keeps a pointer to
    // what is gone.
    while (!partners.IsEmpty())
        Remove(*partners.Back());
}

void KitPartners::Add(KitPartners& other) {
    partners.PushBack(&other);
    other.partners.PushBack(this);
}

void KitPartners::Remove(KitPartners& other) {
    const auto removeFirst = [](BasicArray<KitPartners*>& list, KitPartners* partner) {
        KitPartners** place = list.Find(partner);
        if (place != list.end())
            list.RemoveUnordered(place);
    };
    removeFirst(partners, &other);
    removeFirst(other.partners, this);
}
}
