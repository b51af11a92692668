#pragma once
#include "Foundation/Locks.h"
#include "Foundation/Updater.h"

namespace PLOQ {
// A piece of work that another thread needs done on the main thread, such as drawing. The work is the Update of a
// derived class, which ends by calling this one:
//
//     class ReadPixels : public RunInMainThreadObserver {
//         void Update() override { ...; RunInMainThreadObserver::Update(); }
//     };
//     RefPointer<ReadPixels> job(new ReadPixels);
//     job->Run();
//
// It must live in a RefPointer, never on the stack.
class RunInMainThreadObserver : public UpdateObserver {
public:
    // Returns when the work is done; on the main thread it is done at once. On other threads it throws a
    // CancelledException when the work threw, or when the program ends first.
    void Run();
    void Update() override;

private:
    friend class SystemUpdater;
    void Cancel();

    enum class State { Waiting, Done, Cancelled };
    std::atomic<State> state = State::Done;
    Win32Handle event;
    int runs = 0; // Updates that the main thread is in
};
}
