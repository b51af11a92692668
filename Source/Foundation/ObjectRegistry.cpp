#include "Foundation/ObjectRegistry.h"

namespace PLOQ {
ObjectRegistry& ObjectRegistry::Instance() {
    // Emptied at the process's end, but never destroyed, because objects that go even later may still ask.
    static ObjectRegistry& registry = *new ObjectRegistry;
    static const struct AtExit {
        ~AtExit() { registry.ReleaseAll(); }
    } atExit;
    return registry;
}

RefPointer<Object> ObjectRegistry::GetOrCreate(unsigned key, ObjectRegistryInstantiator& instantiator) {
    CriticalSectionLock inside(lock);
    if (RefPointer<Object> object = Find(key))
        return object;
    RefPointer<Object> object = instantiator.Create();
    return object && Register(key, object) ? object : nullptr;
}

bool ObjectRegistry::Register(unsigned key, const RefPointer<Object>& object) {
    CriticalSectionLock inside(lock);
    if (objects.Contains(key))
        return false;
    ObjectRegistryObserver* observer = ObjectCast<ObjectRegistryObserver>(object.Get());
    if (observer && !observer->OnRegister(this, key))
        return false;
    return objects.emplace(key, object).second;
}

RefPointer<Object> ObjectRegistry::Find(unsigned key) {
    CriticalSectionLock inside(lock);
    const auto place = objects.find(key);
    return place == objects.end() ? nullptr : place->second;
}

void ObjectRegistry::Unregister(unsigned key) {
    // Is let go outside the lock: the object may wait for a thread of its own that still asks the registry.
    RefPointer<Object> object;
    CriticalSectionLock inside(lock);
    const auto place = objects.find(key);
    if (place == objects.end())
        return;
    object = place->second;
    objects.erase(place);
    if (ObjectRegistryObserver* observer = ObjectCast<ObjectRegistryObserver>(object.Get()))
        observer->OnUnregister(this, key);
}

void ObjectRegistry::ReleaseAll() {
    for (;;) {
        unsigned key;
        {
            CriticalSectionLock inside(lock);
            if (objects.IsEmpty())
                return;
            key = objects.begin()->first;
        }
        Unregister(key);
    }
}
}
