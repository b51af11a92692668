/*
 * Sorts the elements around a turning joint into groups by searching the graph of elements and
 * joints. Collect first lists the closed loops, thins them out, and joins to the chain each loop
 * that shares a joint with it. The elements at the ends of the chain's joints become the groups,
 * and what hangs on them is attached last. Marks left on joints and elements carry state between
 * these steps, so their order matters.
 */
#include "Physics/HingeGroupCollector.h"
#include "Physics/BaseBrickPhysicsConnectionHelper.h"
#include "Physics/BaseBrickPhysicsRigidElement.h"
#include <algorithm>

namespace PLOQ {
void HingeGroupCollector::Collect(BaseBrickPhysicsConnectionHelper* helper, BaseBrickPhysicsRigidElement* start,
                                  BasicArray<ActiveRigidElement>& groups, HelperList& chain) {
    BasicArray<HelperList> loops;
    FindLoops(helper, start, loops);
    ThinLoops(loops);

    for (BaseBrickPhysicsConnectionHelper* any : helpers)
        any->visited = false;
    chain.Clear();
    const auto take = [&](BaseBrickPhysicsConnectionHelper* member) {
        if (!std::exchange(member->visited, true))
            chain.PushBack(member);
    };
    take(helper);
    // The chain grows while it is walked, so it is read by index and its size is asked anew each
    // time. With the chain {a} and the loops {a, b} and {b, c}, a brings in b, and b then brings
    // in c.
    for (unsigned i = 0; i < chain.Size(); ++i)
        for (HelperList& loop : loops) {
            if (!loop.Contains(chain[i]))
                continue;
            std::for_each(loop.begin(), loop.end(), take);
            loop.Clear();
        }

    groups.Clear();
    for (BaseBrickPhysicsRigidElement* element : elements)
        element->visited = false;
    for (const BaseBrickPhysicsConnectionHelper* member : chain)
        for (PhysicsSide side : {PhysicsSide::A, PhysicsSide::B}) {
            BaseBrickPhysicsRigidElement* element = member->GetElement(side);
            if (!element || element->visited)
                continue;
            element->visited = true;
            ActiveRigidElement group;
            group.element = element;
            group.transform = element->transform;
            groups.PushBack(group);
        }
    // What hangs on two groups belongs to the first that reaches it.
    for (ActiveRigidElement& group : groups)
        CollectAttached(group);
}

// Walks along the joints, depth first, and notes each closed chain that it comes upon.
void HingeGroupCollector::FindLoops(BaseBrickPhysicsConnectionHelper* helper, BaseBrickPhysicsRigidElement* start,
                                    BasicArray<HelperList>& loops) {
    for (BaseBrickPhysicsConnectionHelper* any : helpers) {
        any->visited = false;
        any->placeOnPath = -1;
    }
    struct Stop {
        BaseBrickPhysicsRigidElement* element;
        unsigned nextHelper;
    };
    // Each stop has its joint in `path`, pushed and popped together with it. So placeOnPath is the
    // joint's index there, and -1 again once the walk has gone back over it.
    BasicArray<Stop> stops;
    HelperList path; // the joints that were taken to each stop
    const auto enter = [&](BaseBrickPhysicsConnectionHelper* through, BaseBrickPhysicsRigidElement* element) {
        through->visited = true;
        through->placeOnPath = static_cast<int>(path.Size());
        path.PushBack(through);
        stops.PushBack({element, 0});
    };

    enter(helper, start);
    while (!stops.IsEmpty()) {
        Stop& here = stops.Back();
        if (!here.element || here.nextHelper == here.element->helpers.Size()) {
            path.Back()->placeOnPath = -1;
            path.PopBack();
            stops.PopBack();
            continue;
        }
        BaseBrickPhysicsConnectionHelper* next = here.element->helpers[here.nextHelper++];
        if (next->visited)
            continue;
        BaseBrickPhysicsRigidElement* other = next->GetOther(here.element);
        // The loop is closed by the joint on the path that was taken last among those of the other element.
        int closing = -1;
        // With h0, h1, h2 on the path and a next joint that leads back to the element between h0
        // and h1, the greatest place is 1, and the loop is h1, h2, next.
        if (other)
            for (const BaseBrickPhysicsConnectionHelper* candidate : other->helpers)
                closing = std::max(closing, candidate->placeOnPath);
        if (closing >= 0) {
            HelperList loop;
            loop.Append(path.begin() + closing, path.end());
            loop.PushBack(next);
            loops.PushBack(std::move(loop));
        }
        enter(next, other);
    }
}

void HingeGroupCollector::ThinLoops(BasicArray<HelperList>& loops) {
    for (const HelperList& part : loops)
        for (HelperList& whole : loops) {
            if (&part == &whole || part.IsEmpty() || part.Size() > whole.Size())
                continue;
            // Only an unbroken run in the same order is cut out: {b, c} turns {a, b, c, d} into
            // {a, d}. Of two equal loops one ends up empty, and is then skipped as a part.
            BaseBrickPhysicsConnectionHelper** run = std::search(whole.begin(), whole.end(), part.begin(), part.end());
            if (run != whole.end())
                whole.EraseRange(run, run + part.Size());
        }
}

void HingeGroupCollector::CollectAttached(ActiveRigidElement& group) {
    struct Stop {
        const BaseBrickPhysicsRigidElement* element;
        unsigned nextHelper;
    };
    BasicArray<Stop> stops;
    stops.PushBack({group.element, 0});
    while (!stops.IsEmpty()) {
        Stop& here = stops.Back();
        if (here.nextHelper == here.element->helpers.Size()) {
            stops.PopBack();
            continue;
        }
        BaseBrickPhysicsRigidElement* other = here.element->helpers[here.nextHelper++]->GetOther(here.element);
        // Collect has marked the elements of all groups beforehand, so the walk stops at each of
        // them instead of running on into the next group.
        if (!other || other->visited)
            continue;
        other->visited = true;
        group.attached.PushBack({other, other->transform});
        stops.PushBack({other, 0});
    }
}
}
