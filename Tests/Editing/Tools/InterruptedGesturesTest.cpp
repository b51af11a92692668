/*
 * Drives the editor's tools into the middle of a gesture and interrupts them there, by another
 * tool, a save, an undo, a deletion, an ungrouping, a load, a lost mouse or the end of the editor.
 * Gestures holds a table of named gestures; Begin sets up the model and runs one of them, and
 * before keeps the model as the tool found it. The fixture's tests walk the table: interrupt, then
 * Finish to end by hand and Escape, then mostly CountSteps, which goes through the history and
 * compares the model with before. Begin has to come first, as it renews brick, tile, before and
 * the history.
 */
#include "Editing/Tools/BuyabilityTool.h"
#include "Editing/Tools/ClickPullTool.h"
#include "Editing/Tools/CloneTool.h"
#include "Editing/Tools/ConnectedSelectionTool.h"
#include "Editing/Tools/DecorationTool.h"
#include "Editing/Tools/DecorationToolControl.h"
#include "Editing/Tools/DeleteTool.h"
#include "Editing/Tools/HideTool.h"
#include "Editing/Tools/HingeAlignTool.h"
#include "Editing/Tools/HingeTool.h"
#include "Editing/Tools/MoveTool.h"
#include "Editing/Tools/SameColorAndDesignSelectionTool.h"
#include "Editing/Tools/SameColorSelectionTool.h"
#include "Editing/Tools/SameShapeSelectionTool.h"
#include "Editing/Tools/StringPullTool.h"
#include "Editing/Tools/SurfaceColorPickerTool.h"
#include "Editing/Tools/SurfacePaintBucketTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestPosing.h"
#include <QImage>

namespace PLOQ {
namespace {
// The tests turn this into a step count. A gesture that is merely ended has to leave exactly 0 or
// 1 steps; after an undo the bound is turned round, see UndoGivesTheGestureUp.
enum class Leaves { Nothing, OneStep };

// Every tool in the middle of what it does. The model is a ground plate with a group of a brick and a tile, and
// whatever the gesture adds.
class Gestures : public TestPosing {
public:
    struct Gesture {
        const char* name;
        // In the history, when the tool is left.
        Leaves leaves;
        // False when it hasn't come as far as its name says.
        std::function<bool()> begin;
    };

    // The swatch has to be a created control with a material before BeginPainting gives it to the
    // paint tool.
    Gestures() {
        EXPECT_TRUE(swatch->Create(&root));
        swatch->SetMaterial(Red);
    }
    // The order matters: the history is cleared after the model is built, so that building it is
    // no step, and the snapshot is taken before the gesture starts. A failed ASSERT_TRUE returns
    // from here only; the caller still interrupts and finishes, and the test is marked as failed.
    void Begin(const Gesture& gesture) {
        control->GetDocument().ClearScene();
        PassTime(0);
        Put(Ground, {});
        // Set anew for each gesture, because ClearScene has taken the former elements out. Some
        // gestures point brick at something else afterwards.
        brick = &GetElement(Put(Brick2x2, {0.8f, 0.16f, 9.6f}));
        tile = &GetElement(Put(Tile2x2, {9.6f, 0.16f, 9.6f}));
        // UngroupingLeavesAWayBack takes the first group of the scene, so there has to be one.
        groups.AddGroup(nullptr, {brick->GetPart(), tile->GetPart()});
        history->Clear();
        LookAt({5, 1, 5}, {6, 26, 22});
        before.emplace(scene);
        ASSERT_TRUE(gesture.begin());
    }

    // The comma expressions run their steps from left to right and return the last value, which
    // says whether the gesture has come about. The lambdas reach the members through this, so
    // those declared further down are read only when begin is called, after construction.
    const std::vector<Gesture> all{
        {"a brick of the palette in hand", Leaves::Nothing, [&] { return Take(Brick2x4), IsReadyToDrop(); }},
        {"a model in hand", Leaves::Nothing,
         [&] { return LoadIntoHand(), placing->LoadFinished(), placing->IsCarrying(); }},
        {"a model on its way into the hand", Leaves::Nothing, [&] { return LoadIntoHand(); }},
        {"a lifted brick in hand", Leaves::Nothing, [&] { return PressAndMove(*brick), IsReadyToDrop(); }},
        {"a clone in hand", Leaves::Nothing,
         [&] { return Choose<CloneTool>(), Click(FindPixel(*brick)), IsReadyToDrop(); }},
        {"select, pressed", Leaves::Nothing, [&] { return PressOn(*brick); }},
        {"select connected, pressed", Leaves::Nothing,
         [&] { return Choose<ConnectedSelectionTool>(), PressOn(*brick); }},
        {"select a colour, pressed", Leaves::Nothing,
         [&] { return Choose<SameColorSelectionTool>(), PressOn(*brick); }},
        {"select a shape, pressed", Leaves::Nothing, [&] { return Choose<SameShapeSelectionTool>(), PressOn(*brick); }},
        {"select both, pressed", Leaves::Nothing,
         [&] { return Choose<SameColorAndDesignSelectionTool>(), PressOn(*brick); }},
        {"select several, band", Leaves::Nothing, [&] { return Choose<SelectionTool>(), OpenBand(); }},
        {"clone, band", Leaves::Nothing, [&] { return Choose<CloneTool>(), OpenBand(); }},
        {"hide, band", Leaves::Nothing, [&] { return Choose<HideTool>(), OpenBand(); }},
        {"delete, band", Leaves::Nothing, [&] { return Choose<DeleteTool>(), OpenBand(); }},
        {"paint, pressed", Leaves::Nothing, [&] { return BeginPainting(); }},
        {"pick a colour, pressed", Leaves::Nothing, [&] { return BeginPicking(); }},
        {"decorate, pop-up", Leaves::Nothing, [&] { return BeginDecorating(); }},
        {"change the look, pop-up", Leaves::Nothing, [&] { return OpenLooks(*new MaterialTool, *brick); }},
        {"make buyable, one swapped", Leaves::OneStep, [&] { return BeginSwapping(); }},
        {"move, handle held", Leaves::OneStep, [&] { return BeginMoving(); }},
        {"hinge, ring held", Leaves::OneStep, [&] { return BeginTurning(); }},
        {"align, on its way", Leaves::Nothing, [&] { return BeginAligning(); }},
        {"pull by a handle", Leaves::OneStep, [&] { return BeginPullingByHandle(); }},
        {"pull after the pointer", Leaves::Nothing, [&] { return BeginPullingAfterPointer(); }},
    };

    // As the tool found it.
    std::optional<SceneState> before;
    // What the gesture works on, and a bystander.
    PrimitiveElement *brick = nullptr, *tile = nullptr;

private:
    // Gestures that add bricks of their own do so before calling this. Clearing the history and
    // taking the snapshot again makes those bricks part of the model as the tool found it, so they
    // neither count as a step nor as a difference.
    void Use(BrickConnectSceneControlTool& tool) {
        history->Clear();
        before.emplace(scene);
        sceneManager.SetCurrentTool(&tool);
    }
    // Passes 100 in ten updates of 10, so that a pull comes forward in several steps and not in
    // one jump.
    void Wait() {
        for (int i = 0; i < 10; ++i)
            PassTime(10);
    }
    // The button stays down on return; Finish or the interrupting test releases it.
    bool PressAt(const Vector2& place) {
        MoveMouse(place);
        Press();
        return control->IsButtonPressed(LeftButton);
    }
    bool PressOn(const PrimitiveElement& element) { return PressAt(FindPixel(element)); }
    // The pixel is looked up once, before the press, as the element may leave its place with the
    // drag. The way of (8, 4) is long enough to start one, while MoveToolTest shows that (3, 3) is
    // too short for the move tool.
    void PressAndMove(const PrimitiveElement& element) {
        const Vector2 place = FindPixel(element);
        PressAt(place);
        MoveMouse(place + Vector2(8, 4));
    }
    // Grabs the handle 0.7 along its own x axis. The grabbed point is kept from before the press,
    // so the way is measured from there even if the handle moves along. The button stays down.
    void HoldHandle(const AxisHandle& handle, const Vector3& way) {
        const Vector3 grabbed = handle.transform.TransformPoint({0.7f, 0, 0});
        PressAt(ToScreen(grabbed));
        MoveMouse(ToScreen(grabbed + way));
    }

    // Carrying alone isn't enough: the cast must also find a place to connect. The point lies on
    // the ground plate, away from the brick and the tile at z = 9.6.
    bool IsReadyToDrop() {
        PointAt({5, 0.16f, 5});
        return placing->IsCarrying() && placing->GetCast().CanConnect();
    }
    // The saved model is kept in a member because loading goes on after this returns, and the
    // storage has to last until then. What comes into the hand is a copy of the whole scene.
    bool LoadIntoHand() {
        model = Save();
        return placing->StartLoad(*model);
    }
    // Looks from further away, so that a band from one corner region to the middle of the top
    // takes in bricks. The selection tells whether it did.
    bool OpenBand() {
        LookAt({5, 1, 5}, {0, 70, 50});
        PressAt({5, 760});
        MoveMouse({512, 5});
        return !selection.IsEmpty();
    }
    bool BeginPainting() {
        const RefPointer<SurfacePaintBucketTool> tool(new SurfacePaintBucketTool);
        tool->SetSwatch(swatch.Get());
        // The tool becomes the current one only if Initialise succeeds; otherwise the press is
        // skipped and the gesture counts as not begun.
        return tool->Initialise(sceneManager) && (Use(*tool), PressOn(*brick));
    }
    bool BeginPicking() {
        const RefPointer<SurfaceColorPickerTool> tool(new SurfaceColorPickerTool);
        return tool->Initialise(sceneManager) && (Use(*tool), PressOn(*brick));
    }
    bool BeginDecorating() {
        const RefPointer<DecorationTool> tool(new DecorationTool);
        EXPECT_TRUE(tool->Initialise(root, sceneManager));
        Use(*tool);
        // This gesture works on the tile. After the swap brick names it again and tile names the
        // bystander, so the deleting tests hit what they mean to.
        std::swap(brick, tile);
        Click(FindPixel(*brick));
        return tool->GetPanel().IsVisible();
    }
    // Takes over the new tool: the RefPointer holds it from here on, which is why the table can
    // pass a bare new. BeginSwapping keeps a RefPointer of its own, as it needs the panel
    // afterwards.
    bool OpenLooks(MaterialTool& newTool, const PrimitiveElement& element) {
        const RefPointer<MaterialTool> tool(&newTool);
        EXPECT_TRUE(tool->Initialise(root, sceneManager));
        Use(*tool);
        Click(FindPixel(element));
        return tool->GetPanel().IsVisible();
    }
    bool BeginSwapping() {
        constexpr unsigned wineRed = 153;
        // Done before OpenLooks, whose Use clears the history and renews the snapshot, so this
        // colouring is no step of the gesture.
        edits.SetPartsMaterial(wineRed, {brick->GetPart(), tile->GetPart()});
        const RefPointer<BuyabilityTool> tool(new BuyabilityTool);
        if (!OpenLooks(*tool, *brick))
            return false;
        Click(*tool->GetPanel().GetCells().Front());
        // Choosing a cell has to change the model without ending the tool; only then is it
        // interrupted in the middle of its work.
        return tool->IsAttached() && !before->Matches(scene);
    }
    bool BeginMoving() {
        const RefPointer<MoveTool> tool(new MoveTool(sceneManager));
        EXPECT_TRUE(tool->Initialise());
        Use(*tool);
        // A first drag, with its release, brings up the handle. The second press then holds the
        // handle and pulls it 2.4 along x, and that button stays down.
        PressAndMove(*brick);
        ReleaseButton();
        HoldHandle(tool->GetHandle(), {2.4f, 0, 0});
        return tool->IsMoving();
    }
    // It sits on a single knob, and can swing onto another.
    void PutSwingingPlate() {
        Put(1207, {4, 0.16f, 5.6f});
        Put(1207, {8, 0.16f, 5.6f});
        // From here on brick is the swinging plate. It lies at 0.48, which is 0.32 above the two
        // 1207 at 0.16.
        brick = &GetElement(Put(1105, {4.4f, 0.48f, 5.6f}, 100));
    }
    bool BeginTurning() {
        PutSwingingPlate();
        const RefPointer<HingeTool> tool(new HingeTool);
        EXPECT_TRUE(tool->Initialise(manager, sceneManager));
        Use(*tool);
        Click(FindPixel(*brick));
        if (!tool->GetJoint().IsHeld())
            return false;
        const Vector3 center = tool->GetJoint().GetCenter();
        // Both points are 2 away from the centre, since 1.2 * 1.2 + 1.6 * 1.6 = 4. The pointer
        // thus stays on one circle and turns the plate by about 37 degrees.
        PressAt(ToScreen(center + Vector3(0, 0, 2)));
        MoveMouse(ToScreen(center + Vector3(-1.2f, 0, 1.6f)));
        return !before->Matches(scene);
    }
    bool BeginAligning() {
        PutSwingingPlate();
        const RefPointer<HingeAlignTool> tool(new HingeAlignTool);
        EXPECT_TRUE(tool->Initialise(manager.GetRender()));
        Use(*tool);
        // Both points are fixed before the first click. The knob is on the second 1207, at 8 +
        // 0.4, just as the plate sits at 4 + 0.4 on the first.
        const Vector3 underside = brick->GetWorldTransform().TransformPoint({4, 0, 0}), knob(8.4f, 0.48f, 5.6f);
        // Seen from slightly below, as the underside would be hidden from above. The knob needs
        // the view from above again.
        LookAt(underside, {-8, -0.1f, -8});
        Click(ToScreen(underside));
        LookAt(knob, {2, 12, 6});
        Click(ToScreen(knob));
        // Long enough for the plate to leave its place and too short for it to arrive; the return
        // value checks both.
        PassTime(15);
        return tool->IsAligning() && !before->Matches(scene);
    }
    void ClickTheEndOfAChain(PullTool& tool) {
        // The last element of the chain becomes brick, so deleting brick later hits what is being
        // pulled. The chain is put down before Use and so belongs to the snapshot.
        brick = Put(Chain, {1.6f, 0.16f, 4}).GetPart(0).GetElements().Back().Get();
        Use(tool);
        Click(FindPixel(*brick));
    }
    bool BeginPullingByHandle() {
        const RefPointer<StringPullTool> tool(new StringPullTool);
        EXPECT_TRUE(tool->Initialise(manager.GetRender()));
        ClickTheEndOfAChain(*tool);
        if (!tool->IsPulling())
            return false;
        HoldHandle(tool->GetHandle(0), {-1.5f, 0, 0});
        // Time passes with the handle held, so that the interruption meets a chain already under
        // pull.
        Wait();
        return true;
    }
    bool BeginPullingAfterPointer() {
        const RefPointer<ClickPullTool> tool(new ClickPullTool);
        EXPECT_TRUE(tool->Initialise(sceneManager));
        ClickTheEndOfAChain(*tool);
        // No button is held here: after the click the pull follows the pointer by itself.
        MoveMouse(ToScreen({5.6f, 0.16f, 7.2f}));
        Wait();
        return tool->IsPulling();
    }

    const RefPointer<MaterialItemControl> swatch{new MaterialItemControl(manager, program.GetDatabase())};
    RefPointer<StorageScene2> model;
};
}

// Gestures is kept apart from testing::Test, so that the last test can make and destroy one by
// itself.
class InterruptedGesturesTest : public testing::Test, public Gestures {
public:
    // One editor serves the whole table, so interrupt has to end with the hand empty, usually
    // through Finish, before the next Begin.
    void ForEachGesture(const std::function<void(Leaves)>& interrupt) {
        for (const Gesture& gesture : all) {
            SCOPED_TRACE(gesture.name);
            Begin(gesture);
            interrupt(gesture.leaves);
        }
    }
    // The hand goes on as if nothing had happened, and the user ends with Escape.
    void Finish() {
        // From a lost position a small offset leads to no place in the window, so the pointer
        // comes back at a fixed one.
        MoveMouse(manager.IsMouseLost() ? Vector2(500, 400) : manager.GetMousePosition() + Vector2(9, 5));
        ReadPicture();
        ReleaseButton();
        // An interruption may have left the focus elsewhere, and Escape has to reach the scene
        // control.
        control->SetKeyboardFocus(true);
        PressKey(Key::Escape);
        EXPECT_FALSE(manager.GetModalControl() || control->IsCapturingMouse());
        EXPECT_TRUE(IsSound(scene));
    }
    // Each must change something, and together they must lead back to the model as it was, and forth again.
    int CountSteps() {
        const SceneState after(scene);
        int steps = 0;
        for (; history->CanUndo(); ++steps) {
            const SceneState last(scene);
            history->Undo();
            EXPECT_FALSE(last.Matches(scene)) << "an empty step";
        }
        EXPECT_TRUE(before->Matches(scene)) << "after " << steps << " steps back";
        EXPECT_TRUE(IsSound(scene));
        // Repeats just the steps undone above. What a test had undone earlier may still wait for
        // redo and must not come back here.
        for (int step = 0; step < steps; ++step)
            history->Redo();
        EXPECT_TRUE(after.Matches(scene)) << "after redo";
        return steps;
    }
    // An element that the gesture has lifted out of the scene can't be selected there, so
    // everything left in the scene is deleted instead.
    void Delete(const PrimitiveElement& element) {
        if (element.GetScene() == &scene)
            selection.SetSelection({element.GetPart()});
        else
            selection.SelectAll();
        edits.DeleteSelection();
    }
};

TEST_F(InterruptedGesturesTest, AnotherToolKeepsWhatIsDoneAndDropsTheRest) {
    ForEachGesture([&](Leaves leaves) {
        Choose<SelectionTool>();
        Finish();
        EXPECT_EQ(control->IsModified(), leaves == Leaves::OneStep);
        EXPECT_EQ(CountSteps(), leaves == Leaves::OneStep ? 1 : 0);
    });
}

TEST_F(InterruptedGesturesTest, WhatIsSavedIsWhatTheUserIsLeftWith) {
    ForEachGesture([&](Leaves leaves) {
        const RefPointer<StorageScene2> saved = Save();
        // Marked before the gesture ends, so that any change Finish still made would show up as a
        // modification.
        control->GetDocument().MarkSaved();
        Finish();
        EXPECT_FALSE(control->IsModified());
        EXPECT_EQ(CountSteps(), leaves == Leaves::OneStep ? 1 : 0);
        // Taken after CountSteps has redone everything and before Load replaces the scene.
        const SceneState left(scene);
        EXPECT_TRUE(Load(*saved));
        EXPECT_TRUE(left.Matches(scene));
    });
}

TEST_F(InterruptedGesturesTest, UndoGivesTheGestureUp) {
    ForEachGesture([&](Leaves leaves) {
        history->Undo();
        EXPECT_TRUE(before->Matches(scene));
        EXPECT_FALSE(history->CanUndo() || control->IsModified());
        Finish();
        // A gesture that had left its step has lost it and may not make another. One without a
        // step had nothing to undo, so the hand may still put something down, once.
        EXPECT_LE(CountSteps(), leaves == Leaves::OneStep ? 0 : 1) << "what is undone doesn't go on with the hand";
    });
}

TEST_F(InterruptedGesturesTest, DeletingABystanderLeavesAWayBack) {
    ForEachGesture([&](Leaves) {
        Delete(*tile);
        Finish();
        // One step for the deletion and one for the gesture. The main check is inside CountSteps:
        // no step is empty and all of them together lead back.
        EXPECT_LE(CountSteps(), 2);
    });
}

TEST_F(InterruptedGesturesTest, DeletingWhatItWorksOnLeavesAWayBack) {
    ForEachGesture([&](Leaves) {
        Delete(*brick);
        Finish();
        EXPECT_LE(CountSteps(), 2);
    });
}

TEST_F(InterruptedGesturesTest, UngroupingLeavesAWayBack) {
    ForEachGesture([&](Leaves) {
        groups.UnGroup(*scene.GetGroups().Front());
        Finish();
        EXPECT_LE(CountSteps(), 2);
    });
}

TEST_F(InterruptedGesturesTest, NothingOfItComesIntoAModelThatIsLoaded) {
    PlaceRow(2);
    const SceneState other(scene);
    // Saved once ahead of the loop, because Begin clears this row from the scene.
    const RefPointer<StorageScene2> file = Save();
    ForEachGesture([&](Leaves) {
        EXPECT_TRUE(Load(*file));
        Finish();
        EXPECT_TRUE(other.Matches(scene));
        EXPECT_FALSE(history->CanUndo() || history->CanRedo());
    });
}

TEST_F(InterruptedGesturesTest, ALostMouseMovesNothing) {
    ForEachGesture([&](Leaves) {
        const SceneState held(scene);
        MoveMouse(LostMousePosition);
        ReleaseButton();
        // The cast gives null for a null pointer too, so having no current tool counts as having
        // no solver.
        const bool hasSolver = manager.GetModalControl() || dynamic_cast<PullTool*>(sceneManager.GetCurrentTool());
        EXPECT_TRUE(hasSolver || held.Matches(scene)) << "only a solver goes on by itself";
        Finish();
        EXPECT_LE(CountSteps(), 1);
    });
}

TEST(InterruptedGestures, ClosingLeavesNoToolBehind) {
    // The size of the table is known only once an editor exists, so count starts at 1 and is
    // corrected in the first round.
    for (std::size_t i = 0, count = 1; i < count; ++i) {
        BrickConnectSceneManager* sceneManager = nullptr;
        {
            // A new editor for each gesture, destroyed at the end of this block while the gesture
            // is still going on.
            Gestures editor;
            count = editor.all.size();
            SCOPED_TRACE(editor.all[i].name);
            editor.Begin(editor.all[i]);
            sceneManager = &editor.sceneManager;
        }
        MainUpdater::Instance()->Update();
        EXPECT_FALSE(sceneManager->GetCurrentTool());
    }
}
}
