/*
 * Turns bytes into Base64 text and back. The encoders for strings make room at the end of the text
 * and let Base64Encode fill it. Both decoders run through Decode, which gathers four known
 * characters at a time and skips the others; one takes whatever comes out, the other compares it
 * with the size that the text's length promises.
 */
#include "Foundation/Base64.h"
#include <array>
#include <string_view>

namespace PLOQ {
static constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

static constexpr unsigned char Foreign = 0xFF;
static constexpr auto Values = [] {
    std::array<unsigned char, 256> values{};
    // Whatever gets no value below is skipped by Decode. '=' gets one, or a padded group would
    // never be complete.
    values.fill(Foreign);
    for (std::size_t i = 0; i < Alphabet.size(); ++i)
        values[static_cast<unsigned char>(Alphabet[i])] = static_cast<unsigned char>(i);
    // Only valid texts matter, and they have it at the end, where nobody looks at its value.
    values['='] = 61;
    return values;
}();

void Base64Encode(const unsigned char* bytes, unsigned count, char* text) {
    for (; count >= 3; count -= 3, bytes += 3) {
        *text++ = Alphabet[bytes[0] >> 2];
        *text++ = Alphabet[(bytes[0] & 3) << 4 | bytes[1] >> 4];
        *text++ = Alphabet[(bytes[1] & 15) << 2 | bytes[2] >> 6];
        *text++ = Alphabet[bytes[2] & 63];
    }
    // One byte left, 0x4D, gives "TQ=="; two, 0x4D 0x61, give "TWE=".
    if (count != 0) {
        const unsigned char second = count == 2 ? bytes[1] : 0;
        *text++ = Alphabet[bytes[0] >> 2];
        *text++ = Alphabet[(bytes[0] & 3) << 4 | second >> 4];
        *text++ = count == 2 ? Alphabet[(second & 15) << 2] : '=';
        *text++ = '=';
    }
    *text = 0;
}

bool Base64EncodeToAString(unsigned count, const unsigned char* bytes, AString& text) {
    const std::uint64_t length = (std::uint64_t(count) + 2) / 3 * 4;
    // An offset and not a pointer, since appending may move the buffer.
    const unsigned start = text.Length();
    // A length that doesn't fit throws here.
    text.AppendChars(static_cast<unsigned>(std::min<std::uint64_t>(length, ToEnd)), '=');
    if (count != 0)
        Base64Encode(bytes, count, text.GetBuffer() + start);
    return true;
}

bool Base64EncodeArray(const BasicArray<unsigned char>& bytes, AString& text) {
    return Base64EncodeToAString(bytes.Size(), bytes.Data(), text);
}

// Writes no more bytes than there is room for, but counts them all. `rest` becomes the number of characters behind the
// last whole group.
static unsigned Decode(const char* text, unsigned char* bytes, unsigned room, int& rest) {
    unsigned written = 0;
    const auto write = [&](std::uint32_t byte) {
        if (written < room)
            bytes[written] = static_cast<unsigned char>(byte);
        ++written;
    };
    char group[4];
    rest = 0;
    for (; *text; ++text) {
        if (Values[static_cast<unsigned char>(*text)] == Foreign)
            continue;
        group[rest++] = *text;
        if (rest < 4)
            continue;
        rest = 0;
        std::uint32_t bits = 0;
        for (const char character : group)
            bits = bits << 6 | Values[static_cast<unsigned char>(character)];
        // "TWE=" makes the bits 0x4D613D. The cast in `write` keeps the lowest byte, so 0x4D and
        // then 0x61 come out, and the 0x3D from '=' is left behind.
        write(bits >> 16);
        if (group[2] == '=' && group[3] == '=')
            continue;
        write(bits >> 8);
        if (group[3] != '=')
            write(bits);
    }
    return written;
}

unsigned Base64Decode(const char* text, unsigned char* bytes) {
    int rest;
    // An unfinished last group goes unreported here, as `rest` is dropped.
    return Decode(text, bytes, ToEnd, rest);
}

bool Base64DecodeToArray(const AString& text, BasicArray<unsigned char>& bytes) {
    const unsigned length = text.Length();
    unsigned expected = length / 4 * 3;
    // "TWFuTQ==" has 8 / 4 * 3 = 6, less 2 for its padding: 4 bytes. A text under four characters
    // starts at 0, so nothing before its beginning is read.
    for (unsigned i = 1; i <= 2 && expected != 0 && text[length - i] == '='; ++i)
        --expected;
    bytes.Resize(expected);
    int rest;
    return Decode(text.Data(), bytes.Data(), expected, rest) == expected && rest == 0;
}
}
