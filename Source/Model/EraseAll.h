#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include <unordered_set>

namespace PLOQ {
// Takes objects out of a list that has each of them at most once, and keeps the order of the rest. It compares pointers
// and touches no object, because the lists of a large model are long and its objects lie all over the memory.
template <class T> void EraseAll(BasicArray<RefPointer<T>>& list, const BasicArray<RefPointer<T>>& gone) {
    constexpr unsigned few = 8; // so many searches cost as much as one walk that looks each object up
    if (gone.Size() <= few) {
        for (const RefPointer<T>& object : gone)
            if (RefPointer<T>* place = list.Find(object); place != list.end())
                list.Erase(place);
        return;
    }
    std::unordered_set<const T*> objects;
    for (const RefPointer<T>& object : gone)
        objects.insert(object.Get());
    const auto isGone = [&](const RefPointer<T>& object) { return objects.contains(object.Get()); };
    list.EraseRange(std::remove_if(list.begin(), list.end(), isGone), list.end());
}
}
