#pragma once
#include "Foundation/String.h"
#include "ModelFiles/StorageScene2.h"
#include <span>
#include <unordered_map>

namespace PLOQ {
// Files name records by number. Those of one kind count from 0, in the order in which they are written.
template <class Record> class RecordNumbers {
public:
    unsigned Give(const Record* record) {
        return numbers.emplace(record, static_cast<unsigned>(numbers.size())).first->second;
    }
    // Null for a record that has not been written.
    const unsigned* Find(const Record* record) const {
        const auto found = numbers.find(record);
        return found == numbers.end() ? nullptr : &found->second;
    }
    void Clear() { numbers.clear(); }

private:
    std::unordered_map<const Record*, unsigned> numbers;
};

// The text of a model file while it grows, as UTF-8 with the line ends and number forms of the format:
//
//     text.Begin(4, "Camera").Attribute("refID", 0u).Attribute("fieldOfView", 80.0f).EndEmpty();
//     text.Begin(2, "Bricks").EndStart();
//     text.End(2, "Bricks");
//
// Whatever the values hold, the result is XML that our readers take.
class QBFMLText {
public:
    // Readers refuse documents of more than 1,000 levels. Two blanks stand for each.
    static constexpr unsigned DeepestIndentation = 2 * 990;

    // Begins with the XML declaration.
    QBFMLText();

    // An element on a line of its own, behind so many blanks; attributes follow.
    QBFMLText& Begin(unsigned indentation, const char* name);
    QBFMLText& Attribute(const char* name, const char* value);
    QBFMLText& Attribute(const char* name, const String& value);
    QBFMLText& Attribute(const char* name, unsigned value);
    QBFMLText& Attribute(const char* name, float value);
    // Three numbers between commas.
    QBFMLText& Attribute(const char* name, const Vector3& value);
    // Twelve numbers between commas: the columns of the rotation, then the translation.
    QBFMLText& Attribute(const char* name, const Matrix3D& value);
    QBFMLText& OptionalAttribute(const char* name, const String& value) {
        return value.IsEmpty() ? *this : Attribute(name, value);
    }
    // Numbers between commas.
    QBFMLText& ListAttribute(const char* name, std::span<const unsigned> list);
    // The numbers of records. One that has not been written can't be named, and is left out.
    template <class Record>
    QBFMLText& Reference(const char* name, const RecordNumbers<Record>& numbers, const RefPointer<Record>& record) {
        const unsigned* number = numbers.Find(record.Get());
        return number ? Attribute(name, *number) : *this;
    }
    template <class Record>
    QBFMLText& References(const char* name, const RecordNumbers<Record>& numbers,
                          const BasicArray<RefPointer<Record>>& records);

    // Closes the start tag of an element that has nothing inside, or something.
    void EndEmpty() { Put("/>\r\n"); }
    void EndStart() { Put(">\r\n"); }
    // Closes it with text inside and writes the end tag, all on the same line.
    void EndWithText(const char* name, const String& content);
    void End(unsigned indentation, const char* name);

    // The section "Meta", if there is anything in it: every format has the same.
    void Metas(const BasicArray<StorageScene2::Meta>& metas);
    // A camera with all but its place, which each format writes in its own way.
    QBFMLText& BeginCamera(unsigned indentation, const StorageScene2::Camera& camera, unsigned number);

    const AString& Get() const { return text; }

private:
    void Put(const char* piece) { text.Append(piece, StrLen(piece)); }
    void PutNumber(unsigned value);
    void PutNumber(float value);
    void PutEscaped(const String& value);
    void BeginValue(const char* name);
    void EndValue() { text.AppendChars(1, '"'); }

    AString text;
};

template <class Record>
QBFMLText& QBFMLText::References(const char* name, const RecordNumbers<Record>& numbers,
                                 const BasicArray<RefPointer<Record>>& records) {
    BasicArray<unsigned> written;
    for (const auto& record : records)
        if (const unsigned* number = numbers.Find(record.Get()))
            written.PushBack(*number);
    return ListAttribute(name, written);
}
}
