/*
 * Turns parts about their joints by keys, buttons, typed angles, a dial and rings drawn around the
 * joint, and compares the resulting transforms, the angle shown and the history. A click on a part
 * takes a joint in hand, and the turns that follow gather into one step until the joint is let go
 * by a click elsewhere, a change of tool or another edit. The fixture supplies the panel's
 * controls and small models, and its helpers pick, type and drag as a user would. Most tests rely
 * on the parts standing unturned at first.
 */
#include "Editing/Tools/HingeTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/IsNear.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestPosing.h"
#include <QImage>
#include <algorithm>

namespace PLOQ {
class HingeToolTest : public testing::Test, public TestPosing {
public:
    HingeToolTest() {
        EXPECT_TRUE(tool->Initialise(manager, sceneManager));
        // Each row is a minus button, a field and a plus button side by side. The rows start at y
        // = 170, 200 and 230 and are 20 high, so a click meets just one of them.
        for (int index = 0; index < 3; ++index) {
            const float y = 170 + 30 * index;
            Row& row = rows[index];
            row = {Make<ButtonControl>({.rectangle = Rect({0, y}, 20, 20), .isHitWithoutMask = true}),
                   Make<ButtonControl>({.rectangle = Rect({90, y}, 20, 20), .isHitWithoutMask = true}),
                   Make<TextInputControl>({.rectangle = Rect({25, y}, 60, 20)})};
            tool->GetPanel().SetMinusButton(index, row.minus.Get());
            tool->GetPanel().SetPlusButton(index, row.plus.Get());
            tool->GetPanel().SetTextInputControl(index, row.field.Get());
        }
        sceneManager.SetCurrentTool(tool.Get());
    }

    // A figure's origin is its waist.
    static constexpr float LegHeight = 1.76f;

    // Two plates with a hinge along x between them, which goes from -90 to 90 degrees.
    void PutHinge(float height = 0) {
        base = &GetElement(Put(3103, {0, height, 0}));
        lid = &GetElement(Put(3104, {0, height, 1.6f}));
        LookAt({0.4f, 0.16f, 0.8f}, {24, 16, 12});
    }
    // A ball on the base, its socket on the lid.
    void PutBall() {
        base = &GetElement(Put(3105, {}));
        lid = &GetElement(Put(3106, {0, 0, 2.4f}));
        LookAt({0.4f, 0.16f, 1.6f}, {24, 18, 14});
    }
    // The first of that design.
    const PrimitiveElement& FindElement(unsigned design) const {
        // A part of that design must be in the scene, as the search result is dereferenced
        // straight away.
        BasicArray<RefPointer<Part>> parts;
        scene.GetParts(parts);
        return *(*std::ranges::find(parts, design, &Part::GetDesignID))->GetElements().Front();
    }
    // Where no ring is.
    void Pick(const PrimitiveElement& element) {
        // The first click lets go of any joint in hand. Without it, a click on the same part would
        // go on to that part's next joint instead of starting afresh.
        Click({1000, 700});
        Click(FindPixel(element));
    }
    void Enter(int row, const String& text) {
        // The field is emptied first so that the typed text replaces the shown angle instead of
        // being added to it.
        rows[row].field->SetText({});
        Click(*rows[row].field);
        Type(text);
        PressKey(Key::Return);
        EXPECT_TRUE(control->HasKeyboardFocus()) << "for Ctrl+Z, Escape and the arrows";
    }
    float GetShown(int row = 0) const { return rows[row].field->GetReal(); }
    void DragRing(const Vector3& axis, float degrees) {
        TestPosing::DragRing(tool->GetJoint().GetCenter(), axis, degrees);
    }
    static testing::AssertionResult IsTurned(const PrimitiveElement& element, const Vector3& axis, float degrees) {
        // Only the rotation is compared, as the position is cleared. The angle counts from the
        // unturned world axes and not from where the last turn began, so this suits only elements
        // that were placed straight.
        Matrix3D turn, actual = element.GetWorldTransform();
        turn.SetRotation(axis, degrees * Degree);
        actual.SetPosition({});
        return IsNear(actual, turn, 0.03f);
    }

    struct Row {
        RefPointer<ButtonControl> minus, plus;
        RefPointer<TextInputControl> field;
    } rows[3];
    const RefPointer<HingeTool> tool{new HingeTool};
    PrimitiveElement *base = nullptr, *lid = nullptr;
};

TEST_F(HingeToolTest, EveryWayTurnsTheClickedPartAndTheWholeTurnIsOneStep) {
    PutHinge();
    // The centre of the dial is at (87, 82). The needle case drags from straight above it to 35
    // right and 20 up, which is atan(35 / 20), about 60 degrees clockwise.
    const Vector2 dial(15 + 72, 10 + 72);
    const struct {
        const char* name;
        // An arrow key turns by 18 degrees, left being positive, and a button by 1. Typed angles
        // are absolute, so the step before -42.25 leaves no trace, and 120 ends at the stop of 90.
        std::function<void()> turn;
        float degrees;
    } cases[] = {
        {"left arrow", [&] { PressKey(Key::Left); }, 18},
        {"right arrow twice", [&] { PressKey(Key::Right), PressKey(Key::Right); }, -36},
        {"plus, plus, minus", [&] { Click(*rows[0].plus), Click(*rows[0].plus), Click(*rows[0].minus); }, 1},
        {"typed, after a step", [&] { PressKey(Key::Left), Enter(0, "-42.25"); }, -42.25f},
        {"typed beyond the stop", [&] { Enter(0, "120"); }, 90},
        {"typed from stop to stop", [&] { Enter(0, "-90"), Enter(0, "90"); }, 90},
        {"fixed angle", [&] { Click({15 + 26, 10 + 28}); }, -45},
        {"needle", [&] { Drag(dial + Vector2(0, -40), dial + Vector2(35, -20)); }, 60},
    };
    for (PrimitiveElement* turned : {lid, base})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name);
            const PrimitiveElement& other = turned == lid ? *base : *lid;
            const Matrix3D standing = other.GetWorldTransform();
            EXPECT_TRUE(CanBeUndone(*control, [&] {
                Pick(*turned);
                c.turn();
                // The needle gets a wider tolerance because its angle comes from whole pixels of a
                // drag and is nearer 60.3 than 60.
                EXPECT_NEAR(GetShown(), c.degrees, c.degrees == 60 ? 1.5f : 0.011f);
                // The y of the turned up axis is the cosine of the angle. The arc cosine has no
                // sign, so -36 comes back as 36 and has to be compared with the absolute value.
                EXPECT_NEAR(SafeAcos(turned->GetWorldTransform().GetAxisY().y) / Degree, Abs(GetShown()), 0.05f);
                // A hinge has a single axis, so the second row stays disabled.
                EXPECT_FALSE(rows[1].plus->IsEnabled());
                // Letting go inside the edit closes the turn, so that all of its parts count as
                // one step.
                Click({1000, 700});
            }));
            EXPECT_TRUE(IsNear(other.GetWorldTransform(), standing));
            EXPECT_FALSE(rows[0].plus->IsEnabled());
            EXPECT_TRUE(rows[0].field->GetText().IsEmpty());
            // CanBeUndone leaves the edit done, so this puts the hinge straight for the next case.
            history->Undo();
        }
}

TEST_F(HingeToolTest, ThePartFollowsItsRingFromWhereverItIsSeen) {
    PutHinge();
    for (PrimitiveElement* turned : {lid, base})
        for (const Vector3& eye : {Vector3(24, 16, 12), Vector3(-28, 0.1f, 0), Vector3(0, 24, 16)})
            for (const float degrees : {-30.0f, 40.0f}) {
                // The joint's axis runs along x. The second eye looks almost along it from the far
                // end, and the third looks across it, where the ring is seen nearly edge on and is
                // hardest to follow.
                LookAt({0.4f, 0.16f, 0.8f}, eye);
                Pick(*turned);
                DragRing({1, 0, 0}, degrees);
                EXPECT_TRUE(IsTurned(*turned, {1, 0, 0}, degrees)) << eye << degrees;
                history->Undo();
                EXPECT_EQ(GetShown(), 0) << "undo leaves the joint in hand";
                EXPECT_TRUE(rows[0].field->IsEnabled());
            }
}

TEST_F(HingeToolTest, AHeldButtonRepeats) {
    PutHinge();
    Pick(*lid);
    PassTime(0);
    MoveMouse(*rows[0].plus);
    Press();
    // The first repeat comes after 750 milliseconds and the next ones every 50: 749 gives 0, 750
    // gives 1, 799 still 1, 800 gives 2 and 850 gives 3.
    for (const auto& [milliseconds, degrees] : {std::pair(749, 0), {1, 1}, {49, 1}, {1, 2}, {50, 3}}) {
        PassTime(milliseconds);
        EXPECT_EQ(GetShown(), degrees);
    }
    // The release counts as a click of its own, which makes 3 into 4. The second that passes
    // afterwards must add nothing.
    ReleaseButton();
    PassTime(1000);
    EXPECT_EQ(GetShown(), 4);
}

TEST_F(HingeToolTest, ABallTurnsAboutThreeAxes) {
    PutBall();
    for (PrimitiveElement* turned : {lid, base}) {
        Pick(*turned);
        const float typed[] = {12, -20, 15.5f};
        // Five characters are enough for each number: "12.00", "-20.0" and "15.50".
        for (int row = 0; row < 3; ++row)
            Enter(row, String(std::to_string(typed[row]).substr(0, 5).c_str()));
        for (int row = 0; row < 3; ++row)
            Click(*rows[row].plus);
        // The rows must not disturb one another: after one plus each they show 13, -19 and 16.5.
        for (int row = 0; row < 3; ++row)
            EXPECT_NEAR(GetShown(row), typed[row] + 1, 0.011f) << row;
        // One undo takes back all six changes, since the joint was never let go in between.
        history->Undo();

        for (int ring = 0; ring < 3; ++ring) {
            const Vector3 axis = tool->GetJoint().GetAxis(ring);
            DragRing(axis, 15);
            EXPECT_EQ(tool->GetCurrentAxis(), ring);
            EXPECT_TRUE(IsTurned(*turned, axis, 15)) << ring;
            // The arrow keys act on the axis of the ring dragged last: 15 - 18 leaves -3.
            PressKey(Key::Right);
            EXPECT_TRUE(IsTurned(*turned, axis, -3)) << ring;
            history->Undo();
        }
    }
    // The last ring left axis 2 current, so Tab wraps round to 0 and goes on to 1, and with Shift
    // it returns to 0 and wraps back to 2.
    for (const auto& [modifiers, axis] : {std::pair<int, int>(0, 0), {0, 1}, {ShiftModifier, 0}, {ShiftModifier, 2}}) {
        PressKey(Key::Tab, modifiers);
        EXPECT_EQ(tool->GetCurrentAxis(), axis);
    }
}

TEST_F(HingeToolTest, ATurnStopsAtWhatIsInTheWayButANamedAngleIsReached) {
    Put(Ground, {-8, 0, -8});
    Put(1207, {0, 0.16f, 0});
    // An arm on a single knob, and a thin post at 45 degrees from it.
    const PrimitiveElement& arm = GetElement(Put(1105, {0.4f, 0.48f, 0}));
    Put(1001, {3.2f, 0.16f, -2.4f});
    LookAt({}, {0, 30, 15});
    Pick(arm);
    const float start = GetShown();
    // The post lies at a positive turn about the upward y axis. The joint's own axis may point up
    // or down, and this decides which key, and later which sign, leads towards the post.
    const bool isLeftTowardsPost = tool->GetJoint().GetAxis(0).y > 0;
    // Five steps would make 90 degrees, but the arm has to stop at about 26, short of the post's
    // 45 because both have width.
    for (int i = 0; i < 5; ++i)
        PressKey(isLeftTowardsPost ? Key::Left : Key::Right);
    // The shown angle may wrap at a full turn. From 170 to -164 the difference is -334, which the
    // remainder brings back to 26.
    EXPECT_NEAR(Abs(std::remainder(GetShown() - start, 360.0f)), 26, 4);
    history->Undo();

    // The ring, in one move of the mouse to where the arm would have room again.
    const Vector3 center = tool->GetJoint().GetCenter();
    // Going from +z to +x is a quarter turn the same way as the keys, so only a check of the path
    // in between can stop the arm at the post.
    MoveMouse(ToScreen(center + Vector3(0, 0, 2)));
    Press();
    MoveMouse(ToScreen(center + Vector3(2, 0, 0)));
    ReleaseButton();
    EXPECT_NEAR(Abs(std::remainder(GetShown() - start, 360.0f)), 26, 4);

    // A typed angle is taken at its word, so the arm passes the post and ends at 90 degrees.
    Enter(0, String(std::to_string(static_cast<int>(start) + (isLeftTowardsPost ? 90 : -90)).c_str()));
    EXPECT_TRUE(IsTurned(arm, {0, 1, 0}, 90));
}

TEST_F(HingeToolTest, TheEndOfALongArmStopsAtAThinRod) {
    Put(1207, {});
    const PrimitiveElement& arm = GetElement(Put(1106, {0.4f, 0.32f, 0}));
    // Eleven plates set 3.2 apart at alternating heights, 0.32 and 0.64, overlap to form one long
    // arm.
    for (int i = 1; i < 11; ++i)
        Put(1106, {0.4f + 3.2f * i, i % 2 == 0 ? 0.32f : 0.64f, 0});
    // At a distance of 34 one step of 18 degrees carries the end nearly 11 units, far more than
    // the rod is thick, so testing only a few places on the way would miss it. One degree is about
    // 0.6 there, and the arm's edge touches that much before its middle would.
    const float reach = 34, degreesToRod = 11;
    Put(3605, {0.4f + reach * Cos(degreesToRod * Degree), -1, -reach * Sin(degreesToRod * Degree)});
    LookAt({}, {0, 30, 15});
    Pick(arm);
    const float start = GetShown();
    PressKey(tool->GetJoint().GetAxis(0).y > 0 ? Key::Left : Key::Right);
    EXPECT_NEAR(Abs(std::remainder(GetShown() - start, 360.0f)), degreesToRod - 1, 0.5f);
}

TEST_F(HingeToolTest, WhatATurnComesToIsConnectedAtItsEnd) {
    const PrimitiveElement& ground = GetElement(Put(Ground, {0, -0.16f, -4}));
    // High above the ground first, where it can be opened.
    PutHinge(4);
    LookAt({0, 4, 0}, {24, 16, 12});
    Pick(*lid);
    // The sign follows the axis so that the lid rises either way: 40 about -x is the same as -40
    // about x.
    const float open = tool->GetJoint().GetAxis(0).x < 0 ? 1 : -1;
    Enter(0, open > 0 ? "40" : "-40");
    Click({1000, 700});
    Scene::Poses lowered;
    scene.GetElementPoses({base, lid}, lowered);
    for (ElementPose& pose : lowered)
        pose.transform.Translate({0, -4, 0});
    // Base and lid come down together, so the lid hangs open just above the ground. The move is
    // kept out of the history.
    edits.ApplyTransforms(lowered, SceneEdits::Record::No);
    LookAt({}, {24, 16, 12});

    EXPECT_TRUE(CanBeUndone(*control, [&] {
        Pick(*lid);
        Enter(0, "0");
        // While the joint is in hand the lid merely lies on the ground. Putting the tool away
        // makes the connection, inside the edit so that it belongs to the same step.
        EXPECT_FALSE(ground.GetConnections().Contains(lid));
        sceneManager.SetCurrentTool(nullptr);
    }));
    EXPECT_TRUE(ground.GetConnections().Contains(lid));
    EXPECT_TRUE(IsSound(scene));
}

TEST_F(HingeToolTest, ATurnThatComesToNothingLeavesNoStep) {
    PutHinge();
    const PrimitiveElement& loose = GetElement(Put(Brick2x2, {0, 0, -4}));
    Pick(*lid);
    PressKey(Key::Left);
    // The key had turned the lid by 18 degrees, and typing 0 takes it back to where it began.
    Enter(0, "0");
    // The loose brick has no joint, so the click lets go of the hinge and the next key has nothing
    // to turn.
    Click(FindPixel(loose));
    EXPECT_FALSE(tool->GetJoint().IsHeld());
    PressKey(Key::Left);
    EXPECT_FALSE(history->CanUndo());

    Pick(*lid);
    PressKey(Key::Left);
    Enter(0, "0");
    // This time the turn is ended by an undo instead of a click.
    history->Undo();
    EXPECT_FALSE(history->CanUndo() || history->CanRedo()) << "nor does an undo leave an empty one";
}

TEST_F(HingeToolTest, AnotherEditInTheMiddleOfATurnLeavesBothInTheHistory) {
    PutHinge();
    const SceneState straight(scene);
    Pick(*lid);
    PressKey(Key::Left);
    const SceneState turned(scene);
    // The removal comes while the joint is still in hand, so the turn has to be closed as a step
    // of its own first. The first undo then brings back the lid still turned, and the second
    // straightens it.
    edits.RemoveParts({lid->GetPart()});
    EXPECT_EQ(scene.GetBricks().Size(), 1u);
    EXPECT_FALSE(rows[0].plus->IsEnabled());
    PressKey(Key::Left);
    history->Undo();
    EXPECT_TRUE(turned.Matches(scene));
    history->Undo();
    EXPECT_TRUE(straight.Matches(scene));
    EXPECT_FALSE(history->CanUndo());
}

TEST_F(HingeToolTest, ATurnThatAnotherEditEndsIsConnectedAllTheSame) {
    // An arm on a single knob, and another such knob at a right angle, below its end.
    Put(1207, {});
    PrimitiveElement& knob = GetElement(Put(1207, {0, 0, -2.4f}));
    const PrimitiveElement &arm = GetElement(Put(1104, {0.4f, 0.32f, 0})),
                           &loose = GetElement(Put(Brick2x2, {8, 0, 0}));
    const SceneState straight(scene);
    LookAt({}, {0, 30, 15});
    Pick(arm);
    const float quarter = tool->GetJoint().GetAxis(0).y > 0 ? 90 : -90;
    // The quarter turn is added to the shown angle, as a joint on a knob need not start at 0.
    Enter(0, String(std::to_string(GetShown() + quarter).c_str()));
    EXPECT_TRUE(IsTurned(arm, {0, 1, 0}, 90));
    edits.RemoveParts({loose.GetPart()});
    // The connection to the knob belongs to the step of the turn, although the removal of an
    // unrelated brick ended it. Two undos and two redos must therefore reproduce both states
    // exactly.
    EXPECT_TRUE(arm.GetConnections().Contains(&knob));
    EXPECT_FALSE(tool->GetJoint().IsHeld());
    const SceneState done(scene);
    for (int i = 0; i < 2; ++i)
        history->Undo();
    EXPECT_TRUE(straight.Matches(scene));
    for (int i = 0; i < 2; ++i)
        history->Redo();
    EXPECT_TRUE(done.Matches(scene));
    EXPECT_TRUE(IsSound(scene));
}

TEST_F(HingeToolTest, AnotherClickOnThePartGoesOnToItsNextJoint) {
    // A hinge plate on a single knob, far enough from both joints to be clicked beside the rings.
    Put(1207, {-0.4f, -0.32f, 0});
    PutHinge();
    const PrimitiveElement& far = GetElement(Put(1105, {0, 0.32f, 0}));
    LookAt({2, 0, 0}, {0, 30, 15});
    const Vector2 tip = ToScreen(far.GetWorldTransform().TransformPoint({4, 0.32f, 0}));
    Click(tip);
    ASSERT_TRUE(tool->GetJoint().IsHeld());
    const Vector3 firstCenter = tool->GetJoint().GetCenter();
    // Nothing has turned since the first click, so the same pixel still shows the same part, and
    // only the joint may change.
    Click(tip);
    EXPECT_FALSE(IsNear(tool->GetJoint().GetCenter(), firstCenter));
}

TEST_F(HingeToolTest, WhatHoldsTheRestStaysWhicheverSideIsClicked) {
    constexpr unsigned figure = 9031, hips = 4021, leg = 4022, torso = 4001, arm = 4002;
    constexpr unsigned doorWithFrame = 9021, frame = 3401, door = 3402, middleKnob = 1207, tower = 1011;
    const Vector3 standing(0, LegHeight, 0);
    // Where two designs are clicked, the same one must turn whichever is chosen. The leg shows
    // that this depends on what holds it: it swings when the figure stands free, but on the ground
    // it stays and the hips move.
    const struct {
        const char* name;
        std::vector<std::pair<unsigned, Vector3>> bricks;
        std::vector<unsigned> clicked;
        unsigned turned, still;
    } cases[] = {
        {"a house and its door", {{doorWithFrame, {}}}, {door, frame}, door, frame},
        {"a figure and its arm", {{figure, standing}}, {arm, torso}, arm, torso},
        {"a figure and its leg", {{figure, standing}}, {leg, hips}, leg, hips},
        {"a figure whose leg is held", {{Ground, {-0.4f, -0.16f, 0}}, {figure, standing}}, {leg, hips}, hips, leg},
        {"a tower on a small base", {{middleKnob, {}}, {tower, {0.4f, 0.32f, 0}}}, {tower}, tower, middleKnob},
    };
    for (const auto& c : cases) {
        std::vector<Matrix3D> places;
        for (const unsigned clicked : c.clicked) {
            SCOPED_TRACE(testing::Message() << c.name << ", by " << clicked);
            for (const auto& [design, place] : c.bricks)
                Put(design, place);
            LookAt({0, 2, 0}, {9, 6, 16});
            const PrimitiveElement &turned = FindElement(c.turned), &still = FindElement(c.still);
            const Matrix3D before = turned.GetWorldTransform(), stillBefore = still.GetWorldTransform();
            Pick(FindElement(clicked));
            // The turn is taken from the shown angle, which need not be 0 at the start.
            const float angle = GetShown() + 30;
            Enter(0, String(std::to_string(angle).c_str()));
            EXPECT_NEAR(GetShown(), angle, 0.011f);
            EXPECT_FALSE(IsNear(turned.GetWorldTransform(), before, 0.1f));
            EXPECT_TRUE(IsNear(still.GetWorldTransform(), stillBefore));
            places.push_back(turned.GetWorldTransform());
            // Each click starts from a freshly placed model, so the first place serves as the
            // measure for the second. A case with one click compares with itself.
            EXPECT_TRUE(IsNear(places.back(), places.front(), 0.001f)) << "the same angle means the same";
            // The next round builds its model anew, and the elements found above must not be used
            // after this.
            edits.RemoveBricks(scene.GetBricks());
        }
    }
}

TEST_F(HingeToolTest, AFigureSitsDownLegByLeg) {
    Put(9031, {0, LegHeight, 0});
    LookAt({0, 2, 0}, {9, 6, 16});
    const PrimitiveElement& torso = FindElement(4001);
    const Matrix3D standing = torso.GetWorldTransform();
    for (const unsigned design : {4022u, 4024u}) {
        const PrimitiveElement& leg = FindElement(design);
        Pick(leg);
        // It goes no further than 45 degrees backwards.
        for (const char* degrees : {"-90", "90"})
            if (leg.GetWorldTransform().GetAxisY().y > 0.1f)
                Enter(0, degrees);
        EXPECT_NEAR(leg.GetWorldTransform().GetAxisY().y, 0, 0.03f);
        EXPECT_TRUE(IsNear(torso.GetWorldTransform(), standing));
    }
}

TEST_F(HingeToolTest, AClickOnARingTakesTheLimbBehindItAndADragTurnsIt) {
    Put(9031, {0, LegHeight, 0});
    const PrimitiveElement &right = FindElement(4022), &left = FindElement(4024);
    LookAt(right.GetWorldSphere().center, {3, 1, 16});
    Pick(right);
    const Vector2 covered = FindPixel(left);
    MoveMouse(covered);
    Press();
    // The mouse is lost before the release, so this is no click and the right leg stays in hand.
    MoveMouse(LostMousePosition);
    ReleaseButton();
    Drag(covered, covered + Vector2(0, 40));
    EXPECT_EQ(&tool->GetJoint().GetBody(), right.GetRigidElement());
    EXPECT_GT(Abs(GetShown()), 5);
    history->Undo();
    // A movement of about 3 pixels still counts as a click, so it takes the left leg and turns
    // nothing, unlike the drag of 40 before.
    Drag(covered, covered + Vector2(1, -3));
    EXPECT_EQ(&tool->GetJoint().GetBody(), left.GetRigidElement());
    EXPECT_FALSE(history->CanUndo());
}

TEST_F(HingeToolTest, TheJointsOfTheSamplesTurnAndComeBack) {
    for (const char* name : {"House", "Crane"}) {
        OpenSample(name);
        sceneManager.SetCurrentTool(tool.Get());
        const SceneState before(scene);
        int turned = 0;
        // The grid has 10 rows of 12 points. Its step of 61 pixels meets parts from many sides
        // without naming them.
        for (float y = 100; y < 700; y += 61)
            for (float x = 200; x < 900; x += 61) {
                const PickedPart picked = control->GetPicker().PickPart({x, y});
                if (!picked)
                    continue;
                Click({1020, 760});
                Click({x, y});
                PressKey(turned % 2 ? Key::Left : Key::Right);
                // Parts without a joint, or with no room to turn, leave no step and are passed
                // over.
                if (!history->CanUndo())
                    continue;
                ++turned;
                Click({1020, 760});
                history->Undo();
            }
        EXPECT_GT(turned, 5) << name;
        EXPECT_FALSE(history->CanUndo()) << name;
        // Every turn was undone, so even a small error left behind by one of them would show here.
        EXPECT_TRUE(before.Matches(scene)) << name;
    }
}

TEST_F(HingeToolTest, ATypedAngleMeansTheSameAfterAnUndoAndInAFile) {
    const struct {
        const char* name;
        std::vector<std::pair<unsigned, Vector3>> bricks;
        unsigned turned;
        std::vector<const char*> angles;
    } cases[] = {
        {"a leg, which goes 90 degrees forwards but not backwards", {{9031, {}}}, 4022, {"90"}},
        {"a door, which opens outwards only", {{9021, {}}}, 3402, {"100"}},
        {"hinge", {{3103, {}}, {3104, {0, 0, 1.6f}}}, 3104, {"40"}},
        {"its other half", {{3104, {}}, {3103, {0, 0, -1.6f}}}, 3103, {"40"}},
        {"ball", {{3106, {}}, {3105, {0, 0, -2.4f}}}, 3105, {"12", "-20", "15.5"}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        for (const auto& [design, place] : c.bricks)
            Put(design, place);
        LookAt({}, {24, 18, 14});
        const auto turnAndUndo = [&] {
            // The element is looked up each time, because after loading, the scene no longer holds
            // the one found before.
            const PrimitiveElement& turned = FindElement(c.turned);
            Pick(turned);
            for (unsigned row = 0; row < c.angles.size(); ++row)
                Enter(static_cast<int>(row), c.angles[row]);
            EXPECT_NEAR(GetShown(), std::atof(c.angles.front()), 0.02f);
            // The place is read while the part is turned, since the undo below puts it back.
            const Matrix3D place = turned.GetWorldTransform();
            Click({1000, 700});
            history->Undo();
            return place;
        };
        const Matrix3D first = turnAndUndo();
        // Picking the part again must count angles from the same zero and in the same direction.
        EXPECT_TRUE(IsNear(turnAndUndo(), first, 0.01f)) << "after an undo";
        // The first brick comes last in the file then.
        edits.RemoveBrick(*scene.GetBricks().Front());
        history->Undo();
        EXPECT_TRUE(Load(*Save()));
        sceneManager.SetCurrentTool(tool.Get());
        EXPECT_TRUE(IsNear(turnAndUndo(), first, 0.01f)) << "opened again";
        edits.RemoveBricks(scene.GetBricks());
    }
}
}
