/*
 * Checks that pulling a flexible brick moves its ends, plugs them in or leaves all as it was, and
 * that a pull can be undone. One tool pulls by handles on the clicked elements, the other lets a
 * clicked end follow the pointer until a second click. A test puts a brick, remembers its first
 * and last elements, chooses a tool and then clicks and drags as a user would. Pulling takes time,
 * so most tests let updates pass before they compare places, connections, scene states and the
 * undo history.
 */
#include "Editing/Tools/ClickPullTool.h"
#include "Editing/Tools/StringPullTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/IsNear.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestPosing.h"

namespace PLOQ {
class PullToolTest : public testing::Test, public TestPosing {
public:
    PullToolTest() {
        EXPECT_TRUE(stringPull->Initialise(manager.GetRender()) && clickPull->Initialise(sceneManager));
        LookAt({5, 1, 4}, {6, 26, 22});
        PassTime(0);
    }
    // Along x: a hose in the air, the others with both ends on knobs.
    Brick& PutFlexible(unsigned design) {
        Brick& brick = Put(design, {1.6f, design == Hose ? 2 : 0.16f, 4});
        // Raw pointers that keep nothing alive: once the brick is removed they must not be used
        // until the next call sets them again.
        first = brick.GetPart(0).GetElements().Front().Get();
        last = brick.GetPart(0).GetElements().Back().Get();
        return brick;
    }
    static Vector3 GetPlace(const PrimitiveElement* element) { return element->GetWorldTransform().GetPosition(); }
    // The usual 150 updates of 10 let 1500 units of time pass, and Wait(10) lets 100 pass.
    void Wait(int updates = 150) {
        for (int i = 0; i < updates; ++i)
            PassTime(10);
    }

    const RefPointer<StringPullTool> stringPull{new StringPullTool};
    const RefPointer<ClickPullTool> clickPull{new ClickPullTool};
    // The ground is put while members are initialised, before the constructor's body and any test
    // body, so it is part of every SceneState taken here.
    const PrimitiveElement& ground = GetElement(Put(Ground, {}));
    PrimitiveElement *first = nullptr, *last = nullptr;
};

TEST_F(PullToolTest, AClickOnAStiffBrickChangesNothing) {
    const PrimitiveElement& brick = GetElement(Put(Brick2x2, {4, 0.16f, 4}));
    const SceneState before(scene);
    for (PullTool* tool : std::initializer_list<PullTool*>{stringPull.Get(), clickPull.Get()}) {
        sceneManager.SetCurrentTool(tool);
        Click(FindPixel(brick));
        EXPECT_FALSE(tool->IsPulling());
        EXPECT_TRUE(before.Matches(scene));
    }
}

TEST_F(PullToolTest, AHandlePullsItsEndWhileAnotherHoldsTheOther) {
    for (const unsigned design : {Hose, Cord, Chain}) {
        SCOPED_TRACE(design);
        Brick& brick = PutFlexible(design);
        const Vector3 firstPlace = GetPlace(first), lastPlace = GetPlace(last);
        // The Escape that ends the pull belongs inside, so that the pull is over when undoing is
        // tried. A failed ASSERT leaves just this lambda, and the checks below still run.
        EXPECT_TRUE(CanBeUndone(*control, [&] {
            sceneManager.SetCurrentTool(stringPull.Get());
            Click(FindPixel(*first));
            Click(FindPixel(*last));
            ASSERT_EQ(stringPull->CountAnchors(), 2u);
            EXPECT_FALSE(manager.GetModalControl()) << "menus and toolbar must stay within reach";
            // Handles count in the order of the clicks, so 1 is on the last element. The two
            // drags, 2 along y and -1.5 along x, add up to the (-1.5, 2, 0) expected below.
            DragHandle(stringPull->GetHandle(1), 1, {0, 2, 0});
            DragHandle(stringPull->GetHandle(1), 0, {-1.5f, 0, 0});
            Wait();
            PressKey(Key::Escape);
        }));
        EXPECT_TRUE(IsNear(GetPlace(first), firstPlace, 0.5f));
        EXPECT_TRUE(IsNear(GetPlace(last), lastPlace + Vector3(-1.5f, 2, 0), 0.6f));
        EXPECT_TRUE(IsSound(scene));
        edits.RemoveBrick(brick);
    }
}

TEST_F(PullToolTest, DeleteTakesAHandleAwayAndWithTheLastOneThePullEnds) {
    PutFlexible(Hose);
    const Vector3 firstPlace = GetPlace(first);
    sceneManager.SetCurrentTool(stringPull.Get());
    selection.SelectAll();
    Click(FindPixel(*first));
    EXPECT_TRUE(selection.IsEmpty()) << "or Delete would take that";
    Click(FindPixel(*last));
    PressKey(Key::Delete);
    ASSERT_EQ(stringPull->CountAnchors(), 2u) << "none was grabbed";
    // A drag by nothing grabs the handle without moving it, which is what Delete needs. Afterwards
    // the handle on the last element moves up from 1 to 0.
    DragHandle(stringPull->GetHandle(0), 1, {});
    PressKey(Key::Delete);
    ASSERT_EQ(stringPull->CountAnchors(), 1u);
    DragHandle(stringPull->GetHandle(0), 0, {2, 0, 0});
    Wait();
    EXPECT_TRUE(IsNear(GetPlace(first), firstPlace + Vector3(2, 0, 0), 0.3f)) << "nothing holds it any more";
    PressKey(Key::Delete);
    EXPECT_FALSE(stringPull->IsPulling());
    EXPECT_TRUE(history->CanUndo());
}

TEST_F(PullToolTest, UndoAndDeletingInTheMiddleOfAPullLoseNothing) {
    PutFlexible(Chain);
    const SceneState before(scene);
    // Holds for both cases, since each ends by undoing back to the starting scene.
    const Vector3 goal = GetPlace(last) + Vector3(-1.5f, 2, 0);
    const struct {
        const char* name;
        std::function<void()> goThereAndBack;
    } cases[] = {
        {"undo", [&] { history->Undo(), history->Redo(); }},
        {"deleting all", [&] { selection.SelectAll(), edits.DeleteSelection(), history->Undo(); }},
    };
    for (const auto& [name, goThereAndBack] : cases) {
        SCOPED_TRACE(name);
        sceneManager.SetCurrentTool(stringPull.Get());
        Click(FindPixel(*last));
        DragHandle(stringPull->GetHandle(0), 0, {-1.5f, 0, 0});
        DragHandle(stringPull->GetHandle(0), 1, {0, 2, 0});
        Wait();
        // Both ways must end the pull and keep what it did as one step. The pointer to the last
        // element is used afterwards, so undo and redo have to bring back the same object.
        goThereAndBack();
        EXPECT_FALSE(stringPull->IsPulling());
        EXPECT_TRUE(IsNear(GetPlace(last), goal, 0.6f));
        EXPECT_TRUE(IsSound(scene));
        history->Undo();
        EXPECT_TRUE(before.Matches(scene) && !history->CanUndo());
    }
}

TEST_F(PullToolTest, AClickedEndFollowsThePointerOntoAnotherKnob) {
    // Seen from above, the knobs lie about 5.1, 5.1, 6.2 and 4.1 from where the brick is put at x
    // 1.6, z 4; the third distance is the square root of 4.8 * 4.8 + 4 * 4.
    const struct {
        const char* name;
        unsigned design;
        Vector3 knob;
    } cases[] = {
        {"string", Cord, {5.6f, 0.16f, 7.2f}},
        {"chain", Chain, {5.6f, 0.16f, 7.2f}},
        {"chain, nearly taut", Chain, {6.4f, 0.16f, 8}},
        {"chain, bent back", Chain, {5.6f, 0.16f, 4.8f}},
    };
    for (const auto& [name, design, knob] : cases) {
        SCOPED_TRACE(name);
        Brick& brick = PutFlexible(design);
        EXPECT_TRUE(CanBeUndone(*control, [&] {
            sceneManager.SetCurrentTool(clickPull.Get());
            Click(FindPixel(*last));
            MoveMouse(ToScreen(knob));
            Wait();
            EXPECT_FALSE(clickPull->GetHighlightBoxes().IsEmpty());
            Click(ToScreen(knob));
        }));
        EXPECT_TRUE(IsNear(GetPlace(last), knob, 0.3f));
        EXPECT_TRUE(ground.GetConnections().Contains(first) && ground.GetConnections().Contains(last));
        EXPECT_TRUE(IsSound(scene));
        edits.RemoveBrick(brick);
    }
}

TEST_F(PullToolTest, AnEndThatIsStillOnItsWayArrivesWithTheClick) {
    for (const unsigned design : {Cord, Chain}) {
        SCOPED_TRACE(design);
        Brick& brick = PutFlexible(design);
        const Vector3 knob(2.4f, 0.16f, 5.6f);
        sceneManager.SetCurrentTool(clickPull.Get());
        Click(FindPixel(*last));
        MoveMouse(ToScreen(knob));
        // No Wait comes between the move and this click, so the click itself has to bring the end
        // the rest of the way.
        Click(ToScreen(knob));
        EXPECT_TRUE(IsNear(GetPlace(last), knob, 0.3f));
        EXPECT_TRUE(ground.GetConnections().Contains(last));
        edits.RemoveBrick(brick);
    }
}

TEST_F(PullToolTest, AHoseHoldsInAHoleAndGoesBackFromAKnob) {
    PutFlexible(Hose);
    constexpr unsigned brickWithHole = 2101;
    const PrimitiveElement& brick = GetElement(Put(brickWithHole, {6.4f, 0.16f, 0.8f}));
    const SceneState before(scene);
    const auto pullTo = [&](const Vector3& place) {
        sceneManager.SetCurrentTool(clickPull.Get());
        Click(FindPixel(*last));
        MoveMouse(ToScreen(place));
        Wait();
        Click(ToScreen(place));
    };
    // A knob on the ground doesn't take the hose: the scene must be the same again, with no step
    // to undo.
    pullTo({7.2f, 0.16f, 4.8f});
    EXPECT_TRUE(before.Matches(scene) && !history->CanUndo());

    const Vector3 lowerHalfOfTheHole(6.4f, 0.6f, 1.2f);
    EXPECT_TRUE(CanBeUndone(*control, [&] { pullTo(lowerHalfOfTheHole); }));
    EXPECT_TRUE(brick.GetConnections().Contains(last));
    EXPECT_TRUE(IsSound(scene));
}

TEST_F(PullToolTest, APullThatComesToNothingLeavesAllConnectedAsItWas) {
    PutFlexible(Chain);
    // The pointer keeps the brick alive while the edit case has it out of the scene.
    const RefPointer<Brick> other(&Put(Brick2x2, {0, 0.16f, 0}));
    const SceneState before(scene);
    const Vector3 outOfReach(9.6f, 0.16f, 8);
    const auto pullAside = [&] { MoveMouse(ToScreen({5.6f, 0.16f, 7.2f})), Wait(10); };
    const struct {
        const char* name;
        PullTool* tool;
        std::function<void()> goOn;
    } cases[] = {
        {"a quick click on a knob out of reach", clickPull.Get(), [&] { Click(ToScreen(outOfReach)); }},
        {"a knob out of reach", clickPull.Get(),
         [&] { MoveMouse(ToScreen(outOfReach)), Wait(), Click(ToScreen(outOfReach)); }},
        {"Escape", clickPull.Get(), [&] { pullAside(), PressKey(Key::Escape); }},
        {"undo", clickPull.Get(), [&] { pullAside(), history->Undo(); }},
        {"saving", clickPull.Get(), [&] { pullAside(), Save(); }},
        {"a selection", clickPull.Get(), [&] { pullAside(), selection.SelectAll(); }},
        {"an edit", clickPull.Get(), [&] { pullAside(), edits.RemoveBrick(*other), history->Undo(); }},
        {"a handle that never moved", stringPull.Get(), [&] { Wait(10), PressKey(Key::Escape); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        sceneManager.SetCurrentTool(c.tool);
        Click(FindPixel(*last));
        // Without a pull under way, the checks below would pass for nothing.
        ASSERT_TRUE(c.tool->IsPulling());
        c.goOn();
        // The edit case undoes its own removal, so an empty history shows that the pull itself
        // left no step.
        EXPECT_FALSE(c.tool->IsPulling() || history->CanUndo());
        EXPECT_TRUE(before.Matches(scene));
    }
}
}
