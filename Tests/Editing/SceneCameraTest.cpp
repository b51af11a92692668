/*
 * Drives the camera with mouse, wheel, keys and changing view sizes, then reads back where it
 * stands, what it shows and what lies under a point. Most numbers assume a view of 1024 by 768,
 * whose middle is at 512, 384. Tests of other sizes go through ShowAt, which draws the view before
 * it reads the projection. The last tests aim the camera at known points and pick through the
 * control.
 */
#include "Settings/Preferences.h"
#include "Support/Editing/TestEditor.h"
#include "Support/IsNear.h"
#include <QImage>

namespace PLOQ {
namespace {
class SceneCameraTest : public testing::Test, public TestEditor {
protected:
    void LookFromTheFront() { camera.SetCameraLookAt({0, 0, 20}, {}, {0, 1, 0}); }
    void DragInSteps(const Vector2& way, int steps) {
        const Vector2 start(500, 380);
        MoveMouse(start);
        Press(RightButton);
        // Each place is worked out from the start, so one step and fifty end at exactly the same
        // point.
        for (int i = 1; i <= steps; ++i)
            MoveMouse(start + Vector2(way.x * i / steps, way.y * i / steps));
        ReleaseButton(RightButton);
    }
    // Draws the view in that size, and answers half the width and height of what it shows at a distance of 80.
    Vector2 ShowAt(const Vector2& size) {
        control->SetAxisAnchors(Axis::X, {}, {});
        control->SetAxisAnchors(Axis::Y, {}, {});
        control->SetSize(size);
        // The projection is read only after drawing, because a new size takes effect on the camera
        // when the view is drawn.
        ReadPicture();
        const Matrix3D& projection = camera.GetCamera().GetProjectionMatrix();
        // These two entries scale x and y for a distance of 1. With 80 / 17.5, about 4.57, half
        // the width at 80 is 17.5.
        return {80 / projection[0], 80 / projection[5]};
    }
    PickedPart Pick(const Vector3& point, const PickLimits& limits = {}) {
        return control->GetPicker().PickPart(ToScreen(point), limits);
    }
};
}

TEST_F(SceneCameraTest, TheRightButtonTurnsItAlikeAtAnySpeed) {
    // A drag of 100 pixels turns the camera by half a radian around its target, which takes the
    // eye from (0, 0, 20) to about (9.6, 0, 17.6). 350 pixels would make 1.75 and go over the top,
    // so the camera stops just before it.
    const struct {
        const char* name;
        const char* preference;
        Vector2 way;
        Vector3 eye;
    } cases[] = {
        {"to the left", "", {-100, 0}, {20 * Sin(0.5f), 0, 20 * Cos(0.5f)}},
        {"inverted", "INVERTEDCAMERAX", {-100, 0}, {-20 * Sin(0.5f), 0, 20 * Cos(0.5f)}},
        {"down", "", {0, 100}, {0, 20 * Sin(0.5f), 20 * Cos(0.5f)}},
        {"down, inverted", "INVERTEDCAMERAY", {0, 100}, {0, -20 * Sin(0.5f), 20 * Cos(0.5f)}},
        {"as far as the top", "", {0, 350}, {0, 20, 0.1f}},
    };
    for (const auto& c : cases)
        for (const int steps : {1, 50}) {
            Preferences::Instance()->SetBool(c.preference, true);
            LookFromTheFront();
            DragInSteps(c.way, steps);
            EXPECT_TRUE(IsNear(camera.GetCameraPosition(), c.eye, 0.01f)) << c.name << " in " << steps;
            // The preferences are shared by the whole program and would otherwise still be set in
            // the next case.
            Preferences::Instance()->Remove(c.preference);
        }
}

TEST_F(SceneCameraTest, ShiftMovesItAndTheWheelZooms) {
    LookFromTheFront();
    Drag({500, 380}, {600, 380});
    EXPECT_TRUE(IsNear(camera.GetCameraPosition(), {0, 0, 20})) << "the left button is the tools'";
    Wheel(1);
    Wheel(0.5f);
    // One and a half notches bring it 7.5 nearer.
    EXPECT_TRUE(IsNear(camera.GetCameraPosition(), {0, 0, 12.5f}));

    KeyDown(Key::Shift, ShiftModifier);
    DragInSteps({100, 50}, 5);
    KeyUp(Key::Shift);
    // Eye and target move together, so the direction and the distance stay.
    EXPECT_TRUE(IsNear(camera.GetCameraPosition() - camera.GetCameraTarget(), {0, 0, 12.5f}));
    EXPECT_GT(ToScreen({}).x, 512 + 70) << "the model goes with the mouse";
    EXPECT_GT(ToScreen({}).y, 384 + 30);
}

TEST_F(SceneCameraTest, ItStaysWhereItIsWhenTheMouseIsLost) {
    LookFromTheFront();
    MoveMouse({500, 380});
    Press(RightButton);
    // This is no real place. Taken as a movement, it would fling the camera round.
    MoveMouse(LostMousePosition);
    ReleaseButton(RightButton);
    EXPECT_TRUE(IsNear(camera.GetCameraPosition(), {0, 0, 20}));
}

TEST_F(SceneCameraTest, ARightClickTurnsItToAPart) {
    const SceneEdits::Bricks row = PlaceRow(3);
    const Vector3 target = camera.GetCameraTarget(), eye = camera.GetCameraPosition();
    Click({5, 5}, RightButton);
    // Starts on a brick, but 12 pixels make it a drag and not a click, so the target stays.
    Drag(ToScreen(*row[0]), ToScreen(*row[0]) + Vector2(12, 0), RightButton);
    EXPECT_TRUE(IsNear(camera.GetCameraTarget(), target));

    // The drag has turned the camera, so it is put back before the click is tried.
    camera.SetCameraLookAt(eye, target, {0, 1, 0});
    Click(ToScreen(*row[0]), RightButton);
    EXPECT_TRUE(IsNear(camera.GetCameraTarget(), {0.4f, 0.56f, 0.4f}, 0.1f));
    EXPECT_TRUE(IsNear(camera.GetCameraPosition(), eye, 0.001f));
    Preferences::Instance()->SetBool("ZOOMTOSELECTION", true);
    Click(ToScreen(*row[0]), RightButton);
    // A ball of radius r just fills a cone of half angle a from a distance of r / Sin(a), which is
    // about 6.5 here.
    EXPECT_NEAR(Vector3::Distance(camera.GetCameraPosition(), camera.GetCameraTarget()), 1.26f / Sin(Pi / 16), 0.3f);
}

TEST_F(SceneCameraTest, RaysRunThroughTheirPoints) {
    LookFromTheFront();
    const Ray middle = camera.ScreenToRay({512, 384});
    // The ray starts 0.9 in front of the eye, not at the eye itself.
    EXPECT_TRUE(IsNear(middle.origin, {0, 0, 19.1f}) && IsNear(middle.direction, {0, 0, -1}));
    // A film of 35 millimetres behind a lens of 80.
    const Vector3 corner = camera.ScreenToRay({0, 0}).direction;
    // Divided by its depth, the direction shows how far the corner lies from the middle at a
    // distance of 1: about 0.22 across, and three quarters of that up.
    EXPECT_TRUE(IsNear(corner / -corner.z, {-17.5f / 80, 17.5f / 80 * 0.75f, -1}));
    EXPECT_TRUE(ToScreen(camera.ScreenToRay({100, 700}).At(9)).AlmostEqual({100, 700}, 0.01f));
}

TEST_F(SceneCameraTest, FittingShowsAllAndWastesNoRoom) {
    OpenSample("Crane");
    camera.FitCameraToScene();
    // Starts at a brick and not as an empty rectangle, which would draw the corner of the view
    // into the union.
    Rect covered(ToScreen(*scene.GetBricks()[0]), 0, 0);
    for (const RefPointer<Brick>& brick : scene.GetBricks())
        covered.Union({ToScreen(*brick), 0, 0});
    EXPECT_TRUE(covered.IsInside(control->GetRect()));
    EXPECT_GT(Max(covered.Width() / 1024, covered.Height() / 768), 0.7f);
}

TEST_F(SceneCameraTest, WhatWasInSightStaysInSightWhenTheViewGetsWider) {
    const Vector2 narrow(500, 600), wide(1000, 500);
    const auto isSeen = [&](const Vector2& size, const Vector2& half) { return ShowAt(size).AlmostEqual(half, 0.01f); };
    Place(Brick2x2, {0, 0, 0});
    Place(Brick2x2, {0, 30, 0});
    LookFromTheFront();
    // The width is what counts in a narrow view: 17.5 across gives 17.5 * 600 / 500 = 21 in
    // height.
    EXPECT_TRUE(isSeen(narrow, {17.5f, 21}));
    const RefPointer<StorageScene2> saved = Save();
    // At this size the view would reach 105 up and down. As it isn't drawn, it must not count as
    // having been in sight.
    control->SetSize({100, 600}); // never drawn
    // The 21 in height stays in sight, and the width follows from it as 21 * 1000 / 500.
    EXPECT_TRUE(isSeen(wide, {42, 21}));
    // The file keeps the lens that was set, not the wider one used for this view.
    EXPECT_EQ(Save()->camera->fieldOfView, 80);

    camera.BeginTour();
    camera.SetCameraFromModel(*saved);
    // During a tour the width stays at 17.5 and the height shrinks to half of it, whatever was in
    // sight before.
    EXPECT_TRUE(isSeen(wide, {17.5f, 8.75f})) << "a guide's camera is made for its view";
    camera.EndTour();
    EXPECT_TRUE(isSeen(wide, {42, 21}));
    EXPECT_TRUE(isSeen(narrow, {17.5f, 21}));

    ShowAt(wide);
    camera.SetCameraFromModel(*saved);
    // Setting the camera forgets what was in sight. The height is 17.5 * 3 / 4 = 13.125, and the
    // width twice that.
    EXPECT_TRUE(isSeen(wide, {26.25f, 13.125f})) << "as high as at 4 : 3";
    EXPECT_TRUE(isSeen(narrow, {17.5f, 21}));
}

TEST_F(SceneCameraTest, AModelThatHasGrownIsWholeWhenTheViewGetsWiderOnceMore) {
    const Vector2 narrow(500, 600), wide(1000, 500);
    Place(Brick2x2, {0, 0, 0});
    LookFromTheFront();
    ShowAt(narrow);
    // With a single low brick there is no need to keep the 21 of the narrow view.
    EXPECT_LT(ShowAt(wide).y, 14);
    Place(Brick2x2, {0, 30, 0});
    ShowAt(narrow);
    // Now the upper brick needs it, so the answer found for the smaller model must not be used
    // again.
    EXPECT_NEAR(ShowAt(wide).y, 21, 0.01f);
}

TEST_F(SceneCameraTest, AModelThatHasGrownInANarrowViewIsWholeInTheOldOne) {
    const Vector2 narrow(500, 600), wide(1000, 500);
    Place(Brick2x2, {0, 0, 0});
    LookFromTheFront();
    const Vector2 before = ShowAt(wide);
    const Vector2 narrowed = ShowAt(narrow);
    EXPECT_EQ(ShowAt(wide), before);
    ShowAt(narrow);
    Place(Brick2x2, {0, 30, 0});
    // The new brick doesn't change the picture at the present size; it shows only when the view
    // gets wider again.
    EXPECT_EQ(ShowAt(narrow), narrowed);
    EXPECT_NEAR(ShowAt(wide).y, 21, 0.01f);
    EXPECT_EQ(ShowAt(narrow), narrowed);
}

TEST_F(SceneCameraTest, TheOldSizeBringsTheOldPictureBackWhenTheViewHasBeenNarrow) {
    Place(Brick2x2, {0, 0, 0});
    for (const float distance : {20, 4}) {
        camera.SetCameraLookAt({0, 0, distance}, {}, {0, 1, 0});
        const Vector2 before = ShowAt({700, 600});
        // The widths go down and up in no order. Exact equality below means that not even rounding
        // may add up on the way.
        for (const float width : {500, 280, 400, 650})
            ShowAt({width, 600});
        EXPECT_EQ(ShowAt({700, 600}), before) << distance;
    }
}

TEST_F(SceneCameraTest, WhatIsFittedIntoAWideViewIsWholeInANarrowOne) {
    const SceneEdits::Bricks row = PlaceRow(12);
    LookFromTheFront();
    ShowAt({1000, 400});
    camera.FitCameraToScene();
    ShowAt({500, 600});
    // The outer bricks must lie between the edges of a view that is now 500 wide.
    EXPECT_GT(ToScreen(*row.Front()).x, 0);
    EXPECT_LT(ToScreen(*row.Back()).x, 500);
}

TEST_F(SceneCameraTest, PicksTheTriangleUnderTheMouse) {
    constexpr unsigned brickWithHole = 2103;
    Brick& behind = *Place(Brick2x4, {-1, 0, -4});
    Brick& front = *Place(brickWithHole, {});
    const auto pickAlongZ = [&](float x, float y, const PickLimits& limits = {}) {
        // Eye and target differ only in z, so the ray runs straight along that axis through x and
        // y.
        camera.SetCameraLookAt({x, y, 20}, {x, y, 0}, {0, 1, 0});
        return Pick({x, y, 0}, limits);
    };
    // The ray has to hit triangles: the outline of the front brick would cover this point.
    EXPECT_EQ(pickAlongZ(0.4f, 0.57f).element, &GetElement(behind)) << "through the hole";
    EXPECT_FALSE(pickAlongZ(0.4f, 2));
    const PickedPart beside = pickAlongZ(-0.2f, 0.2f);
    EXPECT_EQ(beside.element, &GetElement(front));
    EXPECT_TRUE(IsNear(beside.point, {-0.2f, 0.2f, 0.4f}, 0.02f));

    const PickedPart limited = pickAlongZ(-0.2f, 0.2f, {.onlyParts = behind.GetParts()});
    // The front brick is passed over. The point is given in the element's own space: the brick
    // behind stands at -0.8, so -0.2 becomes 0.6.
    EXPECT_TRUE(IsNear(limited.pointInElement, {0.6f, 0.2f, 1.2f}, 0.02f));
    selection.HideParts({&front});
    EXPECT_EQ(pickAlongZ(-0.2f, 0.2f).element, &GetElement(behind));
    // This brick stands in no scene and is found only because it is passed along. It is nearer to
    // the eye than the others.
    const SceneEdits::Bricks loose{MakeBrick({.place = {0, 0, 5}}, sceneManager)};
    EXPECT_EQ(pickAlongZ(-0.2f, 0.2f, {.extraBricks = loose}).element, &GetElement(*loose[0]));

    Place(Tile2x2, {0, 0, 10});
    camera.SetCameraLookAt({0, 20, 10}, {0, 0, 8}, {0, 1, 0});
    EXPECT_EQ(Pick({0.4f, 0.32f, 8.4f}).surface, 1u);
}

TEST_F(SceneCameraTest, PicksRectanglesAndKnobs) {
    const SceneEdits::Bricks row = PlaceRow(3);
    camera.SetCameraLookAt({2.8f, 30, 1}, {2.8f, 0, 0.4f}, {0, 1, 0});
    const ScenePicker& picker = control->GetPicker();
    // From the middle of the last one to beyond the first: backwards.
    const Vector2 from = ToScreen({5.2f, 0, 2}), to = ToScreen({-2, 0, -2});
    // The last brick is covered only up to its middle and isn't taken. The corners come in reverse
    // order and must work all the same.
    EXPECT_EQ(picker.PickRectangle({from.x, from.y, to.x, to.y}).Size(), 2u);

    const BasicArray<Scene::Feature> features = picker.PickFeaturesAtSamePlace(ToScreen({2.4f, 0.96f, 0}));
    ASSERT_FALSE(features.IsEmpty());
    // The knob at 2.4 belongs to the second brick of the row.
    EXPECT_EQ(features[0].element, &GetElement(*row[1]));
    EXPECT_TRUE(picker.PickFeaturesAtSamePlace({5, 5}).IsEmpty());
}
}
