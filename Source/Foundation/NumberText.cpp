/*
 * Turns numbers into text and text into numbers. FormatFloat and FormatDouble go through
 * FormatNumber, which gets rounded digits and a decimal exponent and lets one of two writers lay
 * them out. Reading works on a range of units and tells where it stopped: ParseBits narrows what
 * ParseULong reads, ParseRealFloat what ParseReal reads, and the functions for 8-bit text measure
 * it and call these. Range errors go into errno, which nothing here clears, so a caller who tests
 * it must set it to 0 before.
 */
#include "Foundation/NumberText.h"
#include "Foundation/LetterCase.h"
#include "Foundation/TextBuffer.h"
#include <cerrno>
#include <charconv>
#include <cmath>
#include <string>
#include <string_view>

namespace PLOQ {
// `exponent` is the decimal place of the first digit: the digits "15" become "1500" for 3, "1.5"
// for 0 and "0.0015" for -3.
static int WritePlain(const char* digits, int count, int exponent, char* text) {
    char* out = text;
    if (exponent < 0) {
        *out++ = '0';
        *out++ = '.';
        out = std::fill_n(out, -exponent - 1, '0');
    }
    for (int i = 0; i < std::max(count, exponent + 1); ++i) {
        if (i == exponent + 1 && exponent >= 0)
            *out++ = '.';
        *out++ = i < count ? digits[i] : '0';
    }
    return static_cast<int>(out - text);
}

static int WriteWithExponent(const char* digits, int count, int exponent, char* text) {
    char* out = text;
    *out++ = digits[0];
    if (count > 1)
        *out++ = '.';
    out = std::copy(digits + 1, digits + count, out);
    *out++ = 'E';
    *out++ = exponent < 0 ? '-' : '+';
    exponent = std::abs(exponent);
    // Three digits are enough for a double, whose exponents end at 308 and -324; 5 becomes "005".
    for (int place = 100; place > 0; place /= 10)
        *out++ = static_cast<char>('0' + exponent / place % 10);
    return static_cast<int>(out - text);
}

int FormatNumber(double value, int significantDigits, int plainDigits, char* text) {
    if (!std::isfinite(value)) {
        // No reader of ours takes these for numbers; they only serve whoever looks for the mistake.
        const std::string_view name = std::isnan(value) ? "nan" : value < 0 ? "-inf" : "inf";
        return static_cast<int>(std::copy(name.begin(), name.end(), text) - text);
    }
    if (value == 0) {
        *text = '0';
        return 1;
    }
    // "d.ddddE+xx"
    char raw[64];
    // The exponent is taken from the rounded text, so a carry is in it already: 9.99 with 2 digits
    // gives "1.0e+01", hence exponent 1.
    const auto written = std::to_chars(raw, raw + sizeof raw, std::fabs(value), std::chars_format::scientific,
                                       std::min(significantDigits, 17) - 1);
    const char* mark = std::find(raw, written.ptr, 'e');
    int exponent = 0;
    std::from_chars(mark[1] == '+' ? mark + 2 : mark + 1, written.ptr, exponent);
    char digits[20];
    int count = 0;
    for (const char* unit = raw; unit != mark; ++unit)
        if (*unit != '.')
            digits[count++] = *unit;
    while (count > 1 && digits[count - 1] == '0')
        --count;

    // The writers don't know of the sign, so it is added to the length they answer.
    const int sign = value < 0;
    if (sign)
        *text++ = '-';
    const bool plain = exponent >= -4 && exponent < plainDigits;
    return sign + (plain ? WritePlain : WriteWithExponent)(digits, count, exponent, text);
}

// NaN fails the comparison and so reaches FormatNumber unchanged.
int FormatFloat(float value, char* text) {
    return FormatNumber(std::fabs(value) < 0.00001f ? 0 : value, 17, 30, text);
}

int FormatDouble(double value, char* text) {
    return FormatNumber(std::fabs(value) < 1e-8 ? 0 : value, 17, 60, text);
}

// 99 lies above every base that ParseULong lets through, so a single comparison there ends the
// number at a foreign unit as well as at a digit too large.
template <class Unit> static int DigitValue(Unit unit) {
    if (IsDigit(unit))
        return unit - '0';
    const Unit letter = LowerCase(unit);
    return letter >= 'a' && letter <= 'z' ? letter - 'a' + 10 : 99;
}

template <class Unit> std::uint64_t ParseULong(const Unit* text, const Unit* textEnd, const Unit*& end, int base) {
    const Unit* at = text;
    end = text;
    while (at != textEnd && IsSpace(*at))
        ++at;
    const bool negative = at != textEnd && *at == '-';
    if (at != textEnd && (*at == '-' || *at == '+'))
        ++at;
    const bool zeroX = textEnd - at >= 2 && at[0] == '0' && LowerCase(at[1]) == 'x';
    // With base 0, "0x1F" reads as 31, "017" as 15, and "08" as 0, stopping at the 8.
    if (base == 0)
        base = zeroX ? 16 : at != textEnd && *at == '0' ? 8 : 10;
    if (base < 2 || base > 36)
        return 0;
    if (base == 16 && zeroX)
        at += 2;

    constexpr std::uint64_t largest = ~std::uint64_t(0);
    const Unit* start = at;
    std::uint64_t value = 0;
    bool fits = true;
    for (int digit; at != textEnd && (digit = DigitValue(*at)) < base; ++at) {
        // Tests before multiplying, because the product would wrap round unnoticed. After a
        // failure the loop still goes on, so that `end` comes to lie behind the whole number.
        fits = fits && value <= (largest - digit) / base;
        value = value * base + digit;
    }
    // Without a digit `end` stays at the start of the text, before white space and sign. That goes
    // for a bare "0x" too.
    if (at == start)
        return 0;
    end = at;
    if (fits && !negative)
        return value;
    errno = ERANGE;
    return largest;
}

template <class Unit>
std::uint64_t ParseBits(const Unit* text, const Unit* textEnd, const Unit*& end, int base, int bits) {
    const std::uint64_t value = ParseULong(text, textEnd, end, base);
    // `bits` must lie from 1 to 64, or the shift is undefined. With 8 the limit is 255, and "300"
    // answers that.
    const std::uint64_t largest = ~std::uint64_t(0) >> (64 - bits);
    if (value <= largest)
        return value;
    errno = ERANGE;
    return largest;
}

// Whether a number out of range is too small rather than too large: by the place of its first digit that is not 0.
static bool IsTiny(const char* number, const char* end) {
    // The number is 0.ddd times ten to the `place`: 3 for "123", -2 for "0.001". Together with the
    // written exponent, a sum below 0 means too small: "0.001e-400" gives -402, "1e400" gives 401.
    int place = 0;
    bool behindPoint = false, started = false;
    for (; number != end && *number != 'e' && *number != 'E'; ++number) {
        if (*number == '.')
            behindPoint = true;
        else if (started || *number != '0')
            started = true, place += !behindPoint;
        else
            place -= behindPoint;
    }
    int exponent = 0;
    if (number != end) {
        number += number[1] == '+' ? 2 : 1;
        // An exponent that doesn't even fit an int decides by its sign alone.
        if (std::from_chars(number, end, exponent).ec == std::errc::result_out_of_range)
            return *number == '-';
    }
    return exponent < -place;
}

// What may belong to a number, as the 8-bit text that from_chars wants.
static std::string_view AsBytes(const char* at, const char* textEnd, std::string&) {
    return {at, static_cast<std::size_t>(textEnd - at)};
}
// Each unit becomes one byte, so a distance in the copy is the same in the text. The view points
// into `copy`, which the caller must keep alive.
static std::string_view AsBytes(const char16_t* at, const char16_t* textEnd, std::string& copy) {
    for (; at != textEnd && (IsDigit(*at) || *at == '.' || *at == '+' || *at == '-' || LowerCase(*at) == 'e'); ++at)
        copy += static_cast<char>(*at);
    return copy;
}

template <class Unit> double ParseReal(const Unit* text, const Unit* textEnd, const Unit*& end) {
    const Unit* at = text;
    end = text;
    while (at != textEnd && IsSpace(*at))
        ++at;
    const bool negative = at != textEnd && *at == '-';
    if (at != textEnd && (*at == '-' || *at == '+'))
        ++at;
    // Keeps "inf" and "nan" from from_chars, and a second sign.
    if (at == textEnd || !(IsDigit(*at) || *at == '.'))
        return 0;
    std::string copy;
    const std::string_view bytes = AsBytes(at, textEnd, copy);
    double value = 0;
    const auto read = std::from_chars(bytes.begin(), bytes.end(), value);
    if (read.ec == std::errc::invalid_argument)
        return 0;
    // Set before the range is looked at: a number too large or too small still counts as read.
    end = at + (read.ptr - bytes.begin());
    if (read.ec == std::errc::result_out_of_range) {
        // from_chars reports both cases alike. Too small is no error here: the answer is 0 and
        // errno stays as it was.
        if (IsTiny(bytes.begin(), read.ptr))
            return 0;
        errno = ERANGE;
        value = std::numeric_limits<double>::max();
    }
    return negative ? -value : value;
}

template <class Unit> float ParseRealFloat(const Unit* text, const Unit* textEnd, const Unit*& end) {
    constexpr double largest = std::numeric_limits<float>::max();
    const double value = ParseReal(text, textEnd, end);
    // "1e39" fits a double but not a float, so it answers the largest float. What ParseReal has
    // cut to the largest double is cut again here, keeping its sign.
    if (std::fabs(value) <= largest)
        return static_cast<float>(value);
    errno = ERANGE;
    return static_cast<float>(std::copysign(largest, value));
}

// The header only declares the templates, so other files can link with no units but these two.
template std::uint64_t ParseULong(const char*, const char*, const char*&, int);
template std::uint64_t ParseULong(const char16_t*, const char16_t*, const char16_t*&, int);
template std::uint64_t ParseBits(const char*, const char*, const char*&, int, int);
template std::uint64_t ParseBits(const char16_t*, const char16_t*, const char16_t*&, int, int);
template double ParseReal(const char*, const char*, const char*&);
template double ParseReal(const char16_t*, const char16_t*, const char16_t*&);
template float ParseRealFloat(const char*, const char*, const char*&);
template float ParseRealFloat(const char16_t*, const char16_t*, const char16_t*&);

float StringToFloat(const char* text, const char** end) {
    const char* stop;
    const float value = ParseRealFloat(text, text + StrLen(text), stop);
    if (end)
        *end = stop;
    return value;
}

std::uint32_t ParseLongA(const char* text, const char** end, int base) {
    const char* stop;
    const auto value = static_cast<std::uint32_t>(ParseBits(text, text + StrLen(text), stop, base, 32));
    if (end)
        *end = stop;
    return value;
}

std::uint8_t ParseByteA(const char* text, const char** end, int base) {
    const char* stop;
    const auto value = static_cast<std::uint8_t>(ParseBits(text, text + StrLen(text), stop, base, 8));
    if (end)
        *end = stop;
    return value;
}

const char* SkipWhiteSpace(const char* text) {
    while (IsSpace(*text))
        ++text;
    return text;
}
}
