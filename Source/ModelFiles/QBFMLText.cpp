/*
 * Builds an XML document piece by piece in one growing buffer. Begin opens a start tag, the
 * attribute methods add to it, and the caller then closes it with or without content; methods that
 * leave the tag open return the object, so calls can be chained. Nothing here checks that order,
 * so an attribute added after the tag is closed would land in the content.
 */
#include "ModelFiles/QBFMLText.h"
#include "Foundation/NumberText.h"
#include "Foundation/TextConversion.h"
#include <charconv>
#include <cmath>

namespace PLOQ {
// The XML declaration is put in only here, so one object serves for one document.
QBFMLText::QBFMLText() {
    Put("<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\" ?>\r\n");
}

QBFMLText& QBFMLText::Begin(unsigned indentation, const char* name) {
    text.AppendChars(indentation, ' ');
    text.AppendChars(1, '<');
    Put(name);
    return *this;
}

void QBFMLText::End(unsigned indentation, const char* name) {
    text.AppendChars(indentation, ' ');
    Put("</");
    Put(name);
    Put(">\r\n");
}

// End gets indentation 0 because blanks before the end tag would become part of the content.
void QBFMLText::EndWithText(const char* name, const String& content) {
    text.AppendChars(1, '>');
    PutEscaped(content);
    End(0, name);
}

void QBFMLText::BeginValue(const char* name) {
    text.AppendChars(1, ' ');
    Put(name);
    Put("=\"");
}

// Puts the value in as it is, without escaping, so it is for fixed words such as "hinge". The
// String overload escapes.
QBFMLText& QBFMLText::Attribute(const char* name, const char* value) {
    BeginValue(name);
    Put(value);
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::Attribute(const char* name, const String& value) {
    BeginValue(name);
    PutEscaped(value);
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::Attribute(const char* name, unsigned value) {
    BeginValue(name);
    PutNumber(value);
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::Attribute(const char* name, float value) {
    BeginValue(name);
    PutNumber(value);
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::Attribute(const char* name, const Vector3& value) {
    BeginValue(name);
    PutNumber(value.x);
    text.AppendChars(1, ',');
    PutNumber(value.y);
    text.AppendChars(1, ',');
    PutNumber(value.z);
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::Attribute(const char* name, const Matrix3D& value) {
    BeginValue(name);
    // Writes twelve of the sixteen entries: 3, 7 and 11 are skipped and the loop ends before 15,
    // so whatever stands in those four is lost.
    for (int i = 0; i < 15; ++i) {
        if (i % 4 == 3)
            continue;
        if (i != 0)
            text.AppendChars(1, ',');
        PutNumber(value.m[i]);
    }
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::ListAttribute(const char* name, std::span<const unsigned> list) {
    BeginValue(name);
    for (const unsigned& number : list) {
        // Compares addresses, not values, to find the first entry, since numbers may repeat: {7,
        // 7} has to become "7,7".
        if (&number != list.data())
            text.AppendChars(1, ',');
        PutNumber(number);
    }
    EndValue();
    return *this;
}

QBFMLText& QBFMLText::BeginCamera(unsigned indentation, const StorageScene2::Camera& camera, unsigned number) {
    Begin(indentation, "Camera")
        .Attribute("refID", number)
        .OptionalAttribute("name", camera.name)
        .Attribute("fieldOfView", camera.fieldOfView);
    if (camera.orthographic)
        Attribute("orthographic", "true");
    // A distance that is NaN fails this comparison too and is left out. The tag stays open for the
    // caller's placement.
    return camera.distance > 0.00001f ? Attribute("distance", camera.distance) : *this;
}

void QBFMLText::Metas(const BasicArray<StorageScene2::Meta>& metas) {
    if (metas.IsEmpty())
        return;
    Begin(2, "Meta").EndStart();
    for (const StorageScene2::Meta& meta : metas) {
        // Nothing without a name can stand in a file.
        if (meta.name.IsEmpty())
            continue;
        // Kept in a variable because the end tag needs the same characters again.
        const AString name = meta.name.ToUTF8();
        Begin(4, name.Data());
        for (const auto& attribute : meta.attributes)
            if (!attribute.key.IsEmpty())
                Attribute(attribute.key.ToUTF8().Data(), attribute.value);
        if (meta.text.IsEmpty())
            EndEmpty();
        else
            EndWithText(name.Data(), meta.text);
    }
    End(2, "Meta");
}

void QBFMLText::PutNumber(unsigned value) {
    // Room enough for a 32-bit number, which has ten digits at most. to_chars adds no terminating
    // zero, so the length comes from the end that it returns.
    char digits[16];
    text.Append(digits, static_cast<unsigned>(std::to_chars(digits, digits + sizeof digits, value).ptr - digits));
}

void QBFMLText::PutNumber(float value) {
    char digits[LongestNumberText];
    // "nan" is no number for any reader, and would shift those behind it.
    text.Append(digits, FormatFloat(std::isfinite(value) ? value : 0, digits));
}

// Serves element content as well as attributes, so both are escaped alike.
void QBFMLText::PutEscaped(const String& value) {
    String escaped;
    AppendEscapedAttribute(escaped, value);
    text.Append(escaped.ToUTF8());
}
}
