#pragma once
#include "Foundation/AutoPointer.h"
#include <cstdint>

namespace PLOQ {
// The contents of a file that is held in memory: at most 4 GB, growing by doubling.
class ByteBlock {
public:
    ByteBlock() = default;
    // Only to be read, and kept by somebody else.
    ByteBlock(const void* borrowed, std::uint32_t size);

    unsigned char* Data() const { return bytes.Get(); }
    std::uint32_t GetSize() const { return size; }

    // All three answer false, and nothing changes, when it gets too large or memory is short.
    // New bytes are 0.
    [[nodiscard]] bool SetSize(std::uint64_t newSize);
    // Up to any place behind a beginning within the size.
    [[nodiscard]] bool Write(std::uint64_t to, std::uint64_t count, const void* source);
    // A new block, for somebody who fills all of it.
    [[nodiscard]] bool Allocate(std::uint64_t newSize);

private:
    bool Reserve(std::uint64_t newCapacity);

    AutoPointer<unsigned char> bytes;
    std::uint32_t size = 0;
    std::uint32_t capacity = 0;
};
}
