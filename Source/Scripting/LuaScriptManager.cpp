/*
 * Loads script files in the background and installs them on the main thread. Load notes a request
 * in `pending` and hands its job to the loader; Update takes finished jobs back, and Complete
 * installs each, fills in the request and calls back. Scripts run in the middle of this and may
 * load more, abort everything or drop the last outside reference. Hence the copies, the references
 * to itself and the repeated checks for an abort.
 */
#include "Scripting/LuaScriptManager.h"
#include "Foundation/Clock.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/TraceHook.h"
#include "Scripting/LuaClass.h"
#include "Scripting/ScriptLoader.h"
#include "Scripting/ScriptState.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
static constexpr std::uint64_t UpdateBudgetMs = 4;
static constexpr unsigned UpdatesPerCollection = 102;
static constexpr int CollectionStepSize = 5;

static LuaScriptManager* instance = nullptr;

// Only the job is shared with the loader's thread, so that script values in the callback end on the main thread.
struct LuaScriptManager::Pending {
    RefPointer<Request> request;
    RefPointer<ScriptLoader::Job> job;
    Callback callback;
};

RefPointer<LuaScriptManager> LuaScriptManager::GetInstance() {
    return instance;
}

LuaScriptManager::LuaScriptManager() : LuaScriptManager(GetStandardDirectory(StandardDirectoryKind::Assets)) {}

LuaScriptManager::LuaScriptManager(const RefPointer<Directory>& baseDirectory)
    : base(baseDirectory), state(NewScriptState()), loader(std::make_unique<ScriptLoader>(baseDirectory)) {
    instance = this;
    RegisterScriptTable();
    SetSubject(SystemUpdater::Instance().Get());
}

LuaScriptManager::~LuaScriptManager() = default;

void LuaScriptManager::OnFinalRelease() {
    // A newer manager may have taken the place already, and then keeps it.
    if (instance == this)
        instance = nullptr;
    // Waiting callbacks can hold script values, so they go while the state is still open.
    AbortLoading();
    state.reset();
}

void LuaScriptManager::RegisterScriptTable() {
    // Capturing the bare `this` is enough, since the manager owns the state and closes it before
    // its own end.
    const auto load = [this](const String& name, const LuaObject& function, bool isSynchronous) {
        const Callback callback = [function](bool succeeded) {
            // False when the script gave no function, and also once the state has closed.
            if (function.IsFunction())
                LuaCall(function).Run(succeeded);
        };
        // A script's request for a loaded file is answered at once and runs nothing again. Load
        // itself makes no such check.
        if (IsLoaded(name))
            callback(true);
        else
            Load(name, callback, isSynchronous ? Timing::Now : Timing::Background);
    };
    LuaClass(state->GetOrCreateTable("ScriptManager"))
        .Add("Load", load)
        .Add("IsLoaded", [this](const String& name) { return IsLoaded(name); })
        .Add("AbortLoading", [this] { AbortLoading(); });
}

static std::optional<Path> PathOf(const RefPointer<Directory>& base, const String& name) {
    Path path({}, base);
    return base && path.Append(name) ? std::optional(path) : std::nullopt;
}

RefPointer<LuaScriptManager::Request> LuaScriptManager::Load(const String& name, Callback callback, Timing timing) {
    if (loader->IsAborted())
        return nullptr;
    const std::optional<Path> path = PathOf(base, name);
    if (!path) {
        TraceScriptError("the folder of " + name + " is missing");
        return nullptr;
    }
    const RefPointer<Request> request(new Request);
    const RefPointer<ScriptLoader::Job> job(new ScriptLoader::Job);
    job->path = *path;
    // Noted before the job is handed over, because Complete looks the request up here.
    pending.push_back({request, job, std::move(callback)});
    if (timing == Timing::Background)
        loader->Post(job);
    else {
        loader->RunNow(job);
        // The callback has thus run by the time Load returns.
        Complete(*request);
    }
    return request;
}

bool LuaScriptManager::IsLoaded(const String& name) const {
    const std::optional<Path> path = PathOf(base, name);
    if (!path)
        return false;
    const String fullPath = path->GetFullPath();
    // Having been read is not enough: while a bundle's code runs, its files don't count as loaded
    // yet, not even to that code.
    const auto hasFile = [&](const ScriptBundle* bundle) { return bundle->files.Contains(fullPath); };
    return loader->HasRead(fullPath) && std::ranges::none_of(beingInstalled, hasFile);
}

bool LuaScriptManager::IsLoading(const Request* request) const {
    return std::ranges::any_of(pending, [&](const Pending& each) { return !request || each.request == request; });
}

void LuaScriptManager::AbortLoading() {
    // Comes first, since Install and Complete ask the loader whether to go on after a script has
    // run.
    loader->Abort();
    Detach();
    pending.clear();
}

void LuaScriptManager::Update() {
    // A script that opens a message box has the updater run inside this very call.
    if (isUpdating)
        return;
    const RefPointer<LuaScriptManager> self(this);
    isUpdating = true;
    const std::uint64_t deadline = GetMilliseconds() + UpdateBudgetMs;
    while (const RefPointer<ScriptLoader::Job> job = loader->TakeFinished()) {
        Complete(*std::ranges::find(pending, job, &Pending::job)->request);
        // Looked at only after a job is done, so each update that finds one finishes at least one.
        // If that takes 30 ms, the others wait for the next update.
        if (GetMilliseconds() >= deadline)
            break;
    }
    // One small step at the 102nd update, the next at the 204th, and so on, whether or not
    // anything was loaded.
    if (++updateCount % UpdatesPerCollection == 0)
        state->CollectGarbageStep(CollectionStepSize);
    isUpdating = false;
}

void LuaScriptManager::Complete(const Request& request) {
    const RefPointer<LuaScriptManager> self(this);
    const auto isIt = [&](const Pending& each) { return each.request == &request; };
    // A copy, since a script may abort all loading.
    const Pending done = *std::ranges::find_if(pending, isIt);
    const String problem = Install(done.job->bundle);
    // After an abort the request stays unmarked and its callback is not run.
    if (loader->IsAborted())
        return;
    // The result is filled in before the callback, which can read it there. The entry goes last,
    // so IsLoading still holds during the callback.
    done.request->problem = problem;
    done.request->hasSucceeded = problem.IsEmpty();
    if (done.callback)
        done.callback(problem.IsEmpty());
    pending.remove_if(isIt);
}

// Answers the first problem.
String LuaScriptManager::Install(const ScriptBundle& bundle) {
    if (!bundle.problem.IsEmpty()) {
        TraceScriptError(bundle.problem);
        return bundle.problem;
    }
    for (const RefPointer<LayoutElement>& layout : bundle.layouts)
        store.Add(layout);
    String problem;
    // Used as a stack, because a script can load another file synchronously and so start a second
    // Install inside this one.
    beingInstalled.PushBack(&bundle);
    // A failed chunk doesn't stop the later ones, but an abort does. If the second fails with "a"
    // and the third with "b", the answer is "a". Since an empty problem means success, a failure
    // without a message gets a text.
    for (const AString& chunk : bundle.chunks)
        if (!loader->IsAborted() && !state->DoString(chunk, "?") && problem.IsEmpty())
            problem = state->GetLastError().IsEmpty() ? String("A script has failed") : state->GetLastError();
    beingInstalled.PopBack();
    return problem;
}
}
