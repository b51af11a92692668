/*
 * Keeps elements in one raw block marked by three pointers: from first to last they are alive, and
 * from last to limit there is only unconstructed room. PushBack goes through Emplace, while
 * Append, Insert and Resize call MakeRoom before they construct at the tail and move last on. When
 * room is short, a larger block is allocated, Transfer fills it and Replace destroys and frees the
 * old one. Removing elements destroys them at the tail but keeps the block.
 */
#pragma once
#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace PLOQ {
// The growable array. Elements lie side by side; places and pointers into it end with the next change.
template <class T> class BasicArray {
public:
    using value_type = T;

    BasicArray() = default;
    BasicArray(std::initializer_list<T> values) { Append(values.begin(), values.end()); }
    BasicArray(const BasicArray& other) { Append(other.first, other.last); }
    // The pointers start as null, so the swap leaves the other array empty and without a block.
    BasicArray(BasicArray&& other) noexcept { Swap(other); }
    BasicArray& operator=(const BasicArray& other) {
        // Without this test, Clear would destroy the very elements that are to be copied.
        if (this != &other) {
            Clear();
            Append(other.first, other.last);
        }
        return *this;
    }
    BasicArray& operator=(BasicArray&& other) noexcept {
        // The old elements end up in the temporary and die with it on return. Assigning an array
        // to itself also works: the elements go out and come straight back.
        BasicArray taken(std::move(other));
        Swap(taken);
        return *this;
    }
    virtual ~BasicArray() {
        Clear();
        Free(first);
    }

    unsigned Size() const { return static_cast<unsigned>(last - first); }
    bool IsEmpty() const { return first == last; }
    unsigned Capacity() const { return static_cast<unsigned>(limit - first); }

    T& operator[](std::size_t index) { return first[index]; }
    const T& operator[](std::size_t index) const { return first[index]; }
    T& Front() { return *first; }
    const T& Front() const { return *first; }
    T& Back() { return last[-1]; }
    const T& Back() const { return last[-1]; }
    T* Data() { return first; }
    const T* Data() const { return first; }
    T* begin() { return first; }
    T* end() { return last; }
    const T* begin() const { return first; }
    const T* end() const { return last; }

    // The value may be one of the array's own.
    void PushBack(const T& value) { Emplace(value); }
    void PushBack(T&& value) { Emplace(std::move(value)); }
    void PopBack() { std::destroy_at(--last); }
    template <class Input> void Append(Input from, Input to) {
        // The range is walked twice, once to count and once to copy, so single-pass iterators will
        // not do. It must not point into this array, whose block may be freed here.
        MakeRoom(static_cast<std::size_t>(std::distance(from, to)));
        last = std::uninitialized_copy(from, to, last);
    }
    void Append(const BasicArray& other) {
        const unsigned count = other.Size();
        MakeRoom(count);
        // The other one may be this one, whose elements have just moved.
        last = std::uninitialized_copy(other.first, other.first + count, last);
    }
    void Insert(T* position, std::size_t count, const T& value) {
        // An index survives the move to a new block, which the position does not. The value is
        // copied because it may be one of the elements.
        const std::size_t index = static_cast<std::size_t>(position - first), oldSize = Size();
        const T copy(value);
        MakeRoom(count);
        last = std::uninitialized_fill_n(last, count, copy);
        // The new elements were built at the end and now turn into place: two x at index 1 of a b
        // c give a b c x x, then a x x b c.
        std::rotate(first + index, first + oldSize, last);
    }
    void Erase(T* position) { EraseRange(position, position + 1); }
    void EraseRange(T* from, T* to) {
        // With nothing to erase, the move below would assign each later element to itself, which
        // may empty it.
        if (from == to)
            return;
        // Erasing b and c from a b c d e moves d and e to the places 1 and 2; the two left over at
        // the end are then destroyed.
        T* newLast = std::move(to, last, from);
        std::destroy(newLast, last);
        last = newLast;
    }
    // Moves the last element into the hole: quick, but the order is not kept.
    void RemoveUnordered(T* position) {
        // The last element must not be moved onto itself before it is dropped.
        if (position != last - 1)
            *position = std::move(last[-1]);
        PopBack();
    }

    // The first place that holds an equal value, or end().
    T* Find(const T& value) { return std::find(first, last, value); }
    const T* Find(const T& value) const { return std::find(first, last, value); }
    bool Contains(const T& value) const { return Find(value) != last; }

    // Keeps the storage.
    void Clear() {
        std::destroy(first, last);
        last = first;
    }
    void Reserve(std::size_t count) {
        // Takes exactly the count asked for, without the extra room that MakeRoom adds.
        if (Capacity() < count)
            MoveInto(count);
    }
    // New elements have the value of T().
    void Resize(std::size_t count) {
        if (count < Size()) {
            std::destroy(first + count, last);
            last = first + count;
            return;
        }
        MakeRoom(count - Size());
        std::uninitialized_value_construct(last, first + count);
        last = first + count;
    }
    void Swap(BasicArray& other) noexcept {
        std::swap(first, other.first);
        std::swap(last, other.last);
        std::swap(limit, other.limit);
    }

    friend bool operator==(const BasicArray& a, const BasicArray& b) {
        // Given both ends of both ranges, std::equal also finds arrays of different lengths
        // unequal.
        return std::equal(a.first, a.last, b.first, b.last);
    }

private:
    static T* Allocate(std::size_t count) {
        return static_cast<T*>(::operator new(count * sizeof(T), std::align_val_t(alignof(T))));
    }
    static void Free(T* block) { ::operator delete(block, std::align_val_t(alignof(T))); }

    // 0, 4, 8, 12, 18, 27, ...
    std::size_t GrownCapacity() const {
        // A full block of 4 compares 6 with 8 and takes 8; one of 12 compares 18 with 16 and takes
        // 18. The four keep small arrays from growing one by one.
        const std::size_t capacity = Capacity();
        return std::max<std::size_t>(capacity + capacity / 2, Size() + 4u);
    }

    // For so many elements more.
    void MakeRoom(std::size_t count) {
        // A large request wins over the usual growth: a full array of 8 that needs 10 more gets
        // 18, not 12.
        if (static_cast<std::size_t>(limit - last) < count)
            MoveInto(std::max<std::size_t>(Size() + count, GrownCapacity()));
    }

    // Moves only when that cannot throw. Otherwise it copies, so that a failure halfway leaves the
    // old elements as they were.
    static T* Transfer(T* from, T* to, T* block) {
        if constexpr (std::is_nothrow_move_constructible_v<T>)
            return std::uninitialized_move(from, to, block);
        else
            return std::uninitialized_copy(from, to, block);
    }

    // Elements that were moved from still need their destructors, so the old ones are destroyed
    // before their block goes.
    void Replace(T* block, T* blockLast, std::size_t capacity) {
        std::destroy(first, last);
        Free(first);
        first = block;
        last = blockLast;
        limit = block + capacity;
    }

    void MoveInto(std::size_t capacity) {
        T* block = Allocate(capacity);
        Replace(block, Transfer(first, last, block), capacity);
    }

    template <class Value> void Emplace(Value&& value) {
        if (last != limit) {
            ::new (static_cast<void*>(last)) T(std::forward<Value>(value));
            ++last;
            return;
        }
        // The new element first: the value may lie in the old block.
        const std::size_t size = Size(), capacity = GrownCapacity();
        T* block = Allocate(capacity);
        ::new (static_cast<void*>(block + size)) T(std::forward<Value>(value));
        Transfer(first, last, block);
        Replace(block, block + size + 1, capacity);
    }

    // All three are null until the first allocation; after that first <= last <= limit.
    T* first = nullptr;
    T* last = nullptr;
    T* limit = nullptr;
};
}
