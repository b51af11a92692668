/*
 * Keeps a size apart from the capacity, so that writing piece by piece seldom has to move the
 * bytes. SetSize, Write and Allocate all get their memory from Reserve, which also keeps sizes
 * within 32 bits.
 */
#include "Storage/ByteBlock.h"
#include <algorithm>
#include <cstring>
#include <limits>
#include <new>

namespace PLOQ {
static constexpr std::uint64_t Largest = std::numeric_limits<std::uint32_t>::max();

ByteBlock::ByteBlock(const void* borrowed, std::uint32_t size)
    : bytes(static_cast<unsigned char*>(const_cast<void*>(borrowed)), AutoPointer<unsigned char>::Ownership::Borrowed),
      size(size), capacity(size) {}

bool ByteBlock::SetSize(std::uint64_t newSize) {
    if (newSize == 0) {
        *this = ByteBlock();
        return true;
    }
    if (!Reserve(newSize))
        return false;
    if (newSize > size)
        std::memset(Data() + size, 0, newSize - size);
    size = static_cast<std::uint32_t>(newSize);
    return true;
}

bool ByteBlock::Write(std::uint64_t to, std::uint64_t count, const void* source) {
    if (!Reserve(to + count))
        return false;
    std::memcpy(Data() + to, source, count);
    size = std::max(size, static_cast<std::uint32_t>(to + count));
    return true;
}

bool ByteBlock::Allocate(std::uint64_t newSize) {
    // Filled aside, so that a failure leaves the old contents. The new bytes are not set to
    // anything.
    ByteBlock block;
    if (!block.Reserve(newSize))
        return false;
    block.size = static_cast<std::uint32_t>(newSize);
    *this = std::move(block);
    return true;
}

bool ByteBlock::Reserve(std::uint64_t newCapacity) {
    if (newCapacity <= capacity)
        return true;
    if (newCapacity > Largest)
        return false;
    // With a capacity of 100, asking for 101 gives 200 and asking for 500 gives 500. The check
    // above keeps the lower bound of the clamp from passing the upper one.
    newCapacity = std::clamp(2 * std::uint64_t(capacity), newCapacity, Largest);
    AutoPointer<unsigned char> larger(new (std::nothrow) unsigned char[newCapacity]);
    if (!larger)
        return false;
    if (size != 0)
        std::memcpy(larger.Get(), Data(), size);
    // The old bytes go only now, after they have been copied.
    bytes = std::move(larger);
    capacity = static_cast<std::uint32_t>(newCapacity);
    return true;
}
}
