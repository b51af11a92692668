/*
 * Owns the Lua engine and connects it with native code in both directions. The state's own address
 * travels with the engine as the allocator's argument, which is how CastState gets back from any
 * coroutine to the LuaState. Native functions are kept here and called through one shared entry
 * that turns exceptions into script errors. Failed compilations go to ReportError, which passes
 * them to the script function stored as _ERRORREPORTER.
 */
#include "Scripting/LuaState.h"
#include "Scripting/LuaArguments.h"
#include "Scripting/LuaCall.h"
#include "Scripting/LuaEngine.h"
#include "Scripting/LuaException.h"
#include "Scripting/ScriptState.h"
#include <cstdio>
#include <cstdlib>

namespace PLOQ {
void WriteDebugOutput(const AString& text) {
    std::fwrite(text.Data(), 1, text.Length(), stderr);
}

// Lua asks for new, resized and freed memory through this one function. A null block makes realloc
// allocate, and size 0 has to free and answer null.
static void* Allocate(void* /*state*/, void* block, std::size_t /*oldSize*/, std::size_t size) {
    if (size != 0)
        return std::realloc(block, size);
    std::free(block);
    return nullptr;
}

static int Panic(lua_State* lua) {
    const AString text = TextAt(lua, -1).ToUTF8();
    WriteDebugOutput(text);
    // Thrown for an error outside any protected call. Returning instead would have Lua end the
    // whole program.
    throw LuaException(text.Data());
}

LuaState::LuaState() : link(std::make_shared<LuaState*>(this)), engine(lua_newstate(Allocate, this)) {
    if (!engine)
        throw std::bad_alloc();
    lua_atpanic(engine, Panic);

    // Filled before the first reference is made, which so gets a number behind them.
    lua_newtable(engine);
    lua_rawseti(engine, LUA_REGISTRYINDEX, ObjectMapSlot);
    lua_pushliteral(engine, "__object");
    lua_rawseti(engine, LUA_REGISTRYINDEX, ObjectKeySlot);
    lua_pushliteral(engine, "__index");
    lua_rawseti(engine, LUA_REGISTRYINDEX, IndexKeySlot);
    lua_newtable(engine);
    lua_rawseti(engine, LUA_REGISTRYINDEX, KeptNamesSlot);
}

LuaState::~LuaState() {
    *link = nullptr;
    // Closing runs finalisers. With the link empty by now, native functions refuse their calls,
    // and objects released on the way don't touch the registry.
    lua_close(engine);
}

LuaState& LuaState::CastState(lua_State* lua) {
    void* state = nullptr;
    lua_getallocf(lua, &state);
    return *static_cast<LuaState*>(state);
}

LuaObject LuaState::Pop() {
    // The object takes its reference first; after the pop, the stack no longer keeps the value
    // alive.
    LuaObject value(engine, -1);
    lua_pop(engine, 1);
    return value;
}

LuaObject LuaState::GetGlobals() const {
    return {engine, LUA_GLOBALSINDEX};
}

LuaObject LuaState::GetRegistry() const {
    return {engine, LUA_REGISTRYINDEX};
}

LuaObject LuaState::GetOrCreateTable(const AString& path) {
    LuaObject table = GetGlobals();
    BasicArray<AString> names;
    path.Split('.', names);
    for (const AString& name : names) {
        // "QMZ.commands" goes from the globals to QMZ and on to commands, making what is missing.
        // Inherited tables are not used, a value that is no table gives way to a new one, and an
        // empty name stays where it is.
        const LuaObject next = name.IsEmpty() ? table : table.RawGetField(name);
        table = next.IsTable() ? next : table.CreateTable(name);
    }
    return table;
}

LuaObject LuaState::NewTable() {
    lua_newtable(engine);
    return Pop();
}

// The engine's own errors are exceptions too, of another type, and must pass.
static int CallNativeFunction(lua_State* lua) {
    // A script's own finaliser.
    if (!*LuaState::CastState(lua).GetLink())
        return luaL_error(lua, "the scripts are being closed");
    String failure;
    try {
        LuaArguments arguments(lua);
        // The upvalue is the pointer that MakeFunction has put into the closure.
        return static_cast<NativeFunction*>(lua_touserdata(lua, lua_upvalueindex(1)))->Call(arguments);
    } catch (const std::exception&) {
        failure = DescribeException();
    } catch (const Exception&) {
        failure = DescribeException();
    }
    // Raised after the handlers, when the caught exception is gone. The "%s" keeps percent signs
    // in the message from being read as formats.
    return luaL_error(lua, "%s", failure.ToUTF8().Data());
}

LuaObject LuaState::MakeFunction(std::unique_ptr<NativeFunction> function) {
    // The engine gets a bare pointer, so ownership stays here, and the function remains valid even
    // if scripts keep it for long. Its address doesn't change when the list grows.
    functions.push_back(std::move(function));
    lua_pushlightuserdata(engine, functions.back().get());
    lua_pushcclosure(engine, CallNativeFunction, 1);
    return Pop();
}

LuaObject LuaState::LoadBuffer(const AString& code, const AString& chunkName) {
    // Compiles without running. On failure the message lies on the stack in place of the function.
    if (luaL_loadbuffer(engine, code.Data(), code.Length(), chunkName.Data()) == 0)
        return Pop();
    ReportError(Pop().ToText());
    return {};
}

bool LuaState::DoString(const AString& code, const AString& chunkName) {
    const LuaObject chunk = LoadBuffer(code, chunkName);
    return chunk.IsFunction() && LuaCall(chunk).Run();
}

AString LuaState::Dump(const LuaObject& function) {
    const auto append = [](lua_State*, const void* piece, std::size_t size, void* out) {
        static_cast<AString*>(out)->Append(static_cast<const char*>(piece), static_cast<unsigned>(size));
        return 0;
    };
    const StackGuard guard(engine);
    AString bytes;
    function.Push(engine);
    // Hands over the bytecode piece by piece, with 0 meaning go on. A C function has none, and the
    // result stays empty.
    lua_dump(engine, append, &bytes);
    return bytes;
}

void LuaState::ReportError(const String& message) {
    // What goes wrong inside the reporter has nobody to be told to.
    if (isReporting)
        return;
    // Kept even when no reporter is set. An error inside the reporter has returned above, so it
    // can't replace the message being reported.
    lastError = message;
    const LuaObject reporter = GetGlobal("_ERRORREPORTER");
    if (!reporter.IsFunction())
        return;
    isReporting = true;
    // Even a sound one fails where the error is that calls are nested too deeply.
    if (!LuaCall(reporter).Run(message, LuaObject(), 0))
        TraceScriptError(message);
    isReporting = false;
}

static int Collect(lua_State* lua) {
    // The two arguments are those that RunCollector pushes: what to do, and the step size.
    lua_gc(lua, static_cast<int>(lua_tointeger(lua, 1)), static_cast<int>(lua_tointeger(lua, 2)));
    return 0;
}

// Protected, since scripts can have finalisers of their own.
static void RunCollector(lua_State* lua, int what, int size) {
    lua_pushcfunction(lua, Collect);
    lua_pushinteger(lua, what);
    lua_pushinteger(lua, size);
    ProtectedCall(lua, 2, 0);
}

void LuaState::CollectGarbage() {
    RunCollector(engine, LUA_GCCOLLECT, 0);
}

void LuaState::CollectGarbageStep(int size) {
    RunCollector(engine, LUA_GCSTEP, size);
}
}
