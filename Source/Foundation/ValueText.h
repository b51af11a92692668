#pragma once
#include "Foundation/Rect.h"
#include "Foundation/Uuid.h"
#include <concepts>

namespace PLOQ {
// Values as the text of preferences and layouts, and back. One name for all types, so that templates can use them.
// AppendValue adds to the end of the text.
void AppendValue(String& text, const char* value);
void AppendValue(String& text, std::uint32_t value);
void AppendValue(String& text, float value);
// "yes" or "no". A template, because pointers would become a bool unasked.
template <std::same_as<bool> Bool> void AppendValue(String& text, Bool value) {
    text.AppendAscii(value ? "yes" : "no");
}
// Numbers with one blank between them.
void AppendValue(String& text, const Vector2& value);
void AppendValue(String& text, const Rect& value);
void AppendValue(String& text, const Uuid& value);

// ParseValue reads at `pos` and leaves it behind the value. False when there is none.
bool ParseValue(const String& text, unsigned& pos, String& value); // the whole rest
bool ParseValue(const String& text, unsigned& pos, std::uint32_t& value);
bool ParseValue(const String& text, unsigned& pos, std::uint64_t& value);
bool ParseValue(const String& text, unsigned& pos, float& value);
bool ParseValue(const String& text, unsigned& pos, bool& value);
bool ParseValue(const String& text, unsigned& pos, Vector2& value);
// A "#" in place of a number keeps the old one.
bool ParseValue(const String& text, unsigned& pos, Rect& value);
template <class Value> bool ParseValue(const String& text, Value& value) {
    unsigned pos = 0;
    return ParseValue(text, pos, value);
}
bool ParseValue(const String& text, Uuid& value);

// What AppendValue writes, as a text of its own.
template <class Value> String ToText(const Value& value) {
    String text;
    AppendValue(text, value);
    return text;
}
}
