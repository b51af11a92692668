/*
 * Plays mouse and keyboard input into a scene of a few bricks and checks which of them the
 * selection and clone tools take. Brick positions become points on the screen, and the selection
 * becomes a string of letters to compare with. A screen point holds only for the camera it was
 * worked out with, so the camera is set first and the points are asked for afterwards. Some tests
 * go on from selecting to carrying, where a press on a brick turns into a drag.
 */
#include "Editing/Tools/CloneTool.h"
#include "Editing/Tools/ConnectedSelectionTool.h"
#include "Editing/Tools/SameColorAndDesignSelectionTool.h"
#include "Editing/Tools/SameColorSelectionTool.h"
#include "Editing/Tools/SameShapeSelectionTool.h"
#include "Settings/Preferences.h"
#include "Support/Editing/SceneState.h"
#include "Support/Tools/TestTools.h"
#include "UI/Skin/Tooltips.h"
#include <gtest/gtest.h>

namespace PLOQ {
class SelectionToolTest : public testing::Test, public TestTools {
public:
    // One letter for each selected one of these bricks.
    std::string Selected(const SceneEdits::Bricks& bricks) const {
        std::string letters;
        // The letter comes from the place in the list, so the first and third of three bricks give
        // "ac". Only part 0 is asked, and a brick of several parts counts by that one alone.
        for (unsigned i = 0; i < bricks.Size(); ++i)
            if (selection.Contains(bricks[i]->GetPart(0)))
                letters += static_cast<char>('a' + i);
        return letters;
    }
    // Projects the eight corners of the bounding box and joins them, with a margin of 8 on each
    // side so that a band drawn from corner to corner encloses the brick. The bits of i choose the
    // corner: 5 takes the largest x, the smallest y and the largest z.
    Rect GetScreenBox(const Brick& brick) const {
        const BoundingBox box = brick.GetBoundingBox(Element::Bounds::Exact);
        Rect rect(ToScreen(brick), 0, 0);
        for (int i = 0; i < 8; ++i)
            rect.Union(Rect(ToScreen({(i & 1 ? box.maximum : box.minimum).x, (i & 2 ? box.maximum : box.minimum).y,
                                      (i & 4 ? box.maximum : box.minimum).z}),
                            0, 0));
        return {rect.x0 - 8, rect.y0 - 8, rect.x1 + 8, rect.y1 + 8};
    }
    void LookFromAbove() { camera.SetCameraLookAt({2.4f, 25, 6}, {2.4f, 0, 0}, {0, 1, 0}); }

    const Vector2 nothing{20, 20};
};

TEST_F(SelectionToolTest, AClickSelectsOnePartAndCtrlAddsAndTakesAway) {
    const SceneEdits::Bricks row = PlaceRow(3);
    Click(ToScreen(*row[0]));
    Click(ToScreen(*row[1]));
    EXPECT_EQ(Selected(row), "b");
    EXPECT_EQ(singleSelection->GetHoveredElement()->GetPart(), &row[1]->GetPart(0));

    KeyDown(Key::Control, CtrlModifier);
    EXPECT_EQ(control->GetCursor(), CursorId::SelectMultiple);
    Click(ToScreen(*row[2]));
    EXPECT_EQ(Selected(row), "bc");
    // The click takes b out of "bc", and ApplyTo with Ctrl still held adds a to the c that is
    // left.
    Click(ToScreen(*row[1]));
    singleSelection->ApplyTo(row[0]->GetParts());
    EXPECT_EQ(Selected(row), "ac");
    KeyUp(Key::Control);
    EXPECT_EQ(control->GetCursor(), CursorId::Pointer);

    Click(nothing);
    EXPECT_EQ(Selected(row), "");
    EXPECT_EQ(singleSelection->GetHoveredElement(), nullptr);
}

// The mouse stays where the third brick was while the view changes under it. A half turn brings
// the first brick there, and panning from the second brick to the third brings the second.
TEST_F(SelectionToolTest, TheMarkIsOnWhatAClickTakesWhenOnlyTheCameraHasMoved) {
    const SceneEdits::Bricks row = PlaceRow(3);
    const struct {
        const char* name;
        std::function<void()> move;
        const char* marked;
    } cases[] = {
        {"wheel", [&] { Wheel(4); }, "b"},
        {"turned", [&] { camera.RotateCamera(Pi); }, "a"},
        {"panned", [&] { camera.PanCamera(ToScreen(*row[1]), ToScreen(*row[2])); }, "b"},
        {"wider view",
         [&] {
             control->SetAxisAnchors(Axis::X, {}, {});
             control->SetSize({2 * ToScreen(*row[2]).x, control->GetSize().y});
         },
         "b"},
    };
    for (const auto& c : cases) {
        LookFromAbove();
        MoveMouse(nothing);
        MoveMouse(ToScreen(*row[2]));
        c.move();
        // Read before the press, so that the press cannot bring the mark up to date first.
        const PrimitiveElement* marked = singleSelection->GetHoveredElement();
        Press();
        ReleaseButton();
        EXPECT_EQ(Selected(row), c.marked) << c.name;
        EXPECT_TRUE(marked && selection.Contains(*marked->GetPart())) << c.name;
    }
}

TEST_F(SelectionToolTest, EachToolSelectsWhatItsNameSays) {
    const SceneEdits::Bricks bricks{Place(Brick2x2, {0, 1, 0}, Red), Place(Brick2x4, {0, 0, 0}, Blue),
                                    Place(Brick2x2, {6, 0, 0}, Red), Place(Brick2x2, {0, 0, 6}, Blue),
                                    Place(Brick2x4, {6, 0, 6}, Red)};
    LookFromAbove();
    const struct {
        const char* name;
        std::function<void()> choose;
        const char* selected;
    } cases[] = {
        {"several", [&] { Choose<SelectionTool>(); }, "ad"},
        {"connected", [&] { Choose<ConnectedSelectionTool>(); }, "ab"},
        {"colour", [&] { Choose<SameColorSelectionTool>(); }, "ace"},
        {"shape", [&] { Choose<SameShapeSelectionTool>(); }, "acd"},
        {"both", [&] { Choose<SameColorAndDesignSelectionTool>(); }, "ac"},
    };
    for (const auto& c : cases) {
        // The fourth brick is selected beforehand to tell adding from replacing: SelectionTool
        // keeps it and gives "ad", while the colour tool drops it. The shape tool has it because
        // it is a Brick2x2 like the clicked one.
        selection.SetSelection(bricks[3]->GetParts());
        c.choose();
        Click(ToScreen(*bricks[0]));
        EXPECT_EQ(Selected(bricks), c.selected) << c.name;
        Click(nothing);
        EXPECT_EQ(Selected(bricks), "") << c.name;
    }
}

TEST_F(SelectionToolTest, ABandSelectsWhatItEnclosesAndLetsGoOfTheMouse) {
    const SceneEdits::Bricks row = PlaceRow(3);
    LookFromAbove();
    Choose<SelectionTool>();
    const Vector2 start = GetScreenBox(*row[0]).Position();
    MoveMouse(start);
    Press();
    MoveMouse(start + Vector2(40, 1));
    EXPECT_FALSE(control->IsCapturingMouse());
    MoveMouse(GetScreenBox(*row[2]).CornerX1Y1());
    EXPECT_EQ(Selected(row), "abc");
    // Drawing the band back to one pixel empties the selection, so it follows the present band and
    // does not add up what the band has covered.
    MoveMouse(start + Vector2(1, 1));
    EXPECT_EQ(Selected(row), "");
    MoveMouse(GetScreenBox(*row[1]).CornerX1Y1());
    ReleaseButton();
    EXPECT_EQ(Selected(row), "ab");
    EXPECT_FALSE(control->IsCapturingMouse());

    MoveMouse(start);
    Press();
    MoveMouse(start + Vector2(30, 30));
    PressKey(Key::Escape);
    MoveMouse(GetScreenBox(*row[2]).CornerX1Y1());
    EXPECT_FALSE(control->IsCapturingMouse());
    EXPECT_EQ(Selected(row), "");
    ReleaseButton();
}

TEST_F(SelectionToolTest, ABandTakesAHoseOnlyAsAWhole) {
    Brick& hose = AddBrick(scene, {3801}, sceneManager);
    camera.FitCameraToScene();
    camera.ZoomCamera(-10);
    const Rect around = GetScreenBox(hose);
    // The first band stops partway across the hose and must take no part of it, not even one that
    // lies wholly inside.
    Drag(around.Position(), {ToScreen(hose).x, around.y1});
    EXPECT_TRUE(selection.IsEmpty());
    Drag(around.Position(), around.CornerX1Y1());
    EXPECT_EQ(selection.GetParts().Size(), hose.GetPartCount());
}

// Each axis is measured by itself: (3, 3) is no drag though it is about 4.24 long, while (0, -4)
// is one with a length of 4.
TEST_F(SelectionToolTest, ADragBeginsBeyondThreePixels) {
    const SceneEdits::Bricks row = PlaceRow(1);
    const struct {
        Vector2 way;
        bool isDrag;
    } cases[] = {{{3, 3}, false}, {{4, 2}, true}, {{0, -4}, true}, {{-140, 0}, true}};
    for (const auto& c : cases) {
        const Vector2 start(std::round(ToScreen(*row[0]).x), std::round(ToScreen(*row[0]).y));
        Drag(start, start + c.way);
        EXPECT_EQ(placing->IsCarrying(), c.isDrag) << c.way.x << ", " << c.way.y;
        PressKey(Key::Escape);
    }
}

TEST_F(SelectionToolTest, APartThatGoesWhileItIsPressedIsNeitherDraggedNorSelected) {
    const SceneEdits::Bricks row = PlaceRow(2);
    const Vector2 start = ToScreen(*row[1]);
    MoveMouse(start);
    Press();
    history->Undo();
    EXPECT_EQ(singleSelection->GetHoveredElement(), nullptr);
    MoveMouse(start + Vector2(40, 40));
    ReleaseButton();
    EXPECT_FALSE(placing->IsCarrying());
    EXPECT_TRUE(selection.IsEmpty());
    // A new step would have thrown the undone brick away, so a redo that is still possible shows
    // that the release added none.
    EXPECT_TRUE(history->CanRedo());
}

TEST_F(SelectionToolTest, OnlyDevelopersWhoAskGetATooltip) {
    const SceneEdits::Bricks row = PlaceRow(1);
    ASSERT_TRUE(InstallTooltips(manager));
    const RefPointer<Preferences> preferences = Preferences::Instance();
    for (const auto& [isDeveloper, asks] : {std::pair(true, false), {false, true}, {true, true}}) {
        preferences->SetBool("DeveloperMode", isDeveloper);
        preferences->SetBool("BRICKTOOLTIP", asks);
        MoveMouse(nothing);
        const unsigned others = manager.GetOverlayRoot().GetChildren().Size();
        MoveMouse(ToScreen(*row[0]));
        EXPECT_EQ(manager.GetOverlayRoot().GetChildren().Size() - others, isDeveloper && asks ? 1u : 0u);
    }
    // The preferences are a shared instance and would carry these values into other tests.
    preferences->Remove("DeveloperMode");
    preferences->Remove("BRICKTOOLTIP");
}

TEST_F(SelectionToolTest, CloningCarriesCopiesAndComesBack) {
    const SceneEdits::Bricks row = PlaceRow(3);
    LookFromAbove();
    selection.SelectAll();
    const RefPointer<CloneTool> clone = Choose<CloneTool>();
    // While copies are carried, the current tool only has to name the clone tool through GetTool.
    // After the click that puts them down, the clone tool itself has to be the current one.
    EXPECT_EQ(sceneManager.GetCurrentTool()->GetTool(), clone.Get());
    Click(ToScreen({2.4f, 0, 4}));
    EXPECT_EQ(scene.GetBricks().Size(), 6u);
    EXPECT_EQ(sceneManager.GetCurrentTool(), clone.Get());

    Click(nothing);
    Drag(ToScreen(*row[0]), ToScreen({0, 0, -4}));
    EXPECT_EQ(sceneManager.GetCurrentTool(), clone.Get());

    EXPECT_TRUE(CanBeUndone(*control, [&] {
        Click(ToScreen(*row[0]));
        Click(ToScreen({0, 0, -4}));
    }));
    EXPECT_EQ(scene.GetBricks().Size(), 7u);

    Drag(GetScreenBox(*row[1]).Position(), GetScreenBox(*row[2]).CornerX1Y1());
    EXPECT_EQ(placing->GetCarriedScene().GetBricks().Size(), 2u);
}
}
