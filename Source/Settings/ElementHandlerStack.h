#pragma once
#include "Settings/XMLParser.h"
#include <cstring>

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
template <class Reader> class ElementHandlerStack final : private XMLParser {
public:
    // Attributes are names and values in turn, ended by a null.
    using StartHandler = void (Reader::*)(const char* name, const char** attributes);
    using EndHandler = void (Reader::*)();
    // A piece of the text that lies directly in the element that opened the level; it does not end with a 0.
    using TextHandler = void (Reader::*)(const char* text, int length);

    explicit ElementHandlerStack(Reader& called) : reader(called) {}

    using XMLParser::SetClippedSection;
    // False when the text is no well-formed XML, or nested beyond reason, or when a handler has stopped it or thrown.
    bool Parse(const AString& text, StartHandler document) {
        levels.Clear();
        levels.PushBack({document, nullptr, nullptr, 0});
        try {
            return ParseText(text);
        } catch (...) {
            return false;
        }
    }

    // For use inside handlers.
    void Push(StartHandler start, EndHandler end = nullptr, TextHandler text = nullptr) {
        levels.PushBack({start, end, text, GetDepth()});
    }
    void Skip() { Push(nullptr); }
    using XMLParser::Stop;

private:
    struct Level {
        StartHandler start; // null: everything inside is skipped
        EndHandler end;
        TextHandler text;
        unsigned openedAt; // the depth of the element that opened the level; 0 for the document
    };

    void OnStart(const char* name, const char** attributes) override {
        if (const StartHandler start = levels.Back().start)
            (reader.*start)(name, attributes);
    }
    void OnEnd(const char*) override {
        // One element may have opened several levels.
        while (levels.Back().openedAt == GetDepth()) {
            if (const EndHandler end = levels.Back().end)
                (reader.*end)();
            levels.PopBack();
        }
    }
    void OnCharacters(const char* text, int length) override {
        const Level& level = levels.Back();
        if (level.text && level.openedAt == GetDepth())
            (reader.*level.text)(text, length);
    }

    Reader& reader;
    BasicArray<Level> levels;
};

inline bool Is(const char* name, const char* wanted) {
    return std::strcmp(name, wanted) == 0;
}
// Calls `take` with the name and the value of each.
template <class Take> void ForEachAttribute(const char** attributes, Take take) {
    for (; *attributes; attributes += 2)
        take(attributes[0], attributes[1]);
}
}
