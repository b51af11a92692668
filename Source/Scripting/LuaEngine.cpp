#include "Scripting/LuaEngine.h"
#include "Foundation/TextConversion.h"
#include "Scripting/LuaState.h"

namespace PLOQ {
static int Index(lua_State* lua) {
    lua_gettable(lua, 1);
    return 1;
}

void PushField(lua_State* lua, int table, int key) {
    lua_pushvalue(lua, key);
    lua_rawget(lua, table);
    if (!lua_isnil(lua, -1))
        return;

    // Classes inherit through tables, which can be followed without the cost of a protected call.
    constexpr int longestChain = 100;
    const int result = lua_gettop(lua);
    lua_pushvalue(lua, table);
    for (int step = 0; step < longestChain && lua_getmetatable(lua, -1); ++step) {
        PushSlot(lua, IndexKeySlot);
        lua_rawget(lua, -2);
        if (lua_isnil(lua, -1))
            break;
        if (lua_istable(lua, -1)) {
            lua_replace(lua, result + 1);
            lua_pushvalue(lua, key);
            lua_rawget(lua, result + 1);
            if (lua_isnil(lua, -1)) {
                lua_settop(lua, result + 1);
                continue;
            }
        } else {
            lua_pushcfunction(lua, Index);
            lua_pushvalue(lua, result + 1);
            lua_pushvalue(lua, key);
            if (!ProtectedCall(lua, 2, 1))
                break;
        }
        lua_replace(lua, result);
        break;
    }
    lua_settop(lua, result);
}

bool ProtectedCall(lua_State* lua, int argumentCount, int resultCount) {
    if (lua_pcall(lua, argumentCount, resultCount, 0) == 0)
        return true;
    const String message =
        lua_isstring(lua, -1) ? TextAt(lua, -1) : String("(error object is a ") + luaL_typename(lua, -1) + " value)";
    lua_pop(lua, 1);
    LuaState::CastState(lua).ReportError(message);
    return false;
}

String TextAt(lua_State* lua, int index) {
    if (!lua_isstring(lua, index))
        return {};
    // Of a copy: the engine turns a number into a string where it lies.
    lua_pushvalue(lua, index);
    std::size_t length = 0;
    const char* bytes = lua_tolstring(lua, -1, &length);
    const String text = ToWide(bytes, static_cast<unsigned>(length), CodePageUTF8);
    lua_pop(lua, 1);
    return text;
}
}
