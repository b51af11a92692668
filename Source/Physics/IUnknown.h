#pragma once
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Physics/InterfaceId.h"

namespace PLOQ {
// What QueryInterface answers.
inline constexpr int S_OK = 0;
inline constexpr int E_FAIL = static_cast<int>(0x80004005u);

// The base of every physics interface. Objects are counted as every Object is and can be asked for the other interfaces
// that they have:
//
//     if (RefPointer<PhysicsHingeConnection> hinge = QueryFor<PhysicsHingeConnection>(connection))
//         hinge->SetAngle(PhysicsSide::A, 0);
//
// An interface that an object doesn't have is an ordinary answer, not an error.
class IUnknown : public virtual Object {
public:
    static constexpr InterfaceId Id{"00000000-0000-0000-c000-000000000046"};

    // Found: stores the interface with one reference for the caller and answers S_OK. Otherwise stores null and answers
    // E_FAIL. QueryFor is the safe way to call it.
    virtual int QueryInterface(const InterfaceId& id, void** found) = 0;
};

// Null when `object` is null or lacks the interface.
template <class Interface> RefPointer<Interface> QueryFor(IUnknown* object) {
    void* found = nullptr;
    if (!object || object->QueryInterface(Interface::Id, &found) != S_OK)
        return nullptr;
    RefPointer<Interface> answer(static_cast<Interface*>(found));
    answer->Release();
    return answer;
}

// The body of a QueryInterface: answers the named interfaces of `self`.
//
//     return AnswerQuery<PhysicsRigidElement, PhysicsSceneElement>(this, id, found);
template <class... Interfaces, class Self> int AnswerQuery(Self* self, const InterfaceId& id, void** found) {
    *found = nullptr;
    const auto answer = [&]<class Interface>(Interface* candidate) {
        if (*found || id != Interface::Id)
            return;
        candidate->AddRef();
        *found = candidate;
    };
    (answer(static_cast<Interfaces*>(self)), ...);
    return *found ? S_OK : E_FAIL;
}
}
