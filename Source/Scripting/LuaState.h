#pragma once
#include "Scripting/LuaValues.h"
#include <vector>

namespace PLOQ {
class LuaArguments;

// A function of the program that scripts can call. LuaClass.h makes them of lambdas and member functions.
class NativeFunction {
public:
    virtual ~NativeFunction() = default;
    // Answers how many results it has pushed.
    virtual int Call(LuaArguments& arguments) = 0;
};

// One Lua engine with its globals, for one thread at a time. This one is bare: NewScriptState makes one for scripts.
//
// Errors of scripts never reach native code. They go to the script function _ERRORREPORTER(message, nil, 0), with the
// place in front of the message, and the call that has met them answers false or nil.
class LuaState {
public:
    LuaState();
    LuaState(const LuaState&) = delete;
    LuaState& operator=(const LuaState&) = delete;
    // Unbinds all objects. No script hears of that any more.
    ~LuaState();

    // The state that an engine or a coroutine belongs to.
    static LuaState& CastState(lua_State* lua);

    LuaObject GetGlobals() const;
    LuaObject GetRegistry() const;
    LuaObject GetGlobal(const AString& name) const { return GetGlobals().RawGetField(name); }
    // The table at a path such as "QMZ.commands.editMode". Missing tables on the way are made.
    LuaObject GetOrCreateTable(const AString& path);

    LuaObject NewTable();
    template <class T> LuaObject MakeValue(const T& value) {
        PushValue(engine, value);
        return Pop();
    }
    // The state keeps the function until it ends. Exceptions that leave it become errors of the calling script.
    LuaObject MakeFunction(std::unique_ptr<NativeFunction> function);

    // Source text or a compiled chunk as a function; nil when it doesn't compile. Errors begin with `chunkName`.
    LuaObject LoadBuffer(const AString& code, const AString& chunkName);
    bool DoString(const AString& code) { return DoString(code, code); }
    bool DoString(const AString& code, const AString& chunkName);
    // A script function as bytes that LoadBuffer of any state takes.
    AString Dump(const LuaObject& function);

    void ReportError(const String& message);
    // What was reported last; empty before the first error.
    const String& GetLastError() const { return lastError; }

    void CollectGarbage();
    void CollectGarbageStep(int size);

    lua_State* GetEngine() const { return engine; }
    // Points here until the state ends, then nowhere.
    const std::shared_ptr<LuaState*>& GetLink() const { return link; }

private:
    LuaObject Pop();

    std::shared_ptr<LuaState*> link;
    lua_State* engine;
    std::vector<std::unique_ptr<NativeFunction>> functions;
    String lastError;
    bool isReporting = false;
};

// Raw text for the developer's terminal.
void WriteDebugOutput(const AString& text);
}
