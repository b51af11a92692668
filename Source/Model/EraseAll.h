#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include <cstring>
#include <cwchar>
#include <unordered_set>

namespace PLOQ {
// As Find and Erase, but by the C library, which handles many pointers at a time.
template <class T> void EraseOne(BasicArray<RefPointer<T>>& list, const T* object) {
    static_assert(sizeof(RefPointer<T>) == sizeof(T*) && sizeof(T*) % sizeof(wchar_t) == 0);
    constexpr std::size_t piecesOfPointer = sizeof(T*) / sizeof(wchar_t);
    wchar_t firstPiece;
    std::memcpy(&firstPiece, &object, sizeof(firstPiece));
    for (RefPointer<T>* place = list.begin(); place != list.end(); ++place) {
        const auto* const pieces = reinterpret_cast<const wchar_t*>(place);
        const wchar_t* const found = std::wmemchr(pieces, firstPiece, (list.end() - place) * piecesOfPointer);
        if (!found)
            return;
        place += (found - pieces) / piecesOfPointer;
        if (place->Get() != object)
            continue;
        // The emptied place is overwritten, and the last pointer is then there twice but counted once.
        const RefPointer<T> released = std::exchange(*place, nullptr);
        std::memmove(static_cast<void*>(place), place + 1, (list.end() - place - 1) * sizeof(T*));
        list.Erase(std::construct_at(list.end() - 1));
        return;
    }
}

// Takes objects out of a list that has each of them at most once, and keeps the order of the rest. It compares pointers
// and touches no object, because the lists of a large model are long and its objects lie all over the memory.
template <class T> void EraseAll(BasicArray<RefPointer<T>>& list, const BasicArray<RefPointer<T>>& gone) {
    constexpr unsigned few = 8; // so many searches cost as much as one walk that looks each object up
    if (gone.Size() <= few) {
        for (const RefPointer<T>& object : gone)
            EraseOne(list, object.Get());
        return;
    }
    std::unordered_set<const T*> objects;
    for (const RefPointer<T>& object : gone)
        objects.insert(object.Get());
    const auto isGone = [&](const RefPointer<T>& object) { return objects.contains(object.Get()); };
    list.EraseRange(std::remove_if(list.begin(), list.end(), isGone), list.end());
}
}
