/*
 * Checks a tree of bounds against a plain search through a list of the same boxes. The boxes are
 * added, then moved and removed in a mixed order, and at intervals both ways of searching must
 * give the same result. At the end the tree is paired with a second one that is turned and
 * shifted.
 */
#include "Physics/Kit/KitTree.h"
#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <vector>

namespace PLOQ {
TEST(KitTree, FindsWhatASearchThroughAllFinds) {
    std::mt19937 random(1);
    const auto next = [&](int limit) { return static_cast<int>(random() % limit); };
    struct Entry {
        KitTree::Item item;
        KitBounds bounds;
    };
    // A wall from one end to the other is the worst order there is.
    for (const bool inOrder : {true, false}) {
        KitTree tree;
        // The tree is given the address of each entry, so the vector has its full size from the
        // start and never grows.
        std::vector<Entry> entries(5000);
        const auto place = [&](int i) {
            const btVector3 center(inOrder ? i : next(5000), inOrder ? 0 : next(10), next(3));
            return KitBounds::Of(center, {0.4 + next(3), 0.4, 0.4});
        };
        const auto check = [&] {
            const KitBounds wanted = KitBounds::Of(btVector3(next(5000), next(10), 1), {5, 2, 1});
            std::vector<const void*> found, expected;
            // The true after the comma tells the tree to go on; the result of push_back is void.
            tree.ForEach(wanted, [&](void* data) { return found.push_back(data), true; });
            for (const Entry& entry : entries)
                if (entry.item != KitTree::None && entry.bounds.Touches(wanted))
                    expected.push_back(&entry);
            // Only what the tree found needs sorting, since the expected addresses come from
            // walking the vector upwards.
            std::sort(found.begin(), found.end());
            ASSERT_EQ(found, expected);
        };
        for (int i = 0; i < 5000; ++i) {
            entries[i].bounds = place(i);
            entries[i].item = tree.Add(entries[i].bounds, &entries[i]);
        }
        for (int i = 0; i < 5000; ++i) {
            // Every third turn takes entry i itself and the others a random one. Even turns remove
            // and odd ones move; an entry once removed stays out.
            Entry& entry = entries[i % 3 == 0 ? i : next(5000)];
            if (entry.item != KitTree::None && i % 2 == 0) {
                tree.Remove(entry.item);
                entry.item = KitTree::None;
            } else if (entry.item != KitTree::None) {
                entry.bounds = place(next(5000));
                tree.Update(entry.item, entry.bounds);
            }
            if (i % 50 == 0)
                check();
        }
        // Another tree in a frame of its own.
        KitTree other;
        const btTransform shift(btQuaternion(btVector3(0, 0, 1), SIMD_HALF_PI), btVector3(100, 0, 0));
        const KitBounds probe = KitBounds::Of({0, 40, 1}, {2, 60, 1});
        other.Add(probe, nullptr);
        std::size_t found = 0, expected = 0;
        // A point (x, y) of the other tree lies at (100 - y, x) in this one, so (0, 40) comes to
        // (60, 0).
        EXPECT_TRUE(tree.ForEachPair(other, shift, [&](void*, void*) { return ++found, true; }));
        for (const Entry& entry : entries)
            expected += entry.item != KitTree::None && entry.bounds.Touches(probe.In(shift));
        EXPECT_EQ(found, expected);
        EXPECT_FALSE(tree.ForEachPair(other, shift, [](void*, void*) { return false; }));
    }
}
}
