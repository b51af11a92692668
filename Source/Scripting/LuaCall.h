#pragma once
#include "Scripting/LuaValues.h"

namespace PLOQ {
class BindableLuaObject;

enum class MethodSearch { Inherited, OwnOnly };

// One call into a script, made and run in one expression. An error is reported, and never reaches the caller.
//
//     LuaCall(function).Run(x, "text");
//     LuaCall(state.GetGlobal("QMZ"), "Create").Run();
//     const LuaObject child = LuaCall(table, "GetChild").Evaluate(name);
class LuaCall {
public:
    // Throws when it is no function.
    explicit LuaCall(const LuaObject& function);
    // A method gets its table as the first argument. Where there is no such method, or no table, nothing is called.
    LuaCall(const LuaObject& table, const char* method, MethodSearch search = MethodSearch::Inherited);
    LuaCall(const BindableLuaObject& object, const char* method);
    LuaCall(const LuaCall&) = delete;
    LuaCall& operator=(const LuaCall&) = delete;
    ~LuaCall();

    // To spare the making of costly arguments.
    bool IsCallable() const { return lua != nullptr; }
    // False when there was nothing to call, or it has failed.
    template <class... Arguments> bool Run(const Arguments&... arguments) {
        if (!lua)
            return false;
        ((argumentCount += PushValue(lua, arguments)), ...);
        return Finish(0);
    }
    // The first result; nil where Run answers false.
    template <class... Arguments> LuaObject Evaluate(const Arguments&... arguments) {
        if (!lua)
            return {};
        ((argumentCount += PushValue(lua, arguments)), ...);
        return Finish(1) ? LuaObject(lua, -1) : LuaObject();
    }

private:
    void Begin(LuaState& state);
    void FindMethod(const char* name, MethodSearch search);
    bool FindInherited(const char* name);
    bool Finish(int resultCount);
    void End();

    lua_State* lua = nullptr; // null when there is nothing to call
    int top = 0;
    int argumentCount = 0;
};
}
