/*
 * Walks through an attribute's text with one position that all methods share. A successful read
 * moves it behind the value and its separator; a failed one leaves it, so that the caller can try
 * another form at the same place.
 */
#include "Scripting/AttributeReader.h"
#include "Foundation/LetterCase.h"
#include <climits>

namespace PLOQ {
// The parser moves a copy of the position, which counts only on success. In "12,5" the first
// number ends at 2 and the next starts at 3. Behind the last value the position is one past the
// length.
template <class Value> std::optional<Value> AttributeReader::Read(bool (String::*parse)(unsigned&, Value&) const) {
    Value value{};
    unsigned end = pos;
    if (IsAtEnd() || !(text.*parse)(end, value))
        return std::nullopt;
    pos = end + 1;
    return value;
}

std::optional<float> AttributeReader::ReadNumber() {
    return Read(&String::ParseFloat);
}

std::optional<bool> AttributeReader::ReadBool() {
    return Read(&String::ParseBool);
}

std::optional<int> AttributeReader::ReadInteger() {
    const unsigned start = pos;
    while (!IsAtEnd() && IsSpace(text[pos]))
        ++pos;
    const bool isNegative = !IsAtEnd() && text[pos] == '-';
    pos += isNegative;
    // The sign is taken off first since ParseInt gives an unsigned magnitude. Anything above
    // INT_MAX is refused for both signs, so the lowest int can't be read.
    if (const std::optional<std::uint32_t> magnitude = Read(&String::ParseInt); magnitude && *magnitude <= INT_MAX)
        return isNegative ? -static_cast<int>(*magnitude) : static_cast<int>(*magnitude);
    pos = start;
    return std::nullopt;
}

std::optional<unsigned> AttributeReader::ReadKeyword(std::initializer_list<const char*> keywords) {
    for (unsigned index = 0; index < keywords.size(); ++index)
        if (Take(keywords.begin()[index]))
            return index;
    return std::nullopt;
}

bool AttributeReader::Take(const String& keyword) {
    if (IsAtEnd() || !text.MatchTokenAt(pos, keyword, ','))
        return false;
    SkipSeparator();
    return true;
}

// With "5,#,7", the values 1, 2, 3 become 5, 2, 7.
bool AttributeReader::ReadEach(std::initializer_list<float*> values) {
    for (float* value : values) {
        if (IsAtEnd())
            return false;
        if (TakeKeep())
            continue;
        const std::optional<float> number = ReadNumber();
        *value = number.value_or(0);
        if (!number)
            return false;
    }
    return true;
}
}
