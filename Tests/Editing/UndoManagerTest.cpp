/*
 * Checks an undo history by letting it edit a plain string, so that the state after each step can
 * be read at once. A typed letter adds a Step that erases it, and performing that Step adds
 * another that types it again, which the manager files for redo while it is undoing. Type and
 * Erase therefore call each other through the history. The fixture also watches the manager and
 * collects what it announces, so both the text and the news can be compared.
 */
#include "Editing/UndoManager.h"
#include <gtest/gtest.h>

namespace PLOQ {
namespace {
// Edits a text: the way back from each edit is the opposite edit.
class UndoManagerTest : public testing::Test, public UndoManagerObserver {
protected:
    struct Step : UndoAction {
        explicit Step(std::function<void()> opposite) : perform(std::move(opposite)) {}
        void Perform() override { perform(); }
        std::function<void()> perform;
    };

    void SetUp() override { SetSubject(history.Get()); }
    void OnCanUndoChanged(bool can) override { news += can ? "+undo " : "-undo "; }
    void OnCanRedoChanged(bool can) override { news += can ? "+redo " : "-redo "; }
    void OnAtSavedStepChanged(bool isThere) override { toldAtSavedStep = isThere; }
    std::string TakeNews() { return std::exchange(news, {}); }

    void Type(const std::string& letters) {
        for (const char letter : letters) {
            text += letter;
            history->Add(new Step([this] { Erase(); }));
        }
    }
    void Erase() {
        // The letter is captured before pop_back takes it from the text. The text must not be
        // empty here, which holds as long as Erase runs only as the way back from a typed letter.
        history->Add(new Step([this, letter = text.back()] { Type({letter}); }));
        text.pop_back();
    }

    RefPointer<UndoManager> history{new UndoManager};
    std::string text, news;
    bool toldAtSavedStep = true;
};
}

// Undo and Redo on an empty history change and tell nothing. After that the news names only
// changes: two typed letters give one "+undo ", and the first undo gives only "+redo " because a
// can still be undone.
TEST_F(UndoManagerTest, TellsWhatCanBeUndoneAndRedone) {
    history->Undo();
    history->Redo();
    Type("ab");
    EXPECT_EQ(TakeNews(), "+undo ");
    history->Undo();
    EXPECT_EQ(text + " " + TakeNews(), "a +redo ");
    history->Redo();
    EXPECT_EQ(text + " " + TakeNews(), "ab -redo ");
    history->Undo();
    history->Undo();
    EXPECT_EQ(text + TakeNews(), "+redo -undo ");
    Type("c");
    EXPECT_EQ(TakeNews(), "+undo -redo ");
    history->Clear();
    // Clear is the exception and tells both again, though nothing was left to clear.
    history->Clear();
    EXPECT_EQ(TakeNews(), "-undo -redo -undo -redo ");
}

TEST_F(UndoManagerTest, NestedGroupsAreOneStep) {
    Type("a");
    history->BeginGroup();
    Type("b");
    history->BeginGroup();
    Type("cd");
    history->EndGroup();
    Type("e");
    history->EndGroup();
    Type("f");
    // The history is a, the group and f. The second round finds out whether the group is still one
    // step after it has been undone and redone.
    for (int round = 0; round < 2; ++round) {
        history->Undo();
        TakeNews();
        history->Undo();
        EXPECT_EQ(text, "a");
        EXPECT_EQ(TakeNews(), "") << "the steps inside are nobody's business";
        history->Redo();
        EXPECT_EQ(text, "abcde");
        history->Redo();
        EXPECT_FALSE(history->CanRedo());
    }
}

// The commands ask whenever the scene changes, and keep the answer until they are told of another.
TEST_F(UndoManagerTest, AnswersForTheWholeHistoryWhileAGroupIsPerformed) {
    bool couldUndo = false, couldRedo = false;
    Type("a");
    history->BeginGroup();
    // This Step adds no opposite, so the redo it reports can only be the b undone before it, and
    // the undo is the a below the group.
    history->Add(new Step([&] {
        couldUndo = history->CanUndo();
        couldRedo = history->CanRedo();
    }));
    history->EndGroup();
    Type("b");
    history->Undo();
    history->Undo();
    EXPECT_TRUE(couldUndo);
    EXPECT_TRUE(couldRedo);
}

TEST_F(UndoManagerTest, AnOpenGroupHasAHistoryOfItsOwn) {
    Type("a");
    history->BeginGroup();
    EXPECT_FALSE(history->CanUndo());
    EXPECT_FALSE(history->IsAtSavedStep()) << "or closing the program would not ask to save";
    Type("bcd");
    // Only d goes, and it stays gone: reverting takes back b and c, and redoing the group brings
    // "abc".
    history->Undo();
    EXPECT_EQ(text, "abc");
    history->EndGroup(UndoManager::Ending::Revert);
    EXPECT_EQ(text, "a");
    history->Redo();
    EXPECT_EQ(text, "abc");

    history->BeginGroup();
    history->EndGroup(UndoManager::Ending::Revert);
    EXPECT_EQ(text, "abc") << "an empty group reverts nothing else";
    history->Undo();
    EXPECT_EQ(text, "a");
}

TEST_F(UndoManagerTest, ClearingClosesGroups) {
    history->BeginGroup();
    Type("a");
    // The group ends here, and so the later EndGroup has nothing to revert. Clear also makes the
    // present text the saved one, so undoing b leads back to the saved step.
    history->Clear();
    Type("b");
    history->EndGroup(UndoManager::Ending::Revert);
    EXPECT_EQ(text, "ab");
    history->Undo();
    EXPECT_EQ(text, "a");
    EXPECT_TRUE(history->IsAtSavedStep());
}

TEST_F(UndoManagerTest, AWithdrawnActionIsNotPerformed) {
    const RefPointer<UndoAction> gesture(new Step([] { FAIL(); }));
    history->Add(gesture.Get());
    Type("a");
    history->Remove(gesture.Get());
    history->Undo();
    EXPECT_EQ(TakeNews(), "+undo -undo +redo ");
}

// An unfinished gesture puts the redo steps aside and does not lose them. In "abc!<<[]>>" two
// undos leave "a", the gesture comes and goes, and two redos reach the saved "abc". An edit made
// during the gesture is different: in "ab!<[c]>" c takes the place of b, and the saved step is not
// found again.
TEST_F(UndoManagerTest, FindsTheSavedStepAgainUnlessAnotherHasTakenItsPlace) {
    // Letters are typed. ! saves, < undoes, > redoes, ( and ) are the ends of a group, / is an end that reverts it; and
    // between [ and ] a gesture is under way that comes to nothing.
    const struct {
        const char *name, *keys;
        bool isSaved;
    } cases[] = {
        {"new", "", true},
        {"an edit", "ab!c", false},
        {"undone", "ab!c<", true},
        {"undone and redone, twice", "ab!c<><>", false},
        {"past the step", "ab!<", false},
        {"and back", "ab!<<>>", true},
        {"another edit in its place", "ab!<c", false},
        {"which is undone", "ab!<c<", false},
        {"and there is no way to it", "ab!<c<<>>", false},
        {"saved once more", "ab!<c!d<", true},
        {"saved between two steps back", "abc<!<>", true},
        {"saved before any edit", "!a<", true},
        {"a group after it", "a!(bc)", false},
        {"undone at once", "a!(bc)<", true},
        {"undone within", "a!(bc<<)", true},
        {"half undone within", "a!(bc<)", false},
        {"reverted", "a!(bc/", true},
        {"a group before it", "a(b(cd)e)!<>", true},
        {"a gesture", "a![", false},
        {"come to nothing", "a![]", true},
        {"given up by undo", "a![<", true},
        {"below an edit that is undone later", "a![b]<", true},
        {"below one that stands", "a![b]", false},
        {"a gesture where undo has led past it", "ab!<[]", false},
        {"and then redone", "abc!<<[]>>", true},
        {"given up by undo, and then redone", "abc!<<[<>>", true},
        {"two gestures, and then redone", "abc!<<[][]>>", true},
        {"an empty group, and then redone", "abc!<<()>>", true},
        {"a gesture below an edit", "ab!<[c]>", false},
        {"a gesture after an edit", "ab!<c[]>", false},
    };
    for (const auto& c : cases) {
        history->Clear();
        text.clear();
        std::string saved;
        RefPointer<UndoAction> gesture;
        for (const char key : std::string(c.keys)) {
            switch (key) {
            case '!': history->MarkSaved(), saved = text; break;
            case '<': history->Undo(); break;
            case '>': history->Redo(); break;
            case '(': history->BeginGroup(); break;
            case ')': history->EndGroup(); break;
            case '/': history->EndGroup(UndoManager::Ending::Revert); break;
            case '[': history->Add((gesture = new Step([] {})).Get()); break;
            case ']': history->Remove(gesture.Get()); break;
            default: Type({key});
            }
            EXPECT_EQ(toldAtSavedStep, history->IsAtSavedStep()) << c.name << ": at " << key;
            // The rule holds in one direction only. After "a![" the text is still the saved "a",
            // but the open gesture keeps the history from being at the saved step.
            EXPECT_TRUE(text == saved || !history->IsAtSavedStep()) << c.name << ": at " << key;
        }
        EXPECT_EQ(history->IsAtSavedStep(), c.isSaved) << c.name;
    }
}
}
