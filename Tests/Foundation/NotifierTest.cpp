/*
 * Checks that notifiers and observers stay linked correctly when either side comes, goes or is
 * destroyed, above all in the middle of a notification. The listeners of a tower write into one
 * log: a letter for a ring, + for attaching, - and a letter for detaching, so one string shows the
 * order of events. Removing a listener during a ring keeps the order of the others; outside a ring
 * the last one moves into the gap.
 */
#include "Foundation/Notifier.h"
#include "Foundation/RefPointer.h"
#include <functional>
#include <gtest/gtest.h>
#include <stdexcept>

using namespace PLOQ;

namespace {
class Bell;
class Listener : public Observer<Bell, Listener> {
public:
    Listener(char newName, std::string& newLog) : name(newName), log(newLog) {}
    void OnRing() {
        // The letter goes in before the callback runs, so whatever the callback causes follows it
        // in the log.
        log += name;
        if (onRing)
            onRing();
    }
    void OnAttached(Bell*) override { log += "+"; }
    void OnDetached(Bell*) override {
        log += "-";
        log += name;
    }
    std::function<void()> onRing;

private:
    char name;
    std::string& log;
};

class Bell : public Notifier<Listener> {
public:
    void Ring() { Notify(&Listener::OnRing); }
};

// A bell with the listeners A, B, C and D, and one, E, that doesn't listen yet.
struct Tower {
    // Members are destroyed in reverse order: the listeners, then the bell, and last the log, to
    // which the listeners hold references.
    std::string log;
    RefPointer<Bell> bell{new Bell};
    std::unique_ptr<Listener> listeners[5];

    Tower() {
        for (int i = 0; i < 5; ++i)
            listeners[i] = std::make_unique<Listener>(static_cast<char>('A' + i), log);
        for (int i = 0; i < 4; ++i)
            listeners[i]->SetSubject(bell.Get());
        // Removes the four + signs of the attaching above.
        log.clear();
    }
    Listener& operator[](char name) { return *listeners[name - 'A']; }
};
}

TEST(Notifier, CallsEveryoneOnceWhateverHappensMeanwhile) {
    // Whoever leaves during a ring isn't called later in it, and whoever joins waits for the next
    // one. In the last case the inner ring calls A and B, loses A and calls C and D; then the
    // outer ring goes on with C and D.
    const struct {
        const char* name;
        char when; // whose callback does it
        void (*what)(Tower&);
        const char *first, *second; // who is called then, and at the next ring
    } cases[] = {
        {"leaves itself", 'B', [](Tower& t) { t['B'].Detach(); }, "AB-BCD", "ACD"},
        {"an earlier one leaves", 'C', [](Tower& t) { t['A'].Detach(); }, "ABC-AD", "BCD"},
        {"a later one leaves", 'A', [](Tower& t) { t['D'].Detach(); }, "A-DBC", "ABC"},
        {"the last one leaves", 'D', [](Tower& t) { t['D'].Detach(); }, "ABCD-D", "ABC"},
        {"one joins", 'A', [](Tower& t) { t['E'].SetSubject(t.bell.Get()); }, "A+BCD", "ABCDE"},
        {"is destroyed", 'B', [](Tower& t) { t.listeners[2].reset(); }, "ABD", "ABD"},
        {"rings again", 'B',
         [](Tower& t) {
             t['B'].onRing = [&t] { t['A'].Detach(); };
             t.bell->Ring();
         },
         "ABAB-ACDCD", "BCD"},
    };
    for (const auto& c : cases) {
        Tower tower;
        tower[c.when].onRing = [&] {
            const auto what = c.what;
            // Cleared before the action, so that it happens once and the case that rings again can
            // put in its own callback.
            tower[c.when].onRing = nullptr;
            what(tower);
        };
        tower.bell->Ring();
        EXPECT_EQ(tower.log, c.first) << c.name;
        for (auto& listener : tower.listeners)
            if (listener)
                listener->onRing = nullptr;
        tower.log.clear();
        tower.bell->Ring();
        EXPECT_EQ(tower.log, c.second) << c.name;
    }
}

TEST(Notifier, MayEndInsideACallback) {
    Tower tower;
    // The tower holds the sole reference, so the bell goes while its ring is running. C and D are
    // not rung, and the listeners are detached from last to first.
    tower['B'].onRing = [&] { tower.bell = nullptr; };
    tower.bell->Ring();
    EXPECT_EQ(tower.log, "AB-D-C-B-A");
    EXPECT_EQ(tower['C'].GetSubject(), nullptr);
}

TEST(Notifier, GoesOnAfterAnException) {
    Tower tower;
    tower['B'].onRing = [] { throw std::runtime_error("cracked"); };
    EXPECT_THROW(tower.bell->Ring(), std::runtime_error);
    tower['A'].Detach();
    tower['B'].onRing = nullptr;
    tower.log.clear();
    // Nobody is counting any more, so the last one took the first one's place.
    tower.bell->Ring();
    EXPECT_EQ(tower.log, "DBC");
}

TEST(Observer, WatchesOneSubject) {
    Tower tower;
    // Setting the same subject again does nothing. A new subject detaches the listener from the
    // old one before it attaches.
    tower['A'].SetSubject(tower.bell.Get());
    EXPECT_EQ(tower.log, "");
    const RefPointer<Bell> other(new Bell);
    tower['A'].SetSubject(other.Get());
    EXPECT_EQ(tower.log, "-A+");
    tower.bell->Ring();
    EXPECT_EQ(tower.log, "-A+DBC");
    tower['A'].SetSubject(nullptr);
    other->Ring();
    EXPECT_EQ(tower.log, "-A+DBC-A");
}

TEST(ObserverN, WatchesSeveralSubjects) {
    class Clock;
    class Watcher : public ObserverN<Clock, Watcher> {
    public:
        void OnTick() { ++ticks; }
        void OnDetached(Clock*) override { ++detached; }
        int ticks = 0, detached = 0;
    };
    class Clock : public Notifier<Watcher> {
    public:
        void Tick() { Notify(&Watcher::OnTick); }
    };
    Clock first, second;
    Watcher watcher;
    {
        Watcher shortLived;
        shortLived.AddSubject(&first);
        // Goes at the end of the block, which detaches the watcher once. shortLived goes after it,
        // and first must have forgotten it by its next tick.
        const RefPointer<Clock> third(new Clock);
        // first comes twice but is watched once, so three ticks arrive.
        for (Clock* clock : {&first, &second, third.Get(), &first})
            watcher.AddSubject(clock);
        for (Clock* clock : {&first, &second, third.Get()})
            clock->Tick();
        EXPECT_EQ(watcher.ticks, 3);
    }
    EXPECT_EQ(watcher.detached, 1);
    EXPECT_EQ(watcher.GetSubjects().Size(), 2u);
    watcher.RemoveSubject(&first);
    // The second removal finds nothing, so both calls together add 1 to detached.
    watcher.RemoveSubject(&first);
    first.Tick();
    second.Tick();
    EXPECT_EQ(watcher.ticks, 4);
    EXPECT_EQ(watcher.detached, 2);
}
