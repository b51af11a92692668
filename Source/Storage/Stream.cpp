/*
 * Adds texts and blocks of bytes to the stream's numbers, all moving the same position.
 */
#include "Storage/Stream.h"

namespace PLOQ {
unsigned Stream::ReadString16(String& text) {
    text.Clear();
    for (std::uint16_t unit; ReadUInt16(unit) != 0 && unit != 0;)
        text.AppendChars(1, unit);
    // "ab" gives 2 * 2 + 2 = 6, the closing unit included.
    return 2 * text.Length() + 2;
}

unsigned Stream::WriteString16(const String& text) {
    for (char16_t unit : text)
        WriteUInt16(unit);
    WriteUInt16(0);
    return 2 * text.Length() + 2;
}

std::uint32_t Stream::WriteBytes(const void* bytes, std::uint32_t count) {
    if (!HasRoom(count))
        return 0;
    std::memcpy(buffer + position, bytes, count);
    position += count;
    return count;
}
}
