#include "Scripting/LuaArguments.h"
#include "Scripting/LuaBinding.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaState.h"
#include <climits>
#include <cmath>

namespace PLOQ {
int LuaArguments::GetCount() const {
    return lua_gettop(lua);
}

bool LuaArguments::IsGiven(int index) const {
    return !lua_isnoneornil(lua, index);
}

bool LuaArguments::GetBoolean(int index) const {
    return lua_toboolean(lua, index);
}

double LuaArguments::GetNumber(int index) const {
    const double number = luaL_checknumber(lua, index);
    if (!std::isfinite(number))
        Refuse(index, "finite number expected");
    return number;
}

float LuaArguments::GetFloat(int index) const {
    const double number = GetNumber(index);
    if (std::abs(number) > std::numeric_limits<float>::max())
        Refuse(index, "number out of range");
    return static_cast<float>(number);
}

int LuaArguments::GetInteger(int index) const {
    return static_cast<int>(std::clamp<double>(GetNumber(index), INT_MIN, INT_MAX));
}

String LuaArguments::GetText(int index) const {
    luaL_checkstring(lua, index);
    return TextAt(lua, index);
}

AString LuaArguments::GetBytes(int index) const {
    std::size_t length = 0;
    const char* bytes = luaL_checklstring(lua, index, &length);
    return {bytes, static_cast<unsigned>(length)};
}

LuaObject LuaArguments::GetNewInstance(int index) const {
    if (!lua_istable(lua, index))
        Refuse(index, "should be a table");
    const LuaObject table = GetValue(index);
    if (!table.RawGetField("__object").IsNil())
        Refuse(index, "already have a C++ object bound");
    return table;
}

void* LuaArguments::RequireObject(int index, ObjectCaster cast, const std::type_info& type) const {
    LuaBinding* binding = LuaBinding::At(lua, index);
    if (void* object = binding ? binding->Cast(cast) : nullptr)
        return object;
    const BindableLuaObject* bound = binding ? binding->object : nullptr;
    Refuse(index, GetPlainClassName(type) + " expected, got " +
                      (bound ? GetPlainClassName(bound->GetShownType()) : AString("unbound Lua object")));
}

void LuaArguments::Refuse(int index, const AString& reason) const {
    luaL_argerror(lua, index, reason.Data());
    std::abort();
}

LuaState& LuaArguments::GetState() const {
    return LuaState::CastState(lua);
}
}
