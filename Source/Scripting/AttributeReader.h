#pragma once
#include "Foundation/String.h"
#include <optional>

namespace PLOQ {
// Reads the values of one layout attribute, one after the other. Between two of them stands exactly one character, a
// comma or a blank.
class AttributeReader {
public:
    explicit AttributeReader(const String& attributeText) : text(attributeText) {}

    // These answer nothing when something else stands there.
    std::optional<float> ReadNumber();
    std::optional<int> ReadInteger();
    std::optional<bool> ReadBool();
    // Its place in the list. Letter case doesn't count.
    std::optional<unsigned> ReadKeyword(std::initializer_list<const char*> keywords);
    // Passes over the word when it stands there.
    bool Take(const String& keyword);
    // "#" stands for a value that is to stay as it is.
    bool TakeKeep() { return Take("#"); }

    // Stores numbers one by one, and answers whether all were there. Where "#" stands or the text has ended, a value
    // stays; one that is no number becomes 0 and is the last.
    bool ReadEach(std::initializer_list<float*> values);

    bool IsAtEnd() const { return pos >= text.Length(); }
    // Behind a value that couldn't be read, for attributes that go on all the same.
    void SkipSeparator() { ++pos; }

private:
    template <class Value> std::optional<Value> Read(bool (String::*parse)(unsigned&, Value&) const);

    String text;
    unsigned pos = 0;
};
}
