#pragma once
#include <cstddef>
#include <utility>

namespace PLOQ {
// An array made with new[], which it deletes only when it owns it: so a block of the caller's and one of our own can be
// passed on alike. It moves; it is never copied.
template <class T> class AutoPointer {
public:
    enum class Ownership { Borrowed, Owned };

    AutoPointer() = default;
    explicit AutoPointer(T* array, Ownership ownership = Ownership::Owned)
        : pointer(array), owned(ownership == Ownership::Owned) {}
    AutoPointer(AutoPointer&& other) noexcept
        : pointer(std::exchange(other.pointer, nullptr)), owned(std::exchange(other.owned, false)) {}
    AutoPointer& operator=(AutoPointer&& other) noexcept {
        std::swap(pointer, other.pointer);
        std::swap(owned, other.owned);
        return *this;
    }
    ~AutoPointer() {
        if (owned)
            delete[] pointer;
    }

    T* Get() const { return pointer; }
    T& operator[](std::size_t index) const { return pointer[index]; }
    explicit operator bool() const { return pointer != nullptr; }

private:
    T* pointer = nullptr;
    bool owned = false;
};
}
