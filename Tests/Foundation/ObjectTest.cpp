/*
 * Checks when counted objects end, what an AutoPointer deletes and how an event keeps a signal.
 * Brick logs its final release and its destruction to a string owned by the test, so the log shows
 * the number and order of both after the brick has gone.
 */
#include "Foundation/Object.h"
#include "Foundation/AutoPointer.h"
#include "Foundation/Containers.h"
#include "Foundation/Locks.h"
#include "Foundation/RefPointer.h"
#include <gtest/gtest.h>

using namespace PLOQ;

namespace {
class Brick : public Object {
public:
    explicit Brick(std::string& newLog) : log(newLog) {}
    ~Brick() override { log += "gone "; }
    void OnFinalRelease() override {
        log += "final ";
        // Takes and drops a reference during the final release. This must not start another one,
        // or "final " would appear twice in the log.
        const RefPointer<Brick> whileItEnds(this);
    }
    RefPointer<Brick> neighbour;

private:
    std::string& log;
};
}

TEST(Object, EndsOnceWithItsLastReference) {
    std::string log;
    RefPointer<Brick> brick(new Brick(log)), other = brick;
    brick = other;
    brick = brick.Get();
    other = nullptr;
    EXPECT_EQ(log, "");
    brick = nullptr;
    EXPECT_EQ(log, "final gone ");
}

TEST(RefPointer, HoldsTheNewObjectBeforeTheOldOneGoes) {
    std::string log;
    RefPointer<Brick> row(new Brick(log));
    row->neighbour = new Brick(log);
    // The second brick is held only by the first, which ends in this assignment, so its reference
    // has to be taken before the old one is released.
    row = row->neighbour.Get();
    EXPECT_EQ(log, "final gone ");
    // The second brick has no neighbour, so this assigns null and ends it.
    row = RefPointer<Brick>(row->neighbour);
    EXPECT_EQ(log, "final gone final gone ");
}

TEST(AutoPointer, DeletesOnlyWhatItOwns) {
    static int alive;
    alive = 0;
    struct Counted {
        Counted() { ++alive; }
        ~Counted() { --alive; }
    };
    Counted borrowed[2];
    {
        BasicArray<Pair<unsigned, AutoPointer<Counted>>> buffers;
        buffers.PushBack({1, AutoPointer<Counted>(new Counted[3])});
        buffers.PushBack({2, AutoPointer<Counted>(borrowed, AutoPointer<Counted>::Ownership::Borrowed)});
        // Growing moves the pointers without deleting anything: 3 owned and 2 borrowed objects
        // make 5, and the borrowed 2 remain after the block.
        buffers.Reserve(20);
        EXPECT_EQ(alive, 5);
    }
    EXPECT_EQ(alive, 2);
}

TEST(Win32Handle, KeepsOneSignal) {
    constexpr std::chrono::milliseconds noTime(0);
    Win32Handle event;
    EXPECT_FALSE(event.WaitFor(noTime));
    event.Signal();
    // A second signal adds nothing: one Wait uses it up and the next wait times out.
    event.Signal();
    event.Wait();
    EXPECT_FALSE(event.WaitFor(noTime));
    event.Signal();
    event.Reset();
    EXPECT_FALSE(event.WaitFor(noTime));
}
