#pragma once
#include "Foundation/Rect.h"
#include "Scripting/AttributeReader.h"
#include "Settings/XMLElement.h"

namespace PLOQ {
// An element of a layout file, which knows where it stands and what it has been asked for. Once it is parsed, nobody
// changes it, and one thread at a time reads it.
class LayoutElement : public XMLElement<String, LayoutElement> {
public:
    // Holds the full path of the file, on each layout at the top level.
    static constexpr const char* SourceFileAttribute = "LuaScriptManagerSourceFile";

    // The root element. Null when the text is no XML, and `problem` then tells where and why.
    static RefPointer<LayoutElement> Parse(const AString& xml, const String& fileName, String& problem);

    // These answer nothing when there is no such attribute, or its value doesn't read; that leaves a line in the trace.
    std::optional<String> ReadText(const char* attribute) const;
    std::optional<bool> ReadBool(const char* attribute) const;
    std::optional<int> ReadInteger(const char* attribute) const;
    std::optional<float> ReadNumber(const char* attribute) const;
    std::optional<Vector2> ReadPair(const char* attribute) const;
    // Four numbers.
    std::optional<Rect> ReadRect(const char* attribute) const;
    // The same, but each may be "#" for that of `kept`.
    std::optional<Rect> ReadRect(const char* attribute, const Rect& kept) const;
    // The word's place in the list.
    std::optional<unsigned> ReadKeyword(const char* attribute, std::initializer_list<const char*> keywords) const;
    // For values of other forms.
    std::optional<AttributeReader> GetReader(const char* attribute) const;

    bool HasAttribute(const char* attribute) const { return ReadText(attribute).has_value(); }
    // The first child of that name, or null.
    template <class Name> LayoutElement* FindChild(const Name& childName) const {
        LayoutElement* child = XMLElement::FindChild(childName);
        if (child)
            child->isNoticed = true;
        return child;
    }

    // The text as Lua code, with so many line feeds in front that its errors name the lines of the file.
    AString GetCode() const;
    const String& GetFileName() const { return fileName; }
    unsigned GetLine() const { return line; }
    // "Scripts/Palette.xml:12"
    String GetPlace() const;

    // Tells the author, in the trace, of something that is passed over.
    void Warn(const String& problem) const;
    void WarnOfValue(const char* attribute) const;
    // For whoever is done with the element: tells, once, of each attribute and each child without attributes that
    // nobody has asked for. Mostly its name is misspelt.
    void WarnOfUnread() const;

private:
    class Builder;
    template <class Read> auto ReadWith(const char* attribute, Read read) const;
    // Answers whether that is news.
    bool NoticeAttribute(unsigned index) const;

    String fileName;
    unsigned line = 0;
    AString code;
    unsigned firstCodeLine = 0, lastCodeLine = 0;
    mutable BasicArray<bool> isAttributeNoticed; // by their places; those behind its end are not
    mutable bool isNoticed = false;
};
}
