#pragma once
#include "Scripting/BindableLuaObject.h"

namespace PLOQ {
// What a script has passed to a native function, counted from 1. Whatever doesn't suit raises the engine's argument
// error, which leaves the function like an exception. Most functions have typed parameters instead: see LuaClass.h.
class LuaArguments {
public:
    explicit LuaArguments(lua_State* caller) : lua(caller) {}

    int GetCount() const;
    // Neither missing nor nil.
    bool IsGiven(int index) const;

    LuaObject GetValue(int index) const { return {lua, index}; }
    // All but nil and false is true.
    bool GetBoolean(int index) const;
    // Numbers that are not finite are refused.
    double GetNumber(int index) const;
    float GetFloat(int index) const;
    // Cut towards 0, and brought into the range of an int.
    int GetInteger(int index) const;
    // Of a string or a number.
    String GetText(int index) const;
    AString GetBytes(int index) const;
    template <class T> RefPointer<T> GetObject(int index) const {
        return static_cast<T*>(RequireObject(index, CastObjectTo<T>, typeid(T)));
    }
    // A table that has no object yet.
    LuaObject GetNewInstance(int index) const;

    [[noreturn]] void Refuse(int index, const AString& reason) const;

    LuaState& GetState() const;
    // Of the calling script, which may be a coroutine. Results are pushed here.
    lua_State* GetEngine() const { return lua; }

private:
    void* RequireObject(int index, ObjectCaster cast, const std::type_info& type) const;

    lua_State* lua;
};
}
