#pragma once
#include <atomic>

namespace PLOQ {
// The root of everything that has several owners. It counts its references and destroys itself when the last one goes.
// An object starts with a count of 0 and is taken into a RefPointer by whoever receives it:
//
//     RefPointer<Brick> brick(new Brick);
//
// Classes with several interface bases derive from it virtually, so that they have one count. While the count is 0, in
// a constructor or for an object on the stack, a reference that comes and goes would destroy the object.
class Object {
public:
    Object() = default;
    // A copy is an object of its own: nobody refers to it yet.
    Object(const Object&) {}
    Object& operator=(const Object&) { return *this; }
    virtual ~Object();

    // Runs once, before any destructor, when the last reference has gone. The object is still whole: the place to leave
    // subjects and observers. References taken here must be dropped here.
    virtual void OnFinalRelease();
    // Both are safe on any thread. The thread that drops the last reference destroys the object; what must end on a
    // thread of its own choice goes through DeferRelease.
    virtual int AddRef();
    virtual void Release();

private:
    std::atomic<int> references = 0;
};

// Holds one more reference to `object` and drops it later on this thread: at the next update on the main thread, at its
// end on any other. This is how an object lets go of itself inside one of its own callbacks.
void DeferRelease(Object* object);
}
