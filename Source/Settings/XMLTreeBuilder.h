#pragma once
#include "Foundation/AString.h"
#include "Foundation/TextConversion.h"
#include <exception>
#include <expat.h>
#include <memory>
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
template <class Node> class XMLTreeBuilder {
public:
    using Text = decltype(Node::name);

    explicit XMLTreeBuilder(Node& newDocument) : document(newDocument) {}
    virtual ~XMLTreeBuilder() = default;

    // When it fails the document is empty.
    bool Build(const AString& xml) {
        const std::unique_ptr<XML_ParserStruct, void (*)(XML_Parser)> owner(XML_ParserCreate(nullptr), XML_ParserFree);
        parser = owner.get();
        if (!parser)
            return false;
        XML_SetUserData(parser, this);
        XML_SetElementHandler(parser, OnStart, OnEnd);
        XML_SetCharacterDataHandler(parser, OnCharacters);
        // All at once: between pieces expat would count lines. The longest text fits an int.
        if (XML_Parse(parser, xml.Data(), static_cast<int>(xml.Length()), XML_TRUE) == XML_STATUS_OK)
            return true;
        document.Clear();
        if (failure)
            std::rethrow_exception(failure);
        OnRefused(XML_ErrorString(XML_GetErrorCode(parser)));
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
    unsigned GetLine() const { return static_cast<unsigned>(XML_GetCurrentLineNumber(parser)); }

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
    // Trees are destroyed and written by recursion.
    static constexpr std::size_t DeepestNesting = 1000;

    static void OnStart(void* builder, const char* name, const char** attributes) {
        Guard(builder, [&](XMLTreeBuilder& self) { self.Start(name, attributes); });
    }
    // Expat has checked that the name is that of the open element.
    static void OnEnd(void* builder, const char*) {
        Guard(builder, [](XMLTreeBuilder& self) { self.End(); });
    }
    static void OnCharacters(void* builder, const char* bytes, int count) {
        Guard(builder, [&](XMLTreeBuilder& self) {
            const std::string_view piece(bytes, static_cast<std::size_t>(count));
            self.characters.append(piece);
            self.OnText(*self.open.back().node, piece);
        });
    }
    // No exception may cross expat: it waits until the parser has returned. After a stop, one more call may come.
    template <class Work> static void Guard(void* builder, const Work& work) {
        XMLTreeBuilder& self = *static_cast<XMLTreeBuilder*>(builder);
        if (self.failure)
            return;
        try {
            work(self);
        } catch (...) {
            self.failure = std::current_exception();
            self.Stop();
        }
    }
    void Stop() { XML_StopParser(parser, XML_FALSE); }

    void Start(const char* name, const char** attributes) {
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
        if ((open.empty() && !IsWelcome(*node)) || open.size() == DeepestNesting)
            Stop();
        open.push_back({node, characters.size()});
    }

    void End() {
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
    XML_Parser parser = nullptr;
    std::vector<OpenElement> open;
    // The text of the open elements, that of the innermost last.
    std::string characters;
    // By their hash; a newer one takes the place of an older one.
    std::vector<KnownText> knownTexts = std::vector<KnownText>(KnownCount);
    std::exception_ptr failure;
};
}
