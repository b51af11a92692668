#pragma once
// Lua's operators for native code, with their metamethods. What would be an error in a script is reported as one, and
// gives false or nil.
#include "Scripting/LuaObject.h"

namespace PLOQ {
bool Equal(const LuaObject& a, const LuaObject& b);
bool LessThan(const LuaObject& a, const LuaObject& b);
LuaObject Concat(const LuaObject& a, const LuaObject& b);

// The bytes of a string or of user data. Throws a LuaException for all else.
std::size_t StrLen(const LuaObject& value);
}
