/*
 * Makes objects by type through registered factories. ObjectFactory looks up the wanted type under
 * its lock and passes the call to a specific factory, or to an abstract one that gathers the
 * factories of several concrete types. A registration must pass the factory's Accept, and is
 * matched by a Dismiss when the ObjectFactory ends. The lock counts its owners, so a factory that
 * outlives the ObjectFactory still holds it.
 */
#include "Foundation/ObjectFactory.h"

namespace PLOQ {
SpecificObjectFactory::~SpecificObjectFactory() {
    if (lock)
        lock->ReleaseOwner();
}

bool SpecificObjectFactory::Accept(SharedLock& factoryLock) {
    if (registrations == 0) {
        // The new owner is added before the old one is released, since both may be the same lock.
        factoryLock.AddOwner();
        if (lock)
            lock->ReleaseOwner();
        lock = &factoryLock;
        if (!OnRegister()) {
            std::exchange(lock, nullptr)->ReleaseOwner();
            return false;
        }
    }
    ++registrations;
    return true;
}

void SpecificObjectFactory::Dismiss() {
    if (--registrations == 0)
        OnUnregister();
}

Object* AbstractObjectFactory::Create(const std::type_info& type, ObjectFactoryArgs& args) {
    const auto place = factories.find(&type);
    // A registered concrete type asks its own factory alone, even if that answers null. For
    // another type the first object that a factory makes is taken.
    if (place != factories.end())
        return place->second->Create(args);
    for (const auto& [concreteType, factory] : factories)
        if (Object* object = factory->Create(args))
            return object;
    return nullptr;
}

RefPointer<ObjectFactory> ObjectFactory::Instance() {
    return GetRegistered<ObjectFactory>(FourCharacterCode("OFAC"));
}

ObjectFactory::ObjectFactory() : lock(new SharedLock) {
    lock->AddOwner();
}

ObjectFactory::~ObjectFactory() {
    for (const auto& [type, factory] : specificTypes)
        factory->Dismiss();
    // This map holds abstract types beside concrete ones. Only the concrete ones are found in
    // `factories`, so each registration is dismissed once.
    for (const auto& [type, abstractFactory] : abstractTypes) {
        const auto place = abstractFactory->factories.find(type);
        if (place != abstractFactory->factories.end())
            place->second->Dismiss();
    }
    lock->ReleaseOwner();
}

bool ObjectFactory::Register(const std::type_info& concreteType, const RefPointer<SpecificObjectFactory>& factory) {
    SharedLockScope inside(*lock);
    // Accept comes last because it counts the registration: a type already taken must not leave a
    // count that no Dismiss takes back.
    if (specificTypes.Contains(&concreteType) || abstractTypes.Contains(&concreteType) || !factory->Accept(*lock))
        return false;
    return specificTypes.emplace(&concreteType, factory).second;
}

bool ObjectFactory::Register(const std::type_info& concreteType, const std::type_info& abstractType,
                             const RefPointer<SpecificObjectFactory>& factory) {
    SharedLockScope inside(*lock);
    if (specificTypes.Contains(&concreteType) || abstractTypes.Contains(&concreteType) ||
        specificTypes.Contains(&abstractType) || !factory->Accept(*lock))
        return false;
    RefPointer<AbstractObjectFactory>& abstractFactory = abstractTypes[&abstractType];
    if (!abstractFactory)
        abstractFactory = new AbstractObjectFactory;
    abstractTypes.emplace(&concreteType, abstractFactory);
    return abstractFactory->factories.emplace(&concreteType, factory).second;
}

Object* ObjectFactory::Create(const std::type_info& type, ObjectFactoryArgs& args) {
    SharedLockScope inside(*lock);
    if (const auto place = specificTypes.find(&type); place != specificTypes.end())
        return place->second->Create(args);
    if (const auto place = abstractTypes.find(&type); place != abstractTypes.end())
        return place->second->Create(type, args);
    return nullptr;
}
}
