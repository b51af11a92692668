#include "Settings/XMLParser.h"
#include <algorithm>
#include <cstring>
#include <expat.h>
#include <memory>
#include <string_view>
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

bool MayBeXML(std::string_view beginning) {
    // Marks of UTF-8 and UTF-16, and the zeros of the latter.
    constexpr std::string_view mayStandBefore(" \t\r\n\0\xEF\xBB\xBF\xFE\xFF", 10);
    const std::size_t first = beginning.find_first_not_of(mayStandBefore);
    return first == beginning.npos || beginning[first] == '<';
}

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
    // All at once: between pieces expat would count lines. But it copies a text before it looks at it, so of one that
    // it will refuse it gets the beginning.
    const unsigned beginning = std::min(text.Length(), 4096u);
    const unsigned length = MayBeXML({text.Data(), beginning}) ? text.Length() : beginning;
    const bool isRead = XML_Parse(parser, text.Data(), static_cast<int>(length), XML_TRUE) == XML_STATUS_OK;
    if (!isRead) {
        refusal = XML_ErrorString(XML_GetErrorCode(parser));
        refusedLine = GetLine();
    }
    parser = nullptr;
    // A parser holds on to room for the longest text that it has seen.
    constexpr unsigned longestKept = 1u << 18;
    if (length <= longestKept)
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
