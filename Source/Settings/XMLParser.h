#pragma once
#include "Foundation/AString.h"
#include <exception>
#include <string_view>

struct XML_ParserStruct;

namespace PLOQ {
// Whether a text that begins so may be XML, in any encoding: a quick look at what may be very large.
bool MayBeXML(std::string_view beginning);

// The one way into expat. Whoever reads XML as it streams by derives from this; most will want ElementHandlerStack.h or
// XMLDOM.h, which stand on it.
class XMLParser {
protected:
    XMLParser() = default;
    ~XMLParser() = default;

    // False when the text is no well-formed XML, or nested beyond reason, or when a handler has stopped it. What a
    // handler throws ends the reading and is thrown again from here.
    [[nodiscard]] bool ParseText(const AString& text);
    // Inside the root's child of this name, what is nested beyond reason is passed over, and the text is still read.
    // Null for none.
    void SetClippedSection(const char* name) { clippedSection = name; }
    // For use inside handlers: none of them is called any more.
    void Stop();
    // 1 in the root element, also while it starts and ends.
    unsigned GetDepth() const { return depth; }
    // From 1: where the reading stands, or where the last text was refused.
    unsigned GetLine() const;
    // Why the last text was refused, in expat's words.
    const char* GetRefusal() const { return refusal; }

    // Attributes are names and values in turn, ended by a null.
    virtual void OnStart(const char* name, const char** attributes) = 0;
    virtual void OnEnd(const char* name) = 0;
    // A piece of the text in an element; it does not end with a 0.
    virtual void OnCharacters(const char* text, int length) = 0;

private:
    struct Handlers;

    XML_ParserStruct* parser = nullptr;
    unsigned depth = 0;
    const char* clippedSection = nullptr;
    bool isInClippedSection = false;
    bool isStopped = false;
    const char* refusal = "";
    unsigned refusedLine = 1;
    std::exception_ptr failure;
};
}
