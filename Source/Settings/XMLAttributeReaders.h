#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Containers.h"
#include "Foundation/Matrix3D.h"
#include "Foundation/RefPointer.h"
#include "Foundation/Version.h"
#include "Settings/XMLDOMAString.h"

namespace PLOQ {
// How the program's XML files store numbers, lists and placements in attributes. The rules are the same for every file:
// without the attribute, or with an empty one, the output stays as it was and the answer is false; a value that is no
// number is stored as 0 and answered with false as well.
bool ReadIntAttribute(const char* name, const XMLDOMNodeAString& element, unsigned& value);
bool ReadFloatAttribute(const char* name, const XMLDOMNodeAString& element, float& value);
bool ReadBoolAttribute(const char* name, const XMLDOMNodeAString& element, bool& value);

// Appends numbers that stand between commas after `leadingZeros` zeros. No attribute, or an empty one, is no error.
bool ReadIdList(const char* name, const XMLDOMNodeAString& element, BasicArray<unsigned>& list, unsigned leadingZeros);

// Three numbers in one attribute, or in three whose names end in x, y and z.
void ReadVector3(const char* name, const XMLDOMNodeAString& element, Vector3& vector);

// Twelve numbers in "transformation" (the columns of the rotation, then the translation), or "angle" in degrees, the
// axis "a" and the translation "t".
void ReadTransformation(const XMLDOMNodeAString& element, Matrix3D& transformation);

// A turn about an axis through `centre`, followed by a translation.
struct AxisAnglePlacement {
    Vector3 axis = {0, 1, 0};
    float angle = 0;
    Vector3 translation;
    Vector3 centre;
};
void MakeAxisAngleTransformation(Matrix3D& transformation, const AxisAnglePlacement& placement);

// The same as up to seven attributes of a streamed element: "angle" in degrees, "ax", "ay", "az", "tx", "ty" and "tz".
class PlacementAttributes {
public:
    // False when the attribute is none of them.
    bool Take(const char* name, const char* value);
    Matrix3D Get() const;

private:
    AxisAnglePlacement placement; // its angle still in degrees
};

bool ParseVersion(Version& version, const String& text);

// The value of the attribute, or null.
const AString* FindAttribute(const char* name, const XMLDOMNodeAString& element);

bool ParseListEntry(const char* start, const char* end, unsigned& number);
// The numbers of a list, which stand between commas: calls `take` with each one and whether it was a number. An empty
// last piece is none. True when there were only numbers.
template <class Take> bool ForEachNumber(const AString& list, Take take) {
    bool all = true;
    for (unsigned start = 0; start < list.Length();) {
        const int comma = list.FindChar(',', start);
        const unsigned end = comma < 0 ? list.Length() : static_cast<unsigned>(comma);
        unsigned number = 0;
        const bool isNumber = ParseListEntry(list.Data() + start, list.Data() + end, number);
        take(number, isNumber);
        all &= isNumber;
        start = end + 1;
    }
    return all;
}
// Appends the records that a list of numbers names. What the map doesn't know becomes null and makes the answer false.
template <class Record>
bool ReadRefList(const char* name, const XMLDOMNodeAString& element, const BasicMap<unsigned, Record*>& records,
                 BasicArray<RefPointer<Record>>& list) {
    const AString* value = FindAttribute(name, element);
    if (!value)
        return true;
    bool found = true;
    ForEachNumber(*value, [&](unsigned number, bool isNumber) {
        const auto record = isNumber ? records.find(number) : records.end();
        found &= record != records.end();
        list.PushBack(RefPointer<Record>(record != records.end() ? record->second : nullptr));
    });
    return found;
}
}
