#include "Foundation/Object.h"
#include <limits>

namespace PLOQ {
Object::~Object() = default;

void Object::OnFinalRelease() {}

int Object::AddRef() {
    return references.fetch_add(1, std::memory_order_relaxed) + 1;
}

void Object::Release() {
    if (references.fetch_sub(1, std::memory_order_acq_rel) > 1)
        return;
    // Callbacks of the final release may take and drop references of their own; those must not destroy it again.
    references.store(std::numeric_limits<int>::max() / 2, std::memory_order_relaxed);
    OnFinalRelease();
    delete this;
}
}
