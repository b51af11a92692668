#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/RefPointer.h"
#include <unordered_map>

namespace PLOQ {
// Objects in the order in which they came, each once. It keeps them alive. Looking one up takes no search, however long
// the list is.
template <class T> class UniqueList {
public:
    // False when it is there already.
    bool Add(T* object) {
        if (!places.try_emplace(object, items.Size()).second)
            return false;
        items.PushBack(object);
        return true;
    }
    // False when it isn't there.
    bool Remove(T* object) {
        const auto place = places.find(object);
        if (place == places.end())
            return false;
        const RefPointer<T> kept = std::exchange(items[place->second], nullptr);
        places.erase(place);
        return true;
    }
    bool Contains(T* object) const { return places.contains(object); }
    bool IsEmpty() const { return places.empty(); }
    unsigned Size() const { return static_cast<unsigned>(places.size()); }

    const BasicArray<RefPointer<T>>& GetItems() {
        CloseGaps();
        return items;
    }
    // Takes everything out.
    BasicArray<RefPointer<T>> Take() {
        CloseGaps();
        places.clear();
        return std::exchange(items, {});
    }
    void Clear() { Take(); }

private:
    // Removing leaves a gap.
    void CloseGaps() {
        if (items.Size() == places.size())
            return;
        items.EraseRange(std::remove(items.begin(), items.end(), nullptr), items.end());
        for (unsigned i = 0; i < items.Size(); ++i)
            places[items[i].Get()] = i;
    }

    BasicArray<RefPointer<T>> items;
    std::unordered_map<T*, unsigned> places;
};
}
