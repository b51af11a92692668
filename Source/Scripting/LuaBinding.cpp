#include "Scripting/LuaBinding.h"
#include "Foundation/ClassName.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaState.h"

namespace PLOQ {
static const char BindingMark = 0;
static constexpr const char* Finaliser = "_GarbageCollector";

void LuaBinding::Prepare(LuaState& state) {
    lua_State* lua = state.GetEngine();
    const StackGuard guard(lua);
    luaL_newmetatable(lua, Finaliser);
    lua_pushcfunction(lua, Unbind);
    lua_setfield(lua, -2, "__gc");

    PushSlot(lua, ObjectMapSlot);
    lua_newtable(lua);
    lua_pushliteral(lua, "v");
    lua_setfield(lua, -2, "__mode");
    lua_setmetatable(lua, -2);
    lua_setfield(lua, LUA_REGISTRYINDEX, "objectMap");
}

static LuaBinding* AsBinding(lua_State* lua, int index) {
    LuaBinding* binding = static_cast<LuaBinding*>(lua_touserdata(lua, index));
    return binding && lua_objlen(lua, index) == sizeof(LuaBinding) && binding->mark == &BindingMark ? binding : nullptr;
}

LuaBinding* LuaBinding::At(lua_State* lua, int index) {
    if (!lua_istable(lua, index))
        return AsBinding(lua, index);
    PushSlot(lua, ObjectKeySlot);
    lua_rawget(lua, index);
    LuaBinding* binding = AsBinding(lua, -1);
    lua_pop(lua, 1);
    return binding;
}

int LuaBinding::Unbind(lua_State* lua) {
    LuaBinding* binding = At(lua, 1);
    if (!binding)
        return 0;
    BindableLuaObject* object = std::exchange(binding->object, nullptr);
    if (lua_istable(lua, 1)) {
        PushSlot(lua, ObjectKeySlot);
        lua_pushnil(lua);
        lua_rawset(lua, 1);
    }
    if (!object)
        return 0;

    LuaState& state = LuaState::CastState(lua);
    MapPointer(state, object, {});
    try {
        object->OnUnbound();
    } catch (...) {
        if (*state.GetLink())
            state.ReportError(DescribeException());
    }
    object->link = nullptr;
    object->Release();
    return 0;
}

void* LuaBinding::Cast(ObjectCaster cast) {
    if (!object)
        return nullptr;
    Object* wrapped = object->GetWrapped();
    if (cast != lastCast || wrapped != lastWrapped) {
        lastCast = cast;
        lastWrapped = wrapped;
        lastResult = cast(wrapped);
        if (!lastResult)
            lastResult = cast(object);
    }
    return lastResult;
}

void BindableLuaObject::Bind(const LuaObject& table) {
    assert(!link && table.IsTable());
    LuaState& state = *table.GetState();
    lua_State* lua = state.GetEngine();
    {
        const StackGuard guard(lua);
        table.Push(lua);
        PushSlot(lua, ObjectKeySlot);
        new (lua_newuserdata(lua, sizeof(LuaBinding))) LuaBinding{&BindingMark, this};
        AddRef();
        luaL_getmetatable(lua, Finaliser);
        lua_setmetatable(lua, -2);
        lua_rawset(lua, -3);
    }
    MapPointer(state, this, table);
    link = state.GetLink();
    OnBound(table);
}

LuaObject BindableLuaObject::GetTable() const {
    return GetLuaState() ? TableOfPointer(*GetLuaState(), this) : LuaObject();
}

void* FindBoundObject(const LuaObject& value, ObjectCaster cast) {
    if (value.IsNil())
        return nullptr;
    lua_State* lua = value.GetState()->GetEngine();
    const StackGuard guard(lua);
    value.Push(lua);
    LuaBinding* binding = LuaBinding::At(lua, lua_gettop(lua));
    return binding ? binding->Cast(cast) : nullptr;
}

AString GetPlainClassName(const std::type_info& type) {
    std::string name = GetClassName(type);
    for (const std::string_view noise : {"PLOQ::", "(anonymous namespace)::"})
        for (std::size_t place; (place = name.find(noise)) != name.npos;)
            name.erase(place, noise.size());
    return name.c_str();
}

LuaObject TableOfPointer(LuaState& state, const Object* object) {
    lua_State* lua = state.GetEngine();
    const StackGuard guard(lua);
    PushSlot(lua, ObjectMapSlot);
    lua_pushlightuserdata(lua, const_cast<Object*>(object));
    lua_rawget(lua, -2);
    return {lua, -1};
}

void MapPointer(LuaState& state, const Object* object, const LuaObject& table) {
    lua_State* lua = state.GetEngine();
    const StackGuard guard(lua);
    PushSlot(lua, ObjectMapSlot);
    lua_pushlightuserdata(lua, const_cast<Object*>(object));
    table.Push(lua);
    lua_rawset(lua, -3);
}
}
