#pragma once
#include "Foundation/ObjectRegistry.h"

namespace PLOQ {
// What a factory needs to know. Each abstract type derives its own record.
class ObjectFactoryArgs {
public:
    virtual ~ObjectFactoryArgs() = default;
};

// Makes objects of one class.
class SpecificObjectFactory : public Object {
public:
    SpecificObjectFactory() = default;
    SpecificObjectFactory(const SpecificObjectFactory&) = delete;
    SpecificObjectFactory& operator=(const SpecificObjectFactory&) = delete;
    ~SpecificObjectFactory() override;

    // Null when the arguments are not for this factory. The caller takes the object into a RefPointer.
    virtual Object* Create(ObjectFactoryArgs& args) = 0;
    // Called at the first registration; false refuses it.
    virtual bool OnRegister() { return true; }
    // Called when the last ObjectFactory that it is registered with ends.
    virtual void OnUnregister() {}

    // The lock of the ObjectFactory, in which Create runs; it guards what the factory remembers. Null before the first
    // registration.
    SharedLock* GetLock() const { return lock; }

private:
    friend class ObjectFactory;
    bool Accept(SharedLock& factoryLock);
    void Dismiss();

    SharedLock* lock = nullptr;
    int registrations = 0;
};

class AbstractObjectFactory : public Object {
public:
    // For the abstract type itself, every factory is asked until one makes an object.
    virtual Object* Create(const std::type_info& type, ObjectFactoryArgs& args);

private:
    friend class ObjectFactory;
    BasicMap<const std::type_info*, RefPointer<SpecificObjectFactory>, TypeInfoLess> factories;
};

// Makes objects of a class that is only known while the program runs. Asked for an abstract class, it offers the
// arguments to each factory registered under it, in the order of their plain class names, and answers the first object:
//
//     factory->Register(typeid(ZipDirectory), typeid(Directory), new ZipDirectoryFactory);
//     RefPointer<Directory> directory = ObjectCast<Directory>(factory->Create(typeid(Directory), args));
//
// Any thread may use it; factories work one at a time and must not wait for others that need the same ObjectFactory.
class ObjectFactory : public Object {
public:
    // The one of the process. Renderer and control manager have their own.
    static RefPointer<ObjectFactory> Instance();

    ObjectFactory();
    ObjectFactory(const ObjectFactory&) = delete;
    ObjectFactory& operator=(const ObjectFactory&) = delete;
    ~ObjectFactory() override;

    // False, and nothing changes, when a type is taken or the factory refuses. Registered factories stay for good.
    bool Register(const std::type_info& concreteType, const RefPointer<SpecificObjectFactory>& factory);
    bool Register(const std::type_info& concreteType, const std::type_info& abstractType,
                  const RefPointer<SpecificObjectFactory>& factory);
    // Null when nobody makes it. The caller takes the object into a RefPointer.
    Object* Create(const std::type_info& type, ObjectFactoryArgs& args);

private:
    SharedLock* lock;
    BasicMap<const std::type_info*, RefPointer<AbstractObjectFactory>, TypeInfoLess> abstractTypes;
    BasicMap<const std::type_info*, RefPointer<SpecificObjectFactory>, TypeInfoLess> specificTypes;
};
using ObjectFactoryInstantiator = ObjectInstantiator<ObjectFactory>;
}
