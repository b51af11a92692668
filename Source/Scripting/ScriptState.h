#pragma once
#include "Scripting/LuaState.h"

namespace PLOQ {
// A state as scripts expect it: with the engine's libraries, the root class Object, the functions for tracing and
// dumping, and an _ERRORREPORTER that writes to the trace.
std::unique_ptr<LuaState> NewScriptState();

// What that _ERRORREPORTER writes.
void TraceScriptError(const String& message, const String& source = {}, unsigned line = 0);
}
