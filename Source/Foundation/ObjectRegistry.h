#pragma once
#include "Foundation/Containers.h"
#include "Foundation/FourCharacterCode.h"
#include "Foundation/Locks.h"
#include "Foundation/Object.h"
#include "Foundation/ObjectCast.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class ObjectRegistry;

class ObjectRegistryInstantiator {
public:
    virtual ~ObjectRegistryInstantiator() = default;
    virtual RefPointer<Object> Create() = 0;
};

// What a registered object may implement to follow its own registration.
class ObjectRegistryObserver {
public:
    virtual ~ObjectRegistryObserver() = default;
    // False refuses.
    virtual bool OnRegister(ObjectRegistry* registry, unsigned key) = 0;
    virtual void OnUnregister(ObjectRegistry* registry, unsigned key) = 0;
};

// The objects of which the process has one each, by their FourCharacterCode. They are made when first asked for and
// live until ReleaseAll. A class that lives here offers its own Instance():
//
//     RefPointer<Preferences> Preferences::Instance() {
//         return GetRegistered<Preferences>(FourCharacterCode("PREF"));
//     }
//
// Any thread may ask. While an object is being made all others wait, so its constructor must not wait for them.
class ObjectRegistry : public virtual Object {
public:
    static ObjectRegistry& Instance();

    // Null when the object can't be made or refuses its registration.
    RefPointer<Object> GetOrCreate(unsigned key, ObjectRegistryInstantiator& instantiator);
    // False when the key is taken or the object refuses.
    bool Register(unsigned key, const RefPointer<Object>& object);
    RefPointer<Object> Find(unsigned key);
    // For an object that must go before the application ends. Nothing happens when the key is free.
    void Unregister(unsigned key);
    // Lets go of everything, in the order of the keys. The application does so when it ends.
    void ReleaseAll();

private:
    CriticalSection lock;
    BasicMap<unsigned, RefPointer<Object>> objects;
};

template <class T> class ObjectInstantiator : public ObjectRegistryInstantiator {
public:
    RefPointer<Object> Create() override { return new T; }
};

// The process's one T; null when something else lives under the key.
template <class T, class Instantiator = ObjectInstantiator<T>> RefPointer<T> GetRegistered(unsigned key) {
    Instantiator instantiator;
    return ObjectCast<T>(ObjectRegistry::Instance().GetOrCreate(key, instantiator));
}
}
