/*
 * Writes numbers into UTF-16 text and reads them back, and splits, joins and converts strings. The
 * number writers fill a small buffer of chars on the stack, which AppendAscii widens. The number
 * readers all go through ParseAt, which keeps the rules for `pos`, `value` and errno in one place.
 */
#include "Foundation/String.h"
#include "Foundation/NumberText.h"
#include "Foundation/TextConversion.h"
#include <cerrno>
#include <cmath>

namespace PLOQ {
void String::AppendAscii(const char* text, unsigned count) {
    if (count == 0)
        return;
    char16_t* place = Grow(count);
    // Without the cast a byte from 0x80 up could be sign-extended: 0xE9 must become 0x00E9, not
    // 0xFFE9.
    for (unsigned i = 0; i < count; ++i)
        place[i] = static_cast<unsigned char>(text[i]);
}

void String::AppendInt(std::int32_t value) {
    if (value < 0)
        AppendChars(1, '-');
    // Widened before the sign changes, since 2147483648 doesn't fit 32 bits with a sign.
    AppendUInt64(value < 0 ? -static_cast<std::int64_t>(value) : value);
}

void String::AppendUInt64(std::uint64_t value) {
    // The largest value has 20 digits. They come last one first, so they fill the buffer from its
    // end, and the do loop still writes one digit for 0.
    char digits[20];
    char* start = digits + sizeof digits;
    do
        *--start = static_cast<char>('0' + value % 10);
    while (value /= 10);
    AppendAscii(start, static_cast<unsigned>(digits + sizeof digits - start));
}

void String::AppendFloat(float value) {
    char text[LongestNumberText];
    AppendAscii(text, FormatFloat(value, text));
}

void String::AppendDouble(double value) {
    char text[LongestNumberText];
    AppendAscii(text, FormatDouble(value, text));
}

void String::AppendFloatDecimals(float value, int decimals) {
    const double magnitude = std::fabs(value);
    int digits = 0;
    // The decimals plus the digits before the point: 123.4 with 2 decimals needs 2 + 2 + 1 = 5.
    // Below 1 the logarithm takes away leading zeros: 0.05 needs 2 - 1 = 1.
    if (magnitude != 0 && std::isfinite(magnitude))
        digits = decimals + static_cast<int>(std::log10(magnitude)) + (magnitude >= 1 ? 1 : 0);
    // Too small to show, as 0.002 with 2 decimals, where 2 - 2 = 0. Infinity and NaN come here too
    // and are written as 0.
    if (digits < 1) {
        AppendChars(1, '0');
        return;
    }
    char text[LongestNumberText];
    // Rounding may add one digit in front of the point.
    AppendAscii(text, FormatNumber(magnitude < 0.00001f ? 0 : value, digits, digits + 1, text));
}

AString String::ToAscii() const {
    AString result;
    result.Reserve(Length());
    char* place = result.GetBuffer();
    for (unsigned i = 0; i < Length(); ++i)
        place[i] = static_cast<char>((*this)[i]);
    result.SetLength(Length());
    return result;
}

AString String::ToUTF8() const {
    return ToMultiByte(*this, ToEnd, CodePageUTF8);
}

void String::SplitLines(const String& text, BasicArray<String>& lines) {
    String even = text;
    // Pairs go first, or one line end would count as two. "a\r\n\r\nb" turns into "a\r\n\nb" here
    // and "a\n\nb" next, which keeps its one empty line.
    even.ReplaceAll(u"\n\r", u"\n");
    even.ReplaceAll(u"\r\n", u"\n");
    even.ReplaceAll(u"\r", u"\n");
    even.Split(u'\n', lines);
}

String String::Join(const BasicArray<String>& elements, const String& separator) {
    String result;
    for (const String& element : elements) {
        // Asks for text, not for the index: "", "a", "", "b" with "," give "a,,b".
        if (!result.IsEmpty())
            result += separator;
        result += element;
    }
    return result;
}

bool String::ParseBool(unsigned& pos, bool& value) const {
    if (pos >= Length())
        return false;
    static constexpr struct {
        const char16_t* word;
        bool value;
    } words[] = {{u"0", false}, {u"1", true}, {u"no", false}, {u"yes", true}, {u"false", false}, {u"true", true}};
    for (const auto& candidate : words) {
        const unsigned length = StrLen(candidate.word);
        // What follows the word is left to the caller: "1x" gives true, with `pos` on the x.
        if (pos + length <= Length() && CompareUnitsNoCase(Data() + pos, length, candidate.word, length) == 0) {
            pos += length;
            value = candidate.value;
            return true;
        }
    }
    return false;
}

// Runs a reader at `pos`. It worked when it moved on and everything fitted.
template <class Value, class Read> static bool ParseAt(const String& text, unsigned& pos, Value& value, Read read) {
    if (pos >= text.Length())
        return false;
    const char16_t *start = text.Data() + pos, *end = start;
    const int oldError = errno;
    // Cleared so that an older ERANGE isn't taken for this reader's. The old value comes back
    // unless the number didn't fit.
    errno = 0;
    // Written even when the parse fails, so callers can't count on `value` keeping its old
    // content.
    value = static_cast<Value>(read(start, text.end(), end));
    const bool fits = errno != ERANGE;
    if (fits)
        errno = oldError;
    pos = static_cast<unsigned>(end - text.Data());
    return end != start && fits;
}

template <class Value> static bool ParseUnsignedAt(const String& text, unsigned& pos, Value& value, int base) {
    return ParseAt(text, pos, value, [=](const char16_t* start, const char16_t* textEnd, const char16_t*& end) {
        // The width has to go along, because the cast in ParseAt would cut silently: 300 as 8 bits
        // would become 44.
        return ParseBits(start, textEnd, end, base, 8 * sizeof(Value));
    });
}

bool String::ParseUInt8(unsigned& pos, std::uint8_t& value) const {
    return ParseUnsignedAt(*this, pos, value, 10);
}

bool String::ParseHex16(unsigned& pos, std::uint16_t& value) const {
    return ParseUnsignedAt(*this, pos, value, 16);
}

bool String::ParseInt(unsigned& pos, std::uint32_t& value) const {
    return ParseUnsignedAt(*this, pos, value, 10);
}

bool String::ParseUInt64(unsigned& pos, std::uint64_t& value) const {
    return ParseUnsignedAt(*this, pos, value, 10);
}

bool String::ParseFloat(unsigned& pos, float& value) const {
    return ParseAt(*this, pos, value, ParseRealFloat<char16_t>);
}

bool String::ParseDouble(unsigned& pos, double& value) const {
    return ParseAt(*this, pos, value, ParseReal<char16_t>);
}

bool String::ParseFloats(unsigned& pos, std::initializer_list<float*> values) const {
    bool isFirst = true;
    for (float* value : values) {
        if (!std::exchange(isFirst, false))
            ++pos;
        // "1,#,3" sets the first and third value. The "#" counts only before a comma, white space
        // or the end. Values read before a failure stay changed.
        if (!MatchTokenAt(pos, "#", ',') && !ParseFloat(pos, *value))
            return false;
    }
    return true;
}

bool String::MatchTokenAt(unsigned& pos, const String& keyword, char16_t separator) const {
    if (!EqualsNoCaseAt(pos, keyword.Length(), keyword))
        return false;
    const unsigned end = pos + keyword.Length();
    // The keyword must end here, so "menu" isn't found in "menubar". The separator itself is not
    // consumed.
    if (end < Length() && (*this)[end] != separator && !IsSpace((*this)[end]))
        return false;
    pos = end;
    return true;
}
}
