/*
 * Puts the edits of the scene, its groups and its selection to work on a small bridge of three
 * bricks, and checks that they can be undone and redone, that edits without effect leave no step,
 * and that observers hear the right news in the right order. Moving goes through a second scene:
 * LiftParts takes parts out of the editor's scene into a carried one, and PlaceScene or
 * ReturnParts brings them back.
 */
#include "Editing/SceneEdits.h"
#include "Model/BrickGroup.h"
#include "Model/ConnectionManipulator.h"
#include "Physics/PhysicsSnapshot.h"
#include "Support/Editing/EditorNews.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"
#include "Support/IsNear.h"
#include "View/PrimitiveElementBrick.h"
#include "View/QMZBrick.h"

namespace PLOQ {
namespace {
class SceneEditsTest : public testing::Test, public TestEditor {
protected:
    // A bridge: the last brick lies on the two others.
    void SetUp() override {
        // Along x the lower bricks cover knobs 0 to 3 and 4 to 7 and the top one 2 to 5, so it
        // rests on half of each.
        left = Place(Brick2x4, {0, 0, 0});
        right = Place(Brick2x4, {4, 0, 0});
        top = Place(Brick2x4, {2, 1, 0});
    }
    // The offset counts from where the brick stands, not from the origin. CanConnectScene fills in
    // the placement, so it has to come before PlaceScene.
    void Move(Brick& brick, KnobPlace by) {
        const RefPointer<Scene> carried = NewScene();
        edits.LiftParts(brick.GetParts(), *carried);
        Placement placement;
        ASSERT_TRUE(scene.CanConnectScene(*carried, by.GetTransform(), placement));
        edits.PlaceScene(*carried, placement, SceneEdits::Origin::Lifted);
    }

    // Holds the part, and puts back what has come along.
    unsigned CountLifted(Part& held) {
        const RefPointer<Scene> carried = NewScene();
        BasicArray<RefPointer<Part>> lifted;
        edits.LiftParts({&held}, *carried);
        carried->GetParts(lifted);
        edits.ReturnParts(*carried);
        return lifted.Size();
    }

    RefPointer<Brick> left, right, top;
};
}

TEST_F(SceneEditsTest, EveryEditCanBeTakenBackAndDoneAgain) {
    RefPointer<BrickGroup> outer, inner;
    const BrickPalette::Brick& red = *QMZBrick::From(*left).GetPaletteBrick();
    const RefPointer<PrimitiveElementBrick> item(new PrimitiveElementBrick(red, {}));
    item->SetAllMaterials(Yellow);
    // The cases build on each other, because a redone edit stays in the scene: top is still blue
    // from the painting when it takes the red entry's look, and the groups made by earlier cases
    // are filled, left and taken apart by later ones. The lambdas capture outer and inner by
    // reference, as both are null until their own case has run.
    const struct {
        const char* name;
        std::function<void()> edit;
    } cases[] = {
        {"insert", [&] { Place(Brick2x4, {1, 2, 0}); }},
        {"paint", [&] { edits.SetPartsMaterial(Blue, {&left->GetPart(0), &top->GetPart(0)}); }},
        {"paint a face", [&] { edits.SetPartFaceMaterial(right->GetPart(0), Yellow, 0); }},
        {"the look of an entry", [&] { edits.ApplyPaletteBrickLook(*top, red); }},
        {"the look of a copy", [&] { edits.ApplyPaletteItemLook(*top, *item); }},
        {"move", [&] { Move(*right, {0, 0, 1}); }},
        {"group", [&] { outer = groups.AddGroup(nullptr, left->GetParts()); }},
        {"an empty group beside it", [&] { groups.AddGroup(nullptr, {}); }},
        {"a group in it", [&] { inner = groups.AddGroup(outer.Get(), top->GetParts()); }},
        {"add to a group", [&] { groups.AddPartsToGroup(*inner, {&left->GetPart(0), &right->GetPart(0)}); }},
        {"up one group", [&] { groups.MovePartsToParentGroup(*inner, left->GetParts()); }},
        {"remove from a group", [&] { edits.RemoveBrick(*top); }},
        {"ungroup", [&] { groups.UnGroup(*outer); }},
        {"cut", [&] { EXPECT_EQ(edits.CutParts(left->GetParts()).Size(), 1u); }},
        {"delete all", [&] { selection.SelectAll(), edits.DeleteSelection(); }},
    };
    for (const auto& c : cases)
        ASSERT_TRUE(CanBeUndone(*control, c.edit)) << c.name;
    EXPECT_TRUE(control->IsSceneEmpty());
}

TEST_F(SceneEditsTest, GroupsThatComeWithBricksGoWithThem) {
    const RefPointer<Scene> carried = NewScene();
    const Brick& brick = AddBrick(*carried, {.place = {0, 0, 6}}, sceneManager);
    carried->CreateBrickGroup(carried->CreateBrickGroup(nullptr, {}).Get(), brick.GetParts());
    carried->CreateBrickGroup(nullptr, {});
    EXPECT_TRUE(CanBeUndone(*control, [&] { edits.InsertScene(*carried, {}); }));
    EXPECT_EQ(scene.GetGroups().Size(), 2u);
}

TEST_F(SceneEditsTest, WhatChangesNothingLeavesNoStep) {
    const RefPointer<BrickGroup> outer = groups.AddGroup(nullptr, {});
    // Top ends up two groups deep, so adding it to outer below asks for what already holds.
    // Clearing the modified flag then also drops these set-up steps from the history.
    groups.AddGroup(outer.Get(), top->GetParts());
    control->SetModified(false);
    const SceneState before(scene);

    edits.RemoveBricks({});
    edits.InsertBricks({top});
    edits.SetSelectionMaterial(Blue);
    edits.SetPartFaceMaterial(top->GetPart(0), Red, 0);
    edits.SetPartFaceMaterial(top->GetPart(0), Blue, 7);
    groups.AddPartsToGroup(*outer, top->GetParts());
    groups.MovePartsToParentGroup(*outer, left->GetParts());
    const RefPointer<Scene> carried = NewScene();
    // Lifting does take the brick out, 3 to 2, but returning it must cancel that without a step.
    edits.LiftParts(top->GetParts(), *carried);
    EXPECT_EQ(scene.GetBricks().Size(), 2u);
    edits.ReturnParts(*carried);

    EXPECT_FALSE(control->IsModified());
    EXPECT_TRUE(before.Matches(scene));
}

TEST_F(SceneEditsTest, DoorsWindowsAndFiguresComeAlongWholeWhereverTheyAreHeld) {
    for (const unsigned design : {9021, 9022, 9023, 9031, 9032, 9033}) {
        Brick* brick = Place(design, {12, 0, 0});
        ASSERT_TRUE(brick) << design;
        // Each part is held in turn, and the lift has to bring the whole brick. The brick is
        // removed afterwards because the next design goes to the same place.
        for (const RefPointer<Part>& held : brick->GetParts())
            EXPECT_EQ(CountLifted(*held), brick->GetPartCount()) << design << " by its " << held->GetDesignID();
        edits.RemoveBrick(*brick);
    }
}

// Older versions let people take it apart, and saved it so.
TEST_F(SceneEditsTest, AFigureInPiecesCanBePutTogether) {
    Brick& figure = *Place(9031, {12, 0, 0});
    const auto isHead = [](const RefPointer<Part>& part) { return part->GetDesignID() == 4011; };
    Part& head = **std::ranges::find_if(figure.GetParts(), isHead);
    const RefPointer<Scene> carried = NewScene();
    Placement aside, back;
    aside.transform.SetTranslation({0, 0, 4});
    // MovePartsTo works on the scene directly, because LiftParts would bring the whole figure
    // along with the head.
    ASSERT_TRUE(scene.MovePartsTo({&head}, *carried));
    edits.PlaceScene(*carried, aside, SceneEdits::Origin::Lifted);
    EXPECT_EQ(CountLifted(head), 1u);
    for (const RefPointer<Part>& part : figure.GetParts())
        EXPECT_TRUE(part == &head || CountLifted(*part) == figure.GetPartCount() - 1);

    edits.LiftParts({&head}, *carried);
    // The head was set 4 aside along z, so -4 takes it home; once it connects there, holding it
    // lifts the whole figure again.
    Matrix3D home;
    home.SetTranslation({0, 0, -4});
    ASSERT_TRUE(scene.CanConnectScene(*carried, home, back));
    edits.PlaceScene(*carried, back, SceneEdits::Origin::Lifted);
    EXPECT_EQ(CountLifted(head), figure.GetPartCount());
}

TEST_F(SceneEditsTest, ObserversHearOfARemovalOnce) {
    control->SetModified(false);
    selection.SetSelection(top->GetParts());
    selection.HideParts({left});
    EditorNews news(*control);
    // Top is named twice and is also selected, and left is hidden. Each kind of news still comes
    // once, with "none" because the selection loses its only brick. After Undo left is back and no
    // longer hidden.
    edits.RemoveBricks({top, left, top});
    EXPECT_EQ(news.Take(), "modified none selection content bricks ");
    history->Undo();
    EXPECT_EQ(news.Take({"content", "unmodified"}), "content unmodified ");
    EXPECT_FALSE(left->IsHidden());
}

TEST_F(SceneEditsTest, PaintingKeepsPrintsAndRelinksTheBrick) {
    Brick& tile = *Place(Tile2x2, {2, 2, 0});
    Part& part = tile.GetPart(0);
    const unsigned print = ClockPrint;
    ASSERT_TRUE(CanBeUndone(*control, [&] { edits.SetPartDescriptions({&part}, {{{Red, Yellow}, {print, print}}}); }));
    EXPECT_EQ(part.GetDecoration(0), 0u) << "the body carries none";
    // Paint changes the colour under the print, yellow to blue at index 1, and leaves the
    // decoration itself.
    edits.SetPartsMaterial(Blue, {&part});
    EXPECT_EQ(part.GetMaterial(1), Blue);
    EXPECT_EQ(part.GetDecoration(1), print);
}

TEST_F(SceneEditsTest, ATurnedJointCanBeTurnedBack) {
    // Top covers 2 to 5 along x and 0 to 1 along z, and the arm starts at 5 and 1, so they share
    // one knob and the arm can turn about it.
    Brick& arm = *Place(Brick2x4, {5, 2, 1}); // on a single knob
    const auto turn = [&] {
        const RefPointer<ConnectionManipulator> joint = GetElement(arm).CreateConnectionManipulator();
        ASSERT_TRUE(joint);
        ASSERT_TRUE(joint->TurnHinge(joint->GetSide(*GetElement(arm).GetRigidElement()), 0.1f));
    };
    Scene::Poses poses;
    // The poses are the state before the turn. RecordMove compares the scene with them and makes
    // the step afterwards; with nothing moved it returns false.
    scene.GetAllElementPoses(poses);
    EXPECT_FALSE(edits.RecordMove(poses));
    EXPECT_TRUE(CanBeUndone(*control, [&] { turn(), edits.RecordMove(poses); }));

    const SceneState before(scene);
    const RefPointer<PhysicsSnapshot> snapshot = edits.TakePhysicsSnapshot();
    turn();
    EXPECT_TRUE(CanBeUndone(*control, [&] { edits.RestorePhysicsSnapshot(*snapshot, SceneEdits::Record::Yes); }));
    EXPECT_TRUE(before.Matches(scene));
}

TEST_F(SceneEditsTest, TheSelectionTellsItsChanges) {
    Part &a = left->GetPart(0), &b = right->GetPart(0), &c = top->GetPart(0);
    // The cases run in order on one selection. "some" and "none" mark the change from empty to
    // filled and back, while "selection" comes even when an empty one is cleared. Hiding a
    // selected part deselects it, but SelectAll takes hidden parts too.
    const struct {
        const char* name;
        std::function<void()> change;
        const char* news;
        SceneEdits::Parts parts;
    } cases[] = {
        {"nothing for nothing", [&] { selection.ClearSelection(); }, "selection ", {}},
        {"each once", [&] { selection.SetSelection({&c, &a, &c}); }, "some selection ", {&c, &a}},
        {"one more", [&] { selection.ToggleSelection(b); }, "selection ", {&c, &a, &b}},
        {"one less", [&] { selection.ToggleSelection(c); }, "selection ", {&a, &b}},
        {"hiding another", [&] { selection.HideParts({top}); }, "hidden ", {&a, &b}},
        {"hiding them", [&] { selection.HideParts({left, right}); }, "none selection hidden ", {}},
        {"all, though hidden", [&] { selection.SelectAll(); }, "some selection ", {&a, &b, &c}},
        {"showing", [&] { selection.UnhideAll(); }, "shown ", {&a, &b, &c}},
    };
    EditorNews news(*control);
    for (const auto& each : cases) {
        each.change();
        EXPECT_EQ(news.Take({"some", "none", "selection", "hidden", "shown"}), each.news) << each.name;
        EXPECT_EQ(selection.GetParts(), each.parts) << each.name;
        EXPECT_EQ(selection.Contains(c), each.parts.Contains(&c)) << each.name;
    }
    EXPECT_TRUE(selection.GetHiddenBricks().IsEmpty());
}
}
