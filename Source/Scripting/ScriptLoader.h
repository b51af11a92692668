#pragma once
#include "Foundation/OperationQueue.h"
#include "Foundation/Thread.h"
#include "Scripting/ScriptBundle.h"

namespace PLOQ {
// The thread that turns paths into ScriptBundles, for the LuaScriptManager. It never touches a script value.
class ScriptLoader : private Thread {
public:
    struct Job : Object {
        Path path;
        // Both are the loader's until the job is handed back.
        ScriptBundle bundle;
        bool isDone = false;
    };

    explicit ScriptLoader(const RefPointer<Directory>& baseDirectory);
    ~ScriptLoader() override { Abort(); }

    // Behind all others. It comes back through TakeFinished.
    void Post(const RefPointer<Job>& job);
    // Null when none is finished.
    RefPointer<Job> TakeFinished();
    // Ahead of all that wait; returns when it is done.
    void RunNow(const RefPointer<Job>& job);

    // Whether the file was part of a bundle without a problem.
    bool HasRead(const String& fullPath) const;
    // Ends the thread for good, and drops all jobs.
    void Abort();
    bool IsAborted() const { return isAborted; }

private:
    bool Run() override;
    ScriptBundle Read(const Path& path);

    const RefPointer<Directory> base;
    OperationQueue queue;
    std::atomic<bool> isAborted = false;

    mutable std::mutex mutex; // guards all below
    std::condition_variable changed;
    BasicDeque<RefPointer<Job>> waiting, finished;
    const Job* urgent = nullptr;
    ScriptFileSet readFiles; // changed by the loader's thread alone
};
}
