/*
 * Numbers, flags, id lists and placements are read here out of attribute text. Each reader looks
 * its attribute up through FindAttribute, and the number readers hand the text to ParseNumber,
 * which moves a cursor along so that several numbers can be read in a row. Transformations come
 * either from twelve listed numbers or from an axis, an angle and a translation; the second form
 * ends in MakeAxisAngleTransformation, for whole elements as well as for attributes taken one at a
 * time.
 */
#include "Settings/XMLAttributeReaders.h"
#include "Foundation/NumberText.h"
#include <cerrno>
#include <cstring>

namespace PLOQ {
// Case matters, and the first match wins. The pointer leads into the element, so it must not be
// used after the element's attributes change.
const AString* FindAttribute(const char* name, const XMLDOMNodeAString& element) {
    for (const auto& attribute : element.attributes)
        if (std::strcmp(attribute.first.Data(), name) == 0)
            return &attribute.second;
    return nullptr;
}

// Runs a reader of numbers at `at` and leaves `at` behind what it read. What is no number stores a 0.
template <class Value, class Read> static bool ParseNumber(const char*& at, const char* end, Value& value, Read read) {
    // Empty text leaves the value alone, unlike text that is no number, which overwrites it.
    if (at >= end)
        return false;
    const char *start = at, *stop = at;
    // A successful read does not reset errno, so an old ERANGE would make a good number look out
    // of range.
    errno = 0;
    value = static_cast<Value>(read(start, end, stop));
    at = stop;
    // Characters left over behind a number are no error here; a list reader goes on from them.
    return stop != start && errno != ERANGE;
}

static bool ParseUnsigned(const char*& at, const char* end, unsigned& value) {
    return ParseNumber(at, end, value, [](const char* start, const char* textEnd, const char*& stop) {
        return ParseBits(start, textEnd, stop, 10, 32);
    });
}

static bool ParseReal(const char*& at, const char* end, float& value) {
    return ParseNumber(at, end, value, ParseRealFloat<char>);
}

// The pointer is a copy, so how far the reading got is lost; ForEachNumber finds the next entry by
// its comma instead.
bool ParseListEntry(const char* start, const char* end, unsigned& number) {
    return ParseUnsigned(start, end, number);
}

bool ReadIntAttribute(const char* name, const XMLDOMNodeAString& element, unsigned& value) {
    const AString* text = FindAttribute(name, element);
    // The null is never read: without an attribute the && below ends before the text is touched.
    const char* at = text ? text->begin() : nullptr;
    return text && ParseUnsigned(at, text->end(), value);
}

bool ReadFloatAttribute(const char* name, const XMLDOMNodeAString& element, float& value) {
    const AString* text = FindAttribute(name, element);
    const char* at = text ? text->begin() : nullptr;
    return text && ParseReal(at, text->end(), value);
}

bool ReadBoolAttribute(const char* name, const XMLDOMNodeAString& element, bool& value) {
    const AString* text = FindAttribute(name, element);
    unsigned pos = 0;
    return text && String(*text).ParseBool(pos, value);
}

bool ReadIdList(const char* name, const XMLDOMNodeAString& element, BasicArray<unsigned>& list, unsigned leadingZeros) {
    const AString* text = FindAttribute(name, element);
    if (!text || text->IsEmpty())
        return true;
    // Reached only when there is text, so a missing list gets no leading zeros either. With one
    // leading zero, "3,x,7" appends 0, 3, 0, 7 and answers false: a bad entry keeps its place, and
    // later ones don't shift.
    list.Resize(list.Size() + leadingZeros);
    return ForEachNumber(*text, [&](unsigned number, bool isNumber) { list.PushBack(isNumber ? number : 0); });
}

// Reads numbers that one character each separates. What lies beyond the end of the text keeps its value.
template <std::size_t Count> static void ReadNumbers(const AString& text, float* const (&numbers)[Count]) {
    const char* at = text.begin();
    for (float* number : numbers) {
        // The result is ignored on purpose of the layout: "1,2" read into three numbers sets two
        // and leaves the third.
        ParseReal(at, text.end(), *number);
        if (at < text.end())
            ++at;
    }
}

void ReadVector3(const char* name, const XMLDOMNodeAString& element, Vector3& vector) {
    // The joint attribute wins even when it is empty; the single ones are then not looked at.
    if (const AString* text = FindAttribute(name, element)) {
        ReadNumbers(*text, {&vector.x, &vector.y, &vector.z});
        return;
    }
    float* const components[] = {&vector.x, &vector.y, &vector.z};
    for (int i = 0; i < 3; ++i) {
        AString axisName(name);
        // For "t" this gives "tx", "ty" and "tz" in turn. Each one that is missing leaves its
        // component as it was.
        axisName.AppendChars(1, static_cast<char>('x' + i));
        ReadFloatAttribute(axisName.Data(), element, *components[i]);
    }
}

void ReadTransformation(const XMLDOMNodeAString& element, Matrix3D& transformation) {
    float* const m = transformation.m;
    if (const AString* text = FindAttribute("transformation", element)) {
        // Every fourth element is skipped, as the text has no place for it; the fixed values 0, 0,
        // 0 and 1 follow below. A list that is too short leaves the remaining elements as the
        // caller had them.
        ReadNumbers(*text, {m, m + 1, m + 2, m + 4, m + 5, m + 6, m + 8, m + 9, m + 10, m + 12, m + 13, m + 14});
        m[3] = m[7] = m[11] = 0;
        m[15] = 1;
        return;
    }
    // Starts with the axis (0, 1, 0) and no angle, so an element with only a translation yields
    // just that.
    AxisAnglePlacement placement;
    if (ReadFloatAttribute("angle", element, placement.angle))
        placement.angle = placement.angle * Pi / 180;
    ReadVector3("a", element, placement.axis);
    ReadVector3("t", element, placement.translation);
    MakeAxisAngleTransformation(transformation, placement);
}

void MakeAxisAngleTransformation(Matrix3D& transformation, const AxisAnglePlacement& placement) {
    const Vector3& axis = placement.axis;
    // An axis of length zero has no direction to turn about. Without a turn the centre makes no
    // difference, so it can be left out.
    if ((axis.x == 0 && axis.y == 0 && axis.z == 0) || placement.angle == 0)
        transformation.SetTranslation(placement.translation);
    else
        transformation.SetRotationAbout(axis, placement.translation, placement.centre, placement.angle);
}

bool PlacementAttributes::Take(const char* name, const char* value) {
    const auto axisOf = [](char letter, Vector3& vector) -> float* {
        // The letter gives the offset: 'y' - 'x' is 1, the second component. Other letters give
        // null, and so "ab" is not taken.
        return letter >= 'x' && letter <= 'z' ? vector.Data() + (letter - 'x') : nullptr;
    };
    float* target = nullptr;
    if (std::strcmp(name, "angle") == 0)
        target = &placement.angle;
    else if (std::strlen(name) == 2 && (name[0] == 'a' || name[0] == 't'))
        target = axisOf(name[1], name[0] == 'a' ? placement.axis : placement.translation);
    if (!target)
        return false;
    *target = StringToFloat(value);
    return true;
}

Matrix3D PlacementAttributes::Get() const {
    // Converts a copy, so that Get can be called repeatedly, or between calls of Take, without
    // converting the angle twice.
    AxisAnglePlacement inRadians = placement;
    inRadians.angle = placement.angle * Pi / 180;
    Matrix3D transformation;
    MakeAxisAngleTransformation(transformation, inRadians);
    return transformation;
}

bool ParseVersion(Version& version, const String& text) {
    unsigned pos = 0;
    return Version::Parse(text, pos, version);
}
}
