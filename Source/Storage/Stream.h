#pragma once
#include "Foundation/String.h"
#include <bit>
#include <cstdint>
#include <cstring>

namespace PLOQ {
// Reads and writes the numbers and texts of binary records in a block of memory that the caller keeps. It never grows
// the block: reading beyond the end gives 0, writing beyond it is left out, and both tell so by their result.
//
//     unsigned char record[6];
//     Stream stream(record, sizeof record, Stream::BigEndian);
//     stream.WriteUInt16(version).WriteUInt32(flags);
class Stream {
public:
    // Whether the bytes of each number are turned round between the block and this (little-endian) machine.
    enum Order : bool { LittleEndian = false, BigEndian = true };

    Stream(void* block, std::uint32_t blockSize, Order order)
        : buffer(static_cast<unsigned char*>(block)), size(blockSize), swap(order == BigEndian) {}

    // The answer is how many bytes were used: all of the number or none.
    int ReadUInt16(std::uint16_t& value) { return ReadNumber(value); }
    int ReadUInt32(std::uint32_t& value) { return ReadNumber(value); }
    int ReadUInt64(std::uint64_t& value) { return ReadNumber(value); }
    // Up to a 0 unit or the end of the block. The answer is the size of the text with such a unit, even when it is
    // missing.
    unsigned ReadString16(String& text);

    Stream& WriteUInt16(std::uint16_t value) {
        WriteNumber(value);
        return *this;
    }
    int WriteUInt32(std::uint32_t value) { return WriteNumber(value); }
    int WriteUInt64(std::uint64_t value) { return WriteNumber(value); }
    // Closes the text with a 0 unit. The answer is the size of both, whether or not they fitted.
    unsigned WriteString16(const String& text);
    // All of the bytes or none.
    std::uint32_t WriteBytes(const void* bytes, std::uint32_t count);

    unsigned char* buffer;
    std::uint32_t size;
    std::uint32_t position = 0;
    bool swap;

private:
    template <class Number> Number Turn(Number value) const {
        if (!swap)
            return value;
        if constexpr (sizeof value == 2)
            return __builtin_bswap16(value);
        else if constexpr (sizeof value == 4)
            return __builtin_bswap32(value);
        else
            return __builtin_bswap64(value);
    }
    bool HasRoom(unsigned count) const { return position <= size && size - position >= count; }
    template <class Number> int ReadNumber(Number& value) {
        value = 0;
        if (!HasRoom(sizeof value))
            return 0;
        std::memcpy(&value, buffer + position, sizeof value);
        value = Turn(value);
        position += sizeof value;
        return sizeof value;
    }
    template <class Number> int WriteNumber(Number value) {
        if (!HasRoom(sizeof value))
            return 0;
        value = Turn(value);
        std::memcpy(buffer + position, &value, sizeof value);
        position += sizeof value;
        return sizeof value;
    }
};
}
