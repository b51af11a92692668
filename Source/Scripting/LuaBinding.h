#pragma once
#include "Scripting/BindableLuaObject.h"

namespace PLOQ {
// What ties a table to its object: the user data in the table's field "__object". Behind the scenes of
// BindableLuaObject; nobody outside this room uses it.
struct LuaBinding {
    // Makes the object map weak, and has bindings ended by the collector.
    static void Prepare(LuaState& state);
    // Of a table or of the user data itself. Null for all else, whatever a script has put there.
    static LuaBinding* At(lua_State* lua, int index);
    // The script function Destroy, and the finaliser. It never raises.
    static int Unbind(lua_State* lua);

    // What the object wraps or else the object itself, as far as `cast` takes it.
    void* Cast(ObjectCaster cast);

    const void* mark;
    BindableLuaObject* object; // counted; null once unbound
    // The last answer of Cast, since a dynamic_cast takes longer than all the rest of a call.
    ObjectCaster lastCast = nullptr;
    Object* lastWrapped = nullptr;
    void* lastResult = nullptr;
};
}
