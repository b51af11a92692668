#pragma once
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

namespace PLOQ {
// Shares an object with its other owners: the object lives at least as long as this pointer holds it. May be null.
// Two threads must not change the same RefPointer at once; the object's count itself is safe everywhere.
template <class T> class RefPointer {
public:
    RefPointer() = default;
    RefPointer(std::nullptr_t) {}
    RefPointer(T* object) : pointer(object) { Hold(); }
    RefPointer(const RefPointer& other) : pointer(other.pointer) { Hold(); }
    RefPointer(RefPointer&& other) noexcept : pointer(std::exchange(other.pointer, nullptr)) {}
    template <class Derived>
        requires std::is_convertible_v<Derived*, T*>
    RefPointer(const RefPointer<Derived>& other) : pointer(other.Get()) {
        Hold();
    }
    ~RefPointer() {
        if (pointer)
            Counted(pointer)->Release();
    }

    RefPointer& operator=(const RefPointer& other) { return *this = other.pointer; }
    RefPointer& operator=(RefPointer&& other) noexcept {
        if (this != &other) {
            T* old = std::exchange(pointer, std::exchange(other.pointer, nullptr));
            if (old)
                Counted(old)->Release();
        }
        return *this;
    }
    RefPointer& operator=(T* object) {
        if (object == pointer)
            return *this;
        // Hold the new one first: perhaps only the old one keeps it alive.
        T* old = std::exchange(pointer, object);
        Hold();
        if (old)
            Counted(old)->Release();
        return *this;
    }

    T* Get() const { return pointer; }
    T* operator->() const { return pointer; }
    T& operator*() const { return *pointer; }
    explicit operator bool() const { return pointer != nullptr; }

    friend bool operator==(const RefPointer& a, const RefPointer& b) { return a.pointer == b.pointer; }
    friend bool operator==(const RefPointer& a, const T* b) { return a.pointer == b; }
    friend bool operator==(const RefPointer& a, std::nullptr_t) { return a.pointer == nullptr; }
    friend bool operator<(const RefPointer& a, const RefPointer& b) { return std::less<T*>()(a.pointer, b.pointer); }

private:
    // Whoever may only look at an object keeps it alive all the same.
    static std::remove_const_t<T>* Counted(T* object) { return const_cast<std::remove_const_t<T>*>(object); }
    void Hold() {
        if (pointer)
            Counted(pointer)->AddRef();
    }

    T* pointer = nullptr;
};

// The name that members of types with several bases over one virtual Object use.
template <class T> using ObjectRefPointer = RefPointer<T>;
}
