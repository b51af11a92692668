/*
 * Converts single values to text and back through two sets of overloads, so that templates can
 * call one name for each type. Most pass straight to String or Uuid; vectors and rectangles are
 * written as several numbers in a row. The readers that take `pos` move it on, so values can be
 * read one after another.
 */
#include "Foundation/ValueText.h"

namespace PLOQ {
void AppendValue(String& text, const char* value) {
    text.AppendAscii(value);
}

void AppendValue(String& text, std::uint32_t value) {
    text.AppendUInt(value);
}

void AppendValue(String& text, float value) {
    text.AppendFloat(value);
}

static void AppendNumbers(String& text, std::initializer_list<float> numbers) {
    bool isFirst = true;
    for (const float number : numbers) {
        // The exchange gives true just once, so the blank goes between numbers and not before the
        // first.
        if (!std::exchange(isFirst, false))
            text.AppendChars(1, ' ');
        text.AppendFloat(number);
    }
}

void AppendValue(String& text, const Vector2& value) {
    AppendNumbers(text, {value.x, value.y});
}

void AppendValue(String& text, const Rect& value) {
    AppendNumbers(text, {value.x0, value.y0, value.x1, value.y1});
}

void AppendValue(String& text, const Uuid& value) {
    AppendUuid(text, value);
}

bool ParseValue(const String& text, unsigned& pos, String& value) {
    // Takes whatever is left, even nothing, so a text value has to be the last one.
    value = text.Substring(pos);
    pos = text.Length();
    return true;
}

bool ParseValue(const String& text, unsigned& pos, std::uint32_t& value) {
    return text.ParseInt(pos, value);
}

bool ParseValue(const String& text, unsigned& pos, std::uint64_t& value) {
    return text.ParseUInt64(pos, value);
}

bool ParseValue(const String& text, unsigned& pos, float& value) {
    return text.ParseFloat(pos, value);
}

bool ParseValue(const String& text, unsigned& pos, bool& value) {
    return text.ParseBool(pos, value);
}

bool ParseValue(const String& text, unsigned& pos, Vector2& value) {
    if (!text.ParseFloat(pos, value.x))
        return false;
    // Steps over one separator, whichever character it is. If the second number then fails, x has
    // already been replaced.
    ++pos;
    return text.ParseFloat(pos, value.y);
}

bool ParseValue(const String& text, unsigned& pos, Rect& value) {
    return text.ParseFloats(pos, {&value.x0, &value.y0, &value.x1, &value.y1});
}

// There is no position here: the UUID must be the entire text.
bool ParseValue(const String& text, Uuid& value) {
    return ParseUuid(text, value);
}
}
