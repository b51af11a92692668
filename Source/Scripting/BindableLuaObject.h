#pragma once
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Scripting/LuaCall.h"

namespace PLOQ {
// A native object that scripts see as a table. The table keeps the object alive, never the other way round: when
// scripts let go of it, or call its Destroy, the binding ends.
class BindableLuaObject : public virtual Object {
public:
    // An object has one table at most, and a table one object.
    void Bind(const LuaObject& table);

    // Null while it is not bound.
    LuaState* GetLuaState() const { return link ? *link : nullptr; }
    // Nil while it is not bound, and from the moment when the collector has found the table.
    LuaObject GetTable() const;
    // Sends an event. False when no script has such a method, which costs no allocation, or when it has failed.
    // The script may end the binding, so hold a reference when there is more to do afterwards.
    template <class... Arguments> bool CallLuaMethod(const char* name, const Arguments&... arguments) const {
        return LuaCall(*this, name).Run(arguments...);
    }

    // What this object stands for, such as a control. Script methods may ask for either of the two.
    virtual Object* GetWrapped() const { return nullptr; }
    // What messages to the authors of scripts call it by.
    virtual const std::type_info& GetShownType() const { return typeid(*this); }

protected:
    virtual void OnBound(const LuaObject& /*table*/) {}
    // The state is still there, unless it is just being closed.
    virtual void OnUnbound() {}

private:
    friend struct LuaBinding;

    std::shared_ptr<LuaState*> link;
};

using ObjectCaster = void* (*)(Object*);
template <class T> void* CastObjectTo(Object* object) {
    return dynamic_cast<T*>(object);
}
void* FindBoundObject(const LuaObject& value, ObjectCaster cast);

// The object that is bound to a table, or the one that it wraps, whichever is a T. Null for all other values.
template <class T> RefPointer<T> ObjectOf(const LuaObject& value) {
    return static_cast<T*>(FindBoundObject(value, CastObjectTo<T>));
}
// As scripts and their authors see it: "LuaControl".
AString GetPlainClassName(const std::type_info& type);

// The table of a bound object, or of one that an adapter stands for; else nil.
LuaObject TableOfPointer(LuaState& state, const Object* object);
// With nil the entry is removed.
void MapPointer(LuaState& state, const Object* object, const LuaObject& table);
}
