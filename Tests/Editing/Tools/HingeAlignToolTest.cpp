/*
 * Drives an alignment from two clicks, the first on the part to be moved and the second on the
 * knob it should reach, and then lets time pass until the joints have swung there or the attempt
 * ends. The cursor tells which of the two places is awaited. While the joints move, the control is
 * modal. Success has to leave one undoable step and a sound scene, whereas failure or interruption
 * has to restore the scene exactly.
 */
#include "Editing/Tools/HingeAlignTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestPosing.h"

namespace PLOQ {
// A plate of six that swings on a single knob, high enough to be seen from below, and knobs that it may reach.
class HingeAlignToolTest : public testing::Test, public TestPosing {
public:
    HingeAlignToolTest() {
        EXPECT_TRUE(tool->Initialise(manager.GetRender()));
        sceneManager.SetCurrentTool(tool.Get());
        Put(Ground, {});
        Put(1207, {4, 0.16f, 5.6f});
        reachable = &GetElement(Put(1207, {8, 0.16f, 5.6f}));
        Put(1207, {4, 0.16f, 11.2f});
        plate = &GetElement(Put(1105, {4.4f, 0.48f, 5.6f}, 100));
    }
    void ClickTheEndOfThePlate() {
        // The point lies 4 along the plate from the knob it swings on, and is looked at from
        // slightly below because the underside is what gets clicked.
        const Vector3 underside = plate->GetWorldTransform().TransformPoint({4, 0, 0});
        LookAt(underside, {-8, -0.1f, -8});
        Click(ToScreen(underside));
        ASSERT_EQ(control->GetCursor(), CursorId::HingeAlign2);
    }
    void ClickKnob(const Vector3& knob) {
        LookAt(knob, {2, 12, 6});
        Click(ToScreen(knob));
    }
    void WaitForTheEnd() {
        // The bound of 600 rounds of 50 milliseconds, 30 seconds in all, keeps a search that never
        // ends from hanging the test.
        for (int i = 0; i < 600 && tool->IsAligning(); ++i)
            PassTime(50);
        EXPECT_FALSE(manager.GetModalControl());
    }

    const RefPointer<HingeAlignTool> tool{new HingeAlignTool};
    PrimitiveElement *plate, *reachable;
    // The plate swings about (4.4, 0.48, 5.6) and is clicked 4 from there. nearKnob is exactly 4
    // away, 8.4 - 4.4, but farKnob is 5.6 away, 11.2 - 5.6, and so out of reach.
    const Vector3 nearKnob{8.4f, 0.48f, 5.6f}, farKnob{4.4f, 0.48f, 11.2f};
};

TEST_F(HingeAlignToolTest, AFailureLeavesAllAsItWasAndTheSecondPlaceCanBeChosenAgain) {
    const SceneState before(scene);
    PassTime(0);
    ClickTheEndOfThePlate();
    ClickKnob(farKnob);
    EXPECT_EQ(manager.GetModalControl(), control.Get());
    WaitForTheEnd();
    EXPECT_TRUE(tool->HasFailed());
    EXPECT_TRUE(before.Matches(scene));
    EXPECT_FALSE(history->CanUndo());

    EXPECT_TRUE(CanBeUndone(*control, [&] {
        // Only the second place is clicked here, since the first one survives the failure.
        ClickKnob(nearKnob);
        WaitForTheEnd();
        EXPECT_FALSE(tool->HasFailed());
        EXPECT_EQ(control->GetCursor(), CursorId::HingeAlign);
    }));
    EXPECT_TRUE(plate->GetConnections().Contains(reachable));
    EXPECT_TRUE(IsSound(scene));
}

TEST_F(HingeAlignToolTest, AClickCountsWithoutAMoveOfTheMouseBefore) {
    sceneManager.SetCurrentTool(nullptr);
    LookAt(nearKnob, {2, 12, 6});
    MoveMouse(ToScreen(nearKnob));
    // The tool becomes current after the mouse has moved, so the press is the first it hears of
    // the position.
    sceneManager.SetCurrentTool(tool.Get());
    Press();
    ReleaseButton();
    EXPECT_EQ(control->GetCursor(), CursorId::HingeAlign2);
}

TEST_F(HingeAlignToolTest, OnlyWhatFitsTheFirstPlaceLightsUp) {
    Put(Brick2x2, {-4, 0, 0});
    const Vector3 ofAnotherModel(-4, 0.96f, 0),
        ofThePlate = plate->GetWorldTransform().TransformPoint({2.4f, 0.32f, 0});
    const auto lightsUp = [&](const Vector3& knob) {
        LookAt(knob, {2, 12, 6});
        // Leaving for an empty corner first makes the knob's highlight come from a fresh move.
        MoveMouse({5, 5});
        MoveMouse(ToScreen(knob));
        return !tool->GetHoverFeatures().IsEmpty();
    };
    EXPECT_TRUE(lightsUp(ofAnotherModel) && lightsUp(ofThePlate));
    ClickTheEndOfThePlate();
    EXPECT_FALSE(lightsUp(ofAnotherModel));
    EXPECT_FALSE(lightsUp(ofThePlate));
    EXPECT_TRUE(lightsUp(nearKnob));
    // A click where nothing fits gives up the first place, so the other model lights up again.
    ClickKnob({-20, 0, 0});
    EXPECT_EQ(control->GetCursor(), CursorId::HingeAlign);
    EXPECT_TRUE(lightsUp(ofAnotherModel));
}

TEST_F(HingeAlignToolTest, WhateverInterruptsItPutsTheJointsBack) {
    const RefPointer<Brick> other(&Put(Brick2x2, {-4, 0, 0}));
    const SceneState before(scene);
    const struct {
        const char* name;
        std::function<void()> interrupt;
    } cases[] = {
        {"Escape", [&] { PressKey(Key::Escape); }},
        {"undo", [&] { history->Undo(); }},
        {"saving", [&] { Save(); }},
        {"time is up", [&] { PassTime(25001); }},
        {"an edit", [&] { edits.RemoveBrick(*other), history->Undo(); }},
    };
    PassTime(0);
    // The cases share the scene, so each has to restore it for the next. Setting the tool anew
    // makes it await the first place again.
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        sceneManager.SetCurrentTool(nullptr);
        sceneManager.SetCurrentTool(tool.Get());
        ClickTheEndOfThePlate();
        ClickKnob(nearKnob);
        // A short while is enough for the joints to have moved, without which the comparison after
        // the interruption would prove nothing.
        PassTime(15);
        ASSERT_TRUE(tool->IsAligning());
        EXPECT_FALSE(before.Matches(scene));
        c.interrupt();
        EXPECT_FALSE(tool->IsAligning() || manager.GetModalControl() || history->CanUndo());
        EXPECT_TRUE(before.Matches(scene));
    }
}

// The platform stands turned by 30 degrees. Straight, it has a corner over the pillar.
TEST_F(HingeAlignToolTest, TheWholeCraneSwingsRoundToAPillar) {
    OpenSample("Crane");
    sceneManager.SetCurrentTool(tool.Get());
    Put(1014, {4, 0.16f, 12});
    Put(1001, {4, 4.96f, 12});
    Put(1001, {4, 5.92f, 12});
    Put(1101, {4, 6.88f, 12});
    PrimitiveElement& top = GetElement(Put(1101, {4, 7.2f, 12}));
    const Vector3 turntable(2, 7.52f, 10), knob(4, 7.52f, 12);
    // Seen from the turntable, the knob is at (2, 2), which is 45 degrees and about 2.83 away.
    // Adding the platform's 30 gives 75 degrees at the same distance, so the corner starts near
    // (4.73, 7.52, 10.73) and a turn of 30 degrees brings it over the knob.
    const Vector3 corner = turntable + Vector3(Sin(75 * Degree), 0, Cos(75 * Degree)) * (knob - turntable).Length();
    PassTime(0);
    EXPECT_TRUE(CanBeUndone(*control, [&] {
        LookAt(corner, {8, -3, 0});
        Click(ToScreen(corner));
        ClickKnob(knob);
        EXPECT_TRUE(tool->IsAligning());
        WaitForTheEnd();
        EXPECT_FALSE(tool->HasFailed());
    }));
    // The plate below it, and the platform.
    EXPECT_EQ(top.GetConnections().Size(), 2u);
    EXPECT_TRUE(IsSound(scene));
}
}
