#pragma once
#include <cstdint>

namespace PLOQ {
// How numbers are read and written, everywhere and whatever the locale. `Unit` is char or char16_t.

// Room for any text that the functions below write.
inline constexpr int LongestNumberText = 400;

// Writes up to 17 significant digits without closing zeros: "0.10000000149011612". Plain notation for decimal exponents
// from -4 to below `plainDigits`, else "4.9999998736893758E-005". Answers the length; no 0 unit follows.
int FormatNumber(double value, int significantDigits, int plainDigits, char* text);
// Magnitudes below 0.00001 become "0".
int FormatFloat(float value, char* text);
// Magnitudes below 0.00000001 become "0".
int FormatDouble(double value, char* text);

// Reads an unsigned number after white space and one sign; base 0 goes by the prefix "0x" or "0". `end` becomes the
// place behind it, or the start when there is none. What doesn't fit, a minus sign included, sets errno to ERANGE and
// answers all ones.
template <class Unit> std::uint64_t ParseULong(const Unit* text, const Unit* textEnd, const Unit*& end, int base);
// The same for a number of at most so many bits, with the answer cut to them.
template <class Unit>
std::uint64_t ParseBits(const Unit* text, const Unit* textEnd, const Unit*& end, int base, int bits);

// Reads a decimal number after white space and one sign; "nan", "inf" and hexadecimal are none. What is too large sets
// errno to ERANGE and answers the largest number with that sign.
template <class Unit> double ParseReal(const Unit* text, const Unit* textEnd, const Unit*& end);
template <class Unit> float ParseRealFloat(const Unit* text, const Unit* textEnd, const Unit*& end);

// For 8-bit text that ends with a 0.
float StringToFloat(const char* text, const char** end = nullptr);
std::uint32_t ParseLongA(const char* text, const char** end = nullptr, int base = 10);
std::uint8_t ParseByteA(const char* text, const char** end = nullptr, int base = 10);
const char* SkipWhiteSpace(const char* text);
}
