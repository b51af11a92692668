#pragma once
#include "Foundation/AString.h"

// Bytes as text of 64 harmless characters, in groups of four for every three bytes; "=" fills up the last group.
namespace PLOQ {
// Writes the text and a closing 0: 4 bytes for every 3 begun, and 1 more.
void Base64Encode(const unsigned char* bytes, unsigned count, char* text);
// Both append to `text`, and always answer true.
bool Base64EncodeToAString(unsigned count, const unsigned char* bytes, AString& text);
bool Base64EncodeArray(const BasicArray<unsigned char>& bytes, AString& text);

// Skips characters that are none of the 64, and a last group that is not whole. Answers the number of bytes, which is
// at most 3 for every 4 characters of the text.
unsigned Base64Decode(const char* text, unsigned char* bytes);
// False when the text ends within a group, or has so many foreign characters that they pass for groups: texts broken
// into lines are refused.
[[nodiscard]] bool Base64DecodeToArray(const AString& text, BasicArray<unsigned char>& bytes);
}
