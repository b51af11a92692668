/*
 * Compares two building blocks with the plainest code that does the same work. Notifying observers
 * through a Bell is set against a loop of virtual calls over the same listeners, and the operation
 * queue against one thread that works off the same load.
 */
#include "Foundation/Clock.h"
#include "Foundation/Notifier.h"
#include "Foundation/OperationQueue.h"
#include "Support/Figure.h"
#include <algorithm>
#include <memory>
#include <thread>
#include <vector>

using namespace Bench;
using namespace PLOQ;

namespace {
class Bell;
class Listener : public Observer<Bell, Listener> {
public:
    virtual void OnRing(int strength) = 0;
};
class Bell : public Notifier<Listener> {
public:
    void Ring(int strength) { Notify(&Listener::OnRing, strength); }
};
// Two kinds, or else the compiler sees through the plain loop and leaves its virtual calls out.
class Counter : public Listener {
public:
    void OnRing(int strength) override { sum += strength; }
    int sum = 0;
};
class Loudest : public Listener {
public:
    void OnRing(int strength) override { most = std::max(most, strength); }
    int most = 0;
};
}

FIGURE("Notifying 1,000 observers, against a vector and a virtual call", AtMost(2.0)) {
    Bell bell;
    std::vector<std::unique_ptr<Listener>> listeners;
    for (int i = 0; i < 1000; ++i) {
        if (i < 500)
            listeners.push_back(std::make_unique<Counter>());
        else
            listeners.push_back(std::make_unique<Loudest>());
        // Ties the listener to the bell, which is declared first and so outlives all listeners.
        listeners.back()->SetSubject(&bell);
    }
    // The same objects in the same order, so that the two sides differ only in how the calls reach
    // them.
    std::vector<Listener*> plain;
    for (const auto& listener : listeners)
        plain.push_back(listener.get());
    return TimeRatio([&] { bell.Ring(1); },
                     [&] {
                         for (Listener* listener : plain)
                             listener->OnRing(1);
                     });
}

// Spins instead of sleeping, so that each operation keeps its core busy.
static void WorkFor50Microseconds() {
    for (const std::uint64_t start = GetMicroseconds(); GetMicroseconds() - start < 50;)
        ;
}

namespace {
class ShortOperation : public Operation {
    void Run() override { WorkFor50Microseconds(); }
};
}

// With 8 cores the limit is 5.6 times one thread's pace. Where the number of cores isn't known,
// hardware_concurrency gives 0 and any result passes.
FIGURE("20,000 operations of 50 us on all cores, how many times one thread's pace",
       AtLeast(0.7 * std::thread::hardware_concurrency())) {
    constexpr int count = 20000;
    const double pool = TimeMs(
        [] {
            OperationQueue queue;
            for (int i = 0; i < count; ++i)
                queue.Add(*new ShortOperation);
            // Without this the run wouldn't be bound to last until the operations are done.
            queue.Wait();
        },
        3);
    // At least a second, as 20,000 times 50 microseconds, so one run is long enough.
    const double oneThread = TimeMs(
        [] {
            for (int i = 0; i < count; ++i)
                WorkFor50Microseconds();
        },
        1);
    return oneThread / pool;
}
