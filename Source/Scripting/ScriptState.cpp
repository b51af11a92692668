/*
 * Builds the state that scripts run in: the standard libraries, the search paths for modules, the
 * root class Object, and global functions for time, output and error reports. NewScriptState does
 * the steps in an order in which each finds what it needs.
 */
#include "Scripting/ScriptState.h"
#include "Foundation/Clock.h"
#include "Foundation/StandardFolders.h"
#include "Foundation/TraceHook.h"
#include "Scripting/LuaBinding.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaDump.h"
#include "Scripting/LuaEngine.h"
#include <climits>

namespace PLOQ {
// New gives an empty table the class's metatable and calls Create, which a derived class can
// replace. FindMember looks in the object, then in the one that its field `chainName` holds, and
// so on; false counts as found, since just nil goes on. CallMethod passes the owner as self: if a
// button lacks OnClick and its `parent` has it, the parent's method gets the parent.
static constexpr const char* RootClassScript = R"(
function Object:New()
    local instance = setmetatable({}, self.classMetatable)
    instance:Create()
    return instance
end

function Object:Create()
end

function Object:FindMember(memberName, chainName)
    local member = self[memberName]
    if member ~= nil then
        return self, member
    end
    local chained = self[chainName]
    if chained ~= nil then
        return chained:FindMember(memberName, chainName)
    end
    return nil, nil
end

function Object:CallMethod(functionName, chainName, ...)
    local owner, method = self:FindMember(functionName, chainName)
    if owner then
        return method(owner, ...)
    end
    Trace("Found no object to handle function call " .. functionName .. "() in chain " .. chainName .. ".")
end
)";

void TraceScriptError(const String& message, const String& source, unsigned line) {
    String text = "<Lua error> source: '" + source + "', line: ";
    text.AppendUInt(line);
    TraceLine(text + ", caused: " + message);
}

// Lua ends the program when a panic function returns, so this line is the last trace of the cause.
static int TracePanic(lua_State* lua) {
    TraceLine("PANIC: unprotected error in call to Lua API (" + TextAt(lua, -1) + ")\n");
    return 0;
}

// On the desktop the current folder is often that of a model from a stranger.
static AString WithoutCurrentFolder(const AString& searchPath) {
    // Keeps the entries with absolute paths: of "./?.lua;/usr/share/lua/?.lua" the second remains.
    AString kept;
    BasicArray<AString> entries;
    searchPath.Split(';', entries);
    for (const AString& entry : entries)
        if (entry[0] == '/')
            kept += (kept.IsEmpty() ? "" : ";") + entry;
    return kept;
}

// Needs the `package` table, so the libraries must be open. Entries are searched from the left:
// Lua modules are looked for in the usual folders first, native ones in the program's own folder
// first.
static void SetModulePaths(LuaState& state) {
    const AString modules = GetStandardFolder(StandardDirectoryKind::App).ToUTF8() + "/modules/";
    const LuaObject package = state.GetGlobal("package");
    const auto usual = [&](const char* name) { return WithoutCurrentFolder(package.GetField(name).GetString()); };
    package.SetField("path", state.MakeValue(usual("path") + ";" + modules + "?.lua"));
    package.SetField("cpath", state.MakeValue(modules + "?.so;" + usual("cpath")));
}

// Works as Lua's print: values are converted by the global `tostring`, which a script may have
// replaced, and joined by tabs. The count is taken before the loop pushes its own values, and each
// round pops what it has pushed.
static void Log(LuaArguments& arguments) {
    lua_State* lua = arguments.GetEngine();
    AString line;
    for (int index = 1, count = arguments.GetCount(); index <= count; ++index) {
        lua_getglobal(lua, "tostring");
        lua_pushvalue(lua, index);
        lua_call(lua, 1, 1);
        if (!lua_isstring(lua, -1))
            luaL_error(lua, "`tostring' must return a string to `print'");
        line += (index > 1 ? "\t" : "") + arguments.GetBytes(-1);
        lua_pop(lua, 1);
    }
    WriteDebugOutput(line + "\n");
}

static void ReleaseTrace(const LuaObject& value) {
    TraceLine(value.IsString() || value.IsNumber() ? value.ToText() : String("Cannot coerce type for Trace()."));
}

static void ReportToTrace(const LuaObject& message, const LuaObject& source, const LuaObject& line) {
    // Converting a double outside the range of unsigned is undefined in C++, so such a line
    // becomes 0.
    const bool hasLine = line.IsNumber() && line.GetNumber() >= 0 && line.GetNumber() <= UINT_MAX;
    TraceScriptError(message.ToText(), source.ToText(), hasLine ? static_cast<unsigned>(line.GetNumber()) : 0);
}

static void RegisterRootClass(LuaState& state) {
    lua_State* lua = state.GetEngine();
    const StackGuard guard(lua);
    LuaBinding::Prepare(state);
    lua_pushcfunction(lua, LuaBinding::Unbind);
    const LuaObject destroy(lua, -1);
    // The class must exist before the script below adds methods to the global Object.
    RegisterClass(state, "Object", nullptr).GetTable().SetField("Destroy", destroy);
    // The "=" tells Lua to show the chunk name as it stands.
    state.DoString(RootClassScript, "=Object");
}

std::unique_ptr<LuaState> NewScriptState() {
    auto state = std::make_unique<LuaState>();
    lua_atpanic(state->GetEngine(), TracePanic);
    luaL_openlibs(state->GetEngine());
    SetModulePaths(*state);
    RegisterDumpFunctions(*state);
    RegisterRootClass(*state);
    // GetTickCount answers seconds with a fraction: 2,500,000 microseconds become 2.5.
    LuaClass(state->GetGlobals())
        .Add("GetTickCount", [] { return static_cast<double>(GetMicroseconds()) / 1e6; })
        .Add("LOG", Log)
        .Add("_ALERT", [](const AString& text) { WriteDebugOutput(text + "\n"); })
        .AddIdle({"Trace"})
        .Add("ReleaseTrace", ReleaseTrace)
        .Add("_ERRORREPORTER", ReportToTrace);
    return state;
}
}
