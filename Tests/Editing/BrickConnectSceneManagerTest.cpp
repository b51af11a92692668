/*
 * Checks in which order the scene manager detaches and attaches tools, passes on input and tells
 * its observers. The tools and the observer write into one string, so a single comparison shows
 * the calls of both in their true order. TakeNotes empties the string, so each expectation covers
 * only what has happened since the last.
 */
#include "Editing/BrickConnectSceneControlTool.h"
#include "Support/Editing/TestEditor.h"
#include <gtest/gtest.h>

namespace PLOQ {
namespace {
class NotingTool : public BrickConnectSceneControlTool {
public:
    NotingTool(const char* newName, std::string& sharedNotes) : name(newName), notes(sharedNotes) {}

    void OnAttached(BrickConnectSceneControl* control) override {
        // The base class comes first here and last in OnDetached, so a tool is attached for as
        // long as it takes notes.
        BrickConnectSceneControlTool::OnAttached(control);
        notes += "+" + name + " ";
        // Calls back into the manager while its own SetCurrentTool is still attaching this tool.
        if (leavesAtOnce)
            control->GetSceneManager().SetCurrentTool(nullptr);
    }
    void OnDetached(BrickConnectSceneControl* control) override {
        notes += "-" + name + " ";
        BrickConnectSceneControlTool::OnDetached(control);
    }
    void OnMousePressed(Control&, const Vector2&, int) override { notes += name + ":press "; }
    void OnKeyPressed(Control&, Key, int, bool) override { notes += name + ":key "; }

    const std::string name;
    std::string& notes;
    bool leavesAtOnce = false;
};

struct Notes : BrickConnectSceneManagerObserver {
    void OnToolChanged(BrickConnectSceneControlTool* previous, BrickConnectSceneControlTool* current) override {
        // The cast holds because these tests give the manager no other kind of tool.
        const auto getName = [](auto* tool) { return tool ? static_cast<NotingTool*>(tool)->name : "none"; };
        text += getName(previous) + ">" + getName(current) + " ";
    }
    void OnSceneChanged(BrickConnectSceneControl*, BrickConnectSceneControl*) override { text += "control "; }
    std::string text;
};

// Notes stands before TestEditor among the bases, so `text` is made earlier and destroyed later.
// Tools can still write into it while the editor is taken down.
class BrickConnectSceneManagerTest : public testing::Test, Notes, public TestEditor {
protected:
    void SetUp() override { SetSubject(&sceneManager); }
    std::string TakeNotes() { return std::exchange(text, {}); }

    const RefPointer<NotingTool> select{new NotingTool("select", text)}, paint{new NotingTool("paint", text)};
};
}

TEST_F(BrickConnectSceneManagerTest, OnlyThePresentToolHearsTheUser) {
    paint->SetCursor(CursorId::Paint);
    sceneManager.SetDefaultTool(select.Get());
    sceneManager.SetCurrentTool(paint.Get());
    // Choosing the present tool again does nothing: the notes hold the change to paint just once.
    sceneManager.SetCurrentTool(paint.Get());
    // The old tool goes before the new one comes, and observers hear of it when both are done.
    EXPECT_EQ(TakeNotes(), "+select none>select -select +paint select>paint ");
    EXPECT_EQ(control->GetCursor(), CursorId::Paint);
    paint->ApplyCursor(CursorId::ClosedHand);
    EXPECT_EQ(control->GetCursor(), CursorId::ClosedHand);

    Click({100, 100}, RightButton);
    PressKey(Key::Escape);
    // The manager falls back to the default tool before the key arrives, so Escape is heard by
    // select and not by paint.
    EXPECT_EQ(TakeNotes(), "paint:press -paint +select paint>select select:key ");
    EXPECT_EQ(control->GetCursor(), CursorId::Pointer);
    sceneManager.SetCurrentTool(paint.Get());
    // The closed hand was only applied for the moment. A tool that comes back shows the cursor it
    // was set to.
    EXPECT_EQ(control->GetCursor(), CursorId::Paint);
}

TEST_F(BrickConnectSceneManagerTest, ObserversHearOfTheToolThatStays) {
    sceneManager.SetDefaultTool(select.Get());
    TakeNotes();
    paint->leavesAtOnce = true;
    sceneManager.SetCurrentTool(paint.Get());
    // Four calls to tools, but one to observers. They never hear of paint, which was gone before
    // the change was complete.
    EXPECT_EQ(TakeNotes(), "-select +paint -paint +select select>select ");
    EXPECT_EQ(sceneManager.GetCurrentTool(), select.Get());

    sceneManager.SetDefaultTool(paint.Get());
    sceneManager.SetCurrentTool(nullptr);
    // The default tool itself leaves at once here. Going back to it again would never end, so the
    // manager is left without a tool.
    EXPECT_EQ(TakeNotes(), "-select +paint -paint select>none ");
}

TEST_F(BrickConnectSceneManagerTest, ToolsFollowTheKeyboardToAnotherControl) {
    sceneManager.SetDefaultTool(select.Get());
    TakeNotes();
    RefPointer<BrickConnectSceneControl> second(
        new BrickConnectSceneControl(manager, sceneManager, *new UndoManager, program.GetBrickPalette()));
    ASSERT_TRUE(second->Create());
    second->SetParent(&root);
    second->SetRectangle({0, 0, 200, 200});
    second->SetKeyboardFocus(true);
    // The tool stays the same and only its control changes, so there is no note of a tool change.
    EXPECT_EQ(TakeNotes(), "-select +select control ");
    EXPECT_EQ(select->GetSceneControl(), second.Get());

    second = nullptr;
    EXPECT_EQ(TakeNotes(), "-select control ");
    // Neither the tool nor the manager keeps a pointer to the destroyed control, and the first
    // control doesn't take over by itself.
    EXPECT_FALSE(select->GetSceneControl() || sceneManager.GetSceneControl());
}
}
