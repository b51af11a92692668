#pragma once
#include "Foundation/Notifier.h"
#include "Instructions/BIStorage.h"

namespace PLOQ {
class BI;

class BuildingGuideObserver : public Observer<BI, BuildingGuideObserver> {
public:
    virtual void OnBuildingGuideChanged(bool hasGuide) = 0;
};

// Holds the building guide of one scene, and tells whether there is one. Main thread only.
class BI : public Notifier<BuildingGuideObserver> {
public:
    bool HasBuildingGuide() const { return !storage->IsEmpty(); }

    // Never null. It is shared, not copied.
    const RefPointer<BIStorage>& GetStorage() const { return storage; }
    void SetStorage(const RefPointer<BIStorage>& newStorage);
    // Empties the storage, for all who share it. Observers are told even when it was empty.
    void Clear();

    const String& GetName() const { return storage->GetName(); }
    void SetName(const String& name) { storage->SetName(name); }

private:
    RefPointer<BIStorage> storage{new BIStorage};
};
}
