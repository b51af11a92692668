/*
 * Replaces or empties the guide's storage and only then notifies the observers, who thus find the
 * new state.
 */
#include "Instructions/BI.h"
#include <cassert>

namespace PLOQ {
void BI::SetStorage(const RefPointer<BIStorage>& newStorage) {
    assert(newStorage);
    storage = newStorage;
    Notify(&BuildingGuideObserver::OnBuildingGuideChanged, HasBuildingGuide());
}

void BI::Clear() {
    storage->Clear();
    Notify(&BuildingGuideObserver::OnBuildingGuideChanged, false);
}
}
