#pragma once
#include "Foundation/Vector2.h"
#include "Scripting/LuaObject.h"
#include <concepts>
#include <optional>
#include <tuple>

// How native values reach scripts, as arguments and as results. Each function answers how many values it has pushed.
namespace PLOQ {
int PushNil(lua_State* lua);
int PushBoolean(lua_State* lua, bool value);
int PushNumber(lua_State* lua, double value);

// Texts arrive as UTF-8, a null text as nil.
int PushValue(lua_State* lua, const char* text);
int PushValue(lua_State* lua, const AString& text);
int PushValue(lua_State* lua, const String& text);
int PushValue(lua_State* lua, const LuaObject& value);
// Two numbers.
int PushValue(lua_State* lua, const Vector2& value);

template <class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T>
int PushValue(lua_State* lua, T value) {
    if constexpr (std::same_as<T, bool>)
        return PushBoolean(lua, value);
    else
        return PushNumber(lua, static_cast<double>(value));
}
template <class T> int PushValue(lua_State* lua, const std::optional<T>& value) {
    return value ? PushValue(lua, *value) : PushNil(lua);
}
template <class... T> int PushValue(lua_State* lua, const std::tuple<T...>& values) {
    int count = 0;
    std::apply([&](const T&... value) { ((count += PushValue(lua, value)), ...); }, values);
    return count;
}
}
