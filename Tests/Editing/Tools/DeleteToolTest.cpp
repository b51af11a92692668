/*
 * Runs the tool through simulated mouse input and direct calls, expecting each way of deleting to
 * be a single undoable step, while a missed click, a drag from brick to brick or an abandoned band
 * changes neither scene nor history.
 */
#include "Editing/Tools/DeleteTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/Tools/TestTools.h"

namespace PLOQ {
class DeleteToolTest : public testing::Test, public TestTools {};

TEST_F(DeleteToolTest, EachWayOfDeletingIsOneStep) {
    const SceneEdits::Bricks row = PlaceRow(7);
    RefPointer<DeleteTool> tool;
    selection.SetSelection({row[0]->GetParts()[0], row[1]->GetParts()[0]});
    const struct {
        const char* name;
        std::function<void()> edit;
        unsigned gone, left;
    } cases[] = {
        {"choosing the tool", [&] { tool = Choose<DeleteTool>(); }, 1, 5},
        {"a click", [&] { Click(ToScreen(*row[3])); }, 3, 4},
        {"from elsewhere", [&] { tool->ApplyTo(row[2]->GetParts()); }, 2, 3},
        {"a band", [&] { Drag({5, 5}, {1000, 760}); }, 6, 0},
    };
    // The cases share one scene and run in order: seven bricks become 5, 4, 3 and 0, and the first
    // case sets the tool that the third uses.
    for (const auto& c : cases) {
        EXPECT_TRUE(CanBeUndone(*control, c.edit)) << c.name;
        EXPECT_FALSE(row[c.gone]->GetScene()) << c.name;
        EXPECT_EQ(scene.GetBricks().Size(), c.left) << c.name;
    }
}

TEST_F(DeleteToolTest, AMissADragAndABandThatIsGivenUpDeleteNothing) {
    const SceneEdits::Bricks row = PlaceRow(2);
    history->Clear();
    Choose<DeleteTool>();
    Click({5, 5});
    Drag(ToScreen(*row[0]), ToScreen(*row[1]));

    MoveMouse({5, 5});
    Press();
    MoveMouse({1000, 760});
    EXPECT_EQ(selection.GetParts().Size(), 2u);
    PressKey(Key::Escape);
    ReleaseButton();
    EXPECT_EQ(scene.GetBricks().Size(), 2u);
    EXPECT_FALSE(history->CanUndo());
}
}
