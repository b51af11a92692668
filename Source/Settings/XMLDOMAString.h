#pragma once
#include "Foundation/String.h"
#include "Settings/XMLElement.h"

namespace PLOQ {
class File;
class Path;

// An XML element whose texts are the UTF-8 bytes of the file: quicker to read than XMLDOMNode, for models and the
// catalogue.
class XMLDOMNodeAString : public XMLElement<AString, XMLDOMNodeAString> {
public:
    using XMLElement::GetAttribute;
    using XMLElement::GetText;
    // The same as a String. False, and `value` as it was, when there is no such attribute.
    template <class Name> bool GetAttribute(const Name& attributeName, String& value) const {
        AString bytes;
        if (!GetAttribute(attributeName, bytes))
            return false;
        value = Decode(bytes);
        return true;
    }
    void GetText(String& joined) const { joined = Decode(GetText()); }

private:
    static String Decode(const AString& bytes);
};

// Looks at the root element, its name and attributes, before the rest of a document is built.
class XMLDOMNodeAStringTester : public Object {
public:
    // False ends the parse, which fails.
    virtual bool Test(const XMLDOMNodeAString& root) = 0;
};

// An XML document, which is its own root element. See XMLDOM; this one can't be written.
class XMLDOMAString : public XMLDOMNodeAString {
public:
    // The tester may be null. For the section see XMLParser::SetClippedSection.
    [[nodiscard]] bool Parse(const AString& xml, XMLDOMNodeAStringTester* tester = nullptr,
                             const char* clippedSection = nullptr);
    [[nodiscard]] bool Load(const Path& path, XMLDOMNodeAStringTester* tester = nullptr);
    [[nodiscard]] bool Load(File& file, XMLDOMNodeAStringTester* tester = nullptr);
};
}
