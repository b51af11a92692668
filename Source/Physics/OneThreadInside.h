#pragma once
#include <atomic>
#include <cassert>
#include <thread>

namespace PLOQ {
// Asserts that no two threads are inside something at once. The thread that is inside may come in again, out of a
// callback perhaps.
//
//     const OneThreadInside::Visit visit(inside);
class OneThreadInside {
public:
    class Visit {
    public:
        explicit Visit(OneThreadInside& visited) : place(visited), previous(place.visitor.exchange(Self())) {
            assert((previous == std::thread::id() || previous == Self()) && "two threads in one physics scene");
        }
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;
        ~Visit() { place.visitor = previous; }

    private:
        static std::thread::id Self() { return std::this_thread::get_id(); }

        OneThreadInside& place;
        std::thread::id previous;
    };

private:
    std::atomic<std::thread::id> visitor;
};
}
