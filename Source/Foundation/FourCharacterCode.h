#pragma once
#include <cstdint>

namespace PLOQ {
// Four characters as one number, the first one on top: FourCharacterCode("STOR").
constexpr std::uint32_t FourCharacterCode(const char (&text)[5]) {
    std::uint32_t code = 0;
    for (int i = 0; i < 4; ++i)
        code = code << 8 | static_cast<unsigned char>(text[i]);
    return code;
}
}
