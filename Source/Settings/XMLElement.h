#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"

namespace PLOQ {
// What XMLDOMNode and XMLDOMNodeAString have in common: an element with its attributes, its child elements and its
// text. Everything may be read and changed directly. Names are compared exactly; they may be given as texts or as
// literals.
//
// Not kept are comments, processing instructions, white space around lines of text, and where text stands among the
// children.
template <class Text, class Node> class XMLElement : public Object {
public:
    // Without a name an element is unset and can't be written.
    Text name;
    // Names and values, in their order in the file.
    BasicArray<Pair<Text, Text>> attributes;
    BasicArray<RefPointer<Node>> children;
    // The text line by line, without the white space around each line and without empty lines.
    BasicArray<Text> text;

    // Replaces the value of the attribute, or adds it at the end.
    void SetAttribute(Text attributeName, Text value) {
        for (auto& attribute : attributes)
            if (attribute.first == attributeName) {
                attribute.second = std::move(value);
                return;
            }
        attributes.PushBack({std::move(attributeName), std::move(value)});
    }
    // False, and `value` as it was, when there is none.
    template <class Name> bool GetAttribute(const Name& attributeName, Text& value) const {
        for (const auto& attribute : attributes)
            if (attribute.first == attributeName) {
                value = attribute.second;
                return true;
            }
        return false;
    }
    // The first child of that name, or null. It lives as long as this element keeps it.
    template <class Name> Node* FindChild(const Name& childName) const {
        for (const auto& child : children)
            if (child->name == childName)
                return child.Get();
        return nullptr;
    }
    // The lines of text, with a line feed between them.
    Text GetText() const {
        Text joined;
        for (const Text& line : text) {
            if (&line != text.begin())
                joined.AppendChars(1, '\n');
            joined.Append(line);
        }
        return joined;
    }
    void Clear() {
        name.Clear();
        attributes.Clear();
        children.Clear();
        text.Clear();
    }
};
}
