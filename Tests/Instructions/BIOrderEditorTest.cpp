/*
 * Changes the building order at a cursor and checks the outcome as text. The text puts "^" between
 * the events already applied and those still pending, and the cursor counts events, with a camera
 * change "|" or a whole substep such as "(be)" as one each. Each reading of the state also
 * compares the bricks in the scene with those of the applied events, so an edit that left the two
 * apart would fail.
 */
#include "Instructions/BIOrderEditor.h"
#include "Support/TraceListener.h"
#include "TestGuide.h"

namespace PLOQ {
namespace {
// "b", "c" and "d" stand on "a", and "e" on "b".
struct EditedGuide : TestGuide {
    EditedGuide(const char* events, unsigned cursor)
        : TestGuide{
              {{6, 2}, {0, 0, 0}}, {{2, 2}, {0, 1, 0}}, {{2, 2}, {2, 1, 0}}, {{2, 2}, {4, 1, 0}}, {{2, 2}, {0, 2, 0}}} {
        generator.SetEvents(Events(events), cursor);
    }

    std::string GetState() const {
        EXPECT_EQ(generator.GetScene().GetPresent(), CollectEventPrimitives(generator.GetAppliedEvents()));
        return Text(generator.GetAppliedEvents()) + "^" + Text(generator.GetPendingEvents());
    }

    TraceListener trace;
    BIGenerator generator{GetEngine(), GetModel()};
    // Members are built in the order of their declaration, so the editor has to come after the
    // generator that it is given.
    BIOrderEditor editor{generator};
    BIOrderEditor::Changes changes;
};
}

TEST(BIOrderEditor, TriesEachBrickThatCouldComeInstead) {
    EditedGuide test("|abcde", 3);
    std::string tried;
    // "b" gives way to "c", then to "d", then to "c" again. "e" is passed over because it needs
    // "b" beneath it.
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(test.editor.TryAnotherBrick(test.changes));
        tried += test.GetState() + " ";
    }
    EXPECT_EQ(tried, "|ac^bde |ad^bce |ac^bde ");
    EXPECT_TRUE(test.changes[0].brick == &test["b"] && !test.changes[0].isAdded);
    EXPECT_TRUE(test.changes[1].brick == &test["c"] && test.changes[1].isAdded);

    // At 1 no brick has been placed that could be exchanged, and at 6 none is left to come
    // instead.
    for (const unsigned cursor : {1, 6}) {
        test.generator.SetEvents(test.Events("|abcde"), cursor);
        const std::string before = test.GetState();
        EXPECT_FALSE(test.editor.TryAnotherBrick(test.changes));
        EXPECT_EQ(test.GetState(), before);
    }
}

TEST(BIOrderEditor, MovesABrickToTheCursorWhereThatCanBeBuilt) {
    const struct {
        const char *name, *events;
        unsigned cursor;
        // Moving a pending brick applies it and sets the cursor behind it, while inserting leaves
        // it as the next to come. An applied brick becomes pending either way, but "b" stays put
        // while "e" stands on it.
        const char *brick, *moved, *inserted;
    } cases[] = {
        {"a later one", "|abcde", 2, "d", "|ad^bce", "|a^dbce"},
        {"an earlier one", "|abcde", 5, "c", "|abd^ce", "|abd^ce"},
        {"one that holds another", "|abecd", 5, "b", "|abec^d", "|abec^d"},
        {"at the very start", "|abcde", 0, "b", "|b^acde", "|^bacde"},
        {"out of a substep", "|a(be)cd", 4, "e", "|abc^ed", "|abc^ed"},
    };
    for (const auto& c : cases) {
        EditedGuide test(c.events, c.cursor);
        test.editor.MoveBrickToCursor(test[c.brick], test.changes);
        EXPECT_EQ(test.GetState(), c.moved) << c.name;
        // The move has changed the events, so they are set anew for the insertion.
        test.generator.SetEvents(test.Events(c.events), c.cursor);
        test.editor.InsertBrick(test[c.brick]);
        EXPECT_EQ(test.GetState(), c.inserted) << c.name;
    }
}

TEST(BIOrderEditor, TellsWhatCanBeSelected) {
    EditedGuide test("|acbed", 3);
    // The result isn't needed, but the call creates the substep that is expected below.
    test["be"];
    EXPECT_EQ(Text(test.editor.CollectSelectable()), "acbd(be)");
    // "e" can't come before "b", so it can be had just through their substep.
    EXPECT_EQ(Text(test.editor.CollectSelectable(test["e"])), "(be)");
    EXPECT_EQ(Text(test.editor.CollectSelectable(test["c"])), "c");
}
}
