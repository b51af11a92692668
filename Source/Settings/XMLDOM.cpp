/*
 * Documents are read by collecting the whole text first and building the tree from it, and written
 * by the reverse route: Write recurses through the elements into one String, SaveToString turns
 * that into UTF-8, and both ways of saving to a file start from there.
 */
#include "Settings/XMLDOM.h"
#include "Settings/XMLTreeBuilder.h"
#include "Storage/SafeSave.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
bool XMLDOM::Parse(const AString& xml) {
    return XMLTreeBuilder<XMLDOMNode>(*this).Build(xml);
}

// When the file can't be read, Parse is not reached and the document keeps what it had.
bool XMLDOM::Load(const Path& path) {
    AString xml;
    return LoadTextFile(path, xml) && Parse(xml);
}

bool XMLDOM::Load(File& file) {
    AString xml;
    return ReadWholeFile(file, xml) && Parse(xml);
}

static void AppendAttribute(String& out, const Pair<String, String>& attribute) {
    out.AppendChars(1, ' ');
    out.Append(attribute.first);
    out.AppendAscii("=\"", 2);
    AppendEscapedAttribute(out, attribute.second);
    out.AppendChars(1, '"');
}

static void AppendEndTag(String& out, const String& name) {
    out.AppendAscii("</", 2);
    out.Append(name);
    out.AppendAscii(">\r\n", 3);
}

// On false, `out` may already hold part of the tree, so the caller has to discard it.
bool XMLDOMNode::Write(String& out, unsigned depth) const {
    if (name.IsEmpty())
        return false;
    out.AppendChars(depth, '\t');
    out.AppendChars(1, '<');
    out.Append(name);
    for (const auto& attribute : attributes)
        AppendAttribute(out, attribute);
    if (children.IsEmpty() && text.IsEmpty()) {
        out.AppendAscii("/>\r\n", 4);
        return true;
    }
    // A single line stays between its tags, as in <a>text</a>. With children or more lines, each
    // gets a line of its own, one tab deeper.
    if (children.IsEmpty() && text.Size() == 1) {
        out.AppendChars(1, '>');
        out.Append(EscapeXML(text[0]));
        AppendEndTag(out, name);
        return true;
    }
    out.AppendAscii(">\r\n", 3);
    for (const auto& child : children)
        if (!child->Write(out, depth + 1))
            return false;
    // Text goes behind the children, since the tree doesn't record where it stood. The tabs added
    // here vanish on reading, which trims each line.
    for (const String& line : text) {
        out.AppendChars(depth + 1, '\t');
        out.Append(EscapeXML(line));
        out.AppendAscii("\r\n", 2);
    }
    out.AppendChars(depth, '\t');
    AppendEndTag(out, name);
    return true;
}

bool XMLDOM::SaveToString(AString& xml) const {
    String out("<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\" ?>\r\n");
    if (!Write(out, 0))
        return false;
    xml = out.ToUTF8();
    return true;
}

bool XMLDOM::SaveToFile(File& file) const {
    AString xml;
    // The text is complete before the file is emptied, so an element without a name leaves the
    // file untouched.
    return SaveToString(xml) && file.SetSize(0) && file.Write(xml.Length(), xml.Data());
}

bool XMLDOM::Save(const Path& path) const {
    AString xml;
    return SaveToString(xml) && SaveFile(path, xml.Length(), xml.Data());
}
}
