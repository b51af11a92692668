#pragma once
#include "Foundation/String.h"
#include "Settings/XMLElement.h"

namespace PLOQ {
class File;
class Path;

// An XML element whose texts are Strings. It can also be written.
class XMLDOMNode : public XMLElement<String, XMLDOMNode> {
public:
    // Appends the element and all in it, indented by so many tabs. False when any of them has no name.
    [[nodiscard]] bool Write(String& out, unsigned depth) const;
};

// An XML document, which is its own root element. Each one belongs to one thread at a time.
//
//     RefPointer<XMLDOM> layout(new XMLDOM);
//     if (layout->Load(path))
//         if (XMLDOMNode* control = layout->FindChild("Control")) ...
//
// Texts that can't stand in an XML file, such as control characters, are written without these.
class XMLDOM : public XMLDOMNode {
public:
    // Fills a fresh document from a text in any encoding that the text itself declares, else in UTF-8. When that fails
    // the document is empty. Elements nested more than 1,000 deep make it fail.
    [[nodiscard]] bool Parse(const AString& xml);
    [[nodiscard]] bool Load(const Path& path);
    [[nodiscard]] bool Load(File& file);

    // As UTF-8 with the XML header. On failure `xml` stays as it is.
    [[nodiscard]] bool SaveToString(AString& xml) const;
    // Replaces the content of an open file.
    [[nodiscard]] bool SaveToFile(File& file) const;
    // Writes a new file and puts it in the place of the old one, which stays whole when anything fails.
    [[nodiscard]] bool Save(const Path& path) const;
};
}
