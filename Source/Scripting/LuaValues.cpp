/*
 * Puts native values on the Lua stack, each function answering how many places it has used, so
 * that callers can add the counts up.
 */
#include "Scripting/LuaValues.h"
#include "Scripting/LuaEngine.h"

namespace PLOQ {
int PushNil(lua_State* lua) {
    lua_pushnil(lua);
    return 1;
}

int PushBoolean(lua_State* lua, bool value) {
    lua_pushboolean(lua, value);
    return 1;
}

int PushNumber(lua_State* lua, double value) {
    lua_pushnumber(lua, value);
    return 1;
}

int PushValue(lua_State* lua, const char* text) {
    lua_pushstring(lua, text);
    return 1;
}

int PushValue(lua_State* lua, const AString& text) {
    // The length is passed along, so zero bytes inside the text survive.
    lua_pushlstring(lua, text.Data(), text.Length());
    return 1;
}

int PushValue(lua_State* lua, const String& text) {
    return PushValue(lua, text.ToUTF8());
}

int PushValue(lua_State* lua, const LuaObject& value) {
    value.Push(lua);
    return 1;
}

// x lies below y, so a script receives x first.
int PushValue(lua_State* lua, const Vector2& value) {
    lua_pushnumber(lua, value.x);
    lua_pushnumber(lua, value.y);
    return 2;
}
}
