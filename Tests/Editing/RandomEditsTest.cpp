/*
 * Makes random edits and keeps its own record of the history beside the real one. Edits that count
 * as a step go through Record, which stores a snapshot of the scene; Undo and Redo walk through
 * these snapshots and compare. Run picks the edits and checks the modified mark after each one,
 * and soundness and brick counts after every tenth. The random numbers start from a fixed seed.
 */
#include "Editing/BrickCounts.h"
#include "Model/ConnectionManipulator.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelContainer.h"
#include "Storage/StandardDirectories.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"
#include "Support/SceneCheck.h"
#include "Support/TemporaryFolder.h"
#include "View/QMZBrick.h"
#include <random>

// Long random series of all recorded edits. Undo and redo must lead to exactly the scenes that there were.
namespace PLOQ {
namespace {
class RandomEditsTest : public testing::Test, public TestEditor {
protected:
    void SetUp() override {
        // Snapshot 0 is the scene before the first step, so `present` and `saved` both start at 0.
        states.emplace_back(scene);
        control->GetCounts().SetBrickCountingEnabled(true);
    }
    void CheckCounts() {
        // Counted afresh from the scene, to compare with the numbers that the control keeps up to
        // date.
        std::map<const BrickPalette::Brick*, unsigned> counts;
        for (const RefPointer<Brick>& brick : scene.GetBricks())
            ++counts[QMZBrick::From(*brick).GetPaletteBrick()];
        for (const auto& [entry, count] : counts)
            EXPECT_EQ(control->GetCounts().GetBrickCount(*entry), count);
    }

    void Run(int stepCount) {
        using Test = RandomEditsTest;
        static const struct {
            const char* name;
            // How many of the 47 numbers drawn in Run lead to this edit.
            int share;
            void (Test::*edit)();
        } table[] = {
            {"insert", 10, &Test::Insert}, {"paste", 2, &Test::Paste},     {"remove", 3, &Test::Remove},
            {"move", 5, &Test::Move},      {"turn", 3, &Test::Turn},       {"paint", 2, &Test::Paint},
            {"group", 2, &Test::Group},    {"ungroup", 2, &Test::UnGroup}, {"regroup", 2, &Test::Regroup},
            {"hide", 1, &Test::Hide},      {"undo", 8, &Test::Undo},       {"redo", 6, &Test::Redo},
            {"save", 1, &Test::MarkSaved},
        };
        for (int step = 0; step < stepCount && !HasFailure(); ++step) {
            const auto* chosen = table;
            // Takes off share after share until the rest falls within one. 13 less 10 for insert
            // and 2 for paste leaves 1, which is remove. The shares must add up to 47: with fewer,
            // the loop would run past the end of the table.
            for (int share = Pick(47); share >= chosen->share;)
                share -= chosen++->share;
            SCOPED_TRACE(std::to_string(step) + ": " + chosen->name);
            (this->*chosen->edit)();
            // The model counts as unchanged whenever the history is back at the saved step, even
            // by undo or redo.
            EXPECT_EQ(control->IsModified(), present != saved);
            if (step % 10 == 0) {
                EXPECT_TRUE(IsSound(scene));
                CheckCounts();
            }
        }
    }

    // `count` must not be 0, so callers check for empty lists first.
    int Pick(unsigned count) { return static_cast<int>(random() % count); }

    // `edit` answers whether it has made a step.
    void Record(const std::function<bool()>& edit) {
        // An edit that reports no step must have left the scene exactly as it was.
        if (!edit()) {
            EXPECT_TRUE(states[present].Matches(scene)) << "a change without a step";
            return;
        }
        // The saved step is about to be cut off and can't be reached again. With 5 saved and 3
        // present, the new step becomes 4 and the old 5 is gone.
        if (saved > present)
            saved = NoStep;
        // Drops what could have been redone. With six snapshots and 3 present, 4 and 5 go and the
        // new one becomes 4.
        states.erase(states.begin() + ++present, states.end());
        states.emplace_back(scene);
    }
    void Undo() {
        // One to three steps back, or fewer when the beginning is reached.
        for (int i = Pick(3); i >= 0 && present > 0; --i) {
            history->Undo();
            ASSERT_TRUE(states[--present].Matches(scene));
        }
        EXPECT_EQ(history->CanUndo(), present > 0);
    }
    void Redo() {
        for (int i = Pick(4); i >= 0 && present + 1 < states.size(); --i) {
            history->Redo();
            ASSERT_TRUE(states[++present].Matches(scene));
        }
        EXPECT_EQ(history->CanRedo(), present + 1 < states.size());
    }

    void MarkSaved() {
        control->GetDocument().MarkSaved();
        saved = present;
    }

    SceneEdits::Parts PickParts() {
        SceneEdits::Parts parts;
        // One to three bricks. The same one can be drawn more than once, and an empty scene gives
        // none.
        for (int i = Pick(3); i >= 0 && !control->IsSceneEmpty(); --i)
            parts.Append(scene.GetBricks()[Pick(scene.GetBricks().Size())]->GetParts());
        return parts;
    }
    // Null for none.
    BrickGroup* PickGroup() {
        BrickGroup* group = nullptr;
        // Goes down the tree of groups. At each level it stops one time in four, or when there are
        // no more children.
        for (auto* list = &scene.GetGroups(); !list->IsEmpty() && Pick(4) > 0; list = &group->GetChildren())
            group = (*list)[Pick(list->Size())].Get();
        return group;
    }
    bool FindPlace(Scene& carried, Placement& placement) {
        const KnobPlace by{Pick(5) - 2, Pick(3) - 1, Pick(5) - 2};
        // A place that wouldn't move anything is refused, since no step could come of it.
        return !carried.IsEmpty() && scene.CanConnectScene(carried, by.GetTransform(), placement) &&
               placement.transform != Matrix3D::Identity();
    }

    // All within a small tower, so that most bricks have neighbours.
    void Insert() {
        const unsigned designs[] = {1001, 1002, 1004, 1007, Brick2x4, Tile2x2};
        Record([&] { return Place(designs[Pick(6)], {Pick(6), Pick(6), Pick(6), Pick(4)}) != nullptr; });
    }
    void Paste() {
        const RefPointer<Scene> carried = NewScene();
        SceneEdits::Bricks bricks;
        CollectBricksOfParts(PickParts(), bricks);
        SceneCopyMap copies;
        // The copies go into a scene of their own, so nothing has changed yet if no place is
        // found.
        scene.CopyBricksTo(bricks, *carried, copies, Scene::CopyGroups::Yes, 0);
        Placement placement;
        Record([&] { return FindPlace(*carried, placement) && (edits.InsertScene(*carried, placement), true); });
    }
    void Remove() {
        selection.SetSelection(PickParts());
        Record([&] { return !selection.IsEmpty() && (edits.DeleteSelection(), true); });
    }
    void Move() {
        const RefPointer<Scene> carried = NewScene();
        // The parts leave the scene before Record is called. If they don't fit, ReturnParts must
        // put them all back, which Record proves by comparing with the last snapshot.
        edits.LiftParts(PickParts(), *carried);
        Record([&] {
            Placement placement;
            const bool fits = FindPlace(*carried, placement);
            fits ? edits.PlaceScene(*carried, placement, SceneEdits::Origin::Lifted) : edits.ReturnParts(*carried);
            return fits;
        });
    }
    void Turn() {
        const SceneEdits::Parts parts = PickParts();
        if (parts.IsEmpty())
            return;
        Scene::Poses before;
        scene.GetAllElementPoses(before);
        RigidElement& body = *parts[0]->GetElements()[0]->GetRigidElement();
        const RefPointer<ConnectionManipulator> joint = body.CreateConnectionManipulator();
        // Turns by 90 degrees or by about 33, straight in the scene and not yet in the history.
        if (!joint || !joint->TurnHinge(joint->GetSide(body), HalfPi * (Pick(2) ? 1 : 0.37f)))
            return;
        // The turned bodies may have met other knobs, and must be joined to them before the step
        // is recorded.
        if (Placement found; scene.CanConnectRigidElements(joint->GetMovedBodies(), found))
            scene.ApplyPrimitiveConnections(found.connections);
        // The turn has already been made, so the step is recorded from the poses before it.
        Record([&] { return edits.RecordMove(before); });
    }
    void Paint() {
        const SceneEdits::Parts parts = PickParts();
        // Painting parts in the colour they already have counts as a step too; only an empty
        // choice doesn't.
        Record([&] { return edits.SetPartsMaterial(Pick(2) ? Blue : Yellow, parts), !parts.IsEmpty(); });
    }
    void Group() {
        Record([&] { return groups.AddGroup(PickGroup(), PickParts()) != nullptr; });
    }
    void UnGroup() {
        if (BrickGroup* group = PickGroup())
            Record([&] { return groups.UnGroup(*group), true; });
    }
    void Regroup() {
        BrickGroup* group = PickGroup();
        if (!group)
            return;
        Pick(2) ? groups.AddPartsToGroup(*group, PickParts()) : groups.MovePartsToParentGroup(*group, PickParts());
        // These calls don't say whether anything has changed, for instance when the parts were in
        // that group already. The comparison with the last snapshot decides.
        Record([&] { return !states[present].Matches(scene); });
    }
    void Hide() {
        SceneEdits::Bricks bricks;
        CollectBricksOfParts(PickParts(), bricks);
        // Makes no step, so `states` and `present` stay as they are.
        Pick(2) ? selection.HideParts(bricks) : selection.UnhideAll();
    }

    std::mt19937 random{7};
    // After each step of the history.
    std::vector<SceneState> states;
    std::size_t present = 0;
    // The largest value there is. It never equals `present`, so the model counts as modified until
    // it is saved again.
    static constexpr std::size_t NoStep = -1;
    std::size_t saved = 0; // the step that is in the file, while the history still leads to it
};
}

TEST_F(RandomEditsTest, TheHistoryLeadsToTheScenesThatThereWere) {
    Run(10000);
    // Makes sure that there is a long history to take back.
    EXPECT_GT(present, 500u);
    while (present > 0 && !HasFailure())
        Undo();
    EXPECT_TRUE(control->IsSceneEmpty());
}

TEST_F(RandomEditsTest, SavingAndOpeningInBetweenLosesNothing) {
    const TemporaryFolder folder;
    const Path file("Random.qbf", OpenNativeDirectory(folder.GetPath().c_str()));
    for (int round = 0; round < 50 && !HasFailure(); ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        Run(200);
        String problem;
        ASSERT_TRUE(SaveModelFile(file, *Save(), {}, problem));
        ASSERT_TRUE(Open(file));
        // Comes before the reset below: the opened scene must match the last snapshot from before
        // saving.
        EXPECT_TRUE(states[present].Matches(scene));
        // Opening starts a new history, in which the opened scene is step 0 and is saved.
        states = {SceneState(scene)};
        present = saved = 0;
    }
    EXPECT_GT(scene.GetBricks().Size(), 10u);
}
}
