#include "Scripting/LuaDump.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaValueWriter.h"
#include <cstdio>

namespace PLOQ {
static std::FILE* GetOpenFile(LuaArguments& arguments) {
    lua_State* lua = arguments.GetEngine();
    std::FILE** file = static_cast<std::FILE**>(luaL_checkudata(lua, 1, LUA_FILEHANDLE));
    if (lua_objlen(lua, 1) != sizeof(*file) || !*file)
        arguments.Refuse(1, "the file is closed");
    return *file;
}

static void WriteToTarget(LuaArguments& arguments, const AString& text) {
    if (!arguments.GetValue(1).IsString()) {
        std::fwrite(text.Data(), 1, text.Length(), GetOpenFile(arguments));
        return;
    }
    const AString name = arguments.GetBytes(1);
    const bool appends = name[0] == '+';
    if (std::FILE* file = std::fopen(name.Data() + appends, appends ? "a+b" : "wb")) {
        std::fwrite(text.Data(), 1, text.Length(), file);
        std::fclose(file);
    }
}

namespace {
// Not a typed function: it has a result for one target only.
class DumpObject : public NativeFunction {
    int Call(LuaArguments& arguments) override {
        const auto integer = [&](int index, int otherwise) {
            constexpr int highestLevel = 1000;
            return arguments.IsGiven(index) ? std::clamp(arguments.GetInteger(index), -1, highestLevel) : otherwise;
        };
        const LuaObject target = arguments.GetValue(1), key = arguments.GetValue(2), value = arguments.GetValue(3);
        const AString name = target.IsString() ? target.GetString() : AString();
        const int level = integer(5, 0);
        LuaValueWriter writer(arguments.GetState(), {.sortKeys = !arguments.IsGiven(4) || arguments.GetBoolean(4),
                                                     .maximumLevel = integer(6, -1),
                                                     .writeComments = arguments.GetBoolean(7)});
        if (target.IsString() && name != ":string" && key.IsString())
            writer.WriteNamed(key.GetString(), value, level);
        else
            writer.WriteEntry(key, value, level);

        if (name == ":string")
            return PushValue(arguments.GetEngine(), writer.GetText());
        if (name == "@")
            WriteDebugOutput(writer.GetText());
        else
            WriteToTarget(arguments, writer.GetText());
        return 0;
    }
};
}

static void DumpGlobals(const LuaObject& /*target*/, TrueByDefault sortKeys, std::optional<int> maximumLevel,
                        bool writeComments, LuaArguments& arguments) {
    LuaValueWriter writer(arguments.GetState(), {sortKeys, maximumLevel.value_or(-1), writeComments});
    writer.WriteGlobals();
    WriteToTarget(arguments, writer.GetText());
}

void RegisterDumpFunctions(LuaState& state) {
    const LuaObject globals = state.GetGlobals(), dumpObject = state.MakeFunction(std::make_unique<DumpObject>());
    globals.SetField("LuaDumpObject", dumpObject);
    globals.SetField("LuaDumpFile", dumpObject);
    LuaClass(globals).Add("LuaDumpGlobals", DumpGlobals);
}
}
