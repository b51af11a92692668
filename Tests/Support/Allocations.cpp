#include "Support/Allocations.h"
#include <atomic>
#include <cstdlib>
#include <new>

static std::atomic<int> allocations = 0, failing = 0;

int GetAllocationCount() {
    return allocations;
}

void FailAllocationAfter(int granted) {
    failing = allocations + granted + 1;
}

void FailNoAllocation() {
    failing = 0;
}

// These take the place of the standard ones in the whole program; the forms for arrays go through them.
void* operator new(std::size_t size, std::align_val_t alignment) {
    const std::size_t unit = static_cast<std::size_t>(alignment);
    if (++allocations != failing)
        if (void* block = std::aligned_alloc(unit, (size + unit - 1) / unit * unit))
            return block;
    throw std::bad_alloc();
}
void* operator new(std::size_t size) {
    return operator new(size, std::align_val_t(__STDCPP_DEFAULT_NEW_ALIGNMENT__));
}
// The sanitizers have one of their own, which doesn't go with the `delete` below.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    try {
        return operator new(size);
    } catch (const std::bad_alloc&) {
        return nullptr;
    }
}
void operator delete(void* block) noexcept {
    std::free(block);
}
void operator delete(void* block, std::size_t) noexcept {
    std::free(block);
}
void operator delete(void* block, std::align_val_t) noexcept {
    std::free(block);
}
void operator delete(void* block, std::size_t, std::align_val_t) noexcept {
    std::free(block);
}
