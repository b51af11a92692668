/*
 * Turns text between 16-bit units and bytes, escapes it for XML and resolves percent signs. Both
 * UTF-8 directions copy a leading run of ASCII in blocks, then go on character by character, and
 * write straight into a buffer that was reserved beforehand and gets its length afterwards. The
 * two XML functions share one loop and differ only in the function that picks the entity. No call
 * leaves state behind for the next.
 */
#include "Foundation/TextConversion.h"
#include <array>

namespace PLOQ {
static constexpr char32_t Replacement = 0xFFFD;

const CodePage& CodePage::Instance() {
    static const CodePage page;
    return page;
}

static bool IsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}

static bool IsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

// Reads one character and moves on; at least one byte. Overlong forms, surrogates and cut characters are invalid.
static char32_t NextCharacter(const unsigned char*& at, const unsigned char* end) {
    // On failure only this byte is used up, since `at` moves past the rest only at the end. So E2
    // 82 41 gives U+FFFD twice and then "A": a cut character never swallows the one after it.
    const unsigned char first = *at++;
    if (first < 0x80)
        return first;
    // C0 and C1 could only begin overlong forms, and F5 and above only characters beyond U+10FFFF.
    const int following = first >= 0xC2 && first < 0xE0   ? 1
                          : first >= 0xE0 && first < 0xF0 ? 2
                          : first >= 0xF0 && first < 0xF5 ? 3
                                                          : 0;
    if (following == 0)
        return Replacement;
    static constexpr std::array<char32_t, 4> smallest = {0, 0x80, 0x800, 0x10000};
    // The more bytes follow, the fewer bits the first one carries: five, four or three.
    char32_t character = first & (0x3F >> following);
    const unsigned char* next = at;
    for (int i = 0; i < following; ++i, ++next) {
        if (next == end || (*next & 0xC0) != 0x80)
            return Replacement;
        character = character << 6 | (*next & 0x3F);
    }
    // Catches what the first byte cannot tell: E0 80 80 adds up to 0, which is below 0x800.
    if (character < smallest[following] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000))
        return Replacement;
    at = next;
    return character;
}

// Copies units for as long as there are sixteen ASCII ones in a row: most texts are nothing else.
template <class From, class To> static void CopyAscii(const From*& at, const From* end, To*& place) {
    // Stops before the first block that holds anything else, and before a rest of fewer than
    // sixteen; `at` and `place` then show the caller where to go on.
    constexpr int atOnce = 16;
    for (; end - at >= atOnce; at += atOnce, place += atOnce) {
        unsigned all = 0;
        for (int i = 0; i < atOnce; ++i)
            all |= at[i];
        if (all >= 0x80)
            return;
        for (int i = 0; i < atOnce; ++i)
            place[i] = static_cast<To>(at[i]);
    }
}

String ToWide(const char* bytes, unsigned count, unsigned codePage) {
    // Any other code page is read as UTF-8.
    if (codePage == CodePageLatin1)
        return String(bytes, count);
    String result;
    if (count == 0)
        return result;
    // Never more units than bytes.
    result.Reserve(count);
    char16_t* place = result.GetBuffer();
    const char16_t* start = place;
    const unsigned char* at = reinterpret_cast<const unsigned char*>(bytes);
    const unsigned char* end = at + count;
    CopyAscii(at, end, place);
    while (at != end) {
        const char32_t character = NextCharacter(at, end);
        // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step: U+1F600 gives
        // 0xD7C0 + 0x7D = 0xD83D, then 0xDC00 + 0x200 = 0xDE00.
        if (character < 0x10000) {
            *place++ = static_cast<char16_t>(character);
        } else {
            *place++ = static_cast<char16_t>(0xD7C0 + (character >> 10));
            *place++ = static_cast<char16_t>(0xDC00 + (character & 0x3FF));
        }
    }
    result.SetLength(static_cast<unsigned>(place - start));
    return result;
}

// Needs room for up to four bytes and returns the place behind the last one. U+20AC has two
// following bytes and becomes E2 82 AC.
static char* WriteUTF8(char32_t character, char* place) {
    if (character < 0x80) {
        *place++ = static_cast<char>(character);
        return place;
    }
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    static constexpr std::array<unsigned char, 4> marks = {0, 0xC0, 0xE0, 0xF0};
    *place++ = static_cast<char>(marks[following] | character >> (6 * following));
    for (int i = following - 1; i >= 0; --i)
        *place++ = static_cast<char>(0x80 | ((character >> (6 * i)) & 0x3F));
    return place;
}

AString ToMultiByte(const String& text, unsigned count, unsigned codePage) {
    if (codePage == CodePageLatin1)
        return text.Substring(0, count).ToAscii();
    count = std::min(count, text.Length());
    AString result;
    // A unit needs three bytes at most, and one byte mostly does.
    result.Reserve(std::max(1u, count));
    const char16_t *at = text.Data(), *end = at + count;
    while (at != end) {
        // Working in chunks keeps the reserve near what is really needed, instead of three bytes
        // for every unit of a long text.
        const unsigned done = result.Length(), chunk = std::min<unsigned>(static_cast<unsigned>(end - at), 1024);
        // One more: the last unit may begin a pair, which needs four.
        if (result.Capacity() - done < 3 * chunk + 1)
            result.Reserve(done + 3 * chunk + 1);
        // Fetched anew for each chunk, because Reserve may have moved the text to another block.
        char* const start = result.GetBuffer();
        char* place = start + done;
        const char16_t* chunkEnd = at + chunk;
        CopyAscii(at, chunkEnd, place);
        // Not `!=`: a pair that begins with the last unit of the chunk carries `at` one beyond its
        // end.
        while (at < chunkEnd) {
            char32_t character = *at++;
            // Looks as far as `end`, not `chunkEnd`, so that a chunk never splits a pair. A pair
            // cut by `count` itself becomes U+FFFD.
            if (IsHighSurrogate(static_cast<char16_t>(character)) && at != end && IsLowSurrogate(*at))
                character = ((character - 0xD7C0) << 10) + (*at++ - 0xDC00);
            else if (character >= 0xD800 && character < 0xE000)
                character = Replacement;
            place = WriteUTF8(character, place);
        }
        // Must come before the next Reserve, which takes only the units within the length to a new
        // block.
        result.SetLength(static_cast<unsigned>(place - start));
    }
    return result;
}

static char16_t SwapBytes(char16_t unit) {
    return static_cast<char16_t>(unit << 8 | unit >> 8);
}

AString EncodeText(const String& text, unsigned pos, unsigned count, TextEncoding encoding) {
    const String range = text.Substring(pos, count);
    if (encoding == TextEncoding::UTF8)
        return range.ToUTF8();
    // Takes the units as they lie in memory, so this relies on a little-endian machine. No byte
    // order mark is added.
    AString result(reinterpret_cast<const char*>(range.Data()), 2 * range.Length());
    if (encoding == TextEncoding::UTF16BigEndian)
        for (char *byte = result.GetBuffer(), *end = byte + result.Length(); byte != end; byte += 2)
            std::swap(byte[0], byte[1]);
    return result;
}

String DecodeText(const void* bytes, TextEncoding encoding, unsigned count) {
    if (encoding == TextEncoding::UTF8)
        return ToWide(static_cast<const char*>(bytes), count, CodePageUTF8);
    String result;
    if (count == 0)
        return result;
    result.Reserve(count);
    char16_t* place = result.GetBuffer();
    // Copies bytes, so the source need not be aligned for 16-bit units. Halves of pairs stay as
    // they are here.
    std::memcpy(place, bytes, std::size_t(count) * 2);
    if (encoding == TextEncoding::UTF16BigEndian)
        std::transform(place, place + count, place, SwapBytes);
    result.SetLength(count);
    return result;
}

// What stands for a unit in an XML text; null when it stands for itself.
static const char* EntityInText(char16_t unit) {
    switch (unit) {
    case '&': return "&amp;";
    case '<': return "&lt;";
    case '>': return "&gt;";
    case '\'': return "&apos;";
    case '"': return "&quot;";
    case '\r': return "&#13;"; // readers would make a line end of it
    case '\t':
    case '\n': return nullptr;
    // An empty text means that the unit is dropped. Halves of pairs are reported too; the caller
    // keeps those that form a whole pair.
    default: return unit < ' ' || (unit >= 0xD800 && unit < 0xE000) || unit >= 0xFFFE ? "" : nullptr;
    }
}

static const char* EntityInAttribute(char16_t unit) {
    switch (unit) {
    case '\t': return "&#9;";
    case '\n': return "&#10;";
    default: return EntityInText(unit);
    }
}

template <auto EntityOf> static void AppendEscaped(String& out, const String& text) {
    // `copied` is where the stretch not yet written begins. For "a&b" it writes "a", the entity,
    // and "b" at the end. `out` must be another object than `text`, since both pointers look into
    // the text's block.
    const char16_t *copied = text.begin(), *end = text.end();
    for (const char16_t* at = copied; at != end; ++at) {
        const char* entity = EntityOf(*at);
        if (!entity)
            continue;
        // A whole pair stays in the current stretch, so nothing is written yet.
        if (IsHighSurrogate(*at) && at + 1 != end && IsLowSurrogate(at[1])) {
            ++at;
            continue;
        }
        out.Append(copied, static_cast<unsigned>(at - copied));
        out.AppendAscii(entity);
        copied = at + 1;
    }
    out.Append(copied, static_cast<unsigned>(end - copied));
}

String EscapeXML(const String& text) {
    String result;
    result.Reserve(text.Length());
    AppendEscaped<EntityInText>(result, text);
    return result;
}

void AppendEscapedAttribute(String& out, const String& value) {
    AppendEscaped<EntityInAttribute>(out, value);
}

String DecodePercent(const String& text) {
    String result;
    for (unsigned i = 0; i < text.Length(); ++i) {
        // A percent sign with fewer than two units behind it stays, as in "50%".
        if (text[i] != '%' || i + 2 >= text.Length()) {
            result.AppendChars(1, text[i]);
            continue;
        }
        std::uint16_t value = 0;
        unsigned pos = 0;
        if (!text.Substring(i + 1, 2).ParseHex16(pos, value) || pos != 2)
            value = 0;
        // AppendChars leaves out a 0, and so a pair that is no number.
        result.AppendChars(1, value);
        // With the step of the loop this passes all three units. What came out is not decoded
        // again: "%2541" gives "%41".
        i += 2;
    }
    return result;
}
}
