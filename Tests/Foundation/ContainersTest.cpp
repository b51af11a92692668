/*
 * Checks the growth, the editing and the element lifetimes of BasicArray, and the key comparison
 * of BasicMap.
 */
#include "Foundation/Containers.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include <gtest/gtest.h>

using namespace PLOQ;

TEST(BasicArray, GrowsByHalf) {
    BasicArray<int> array;
    std::string capacities;
    for (int i = 0; i < 19; ++i) {
        array.PushBack(i);
        // A full array is passed over after the first element, so a capacity is noted once there
        // is room to spare. The steps are half of the old capacity but 4 at least: 4 to 8, then 8
        // to 12, 12 to 18 and 18 to 27.
        if (array.Size() == 1 || array.Capacity() != array.Size())
            if (capacities.find(std::to_string(array.Capacity()) + " ") == std::string::npos)
                capacities += std::to_string(array.Capacity()) + " ";
    }
    EXPECT_EQ(capacities, "4 8 12 18 27 ");
    array.Reserve(20);
    EXPECT_EQ(array.Capacity(), 27u);
    array.Reserve(100);
    EXPECT_EQ(array.Capacity(), 100u);
    array.Clear();
    EXPECT_EQ(array.Capacity(), 100u);
    // One more than 100 grows by half to 150, while Reserve took exactly what it was asked for.
    array.Resize(101);
    EXPECT_EQ(array.Capacity(), 150u);
    array.Resize(150);
    array.Append(BasicArray<int>{1});
    EXPECT_EQ(array.Capacity(), 225u);
}

TEST(BasicArray, Changes) {
    using Array = BasicArray<std::string>;
    // Some changes pass an element of the array itself, which may move or be shifted during the
    // change. The value it had before has to arrive.
    const struct {
        const char* name;
        void (*change)(Array&);
        Array expected;
    } cases[] = {
        {"its own first, when full", [](Array& a) { a.PushBack(a[0]); }, {"a", "b", "c", "d", "a"}},
        {"itself", [](Array& a) { a.Append(a); }, {"a", "b", "c", "d", "a", "b", "c", "d"}},
        {"several of its own", [](Array& a) { a.Insert(a.begin() + 1, 3, a[2]); }, {"a", "c", "c", "c", "b", "c", "d"}},
        {"one at the end", [](Array& a) { a.Insert(a.end(), 1, "x"); }, {"a", "b", "c", "d", "x"}},
        {"without the middle", [](Array& a) { a.EraseRange(a.begin() + 1, a.begin() + 3); }, {"a", "d"}},
        {"without the first", [](Array& a) { a.Erase(a.begin()); }, {"b", "c", "d"}},
        {"with a hole filled", [](Array& a) { a.RemoveUnordered(a.begin()); }, {"d", "b", "c"}},
        {"without the last", [](Array& a) { a.RemoveUnordered(a.end() - 1); }, {"a", "b", "c"}},
        {"shorter", [](Array& a) { a.Resize(1); }, {"a"}},
        {"longer", [](Array& a) { a.Resize(5); }, {"a", "b", "c", "d", ""}},
        {"moved", [](Array& a) { a = Array{"x"}; }, {"x"}},
        {"itself again", [](Array& a) { a = static_cast<const Array&>(a); }, {"a", "b", "c", "d"}},
    };
    for (const auto& c : cases) {
        Array array{"a", "b", "c", "d"};
        c.change(array);
        EXPECT_EQ(array, c.expected) << c.name;
    }
    const Array array{"a", "b", "b"};
    // Of two equal elements the first is found.
    EXPECT_EQ(array.Find("b"), array.begin() + 1);
    EXPECT_EQ(array.Find("x"), array.end());
}

TEST(BasicArray, ReleasesEachElementOnce) {
    static int gone;
    // Set again at each run, since the static variable outlives the test.
    gone = 0;
    struct Counted : Object {
        ~Counted() override { ++gone; }
    };
    {
        BasicArray<RefPointer<Counted>> array;
        for (int i = 0; i < 10; ++i)
            array.PushBack(new Counted);
        const BasicArray<RefPointer<Counted>> copy = array;
        array.RemoveUnordered(array.begin());
        array.EraseRange(array.begin(), array.begin() + 3);
        // Four have left the array, but the copy still refers to them. The end of the block
        // releases both.
        EXPECT_EQ(gone, 0);
    }
    EXPECT_EQ(gone, 10);
}

TEST(BasicMap, IgnoresLetterCaseWhenAsked) {
    BasicMap<String, int, StringCaseInsensitiveLess<String>> map;
    map["PlaySound"] = 1;
    map["playsound"] = 2;
    map["Language"] = 3;
    EXPECT_EQ(map.Size(), 2u);
    EXPECT_TRUE(map.Contains(String("PLAYSOUND")));
    // Both spellings share one entry, and "Language" comes first in the order.
    EXPECT_EQ(map.begin()->second, 3);
}
