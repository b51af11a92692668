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

// The five characters that XML reserves become entities. What no XML file may hold is left out: control characters,
// halves of surrogate pairs, U+FFFE and U+FFFF.
String EscapeXML(const String& text);
// Adds the same to the end of `out`, for attributes: readers make blanks of their tabs and line ends, so these become
// references as well.
void AppendEscapedXML(String& out, const String& text);
// Turns "%41" into "A".
String DecodePercent(const String& text);
}
