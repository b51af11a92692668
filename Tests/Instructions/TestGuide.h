/*
 * Lets tests of building guides speak of bricks by letters and of events by short texts. A letter
 * stands for a position among the primitives of the repository, and the functions called Text turn
 * sets, bricks and events back into the same notation for comparing. The engine is made from the
 * scene when something first asks for it, which any lookup by letter does.
 */
#pragma once
#include "Instructions/BIEngine.h"
#include "Support/TestScene.h"
#include <gtest/gtest.h>
#include <string>

namespace PLOQ {
// A scene of simple bricks, called "a", "b", ... in the order in which they are added, and events as text: "|" is a
// step, and "(bc)" the substep of b and c.
struct TestGuide : TestScene {
    struct Placed {
        KnobSize size;
        KnobPlace place;
    };
    TestGuide() = default;
    TestGuide(std::initializer_list<Placed> bricks) {
        for (const auto& [size, place] : bricks)
            EXPECT_TRUE(AddBrick(size, place));
    }
    // Of 2 x 2 bricks, "a" at the bottom.
    explicit TestGuide(int towerHeight) {
        for (int layer = 0; layer < towerHeight; ++layer)
            AddBrick({2, 2}, {0, layer, 0});
    }

    // No bricks are added after the first call.
    BIEngine& GetEngine() {
        if (!engine)
            engine = std::make_unique<BIEngine>(*scene, progress);
        return *engine;
    }
    BIBrickRepository& GetRepository() { return GetEngine().repository; }

    // 'c' is the third primitive. Each letter must belong to a brick that exists, as nothing
    // checks the range.
    BIPrimitiveSet Set(std::string_view names) {
        BIPrimitiveSet set;
        for (const char name : names)
            set.insert(*std::next(GetRepository().GetPrimitives().begin(), name - 'a'));
        return set;
    }
    BIBrick& operator[](std::string_view names) { return *GetRepository().GetBrick(Set(names)); }
    BIBrick& GetModel() { return *GetRepository().GetBrick(GetRepository().GetPrimitives()); }

    BIEventList Events(std::string_view text) {
        BIEventList events;
        for (std::size_t i = 0; i < text.size(); ++i) {
            // In "|a(bc)" the bracket at 2 closes at 5, so the two letters from 3 on name the
            // substep and the loop goes on behind 5. Brackets cannot be nested.
            const std::size_t end = text[i] == '(' ? text.find(')', i) : i;
            events.PushBack(
                text[i] == '|'
                    ? BIEvent::Step()
                    : BIEvent::Brick((*this)[end == i ? text.substr(i, 1) : text.substr(i + 1, end - i - 1)]));
            i = end;
        }
        return events;
    }

    // Declared before the engine, so it is destroyed after it.
    BIProgress progress;
    std::unique_ptr<BIEngine> engine;
};

inline std::string Text(const BIPrimitiveSet& primitives) {
    std::string text;
    for (const BIBrickPrimitive* primitive : primitives)
        text += static_cast<char>('a' + primitive->GetSerial());
    return text;
}

// No brick gives an empty text, so callers may pass a null pointer.
inline std::string Text(const BIBrick* brick) {
    return !brick ? "" : brick->IsSubstep() ? "(" + Text(brick->GetPrimitives()) + ")" : Text(brick->GetPrimitives());
}

inline std::string Text(const BasicArray<BIBrick*>& bricks) {
    std::string text;
    for (const BIBrick* brick : bricks)
        text += Text(brick);
    return text;
}

inline std::string Text(BIEventSpan events) {
    std::string text;
    // A step reads "|" with or without a camera, and an event that is neither a step nor a brick
    // reads "?".
    for (const BIEvent& event : events)
        text += event.IsStep() ? "|" : event.GetBrick() ? Text(event.GetBrick()) : "?";
    return text;
}
}
