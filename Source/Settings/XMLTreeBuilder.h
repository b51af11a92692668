#pragma once
#include "Foundation/AString.h"
#include "Foundation/TextConversion.h"
#include "Settings/XMLParser.h"
#include <string>
#include <string_view>
#include <vector>

namespace PLOQ {
inline void DecodeXMLText(const char* bytes, unsigned count, AString& out) {
    out.Assign(bytes, count);
}
inline void DecodeXMLText(const char* bytes, unsigned count, String& out) {
    out = ToWide(bytes, count, CodePageUTF8);
}

// Builds a tree of `Node`s, XMLDOMNode or XMLDOMNodeAString, while expat reads a document. One builder serves one
// parse.
template <class Node> class XMLTreeBuilder : private XMLParser {
public:
    using Text = decltype(Node::name);

    explicit XMLTreeBuilder(Node& newDocument) : document(newDocument) {}
    virtual ~XMLTreeBuilder() = default;

    using XMLParser::SetClippedSection;
    // When it fails the document is empty.
    bool Build(const AString& xml) {
        try {
            if (ParseText(xml))
                return true;
        } catch (...) {
            document.Clear();
            throw;
        }
        document.Clear();
        OnRefused(GetRefusal());
        return false;
    }

protected:
    // The root element has its name and attributes, but nothing in it yet.
    virtual bool IsWelcome(const Node&) { return true; }
    // For builders that tell places in the file. A piece of text lies directly in the element, and is in UTF-8.
    virtual void OnElement(Node&) {}
    virtual void OnText(Node&, std::string_view /*piece*/) {}
    virtual void OnRefused(const char* /*reason*/) {}
    // Where the parser stands during these three, from 1.
    using XMLParser::GetLine;

private:
    struct OpenElement {
        Node* node;
        std::size_t textStart; // in `characters`
    };
    struct KnownText {
        std::string bytes;
        Text text;
    };
    static constexpr std::size_t LongestKnown = 30, KnownCount = 256;
    static constexpr const char* Blanks = " \t\n\v\f\r";

    void OnCharacters(const char* bytes, int count) override {
        const std::string_view piece(bytes, static_cast<std::size_t>(count));
        characters.append(piece);
        OnText(*open.back().node, piece);
    }

    void OnStart(const char* name, const char** attributes) override {
        Node* node = &document;
        if (!open.empty()) {
            node = new Node;
            open.back().node->children.PushBack(node);
        }
        node->name = GetText(name);
        unsigned count = 0;
        while (attributes[2 * count])
            ++count;
        // Expat has refused names that come twice. Only a document with older attributes has any to replace; elsewhere
        // there is no need to look for them among all others.
        const bool isNew = node->attributes.IsEmpty();
        node->attributes.Reserve(count);
        for (; *attributes; attributes += 2)
            if (isNew)
                node->attributes.PushBack({GetText(attributes[0]), GetText(attributes[1])});
            else
                node->SetAttribute(GetText(attributes[0]), GetText(attributes[1]));
        OnElement(*node);
        if (open.empty() && !IsWelcome(*node))
            Stop();
        open.push_back({node, characters.size()});
    }

    // Expat has checked that the name is that of the open element.
    void OnEnd(const char*) override {
        const OpenElement& element = open.back();
        element.node->text.Clear();
        std::string_view rest = std::string_view(characters).substr(element.textStart);
        // Most of it is white space between elements. What begins here is a line with text.
        for (std::size_t start; (start = rest.find_first_not_of(Blanks)) != rest.npos;) {
            rest.remove_prefix(start);
            const std::string_view bytes = rest.substr(0, rest.find('\n'));
            Text line;
            DecodeXMLText(bytes.data(), static_cast<unsigned>(bytes.size()), line);
            line.Trim();
            // It may still have been white space of other scripts.
            if (!line.IsEmpty())
                element.node->text.PushBack(line);
            rest.remove_prefix(bytes.size());
        }
        characters.resize(element.textStart);
        open.pop_back();
    }

    // Names and short values come again and again, so they share their memory.
    Text GetText(const char* bytes) {
        const std::string_view view(bytes);
        if (view.size() > LongestKnown) {
            Text text;
            DecodeXMLText(view.data(), static_cast<unsigned>(view.size()), text);
            return text;
        }
        KnownText& known = knownTexts[std::hash<std::string_view>()(view) % KnownCount];
        if (known.bytes != view) {
            known.bytes = view;
            DecodeXMLText(view.data(), static_cast<unsigned>(view.size()), known.text);
        }
        return known.text;
    }

    Node& document;
    std::vector<OpenElement> open;
    // The text of the open elements, that of the innermost last.
    std::string characters;
    // By their hash; a newer one takes the place of an older one.
    std::vector<KnownText> knownTexts = std::vector<KnownText>(KnownCount);
};
}
