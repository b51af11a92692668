/*
 * Runs Lua's operators by calling a small C function in protected mode, with the operands as its
 * arguments 1 and 2. An error ends in that call and leaves nil, which the comparisons turn into
 * false.
 */
#include "Scripting/LuaOperators.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaException.h"
#include "Scripting/LuaState.h"

namespace PLOQ {
static LuaObject Operate(const LuaObject& a, const LuaObject& b, lua_CFunction operation) {
    // One operand may be a nil without a state, as the other then supplies the engine.
    const LuaState* state = a.GetState() ? a.GetState() : b.GetState();
    if (!state)
        throw LuaException("m_state");
    lua_State* lua = state->GetEngine();
    const StackGuard guard(lua);
    lua_pushcfunction(lua, operation);
    a.Push(lua);
    b.Push(lua);
    return ProtectedCall(lua, 2, 1) ? LuaObject(lua, -1) : LuaObject();
}

bool Equal(const LuaObject& a, const LuaObject& b) {
    // Identical values skip the call, so __eq is not asked, and two nils without a state are equal
    // instead of throwing.
    return a == b || Operate(a, b, [](lua_State* lua) { return PushBoolean(lua, lua_equal(lua, 1, 2)); }).IsTrue();
}

bool LessThan(const LuaObject& a, const LuaObject& b) {
    return Operate(a, b, [](lua_State* lua) { return PushBoolean(lua, lua_lessthan(lua, 1, 2)); }).IsTrue();
}

LuaObject Concat(const LuaObject& a, const LuaObject& b) {
    return Operate(a, b, [](lua_State* lua) {
        lua_concat(lua, 2);
        return 1;
    });
}

std::size_t StrLen(const LuaObject& value) {
    if (!value.IsString() && !value.IsUserData())
        throw LuaException("0");
    lua_State* lua = value.GetState()->GetEngine();
    const StackGuard guard(lua);
    value.Push(lua);
    return lua_objlen(lua, -1);
}
}
