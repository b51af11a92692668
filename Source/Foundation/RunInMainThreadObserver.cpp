/*
 * Hands a job to the main thread and blocks the caller until Update or Cancel signals the event.
 */
#include "Foundation/RunInMainThreadObserver.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/Thread.h"

namespace PLOQ {
void RunInMainThreadObserver::Run() {
    if (Thread::IsMain()) {
        Update();
        return;
    }
    // Before posting, since the main thread may finish the job before Wait begins.
    event.Reset();
    state = State::Waiting;
    if (!SystemUpdater::Instance()->PostUnlessRefused(this))
        throw CancelledException();
    event.Wait();
    if (state == State::Cancelled)
        throw CancelledException();
}

void RunInMainThreadObserver::Update() {
    Detach();
    state = State::Done;
    event.Signal();
}

void RunInMainThreadObserver::Cancel() {
    // While it runs it may use what belongs to the waiting thread.
    if (runs > 0)
        return;
    Detach();
    State waiting = State::Waiting;
    // Only a waiting job can be cancelled; Done stays Done.
    if (state.compare_exchange_strong(waiting, State::Cancelled))
        event.Signal();
}
}
