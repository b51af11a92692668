#pragma once
#include "Foundation/Exceptions.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
class Object;

// The object as a T; null when it is null or something else.
template <class T> T* ObjectCast(Object* object) {
    return dynamic_cast<T*>(object);
}
template <class T, class Held> RefPointer<T> ObjectCast(const RefPointer<Held>& object) {
    return ObjectCast<T>(object.Get());
}
// For an object that must be a T: throws a CastException when it isn't.
template <class T> T& ObjectCast(Object& object) {
    if (T* cast = ObjectCast<T>(&object))
        return *cast;
    throw CastException();
}
}
