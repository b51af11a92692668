#pragma once
#include "Foundation/AString.h"
#include <cstring>
#include <expat.h>
#include <memory>

namespace PLOQ {
// Reads an XML file as it streams by. `Reader` has one start handler for each level of the file's grammar, which knows
// the elements that may stand there; for one with something inside, it pushes the handler of the next level:
//
//     void Reader::StartInRoot(const char* name, const char** attributes) {
//         if (Is(name, "Cameras"))     levels.Push(&Reader::StartInCameras);
//         else                         levels.Skip();       // passes over the whole element
//     }
//     levels.Parse(text, &Reader::StartDocument);
//
// A level ends with the element that opened it; its end handler runs then. An element for which nothing is pushed is a
// leaf: whatever it has inside is offered to the same level.
template <class Reader> class ElementHandlerStack {
public:
    // Attributes are names and values in turn, ended by a null.
    using StartHandler = void (Reader::*)(const char* name, const char** attributes);
    using EndHandler = void (Reader::*)();
    // A piece of the text that lies directly in the element that opened the level; it does not end with a 0.
    using TextHandler = void (Reader::*)(const char* text, int length);

    explicit ElementHandlerStack(Reader& called) : reader(called) {}

    // False when the text is no well-formed XML, or nested beyond reason, or when a handler has stopped it.
    bool Parse(const AString& text, StartHandler document);

    // For use inside handlers.
    void Push(StartHandler start, EndHandler end = nullptr, TextHandler text = nullptr) {
        levels.PushBack({start, end, text, depth});
    }
    void Skip() { Push(nullptr); }
    void Stop() {
        stopped = true;
        XML_StopParser(parser.get(), XML_FALSE);
    }

private:
    struct Level {
        StartHandler start; // null: everything inside is skipped
        EndHandler end;
        TextHandler text;
        unsigned openedAt; // the depth of the element that opened the level; 0 for the document
    };
    struct FreeParser {
        void operator()(XML_Parser old) const { XML_ParserFree(old); }
    };
    static constexpr unsigned DeepestElement = 1000;

    // expat is written in C: no exception may pass through it. It may also call handlers once more after a stop.
    template <class Work> static void Guard(void* stack, Work work) {
        ElementHandlerStack& self = *static_cast<ElementHandlerStack*>(stack);
        if (self.stopped)
            return;
        try {
            work(self);
        } catch (...) {
            self.Stop();
        }
    }
    void OnStart(const char* name, const char** attributes) {
        if (++depth > DeepestElement)
            Stop();
        else if (const StartHandler start = levels.Back().start)
            (reader.*start)(name, attributes);
    }
    void OnEnd() {
        // One element may have opened several levels.
        while (levels.Back().openedAt == depth) {
            if (const EndHandler end = levels.Back().end)
                (reader.*end)();
            levels.PopBack();
        }
        --depth;
    }
    void OnText(const char* text, int length) {
        const Level& level = levels.Back();
        if (level.text && level.openedAt == depth)
            (reader.*level.text)(text, length);
    }

    Reader& reader;
    std::unique_ptr<XML_ParserStruct, FreeParser> parser;
    BasicArray<Level> levels;
    unsigned depth = 0;
    bool stopped = false;
};

inline bool Is(const char* name, const char* wanted) {
    return std::strcmp(name, wanted) == 0;
}
// Calls `take` with the name and the value of each.
template <class Take> void ForEachAttribute(const char** attributes, Take take) {
    for (; *attributes; attributes += 2)
        take(attributes[0], attributes[1]);
}

template <class Reader> bool ElementHandlerStack<Reader>::Parse(const AString& text, StartHandler document) {
    constexpr unsigned longestText = 1u << 30;
    if (text.Length() > longestText)
        return false;
    parser.reset(XML_ParserCreate(nullptr));
    if (!parser)
        return false;
    levels.Clear();
    depth = 0;
    stopped = false;
    Push(document);
    XML_SetUserData(parser.get(), this);
    XML_SetElementHandler(
        parser.get(),
        [](void* stack, const char* name, const char** attributes) {
            Guard(stack, [&](ElementHandlerStack& self) { self.OnStart(name, attributes); });
        },
        [](void* stack, const char*) { Guard(stack, [](ElementHandlerStack& self) { self.OnEnd(); }); });
    XML_SetCharacterDataHandler(parser.get(), [](void* stack, const char* piece, int length) {
        Guard(stack, [&](ElementHandlerStack& self) { self.OnText(piece, length); });
    });
    const bool parsed =
        XML_Parse(parser.get(), text.Data(), static_cast<int>(text.Length()), XML_TRUE) == XML_STATUS_OK;
    parser.reset();
    return parsed && !stopped;
}
}
