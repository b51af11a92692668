#pragma once

namespace PLOQ {
char16_t LowerCaseBeyondAscii(char16_t unit);
bool IsSpaceBeyondAscii(char16_t unit);

// Letter case and white space are the same for everyone, whatever the locale of the process. In 8-bit text, which is
// mostly UTF-8, only ASCII has either: anything more would tear its characters apart.
inline char LowerCase(char unit) {
    return unit >= 'A' && unit <= 'Z' ? static_cast<char>(unit + 32) : unit;
}
inline char16_t LowerCase(char16_t unit) {
    if (unit < 0x80)
        return unit >= 'A' && unit <= 'Z' ? static_cast<char16_t>(unit + 32) : unit;
    return LowerCaseBeyondAscii(unit);
}
inline bool IsSpace(char unit) {
    return unit == ' ' || (unit >= '\t' && unit <= '\r');
}
inline bool IsSpace(char16_t unit) {
    return unit < 0x80 ? unit == ' ' || (unit >= '\t' && unit <= '\r') : IsSpaceBeyondAscii(unit);
}
template <class Unit> bool IsDigit(Unit unit) {
    return unit >= '0' && unit <= '9';
}
}
