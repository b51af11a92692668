/*
 * Runs a thread that takes jobs from `waiting`, reads their bundles and hands them back through
 * `finished`, or straight to RunNow. One condition variable serves both directions, so
 * notifications go to all and each waiter tests its own condition.
 */
#include "Scripting/ScriptLoader.h"

namespace PLOQ {
ScriptLoader::ScriptLoader(const RefPointer<Directory>& baseDirectory) : base(baseDirectory) {
    // If the thread doesn't start, the loader counts as aborted from the beginning.
    isAborted = !Start();
}

void ScriptLoader::Post(const RefPointer<Job>& job) {
    const std::lock_guard lock(mutex);
    waiting.push_back(job);
    changed.notify_all();
}

RefPointer<ScriptLoader::Job> ScriptLoader::TakeFinished() {
    const std::lock_guard lock(mutex);
    if (finished.empty())
        return nullptr;
    const RefPointer<Job> job = finished.front();
    finished.pop_front();
    return job;
}

void ScriptLoader::RunNow(const RefPointer<Job>& job) {
    std::unique_lock lock(mutex);
    waiting.push_front(job);
    // Set under the same lock as the queue entry, so that Run sees it in time and keeps the job
    // out of `finished`.
    urgent = job.Get();
    changed.notify_all();
    changed.wait(lock, [&] { return job->isDone; });
    urgent = nullptr;
}

bool ScriptLoader::HasRead(const String& fullPath) const {
    const std::lock_guard lock(mutex);
    return readFiles.Contains(fullPath);
}

void ScriptLoader::Abort() {
    {
        const std::lock_guard lock(mutex);
        // Changed under the lock, or Run could miss the notification between its test and its
        // sleep.
        isAborted = true;
        changed.notify_all();
    }
    queue.Cancel();
    Stop();
    waiting.clear();
    finished.clear();
}

ScriptBundle ScriptLoader::Read(const Path& path) {
    try {
        return ReadScriptBundle(path, *base, readFiles, queue, isAborted);
    } catch (...) {
        // The main thread may be waiting for this job.
        ScriptBundle failed;
        failed.problem = path.GetFullPath() + ": " + DescribeException();
        return failed;
    }
}

bool ScriptLoader::Run() {
    for (std::unique_lock lock(mutex);;) {
        changed.wait(lock, [&] { return isAborted || !waiting.empty(); });
        if (isAborted)
            return true;
        const RefPointer<Job> job = waiting.front();
        waiting.pop_front();

        // Reading takes long, and Post, TakeFinished and HasRead need the lock meanwhile. Read may
        // use readFiles without it, as this thread alone changes them.
        lock.unlock();
        job->bundle = Read(job->path);
        lock.lock();

        readFiles.insert(job->bundle.files.begin(), job->bundle.files.end());
        job->isDone = true;
        if (job != urgent)
            finished.push_back(job);
        changed.notify_all();
    }
}
}
