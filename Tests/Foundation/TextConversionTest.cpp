/*
 * Checks the conversion of UTF-16 text to and from bytes, as well as escaping for XML and percent
 * decoding. Valid samples must convert both ways without loss. Broken ones must not fail but give
 * replacement characters, whose number is part of the expected result.
 */
#include "Foundation/TextConversion.h"
#include "Support/IsNear.h"

namespace PLOQ {
TEST(TextConversion, ReadsAndWritesUTF8) {
    const struct {
        const char* name;
        const char* bytes;
        const char16_t* text;
    } cases[] = {
        {"ASCII", "Brick", u"Brick"},
        {"two, three and four bytes", "\xC3\xA9\xE2\x82\xAC\xF0\x9F\xA7\xB1", u"\u00E9\u20AC\U0001F9F1"},
        {"the last character", "\xF4\x8F\xBF\xBF", u"\U0010FFFF"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FromUTF8(c.bytes), c.text) << c.name;
        EXPECT_EQ(String(c.text).ToUTF8(), c.bytes) << c.name;
    }
    // Each byte that belongs to no valid character gives a U+FFFD of its own: the cut E2 82 gives
    // two and ED A0 80 three. Reading goes on at the next byte, so the "t" survives.
    const struct {
        const char* name;
        const char* bytes;
        const char16_t* text;
    } broken[] = {
        {"cut", "a\xE2\x82", u"a\uFFFD\uFFFD"},
        {"too long a form", "\xC0\xAF", u"\uFFFD\uFFFD"},
        {"half a pair", "\xED\xA0\x80", u"\uFFFD\uFFFD\uFFFD"},
        {"beyond the last", "\xF4\x90\x80\x80", u"\uFFFD\uFFFD\uFFFD\uFFFD"},
        {"Latin-1", "\xE9t\xE9", u"\uFFFDt\uFFFD"},
    };
    for (const auto& c : broken)
        EXPECT_EQ(FromUTF8(c.bytes), c.text) << c.name;
    // A low half in front and a high half at the end, neither with a partner, so each becomes
    // U+FFFD.
    const char16_t halves[] = {0xDC00, 'a', 0xD800, 0};
    EXPECT_EQ(String(halves).ToUTF8(), "\xEF\xBF\xBD"
                                       "a\xEF\xBF\xBD");
}

TEST(TextConversion, HasRoomForLongTextsOfLongCharacters) {
    String text = u"x";
    AString bytes = "x";
    // Makes 1 + 1000 * 4 + 2000 * 3 = 10001 bytes from 4001 units, so two bytes for each unit
    // would not be enough.
    for (int i = 0; i < 3000; ++i) {
        text += i % 3 == 0 ? u"\U0001F9F1" : u"\u20AC";
        bytes += i % 3 == 0 ? "\xF0\x9F\xA7\xB1" : "\xE2\x82\xAC";
    }
    EXPECT_EQ(text.ToUTF8(), bytes);
    EXPECT_EQ(FromUTF8(bytes), text);
}

TEST(TextConversion, EncodesRanges) {
    const String text = u"a\u20AC!";
    const struct {
        TextEncoding encoding;
        AString bytes;
        unsigned count;
    } cases[] = {
        {TextEncoding::UTF8, "\xE2\x82\xAC!", 4},
        {TextEncoding::UTF16BigEndian, AString("\x20\xAC\0!", 4), 2},
        {TextEncoding::UTF16LittleEndian, AString("\xAC\x20!\0", 4), 2},
    };
    for (const auto& c : cases) {
        // Begins behind the "a", and 99 is cut to what is left.
        const AString bytes = EncodeText(text, 1, 99, c.encoding);
        EXPECT_EQ(bytes, c.bytes);
        EXPECT_EQ(DecodeText(bytes.Data(), c.encoding, c.count), u"\u20AC!");
    }
    EXPECT_TRUE(EncodeText(text, 3, 1, TextEncoding::UTF8).IsEmpty());
}

TEST(TextConversion, EscapesForXMLAndUnescapesAddresses) {
    // The characters 1 and 0xFFFE and the lone half 0xD800 are not allowed in XML and are left
    // out. The carriage return is written as a reference because a parser would otherwise turn it
    // into a line feed.
    const char16_t odd[] = {'<', '&', '>', '\'', '"', 1, '\t', '\r', 0xD800, 0xFFFE, 0xD83E, 0xDDF1, 0};
    EXPECT_EQ(EscapeXML(odd), u"&lt;&amp;&gt;&apos;&quot;\t&#13;\U0001F9F1");

    // A sequence with wrong digits is dropped whole, like %zz, but one that the end of the text
    // cuts short stays as it is.
    const struct {
        const char *text, *decoded;
    } cases[] = {
        {"a%41b", "aAb"}, {"%20%zz%2g!", " !"}, {"50%", "50%"}, {"%4", "%4"}, {"100%a", "100%a"}, {"%41%", "A%"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(DecodePercent(c.text), c.decoded) << c.text;
}
}
