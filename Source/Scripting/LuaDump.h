#pragma once

namespace PLOQ {
class LuaState;

// The globals that write values as source text, see LuaValueWriter:
//
//     LuaDumpObject(target, key, value [, sortKeys [, level [, maximumLevel [, writeComments]]]]), or LuaDumpFile
//     LuaDumpGlobals(target [, sortKeys [, maximumLevel [, writeComments]]])
//
// The target is an open file or a file's name, with "+" in front to append. LuaDumpObject also takes "@" for the
// terminal, and answers the text for ":string". A dump that is too large is an error, and nothing is written.
void RegisterDumpFunctions(LuaState& state);
}
