/*
 * Tests the tool that moves bricks with an axis handle. Lift makes the tool current and drags the
 * brick a little, which brings up the handle; DragHandle then moves the bricks along an axis, or
 * across it while Space is held. Escape puts them down, and undo gives the move up. While they are
 * being moved, the bricks are out of the scene.
 */
#include "Editing/Tools/MoveTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/IsNear.h"
#include "Support/Tools/TestPosing.h"
#include <QImage>

namespace PLOQ {
class MoveToolTest : public testing::Test, public TestPosing {
public:
    MoveToolTest() {
        EXPECT_TRUE(tool->Initialise());
        LookAt({4, 1, 4}, {10, 24, 24});
    }
    void Lift(const Vector2& way = {8, 4}) {
        sceneManager.SetCurrentTool(tool.Get());
        Drag(FindPixel(brick), FindPixel(brick) + way);
    }
    Vector3 GetWay() const { return brick.GetWorldTransform().GetPosition() - start; }

    const RefPointer<MoveTool> tool{new MoveTool(sceneManager)};
    // Declared before brick, whose initialiser uses it. The ground comes before the brick too, so
    // that the brick is put onto something.
    const Vector3 start{2.4f, 0.16f, 2.4f};
    const PrimitiveElement& ground = GetElement(Put(Ground, {}));
    PrimitiveElement& brick = GetElement(Put(Brick2x2, start));
};

TEST_F(MoveToolTest, ItBeginsWithADragInAnyDirection) {
    // Too short to count as a drag, so the brick stays where it is.
    Lift({3, 3});
    EXPECT_FALSE(tool->IsMoving());
    Lift({0, -10});
    EXPECT_TRUE(tool->IsMoving());
    // Only the ground is left in the scene; the lifted brick is with the tool.
    EXPECT_EQ(scene.GetPrimitiveElements().Size(), 1u);
}

TEST_F(MoveToolTest, BricksSlideAlongTheAxisOrAcrossItAndSnap) {
    // The results are multiples of 0.8: 2.5 becomes 2.4, -1.5 becomes -1.6, and 1.7 and 3.1 become
    // 1.6 and 3.2. Along x the 0.2 sideways is dropped, while across y both directions count.
    const struct {
        const char* name;
        int axis;
        bool withSpace;
        Vector3 mouseWay, way;
    } cases[] = {
        {"along x", 0, false, {2.5f, 0, 0.2f}, {2.4f, 0, 0}},
        {"along z", 2, false, {0, 0, -1.5f}, {0, 0, -1.6f}},
        {"across y", 1, true, {1.7f, 0, 3.1f}, {1.6f, 0, 3.2f}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_TRUE(CanBeUndone(*control, [&] {
            Lift();
            HoldSpace(c.withSpace);
            DragHandle(tool->GetHandle(), c.axis, c.mouseWay);
            HoldSpace(false);
            PressKey(Key::Escape);
        }));
        EXPECT_TRUE(IsNear(GetWay(), c.way));
        // Being in the right place isn't enough; the brick must also be connected to the ground
        // again.
        EXPECT_TRUE(ground.GetConnections().Contains(&brick));
        history->Undo();
    }
}

TEST_F(MoveToolTest, TheBricksAreSolidFromTheStartAndTheHandleStaysInFront) {
    const auto getColor = [&](const Vector3& place) {
        const Vector2 point = ToScreen(place);
        return ReadFinishedPicture().pixelColor(static_cast<int>(point.x), static_cast<int>(point.y));
    };
    const Vector3 front = start + Vector3(0.8f, 0.5f, 1.2f);
    const QColor standing = getColor(front);
    Lift();
    // Nearly the same red as when standing, so the lifted brick isn't drawn see-through.
    EXPECT_NEAR(getColor(front).red(), standing.red(), 3);
    // The upright axis is seen in front of the brick.
    const auto getAxisColor = [&] { return getColor(tool->GetHandle().transform.TransformPoint({0, 0.4f, 0})); };
    EXPECT_EQ(getAxisColor(), QColor(0, 255, 0));
    DragHandle(tool->GetHandle(), 0, {1.6f, 0, 0});
    EXPECT_EQ(getAxisColor(), QColor(0, 255, 0));
}

TEST_F(MoveToolTest, TheSelectionGoesAlong) {
    const Brick& other = Put(Brick2x2, start + Vector3(0, 0, 2.4f));
    // Only the other brick is selected, while the drag starts on the first one. Both have to move.
    selection.SetSelection(other.GetParts());
    Lift();
    DragHandle(tool->GetHandle(), 0, {1.6f, 0, 0});
    // There is no Escape here: after the save the brick must already be found at its new place.
    Save();
    EXPECT_TRUE(IsNear(GetElement(other).GetWorldTransform().GetPosition(), start + Vector3(1.6f, 0, 2.4f)));
}

TEST_F(MoveToolTest, AMoveThatComesToNothingLeavesNoTrace) {
    // A block of 3 by 3 bricks, four layers high. A way of 5.6 takes the brick from x = 2.4 to
    // 8.0, the middle of the block, where there is no room for it.
    for (int layer = 0; layer < 4; ++layer)
        for (const float x : {6.4f, 8.0f, 9.6f})
            for (const float z : {0.8f, 2.4f, 4.0f})
                Put(Brick2x2, {x, 0.16f + 0.96f * layer, z});
    LookAt({4, 1, 4}, {-10, 24, 24});
    const SceneState before(scene);
    const struct {
        const char* name;
        Vector3 way;
        bool isUndone;
    } cases[] = {
        {"no axis chosen", {}, false},
        {"undone", {0.8f, 0, 0}, true},
        {"into a block", {5.6f, 0, 0}, false},
    };
    for (const auto& c : cases) {
        Lift();
        if (!c.way.IsNearZero())
            DragHandle(tool->GetHandle(), 0, c.way);
        if (c.isUndone)
            history->Undo();
        else
            PressKey(Key::Escape);
        // Redo must be empty as well: a move given up by undo can't be brought back.
        EXPECT_FALSE(tool->IsAttached() || history->CanUndo() || history->CanRedo()) << c.name;
        EXPECT_TRUE(before.Matches(scene)) << c.name;
    }
}

TEST_F(MoveToolTest, WhatItHasSnappedToMayBeDeletedMeanwhile) {
    const SceneState before(scene);
    Lift();
    DragHandle(tool->GetHandle(), 0, {1.6f, 0, 0});
    // Takes the ground but not the lifted brick, which isn't in the scene. Escape then puts the
    // brick back with nothing to connect to, and undoing everything still has to restore both.
    selection.SelectAll();
    edits.DeleteSelection();
    PressKey(Key::Escape);
    EXPECT_EQ(brick.GetScene(), &scene);
    EXPECT_TRUE(brick.GetConnections().IsEmpty());
    while (history->CanUndo())
        history->Undo();
    EXPECT_TRUE(before.Matches(scene));
}
}
