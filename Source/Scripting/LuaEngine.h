#pragma once
#include "Foundation/String.h"
#include <lua.hpp>

// The engine's own interface and what this room adds to it. For the room's source files only.
namespace PLOQ {
// What is needed with every call lies in the registry under numbers of its own.
enum RegistrySlot : int {
    ObjectMapSlot = 1, // weak: addresses of objects to their tables
    ObjectKeySlot,     // the text "__object"
    IndexKeySlot,      // the text "__index"
    KeptNamesSlot      // names of methods that were asked for in vain
};
inline void PushSlot(lua_State* lua, RegistrySlot slot) {
    lua_rawgeti(lua, LUA_REGISTRYINDEX, slot);
}

// Leaves the stack as high as it has found it.
class StackGuard {
public:
    explicit StackGuard(lua_State* guarded) : lua(guarded), top(lua_gettop(guarded)) {}
    StackGuard(const StackGuard&) = delete;
    StackGuard& operator=(const StackGuard&) = delete;
    ~StackGuard() { lua_settop(lua, top); }

private:
    lua_State* lua;
    int top;
};

// Pushes table[key], inherited members included. Unlike lua_gettable it never raises: the error of an __index function
// is reported and gives nil. Both indices count from the bottom.
void PushField(lua_State* lua, int table, int key);
// lua_pcall, with the error reported and taken off the stack.
bool ProtectedCall(lua_State* lua, int argumentCount, int resultCount);
// A string, read as UTF-8, or a number; empty for all else.
String TextAt(lua_State* lua, int index);
}
