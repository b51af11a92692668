/*
 * Holds a 16-byte interface identifier that is parsed from its text while compiling, so that
 * comparing two of them needs no text at run time. A misplaced dash or an upper-case digit leads
 * to a throw, which cannot be part of a constant expression and so stops the build.
 */
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>

namespace PLOQ {
// Names an interface: 16 bytes, written as a UUID and stored in the order of its digits.
//
//     static constexpr InterfaceId Id{"d5384287-a4a8-4f41-9a63-c4955cd77488"};
struct InterfaceId {
    std::array<std::uint8_t, 16> bytes{};

    InterfaceId() = default;
    consteval explicit InterfaceId(const char (&text)[37]) {
        std::size_t digits = 0;
        for (std::size_t i = 0; i < 36; ++i) {
            if (i == 8 || i == 13 || i == 18 || i == 23) {
                if (text[i] != '-')
                    throw "a UUID has its groups of digits parted by '-'";
                continue;
            }
            // The high digit comes first: for "74" the byte is 7 at first, then 7 << 4 | 4, which
            // is 0x74.
            bytes[digits / 2] = static_cast<std::uint8_t>(bytes[digits / 2] << 4 | ValueOf(text[i]));
            ++digits;
        }
    }

    friend bool operator==(const InterfaceId&, const InterfaceId&) = default;

private:
    static consteval int ValueOf(char digit) {
        if (digit >= '0' && digit <= '9')
            return digit - '0';
        if (digit >= 'a' && digit <= 'f')
            return digit - 'a' + 10;
        throw "a UUID is made of lower-case hexadecimal digits";
    }
};

inline bool IsEqualInterfaceId(const InterfaceId& a, const InterfaceId& b) {
    return a == b;
}
}
