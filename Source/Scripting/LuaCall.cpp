#include "Scripting/LuaCall.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaException.h"
#include "Scripting/LuaState.h"

namespace PLOQ {
LuaCall::LuaCall(const LuaObject& function) {
    if (!function.IsFunction())
        throw LuaException("m_functionObj.IsFunction()");
    Begin(*function.GetState());
    function.Push(lua);
}

LuaCall::LuaCall(const LuaObject& table, const char* method, MethodSearch search) {
    if (!table.IsTable())
        return;
    Begin(*table.GetState());
    table.Push(lua);
    FindMethod(method, search);
}

LuaCall::LuaCall(const BindableLuaObject& object, const char* method) {
    if (!object.GetLuaState())
        return;
    Begin(*object.GetLuaState());
    PushSlot(lua, ObjectMapSlot);
    lua_pushlightuserdata(lua, const_cast<Object*>(static_cast<const Object*>(&object)));
    lua_rawget(lua, -2);
    if (lua_istable(lua, -1))
        FindMethod(method, MethodSearch::Inherited);
    else
        End();
}

LuaCall::~LuaCall() {
    End();
}

void LuaCall::Begin(LuaState& state) {
    lua = state.GetEngine();
    top = lua_gettop(lua);
}

void LuaCall::End() {
    if (lua)
        lua_settop(std::exchange(lua, nullptr), top);
}

// The table is on top. Afterwards the method lies above it, and the table once more.
void LuaCall::FindMethod(const char* name, MethodSearch search) {
    lua_pushstring(lua, name);
    lua_rawget(lua, -2);
    if (lua_isnil(lua, -1) && (search == MethodSearch::OwnOnly || !FindInherited(name)))
        return End();
    lua_pushvalue(lua, -2);
    argumentCount = 1;
}

// Puts it in the place of the nil above the table.
bool LuaCall::FindInherited(const char* name) {
    const int place = lua_gettop(lua), key = place + 1;
    lua_pushstring(lua, name);
    PushField(lua, place - 1, key);
    if (!lua_isnil(lua, -1)) {
        lua_replace(lua, place);
        lua_settop(lua, place);
        return true;
    }
    // No script has the name, so the collector would take it, and the next event would have to allocate it again.
    PushSlot(lua, KeptNamesSlot);
    lua_pushvalue(lua, key);
    lua_pushboolean(lua, true);
    lua_rawset(lua, -3);
    return false;
}

bool LuaCall::Finish(int resultCount) {
    return ProtectedCall(lua, argumentCount, resultCount);
}
}
