#pragma once
#include "Foundation/AString.h"
#include <cstdint>

namespace PLOQ {
// The text of the program, in UTF-16. 8-bit text that becomes a String without further ado is widened byte by byte,
// which is right for ASCII; for anything else see TextConversion.h.
//
// Numbers are read and written the same way everywhere, whatever the locale. The Parse functions read at `pos`, leave
// it behind what they read, and answer whether there was a value that fits.
class String : public TextBuffer<char16_t, String> {
public:
    String() = default;
    String(const char16_t* text) { Assign(text, text ? StrLen(text) : 0); }
    String(const char16_t* text, unsigned count) { Assign(text, count); }
    String(const char* text) { AppendAscii(text); }
    String(const char* text, unsigned count) { AppendAscii(text, count); }
    String(const AString& text) { AppendAscii(text); }
    String(const String& other, unsigned pos, unsigned count) { Assign(other, pos, count); }
    String(unsigned count, char16_t unit) { AppendChars(count, unit); }

    void AssignAscii(const char* text) { *this = String(text); }
    friend bool operator==(const String& a, const char* b) {
        const unsigned length = a.Length();
        for (unsigned i = 0; i < length; ++i)
            if (b[i] == 0 || a[i] != static_cast<unsigned char>(b[i]))
                return false;
        return b[length] == 0;
    }

    using TextBuffer::operator+=;
    String& operator+=(const char* text) {
        AppendAscii(text);
        return *this;
    }
    using TextBuffer::Append;
    void AppendAscii(const char* text, unsigned count);
    void AppendAscii(const char* text) { AppendAscii(text, text ? StrLen(text) : 0); }
    void AppendAscii(const AString& text) { AppendAscii(text.Data(), text.Length()); }

    void AppendInt(std::int32_t value);
    void AppendUInt(std::uint32_t value) { AppendUInt64(value); }
    void AppendUInt8(std::uint8_t value) { AppendUInt64(value); }
    void AppendUInt16(std::uint16_t value) { AppendUInt64(value); }
    void AppendUInt64(std::uint64_t value);
    // The form of all the program's files; see FormatFloat.
    void AppendFloat(float value);
    void AppendDouble(double value);
    // So many digits behind the point, as far as the number has them.
    void AppendFloatDecimals(float value, int decimals);

    // The low byte of every unit.
    AString ToAscii() const;
    AString ToUTF8() const;

    // "\n", "\r", "\r\n" and "\n\r" all end a line.
    static void SplitLines(const String& text, BasicArray<String>& lines);
    // Separators stand between elements, but none before the first that has text.
    static String Join(const BasicArray<String>& elements, const String& separator);

    // "0", "1", "no", "yes", "false" or "true", in any letter case.
    bool ParseBool(unsigned& pos, bool& value) const;
    bool ParseUInt8(unsigned& pos, std::uint8_t& value) const;
    bool ParseHex16(unsigned& pos, std::uint16_t& value) const;
    // A negative number does not fit.
    bool ParseInt(unsigned& pos, std::uint32_t& value) const;
    bool ParseUInt64(unsigned& pos, std::uint64_t& value) const;
    bool ParseFloat(unsigned& pos, float& value) const;
    bool ParseDouble(unsigned& pos, double& value) const;
    // Numbers with one unit between them, whichever it is; a "#" in place of one leaves that value as it is.
    bool ParseFloats(unsigned& pos, std::initializer_list<float*> values) const;
    // Moves `pos` behind the keyword when it stands there, in any letter case, before the separator, white space or the
    // end.
    bool MatchTokenAt(unsigned& pos, const String& keyword, char16_t separator) const;
};
}
