#include "Settings/XMLParser.h"
#include <cstring>
#include <expat.h>
#include <memory>
#include <utility>

namespace PLOQ {
// Trees are destroyed and written by recursion.
static constexpr unsigned DeepestElement = 1000;

struct XMLParser::Handlers {
    // expat is written in C: no exception may pass through it. It may also call handlers once more after a stop.
    template <class Work> static void Guard(void* user, Work work) {
        XMLParser& self = *static_cast<XMLParser*>(user);
        if (self.isStopped)
            return;
        try {
            work(self);
        } catch (...) {
            self.failure = std::current_exception();
            self.Stop();
        }
    }
    static void Start(void* user, const char* name, const char** attributes) {
        Guard(user, [=](XMLParser& self) {
            if (++self.depth == 2)
                self.isInClippedSection = self.clippedSection && std::strcmp(name, self.clippedSection) == 0;
            if (self.depth <= DeepestElement)
                self.OnStart(name, attributes);
            else if (!self.isInClippedSection)
                self.Stop();
        });
    }
    static void End(void* user, const char* name) {
        Guard(user, [=](XMLParser& self) {
            if (self.depth <= DeepestElement)
                self.OnEnd(name);
            --self.depth;
        });
    }
    static void Text(void* user, const char* text, int length) {
        Guard(user, [=](XMLParser& self) {
            if (self.depth <= DeepestElement)
                self.OnCharacters(text, length);
        });
    }
};

bool XMLParser::ParseText(const AString& text) {
    // Making a parser costs as much as reading a small file, so each thread keeps one. It is away while it is in use: a
    // handler may read another file.
    using Owner = std::unique_ptr<XML_ParserStruct, decltype([](XML_Parser old) { XML_ParserFree(old); })>;
    thread_local Owner spare;
    Owner owner = std::move(spare);
    if (!owner || !XML_ParserReset(owner.get(), nullptr))
        owner.reset(XML_ParserCreate(nullptr));
    constexpr unsigned longestText = 1u << 30;
    refusal = XML_ErrorString(XML_ERROR_NO_MEMORY);
    if (!owner || text.Length() > longestText)
        return false;

    parser = owner.get();
    depth = 0;
    isStopped = false;
    XML_SetUserData(parser, this);
    XML_SetElementHandler(parser, Handlers::Start, Handlers::End);
    XML_SetCharacterDataHandler(parser, Handlers::Text);
    // All at once: between pieces expat would count lines.
    const bool isRead = XML_Parse(parser, text.Data(), static_cast<int>(text.Length()), XML_TRUE) == XML_STATUS_OK;
    if (!isRead) {
        refusal = XML_ErrorString(XML_GetErrorCode(parser));
        refusedLine = GetLine();
    }
    parser = nullptr;
    // A parser holds on to room for the longest text that it has seen.
    constexpr unsigned longestKept = 1u << 18;
    if (text.Length() <= longestKept)
        spare = std::move(owner);
    if (failure)
        std::rethrow_exception(std::exchange(failure, nullptr));
    return isRead && !isStopped;
}

void XMLParser::Stop() {
    isStopped = true;
    XML_StopParser(parser, XML_FALSE);
}

unsigned XMLParser::GetLine() const {
    if (!parser)
        return refusedLine;
#if XML_MAJOR_VERSION * 100 + XML_MINOR_VERSION >= 209
    return static_cast<unsigned>(XML_GetCurrentLineNumber64(parser));
#else
    return static_cast<unsigned>(XML_GetCurrentLineNumber(parser));
#endif
}
}
