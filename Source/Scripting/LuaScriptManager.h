#pragma once
#include "Foundation/Updater.h"
#include "Scripting/LayoutStore.h"
#include "Scripting/LuaState.h"
#include <functional>

namespace PLOQ {
class Directory;
class ScriptLoader;
struct ScriptBundle;

// Owns the program's script state and its layouts, and loads both from files. Reading, parsing and compiling happen in
// the background; the SystemUpdater then has layouts merged and code run on the main thread.
//
//     const RefPointer<LuaScriptManager> scripts(new LuaScriptManager);
//     const auto request = scripts->Load("Scripts/QMZ.xml");
//     while (request && scripts->IsLoading(request.Get())) ... update ...
//
// There is one at a time. Let go of it while the controls' manager is still there. Main thread only.
class LuaScriptManager : public UpdateObserver {
public:
    // One file with all that it includes.
    class Request;
    using Callback = std::function<void(bool succeeded)>;
    enum class Timing { Background, Now };

    // Null when there is none.
    static RefPointer<LuaScriptManager> GetInstance();

    // Names count from the assets folder, or from `baseDirectory`.
    LuaScriptManager();
    explicit LuaScriptManager(const RefPointer<Directory>& baseDirectory);
    ~LuaScriptManager() override;

    LuaState& GetLuaState() const { return *state; }
    LayoutStore& GetLayoutStore() { return store; }

    // First all layouts are merged, then all code runs, that of included files first. One file that is missing or has a
    // syntax error keeps all out. Null, without a callback, when the name's folder is missing or loading was aborted.
    RefPointer<Request> Load(const String& name, Callback callback = nullptr, Timing timing = Timing::Background);
    bool IsLoaded(const String& name) const;
    // With null: whether any request is.
    bool IsLoading(const Request* request = nullptr) const;
    // For good. Requests are dropped without their callbacks.
    void AbortLoading();

    void Update() override;
    void OnFinalRelease() override;

private:
    struct Pending;

    void RegisterScriptTable();
    void Complete(const Request& request);
    String Install(const ScriptBundle& bundle);

    RefPointer<Directory> base;
    LayoutStore store;
    std::unique_ptr<LuaState> state;
    std::unique_ptr<ScriptLoader> loader;
    BasicList<Pending> pending;
    BasicArray<const ScriptBundle*> beingInstalled;
    bool isUpdating = false;
    unsigned updateCount = 0;
};

class LuaScriptManager::Request : public Object {
public:
    bool HasSucceeded() const { return hasSucceeded; }
    // File, line and reason of the first thing that has gone wrong; the trace has it too.
    const String& GetProblem() const { return problem; }

private:
    friend class LuaScriptManager;

    bool hasSucceeded = false;
    String problem;
};
}
