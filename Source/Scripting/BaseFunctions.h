#pragma once

namespace PLOQ {
class LuaState;
struct Version;

// The global table "base": clock, preferences, localised texts, and what the program tells about itself.
void RegisterBaseFunctions(LuaState& state, const Version& applicationVersion);
}
