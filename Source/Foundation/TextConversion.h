#pragma once
#include "Foundation/String.h"

namespace PLOQ {
inline constexpr unsigned CodePageUTF8 = 65001;
// One byte a unit, as it is.
inline constexpr unsigned CodePageLatin1 = 28591;

// The code page of 8-bit text that comes from the system: UTF-8.
class CodePage {
public:
    static const CodePage& Instance();
    unsigned GetNumber() const { return CodePageUTF8; }
};

// What is no valid text becomes U+FFFD, in both directions.
String ToWide(const char* bytes, unsigned count, unsigned codePage);
inline String FromUTF8(const AString& text) {
    return ToWide(text.Data(), text.Length(), CodePageUTF8);
}
AString ToMultiByte(const String& text, unsigned count, unsigned codePage);

enum class TextEncoding { UTF8, UTF16BigEndian, UTF16LittleEndian };
AString EncodeText(const String& text, unsigned pos, unsigned count, TextEncoding encoding);
// `count` is in bytes for UTF-8, else in 16-bit units.
String DecodeText(const void* bytes, TextEncoding encoding, unsigned count);

// The five characters that XML reserves become entities, and so does a carriage return. What no XML file may hold is
// left out: control characters, halves of surrogate pairs, U+FFFE and U+FFFF.
String EscapeXML(const String& text);
// The same for an attribute, at the end of `out`. Readers make blanks of its tabs and line ends, so these become
// entities as well.
void AppendEscapedAttribute(String& out, const String& value);
// Turns "%41" into "A".
String DecodePercent(const String& text);
}
