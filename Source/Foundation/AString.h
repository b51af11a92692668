#pragma once
#include "Foundation/TextBuffer.h"

namespace PLOQ {
// 8-bit text: UTF-8, ASCII or plain bytes, for files, XML and interfaces that want it. Everything else is a String.
class AString : public TextBuffer<char, AString> {
public:
    AString() = default;
    AString(const char* text) { Assign(text, text ? StrLen(text) : 0); }
    AString(const char* text, unsigned count) { Assign(text, count); }
    AString(const AString& other, unsigned pos, unsigned count) { Assign(other, pos, count); }
    AString(unsigned count, char unit) { AppendChars(count, unit); }
};
}
