/*
 * Compares the program's binding between C++ and Lua with direct use of the Lua C API, for calls
 * in both directions, and measures what unheard events cost in memory. Each figure makes its own
 * Lamps, a script state with two globals that take the same SetPower call: `bound`, a table tied
 * to a Lamp, and `plain`, a bare userdata.
 */
#include "Scripting/LuaClass.h"
#include "Scripting/ScriptState.h"
#include "Support/Figure.h"
#include <lua.hpp>

using namespace PLOQ;

namespace {
struct Lamp : BindableLuaObject {
    double power = 0;
};

// The same lamp twice: bound as the program does it, and by hand as the engine's manual does.
struct Lamps {
    Lamps() {
        RegisterClass(*state, "Lamp", "Object").Add("SetPower", [](Lamp& self, double power) { self.power = power; });
        const LuaObject table = NewInstanceTable(*state, "Lamp");
        lamp->Bind(table);
        state->GetGlobals().SetField("bound", table);

        // The metatable stays at the bottom of the stack while its method table is filled and
        // stored as __index. The userdata is then pushed, moved below the metatable, given it and
        // stored as a global, which leaves the stack as it was.
        luaL_newmetatable(lua, "PlainLamp");
        lua_newtable(lua);
        lua_pushcfunction(lua, [](lua_State* caller) {
            *static_cast<double*>(luaL_checkudata(caller, 1, "PlainLamp")) = luaL_checknumber(caller, 2);
            return 0;
        });
        lua_setfield(lua, -2, "SetPower");
        lua_setfield(lua, -2, "__index");
        lua_newuserdata(lua, sizeof(double));
        lua_insert(lua, -2);
        lua_setmetatable(lua, -2);
        lua_setglobal(lua, "plain");

        // OnMoved is added to the table in `bound`, so that global must be set first. With 1,000
        // method calls per Drive, the single call from C++ hardly weighs.
        state->DoString("function Drive(lamp) for i = 1, 1000 do lamp:SetPower(i) end end "
                        "function bound:OnMoved(x, y) self.x = x + y end");
    }

    // The order matters: lua is taken from state, and lamp is destroyed before state.
    const std::unique_ptr<LuaState> state = NewScriptState();
    lua_State* const lua = state->GetEngine();
    const RefPointer<Lamp> lamp = new Lamp;
};
}

FIGURE("A script calls a method, against the engine's own interface", AtMost(2)) {
    const Lamps lamps;
    const LuaObject drive = lamps.state->GetGlobal("Drive");
    const LuaObject bound = lamps.state->GetGlobal("bound"), plain = lamps.state->GetGlobal("plain");
    return Bench::TimeRatio([&] { LuaCall(drive).Run(bound); }, [&] { LuaCall(drive).Run(plain); });
}

FIGURE("An event reaches a script, against the engine's own interface", AtMost(1.5)) {
    const Lamps lamps;
    lua_State* lua = lamps.lua;
    lua_getglobal(lua, "bound");
    const int table = luaL_ref(lua, LUA_REGISTRYINDEX);
    const auto ours = [&] {
        for (int i = 0; i < 1000; ++i)
            lamps.lamp->CallLuaMethod("OnMoved", i, 2);
    };
    const auto plain = [&] {
        for (int i = 0; i < 1000; ++i) {
            lua_rawgeti(lua, LUA_REGISTRYINDEX, table);
            lua_getfield(lua, -1, "OnMoved");
            // Puts the function below the table, which becomes self: with i and 2 that makes three
            // arguments.
            lua_insert(lua, -2);
            lua_pushnumber(lua, i);
            lua_pushnumber(lua, 2);
            lua_pcall(lua, 3, 0, 0);
        }
    };
    return Bench::TimeRatio(ours, plain);
}

FIGURE("Memory that 100 events take to which no script listens", AtMost(0, "bytes")) {
    const Lamps lamps;
    // LUA_GCCOUNT gives whole kilobytes and LUA_GCCOUNTB the remaining bytes: 300 and 12 make
    // 307,212.
    const auto bytes = [&] { return lua_gc(lamps.lua, LUA_GCCOUNT, 0) * 1024 + lua_gc(lamps.lua, LUA_GCCOUNTB, 0); };
    // One event goes ahead, so that anything made only at the first call isn't counted.
    lamps.lamp->CallLuaMethod("OnUnheard", 1, 2);
    lamps.state->CollectGarbage();
    const int before = bytes();
    for (int i = 0; i < 100; ++i)
        lamps.lamp->CallLuaMethod("OnUnheard", i, String());
    return bytes() - before;
}
