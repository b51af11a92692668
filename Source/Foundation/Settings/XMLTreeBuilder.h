#pragma once
#include "Foundation/AString.h"
#include "Foundation/TextConversion.h"
#include <exception>
#include <expat.h>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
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
        // The longest text fits an int.
        if (XML_Parse(parser, xml.Data(), static_cast<int>(xml.Length()), XML_TRUE) == XML_STATUS_OK)
            return true;
        document.Clear();
        if (failure)
            std::rethrow_exception(failure);
        return false;
    }

protected:
    // The root element has its name and attributes, but nothing in it yet.
    virtual bool IsWelcome(const Node&) { return true; }

private:
    struct OpenElement {
        Node* node;
        std::size_t textStart; // in `characters`
    };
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
        Guard(builder, [&](XMLTreeBuilder& self) { self.characters.append(bytes, static_cast<std::size_t>(count)); });
    }
    // No exception may cross expat: it waits until the parser has returned.
    template <class Work> static void Guard(void* builder, const Work& work) {
        XMLTreeBuilder& self = *static_cast<XMLTreeBuilder*>(builder);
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
        node->name = GetName(name);
        unsigned count = 0;
        while (attributes[2 * count])
            ++count;
        node->attributes.Reserve(count);
        for (; *attributes; attributes += 2) {
            node->attributes.PushBack({GetName(attributes[0]), Text()});
            DecodeXMLText(attributes[1], StrLen(attributes[1]), node->attributes.Back().second);
        }
        if ((open.empty() && !IsWelcome(*node)) || open.size() == DeepestNesting)
            Stop();
        open.push_back({node, characters.size()});
    }

    void End() {
        const OpenElement& element = open.back();
        std::string_view rest = std::string_view(characters).substr(element.textStart);
        while (!rest.empty()) {
            const std::size_t length = std::min(rest.find('\n'), rest.size());
            Text line;
            DecodeXMLText(rest.data(), static_cast<unsigned>(length), line);
            line.Trim();
            if (!line.IsEmpty())
                element.node->text.PushBack(line);
            rest.remove_prefix(std::min(length + 1, rest.size()));
        }
        characters.resize(element.textStart);
        open.pop_back();
    }

    // The same few names come again and again, so they share their memory.
    const Text& GetName(const char* name) {
        auto [place, isNew] = names.try_emplace(name);
        if (isNew)
            DecodeXMLText(name, StrLen(name), place->second);
        return place->second;
    }

    Node& document;
    XML_Parser parser = nullptr;
    std::vector<OpenElement> open;
    // The text of the open elements, that of the innermost last.
    std::string characters;
    std::unordered_map<std::string, Text> names;
    std::exception_ptr failure;
};
}
