/*
 * Drives the tool that carries bricks on the pointer as a user would: bricks are taken from the
 * palette, lifted from the model or loaded, then moved, turned, and dropped by a click or given
 * up. While something is carried, it is out of the scene, and the tool's cast tells whether it
 * fits and what it touches. The tests compare places in the model, pixels of the picture and the
 * undo history, where a whole trip from taking to dropping has to be a single step.
 */
#include "Editing/Tools/CloneTool.h"
#include "Editing/Tools/DeleteTool.h"
#include "Model/HingedElement.h"
#include "Settings/Preferences.h"
#include "Support/Editing/SceneState.h"
#include "Support/IsNear.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/SceneCheck.h"
#include "Support/Tools/TestTools.h"
#include "Support/View/DrawnTriangles.h"
#include "View/PrimitiveElementBrick.h"
#include <QImage>

namespace PLOQ {
namespace {
constexpr unsigned Brick1x1 = 1001, BrickWithHole = 2102, GroundPlate32 = 1903, Pin = 2301, Axle6 = 2404, Bush = 2305;

// What stands on a brick has this point on that brick's top, so it can be compared directly with
// the point that the mouse is aimed at.
Vector3 GetBottomCenter(const BoundingBox& box) {
    return {box.Center().x, box.minimum.y, box.Center().z};
}

class ClickStickToolTest : public testing::Test, public TestTools {
public:
    ClickStickToolTest() { LookFrom({6, 14, 20}); }
    // The preferences are shared by all tests, and a setting left behind would make later ones go
    // on carrying after a drop.
    ~ClickStickToolTest() override { Preferences::Instance()->Remove("REPEATPASTE"); }

    void LookFrom(const Vector3& eye) { camera.SetCameraLookAt(eye, {}, {0, 1, 0}); }
    // What a click there would drop.
    bool Fits() const { return placing->GetCast().CanConnect(); }
    unsigned CountTouched() const { return placing->GetCast().CollectTouchedParts().Size(); }
    unsigned CountBricks() const { return scene.GetBricks().Size(); }
    // Across all of the model: a wing of the house.
    SceneEdits::Parts GetPartsRightOfCenter() const {
        SceneEdits::Parts parts;
        const float center = scene.GetBoundingBox(Element::Bounds::Exact).Center().x;
        // Takes only bricks that lie wholly to the right. One that reaches across the center stays
        // in the model.
        for (const RefPointer<Brick>& brick : scene.GetBricks())
            if (brick->GetBoundingBox(Element::Bounds::Exact).minimum.x > center)
                parts.Append(brick->GetParts());
        return parts;
    }

    // The middle of the top of a 2 x 2 brick at the origin.
    const Vector3 top{0.4f, 0.96f, 0.4f};
};
}

TEST_F(ClickStickToolTest, ABrickOfThePaletteLandsOnTheGridAndOnAnother) {
    // Taking and dropping together must be one step of the history.
    EXPECT_TRUE(CanBeUndone(*control, [&] {
        Take(Brick2x4, Blue);
        EXPECT_EQ(control->GetCursor(), CursorId::ClosedHand);
        Click(ToScreen({3.1f, 0, -1.7f}));
    }));
    ASSERT_EQ(CountBricks(), 1u);
    EXPECT_EQ(sceneManager.GetCurrentTool(), singleSelection.Get());
    const Brick& first = *scene.GetBricks().Front();
    EXPECT_EQ(first.GetPart(0).GetMaterial(0), Blue);
    const Vector3 bottom = GetBottomCenter(first.GetBoundingBox(Element::Bounds::Exact));
    EXPECT_TRUE(IsNear(bottom, {3.2f, 0, -1.6f}, 0.81f));
    // Both sides have an even number of knobs, so the middle of the brick lies on a multiple of
    // 0.8, such as 4 and -2 knobs for 3.2 and -1.6.
    for (const float onGrid : {bottom.x / 0.8f, bottom.y, bottom.z / 0.8f})
        EXPECT_NEAR(onGrid, std::round(onGrid), 0.001f);

    EXPECT_TRUE(CanBeUndone(*control, [&] {
        Take(Brick2x2);
        Click(ToScreen(bottom + Vector3(0, 0.96f, 0)));
    }));
    // Joined to the first brick, both belong to one hinged element.
    EXPECT_EQ(scene.GetHingedElements().Size(), 1u);
    EXPECT_TRUE(IsSound(scene));
}

TEST_F(ClickStickToolTest, ItTakesThePlaceThatIsPointedAt) {
    // In the last case the brick above begins at 4 * 0.96 = 3.84, and the carried one hangs under
    // it with its bottom at 2.88. It is seen from below for that.
    const struct {
        const char* name;
        unsigned there;
        KnobPlace where;
        unsigned carried;
        Vector3 eye, point;
    } cases[] = {
        {"on knobs", Brick2x2, {0, 0, 0}, Brick2x2, {6, 14, 20}, top},
        {"on one knob", Brick2x2, {0, 0, 0}, Brick2x2, {6, 14, 20}, {1.2f, 0.96f, 1.2f}},
        {"below", Brick2x2, {0, 4, 0}, Brick2x2, {6, -4, 20}, {0.4f, 2.88f, 0.4f}},
    };
    for (const auto& c : cases) {
        control->GetDocument().ClearScene();
        Place(c.there, c.where);
        LookFrom(c.eye);
        Take(c.carried);
        // The pointer comes in from the right in small steps, as a hand does, so that places found
        // on the way could hold the brick back.
        for (float way = 5; way >= 0; way -= 0.125f)
            PointAt(c.point + Vector3(way, 0, 0));
        // Ends 0.3 beside the place, which is less than half a knob, so the brick must still sit
        // on the place itself.
        PointAt(c.point - Vector3(0.3f, 0, 0));
        EXPECT_EQ(CountTouched(), 1u) << c.name;
        EXPECT_TRUE(IsNear(GetBottomCenter(GetCarriedBox()), c.point)) << c.name;
    }
}

TEST_F(ClickStickToolTest, EveryPlaceInFrontOfABrickHasPixelsOfItsOwn) {
    LookFrom({40, 40, 40}); // as a new model is seen
    Take(Brick2x4);
    Click(ToScreen({}));
    const BoundingBox first = scene.GetBoundingBox(Element::Bounds::Exact);
    Take(Brick2x2);
    std::map<long, int> pixels; // by how many knobs it lies to the right
    // A 2 x 2 brick that touches the front of the first one has its middle one knob before it.
    const Vector2 middle = ToScreen({first.Center().x, 0, first.maximum.z + 0.8f});
    for (float y = -90; y < 90; y += 5)
        for (float x = -90; x < 90; x += 5) {
            MoveMouse(middle + Vector2(x, y));
            Update();
            const Vector3 place = GetBottomCenter(GetCarriedBox());
            // The found x is compared with itself, so only height and depth decide here. Sideways
            // places are told apart by the map.
            if (Fits() && IsNear(place, {place.x, 0, first.maximum.z + 0.8f}))
                ++pixels[std::lround((place.x - first.Center().x) / 0.8f)];
        }
    // The pointer tries 36 x 36 positions, 5 pixels apart, and each of the five places must win at
    // least 9 of them.
    for (const long way : {-2, -1, 0, 1, 2})
        EXPECT_GT(pixels[way], 8) << way;
}

TEST_F(ClickStickToolTest, WhatIsPointedAtMeetsThePlaceWhereItConnectsButTheGroundItsUnderside) {
    constexpr unsigned plateWithPins = 3301, wheel = 9011, figure = 9031, helmet = 4043;
    const struct {
        const char* name;
        unsigned there, carried;
        Vector3 pointedAt;
    } cases[] = {
        {"a wheel at a pin", plateWithPins, wheel, {1.4f, 2.08f, 0.4f}},
        {"a helmet at a head", figure, helmet, {0, 4.2f, 0}},
        {"a brick at knobs", Brick2x2, Brick2x4, {0.4f, 2.88f, 0.4f}},
    };
    for (const auto& c : cases) {
        control->GetDocument().ClearScene();
        Place(c.there, {0, 2, 0});
        Take(c.carried);
        LookFrom({6, 14, 20});
        int pixels = 0;
        for (int i = 0; i < 9; ++i) {
            // Nine positions, 3 x 3 with 4 pixels between them, so that a place which only a
            // single pixel finds doesn't pass.
            MoveMouse(ToScreen(c.pointedAt) + Vector2(4 * (i % 3 - 1), 4 * (i / 3 - 1)));
            Update();
            pixels += CountTouched() == 1;
        }
        EXPECT_GE(pixels, 6) << c.name;

        // Now beside the other brick and from lower down: on the ground it is the underside that
        // has to follow the pointer, within about a knob.
        LookFrom({6, 4, 20});
        PointAt({5, 0, 1});
        EXPECT_TRUE(IsNear(GetBottomCenter(GetCarriedBox()), {5, 0, 1}, 0.81f)) << c.name;
    }
}

TEST_F(ClickStickToolTest, AWheelStillReachesBelowTheGroundThatItsWagonLiesOn) {
    constexpr unsigned plateWithPins = 3301, wheel = 9011;
    Place(plateWithPins, {0, 0, 0});
    Take(wheel);
    const Vector3 pin(1.4f, 0.16f, 0.4f);
    // Goes down from the pin and stops at the first contact, since it doesn't matter here which
    // pixel finds the pin.
    for (float below = 0; below < 1.5f && CountTouched() == 0; below += 0.1f)
        PointAt(pin - Vector3(0, below, 0));
    EXPECT_EQ(CountTouched(), 1u);
    // The ground must not keep the wheel from its pin, although the wheel is cut by it.
    EXPECT_LT(GetCarriedBox().minimum.y, -0.4f);
}

TEST_F(ClickStickToolTest, WhatHangsOnAJointMayReachBelowTheGroundThatOneSees) {
    const struct {
        const char* name;
        unsigned lying, carried;
        bool mayReachBelow;
    } cases[] = {
        {"a bucket between fingers", 3104, 3707, true},
        {"a rail in its carriage", 3202, 3201, true},
        {"a hollow knob in a gear", 2501, 1404, false},
        {"a figure that holds on to an antenna", 3605, 9031, false},
    };
    for (const auto& c : cases) {
        control->GetDocument().ClearScene();
        const Vector2 middle = ToScreen(*Place(c.lying, {0, 0, 0}));
        Take(c.carried);
        // Tries 19 x 19 positions around the lying brick and counts those where the carried one is
        // connected and also reaches below the ground. A single one is enough to fail the cases
        // that mustn't.
        int pixels = 0;
        for (float y = -90; y <= 90; y += 10)
            for (float x = -90; x <= 90; x += 10) {
                MoveMouse(middle + Vector2(x, y));
                Update();
                pixels += CountTouched() == 1 && GetCarriedBox().minimum.y < -0.1f;
            }
        EXPECT_EQ(pixels > 0, c.mayReachBelow) << c.name;
    }
}

TEST_F(ClickStickToolTest, ItTakesTheTurnOfWhatItLandsOn) {
    Matrix3D turned;
    turned.SetRotationAboutY(0.5f);
    const RefPointer<Scene> source = NewScene();
    AddBrick(*source, {Brick2x4}, sceneManager);
    edits.InsertScene(*source, {turned, {}});
    Take(Brick2x4);
    // A quarter turn, so that the carried brick lies across the other one. Its x axis then has to
    // follow the z axis of the target, in either direction, which is why the absolute value is
    // compared.
    PressKey(Key::Left);
    for (float x = 0; x < 2.5f; x += 0.2f) {
        PointAt(turned.TransformPoint({x, 0.96f, 0.4f}));
        ASSERT_EQ(CountTouched(), 1u) << x;
        EXPECT_NEAR(Abs(Vector3::Dot(placing->GetCast().GetCandidate().GetAxisX(), turned.GetAxisZ())), 1, 0.001f);
        EXPECT_TRUE(IsNear(GetBottomCenter(GetCarriedBox()), turned.TransformPoint({x, 0.96f, 0.4f}), 1)) << x;
    }
}

TEST_F(ClickStickToolTest, APinFindsAHoleAndABushSlidesAlongItsAxle) {
    const Brick& holed = *Place(BrickWithHole, {0, 2, 0});
    Take(Pin);
    PressKey(Key::Left);
    // Aims 0.3 below the middle and at the front, not at the hole itself.
    PointAt(holed.GetBoundingBox(Element::Bounds::Exact).Center() + Vector3(0, -0.3f, 0.4f));
    EXPECT_EQ(CountTouched(), 1u);
    // The brick starts at 2 * 0.96 = 1.92, and its hole is 0.56 higher.
    EXPECT_NEAR(GetCarriedBox().Center().y, 1.92f + 0.56f, 0.01f);

    control->GetDocument().ClearScene();
    Place(Axle6, {0, 2, 0});
    LookFrom({2, 6, 20});
    Take(Bush);
    // The order counts: Up lays an upright axis along z, and Left then turns it to x, along the
    // axle. Left first would leave it upright, and it would end along z.
    PressKey(Key::Up);
    PressKey(Key::Left);
    for (float x = 1; x < 4; x += 0.25f) {
        PointAt({x, 1.92f, 0});
        EXPECT_EQ(CountTouched(), 1u) << x;
        // It may stop at a knob's distance, but must follow the pointer along the axle and stay on
        // it.
        EXPECT_TRUE(IsNear(GetCarriedBox().Center(), {x, 1.92f, 0}, 0.85f));
    }
}

TEST_F(ClickStickToolTest, WhatStandsOnAGroundPlateWinsOverThePlateBehindIt) {
    AddBrick(scene, {GroundPlate32, Blue, {-16, -0.5f, -16}}, sceneManager);
    LookFrom({12, 35, 50});
    for (const int place : {-12, 0, 6}) {
        Place(Brick2x2, {place, 0, place});
        Place(Brick2x2, {place, 1, place});
        const Vector3 knob(0.8f * place, 1.92f, 0.8f * place);
        // The mouse moves before the brick is taken, so the place must be found for a pointer that
        // rests.
        MoveMouse(ToScreen(knob));
        Take(Brick1x1);
        EXPECT_TRUE(IsNear(GetBottomCenter(GetCarriedBox()), knob));
        // Puts the carried brick away, so that only the placed ones remain for the next round.
        PressKey(Key::Escape);
    }
}

TEST_F(ClickStickToolTest, ItStaysPutWhileThePointerDoes) {
    OpenSample("House");
    Take(Brick2x4);
    PressKey(Key::Left);
    // Makes the tool search again although the pointer hasn't moved, as happens when something in
    // the scene changes.
    const auto castAgain = [&] {
        scene.NotifyTransformsChanged();
        Update();
        return placing->GetCast().GetCandidate();
    };
    for (float y = 300; y < 700; y += 44)
        for (float x = 250; x < 750; x += 5) {
            MoveMouse({x, y});
            const Matrix3D settled = castAgain();
            // A search that starts from its own last result must come back to it, or the brick
            // would flicker between two places. This is tried at 1000 positions over the house.
            ASSERT_TRUE(IsNear(castAgain(), settled, 0.001f)) << x << ", " << y;
        }
}

TEST_F(ClickStickToolTest, WhereItDoesNotFitItIsFaintAndAClickDoesNothing) {
    Place(Brick2x2, {0, 0, 0}, Yellow);
    Take(Brick2x2);
    // The other brick is yellow, which has red and green alike, so the difference shows only the
    // red of the carried one.
    const auto measureRedness = [&] {
        const Vector2 point = ToScreen(GetCarriedBox().Center() + Vector3(0, 0.4f, 0.4f));
        const QColor color = ReadFinishedPicture().pixelColor(static_cast<int>(point.x), static_cast<int>(point.y));
        return color.red() - color.green();
    };
    // Measured first at a free place, as the reference for the faint look.
    PointAt({-4, 0, 0});
    EXPECT_TRUE(Fits());
    const int solid = measureRedness();

    // On its side it has nothing to connect with, and the other one is in its way.
    PressKey(Key::Up);
    Click(ToScreen({0.4f, 0.8f, 0.3f}));
    EXPECT_FALSE(Fits());
    EXPECT_EQ(CountBricks(), 1u);
    EXPECT_LT(measureRedness(), solid * 3 / 4);
}

TEST_F(ClickStickToolTest, ItShowsThroughWhatCoversItInAGreenFrameIfItFits) {
    for (int level = 0; level < 4; ++level)
        Place(Brick2x4, {-2, level, 6}, Blue);
    Place(Brick2x2, {0, 0, 0}, Blue);
    LookFrom({0, 5, 20});
    // Taken before anything is carried, so that measuring can subtract the wall itself.
    const QImage wall = ReadFinishedPicture();
    Take(Brick2x2, Red);
    // On its side it finds nothing to snap to.
    PressKey(Key::Up);
    // Gives the red that shines through at the middle of the carried brick, and the number of pure
    // green pixels on the row through it, 400 to each side.
    const auto measure = [&] {
        const QImage picture = ReadFinishedPicture();
        const Vector2 middle = ToScreen(GetCarriedBox().Center());
        const QPoint at(static_cast<int>(middle.x), static_cast<int>(middle.y));
        int green = 0;
        for (int x = -400; x < 400; ++x)
            green += picture.pixelColor(at + QPoint(x, 0)) == QColor(0, 255, 0);
        return std::pair(picture.pixelColor(at).red() - wall.pixelColor(at).red(), green);
    };
    PointAt({0.4f, 0.8f, 0.3f});
    ASSERT_FALSE(Fits());
    const auto [faint, greenAtFaint] = measure();
    EXPECT_GT(faint, 15);
    EXPECT_EQ(greenAtFaint, 0);

    PointAt({0, 0.8f, -4});
    ASSERT_TRUE(Fits());
    const auto [fitting, greenAtFitting] = measure();
    EXPECT_GT(fitting, faint * 3 / 2);
    // The row crosses the frame at its left and its right side.
    EXPECT_GE(greenAtFitting, 2);

    // From behind, the wall no longer covers the brick, so it needs no frame.
    LookFrom({0, 20, -20});
    PointAt({0, 0.8f, -4});
    ASSERT_TRUE(Fits());
    EXPECT_EQ(measure().second, 0) << "in plain sight";
}

TEST_F(ClickStickToolTest, ManyBricksAreDrawnAgainOnlyWhereTheyAreCoveredAndNotWhenHidden) {
    OpenSample("House");
    SceneEdits::Parts all;
    scene.GetParts(all);
    // Carries the whole house from where it stands: the mouse is already over the held point when
    // it is picked up, so nothing moves. Escape restores the scene for the next count.
    const auto countWhileCarried = [&] {
        PrimitiveElement* held = all.Front()->GetElements().Front().Get();
        MoveMouse(ToScreen(held->GetWorldSphere().center));
        placing->PickUp({.parts = all, .element = held, .point = held->GetWorldSphere().center});
        const unsigned drawn = CountDrawnTriangles([&] { ReadFinishedPicture(); });
        PressKey(Key::Escape);
        return drawn;
    };
    camera.SetCameraLookAt({0, 6.2f, 80}, {0, 6.2f, 0}, {0, 1, 0});
    const unsigned inSight = countWhileCarried();
    // This brick isn't among those in the list, so it stays in the scene and covers what is
    // carried, which then has to be drawn a second time.
    AddBrick(scene, {Brick2x4, Blue, {-1.5f, 18, 95}}, sceneManager); // right before the eye
    EXPECT_GT(countWhileCarried(), 2 * inSight);
    // What was hidden before it is picked up must stay cheap to draw.
    selection.HideParts(scene.GetBricks());
    EXPECT_LT(countWhileCarried(), 1000u);
}

TEST_F(ClickStickToolTest, TheGridFollowsItOnlyWhereItCanBeDroppedAndIsNear) {
    camera.SetFocalLength(35);
    LookFrom({0, 10, 40});
    const struct {
        const char* name;
        Vector3 pointedAt;
        bool fits, hasGround;
    } cases[] = {{"beside the grid", {0, 0, -40}, true, true},
                 {"near the horizon", {0, 0, -600}, false, false},
                 {"in the sky", {0, 12, 0}, false, false}};
    const Vector2 beyondGrid = ToScreen({5, 0, -25});
    // A small patch of ground that is bare while nothing is carried. If it looks different later,
    // the grid has come there.
    const Rect patch(beyondGrid, 20, 4);
    const QImage bare = ReadPicture(patch);
    Take(Brick2x2);
    for (const auto& c : cases) {
        PointAt(c.pointedAt);
        EXPECT_EQ(Fits(), c.fits) << c.name;
        EXPECT_EQ(ReadPicture(patch) != bare, c.hasGround) << c.name;
    }
}

TEST_F(ClickStickToolTest, WhatIsPulledPastTheModelStaysInReach) {
    Place(Brick2x2, {0, 0, 0});
    LookFrom({0, 8, 30});
    PickUpAt(top);
    // The pointer climbs from the model up into the sky, where no ground limits the distance any
    // more.
    for (float height = 1; height < 9; height += 0.25f) {
        PointAt({0.4f, height, 0.4f});
        const Vector3 place = GetCarriedBox().Center();
        EXPECT_LT(Vector3::Distance(place, camera.GetCameraPosition()), 75) << height;
        // Where it can be dropped it must stay near. Elsewhere only the distance to the eye is
        // limited.
        EXPECT_TRUE(!Fits() || place.z > -40) << height;
    }
    EXPECT_FALSE(Fits()) << "in the sky";
}

TEST_F(ClickStickToolTest, OnlyAShortLeftClickDrops) {
    Take(Brick2x2);
    Click({500, 500}, MiddleButton);
    // The distance decides: 30 and 40 pixels make 50, which is too far for a click, while the 49
    // below still drop the brick.
    Drag({500, 500}, {530, 540});
    EXPECT_EQ(CountBricks(), 0u);
    Drag({500, 500}, {549, 500});
    EXPECT_EQ(CountBricks(), 1u);
}

TEST_F(ClickStickToolTest, KeysTurnItAsTheUserSeesItAndItStaysOnTheGround) {
    // The sizes of a 2 x 4 brick: 4 and 2 knobs of 0.8 are 3.2 and 1.6, and 0.96 with 0.16 of
    // knobs is 1.12.
    const Vector3 lying(3.2f, 1.12f, 1.6f), across(1.6f, 1.12f, 3.2f), onItsSide(3.2f, 1.6f, 1.12f);
    // The knobs are the direction of the brick's y axis after the turn. Up and W tip them towards
    // the eye, which is along z from the front but along x from the side. S tips them away.
    const struct {
        const char* name;
        Vector3 eye;
        Key key;
        int modifiers;
        Vector3 size, knobs;
    } cases[] = {
        {"left", {1, 14, 20}, Key::Left, 0, across, {0, 1, 0}},
        {"D", {1, 14, 20}, Key::D, 0, across, {0, 1, 0}},
        {"up", {1, 14, 20}, Key::Up, 0, onItsSide, {0, 0, 1}},
        {"S", {1, 14, 20}, Key::S, 0, onItsSide, {0, 0, -1}},
        {"W from the side", {20, 14, 1}, Key::W, 0, {1.12f, 3.2f, 1.6f}, {1, 0, 0}},
        {"with Shift", {1, 14, 20}, Key::Left, ShiftModifier, lying, {0, 1, 0}},
    };
    for (const auto& c : cases) {
        LookFrom(c.eye);
        Take(Brick2x2); // another design forgets the turn
        Take(Brick2x4);
        PressKey(c.key, c.modifiers);
        PointAt({});
        EXPECT_TRUE(IsNear(GetCarriedBox().Size(), c.size, 0.01f)) << c.name;
        EXPECT_TRUE(IsNear(placing->GetCast().GetCandidate().GetAxisY(), c.knobs)) << c.name;
        // A turn changes which side is the lowest, so the height has to be found anew for the
        // brick to rest on the ground.
        EXPECT_NEAR(GetCarriedBox().minimum.y, 0, 0.0001f) << c.name;
    }
}

TEST_F(ClickStickToolTest, RepeatedPastingKeepsTheTurnAndIsOnlyForThePalette) {
    Preferences::Instance()->SetBool("REPEATPASTE", true);
    Take(Brick2x4);
    PressKey(Key::Right);
    Click(ToScreen({-4, 0, 0}));
    Click(ToScreen({4, 0, 0}));
    ASSERT_EQ(CountBricks(), 2u);
    // The second one still lies along z, 4 knobs long, so the turn has outlasted the first drop.
    EXPECT_NEAR(scene.GetBricks().Back()->GetBoundingBox(Element::Bounds::Exact).SizeZ(), 3.2f, 0.01f);
    EXPECT_TRUE(placing->IsCarrying());

    // The first undo only puts away the brick that is still on the pointer. The two dropped ones
    // stay, and there is nothing to redo.
    history->Undo();
    EXPECT_FALSE(placing->IsCarrying());
    EXPECT_EQ(CountBricks(), 2u);
    EXPECT_FALSE(history->CanRedo());

    // What is lifted from the model is dropped once, even while the setting is on.
    PickUpAt({4, 0.5f, 0});
    Click(ToScreen({4, 0, 4}));
    EXPECT_EQ(sceneManager.GetCurrentTool(), singleSelection.Get());
}

TEST_F(ClickStickToolTest, ADragMovesTheSelectionOrThePartAloneAndWithShiftCopies) {
    Brick &low = *Place(Brick2x2, {0, 0, 0}), &other = *Place(Brick2x2, {-5, 0, 0});
    groups.AddGroup(nullptr, low.GetParts());
    // Something else is selected, so only the brick under the pointer goes, not the selection and
    // not the rest of its group.
    selection.SetSelection(other.GetParts());
    EXPECT_TRUE(CanBeUndone(*control, [&] {
        PickUpAt(top);
        // While it is carried, the lifted brick isn't in the scene.
        EXPECT_EQ(CountBricks(), 1u);
        // The brick is held by its top, so the pointer aims at where that top will be: 0.96 for
        // the lower brick and 0.96 for itself.
        Click(ToScreen(top + Vector3(-4, 0.96f, 0)));
    }));
    EXPECT_TRUE(IsNear(GetBottomCenter(low.GetBoundingBox(Element::Bounds::Exact)), {-3.6f, 0.96f, 0.4f}));
    EXPECT_NE(low.GetPart(0).GetGroup(), nullptr);

    selection.SelectAll();
    EXPECT_TRUE(CanBeUndone(*control, [&] {
        // Shift matters at the moment of lifting. It is released before the drop, and the result
        // is still a copy.
        KeyDown(Key::Shift, ShiftModifier);
        PickUpAt({-3.6f, 1.92f, 0.4f});
        KeyUp(Key::Shift);
        Click(ToScreen({4.4f, 1.92f, 0.4f}));
    }));
    // Both selected bricks were copied, and the originals stayed.
    ASSERT_EQ(CountBricks(), 4u);
    // On the grid of those that they were copied from.
    EXPECT_NEAR(scene.GetBricks().Back()->GetBoundingBox(Element::Bounds::Exact).Center().x, 4.4f, 0.001f);
}

TEST_F(ClickStickToolTest, AClickWhereItWasTakenPutsItBackAndRecordsNothing) {
    for (const char* name : {"House", "Car"}) {
        OpenSample(name);
        const SceneState before(scene);
        // Runs over a copy of the list, since lifting and dropping change the scene's own one.
        for (const RefPointer<Brick>& brick : SceneEdits::Bricks(scene.GetBricks())) {
            const Vector2 place = ToScreen(*brick), besideIt = place + Vector2(4, 0);
            Drag(place, place + Vector2(10, 0));
            Click(place);
            ASSERT_FALSE(placing->IsCarrying() || control->IsModified()) << name << ", " << brick->GetDesignID();
            // Once more with the drop 4 pixels beside the place where it was taken, which still
            // has to count as the same place.
            Drag(place, besideIt);
            Click(besideIt);
            ASSERT_FALSE(placing->IsCarrying() || control->IsModified()) << "by a trembling hand";
        }
        EXPECT_TRUE(before.Matches(scene)) << name;
    }
}

TEST_F(ClickStickToolTest, WhatNobodyCouldPutThereGoesBackToo) {
    Place(Brick2x4, {0, 0, 0});
    Matrix3D turned;
    turned.SetRotationAboutY(0.2f);
    turned.SetPosition({0, 0.96f, 0});
    PrimitiveElement* element = Place(Brick2x2, {0, 1, 0})->GetPart(0).GetElements().Front().Get();
    // Turned by 0.2 on its knobs, in a way that snapping wouldn't give. The change isn't recorded,
    // so it isn't a step of the history.
    edits.ApplyTransforms({{element, turned}}, SceneEdits::Record::No);
    const SceneState before(scene);
    const Vector3 held = top + Vector3(0, 0.96f, 0);
    PickUpAt(held);
    Click(ToScreen(held));
    EXPECT_TRUE(before.Matches(scene));
}

TEST_F(ClickStickToolTest, HoweverCarryingIsGivenUpTheModelIsWholeAgain) {
    OpenSample("House");
    const SceneState before(scene);
    const unsigned count = CountBricks();
    const struct {
        const char* name;
        std::function<void()> end;
    } cases[] = {
        {"Escape", [&] { PressKey(Key::Escape); }},
        {"undo", [&] { history->Undo(); }},
        {"saving", [&] { EXPECT_EQ(Save()->bricks.Size(), count); }},
        {"another brick", [&] { Take(Brick2x2), PressKey(Key::Escape); }},
        {"deleting the rest, and undo",
         [&] {
             selection.SelectAll();
             edits.DeleteSelection();
             Update();
             // Two steps go back here, one for the deletion and one for the lifting.
             history->Undo();
             history->Undo();
         }},
    };
    for (const auto& c : cases) {
        const SceneEdits::Parts wing = GetPartsRightOfCenter();
        PrimitiveElement* held = wing.Front()->GetElements().Front().Get();
        placing->PickUp({.parts = wing, .element = held, .point = held->GetWorldSphere().center});
        // Makes sure that a good part of the house is really gone, so that its return means
        // something.
        ASSERT_LT(CountBricks(), count - 50);
        PressKey(Key::Left);
        PointAt({1, 2, 3});
        c.end();
        EXPECT_TRUE(before.Matches(scene)) << c.name;
        // Giving up must not leave a step behind either.
        EXPECT_FALSE(history->CanUndo()) << c.name;
        EXPECT_EQ(sceneManager.GetCurrentTool(), singleSelection.Get()) << c.name;
    }
    EXPECT_TRUE(IsSound(scene));
}

TEST_F(ClickStickToolTest, EscapeAloneBringsTheSelectionBack) {
    const RefPointer<Brick> low(Place(Brick2x2, {0, 0, 0})), other(Place(Brick2x2, {-5, 0, 0}));
    // Each case begins with both bricks selected, and the number says how many are selected at the
    // end. A brick that has been removed meanwhile can't come back into the selection.
    const struct {
        const char* name;
        std::function<void()> begin, end;
        unsigned selected;
    } cases[] = {
        {"lifted", [&] { PickUpAt(top); }, [&] { PressKey(Key::Escape); }, 2},
        {"cloned", [&] { Choose<CloneTool>(); }, [&] { PressKey(Key::Escape); }, 2},
        {"new, and then another one", [&] { Take(Brick2x4), Take(Brick2x2); }, [&] { PressKey(Key::Escape); }, 2},
        {"one has gone", [&] { Take(Brick2x4), edits.RemoveBrick(*other); }, [&] { PressKey(Key::Escape); }, 1},
        {"another tool", [&] { PickUpAt(top); }, [&] { Choose<DeleteTool>(); }, 0},
        {"dropped", [&] { Take(Brick2x4); }, [&] { Click(ToScreen({4, 0, 4})), PressKey(Key::Escape); }, 0},
    };
    for (const auto& c : cases) {
        selection.SelectAll();
        c.begin();
        EXPECT_TRUE(placing->IsCarrying() && selection.IsEmpty()) << c.name;
        c.end();
        EXPECT_EQ(selection.GetParts().Size(), c.selected) << c.name;
        // Some cases add or remove a brick, so this goes back until the two from the start are
        // there again.
        while (CountBricks() != 2)
            history->Undo();
        sceneManager.SetCurrentTool(nullptr);
    }
}

TEST_F(ClickStickToolTest, WhatItWasToJoinMayGoBeforeTheClick) {
    Brick& base = *Place(Brick2x2, {0, 0, 0});
    Place(Brick2x2, {-5, 0, 0});
    const SceneState before(scene);
    PickUpAt(top + Vector3(-4, 0, 0));
    PointAt(top + Vector3(0, 0.96f, 0));
    ASSERT_EQ(CountTouched(), 1u);
    // The button is down when the brick below vanishes, so the release has to cope with a
    // connection that is no longer there.
    Press();
    edits.RemoveBrick(base);
    ReleaseButton();
    EXPECT_EQ(CountBricks(), 1u);
    EXPECT_TRUE(IsSound(scene));
    // Two steps: the removal and the move.
    history->Undo();
    history->Undo();
    EXPECT_TRUE(before.Matches(scene));
}

TEST_F(ClickStickToolTest, AModelComesOntoThePointerAndACancelledOneLeavesTheSceneAlone) {
    Place(Brick2x2, {-20, 0, 0});
    const RefPointer<StorageScene2> car = LoadSampleModel("Car");
    const SceneState before(scene);
    const struct {
        const char* name;
        std::function<void()> interrupt;
    } cases[] = {
        {"cancelled", [&] { placing->CancelLoad(); }},
        {"another tool", [&] { PressKey(Key::Escape); }},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(placing->StartLoad(*car));
        c.interrupt();
        // The end of loading can still arrive after it was given up, and must not put anything on
        // the pointer then.
        placing->LoadFinished();
        EXPECT_EQ(sceneManager.GetCurrentTool(), singleSelection.Get()) << c.name;
        EXPECT_TRUE(before.Matches(scene)) << c.name;
    }
    EXPECT_TRUE(CanBeUndone(*control, [&] {
        placing->StartLoad(*car);
        // While the model is loading, a click drops nothing. Only the one after the loading does,
        // and all of it is a single step to undo.
        Click(ToScreen(Vector3())); // too early
        placing->LoadFinished();
        Click(ToScreen(Vector3()));
    }));
    EXPECT_EQ(CountBricks(), car->bricks.Size() + 1);
}

TEST_F(ClickStickToolTest, ADesignThatTheCatalogueLacksIsNotCarried) {
    const RefPointer<BrickPalette::Brick> entry = MakePaletteBrick(Brick2x2, Red);
    entry->parts.Front()->designID = 999999;
    // The tool must refuse a brick whose design can't be found, and neither become the current
    // tool nor leave a step in the history.
    placing->Carry({new PrimitiveElementBrick(*entry, Matrix3D::Identity())}, ClickStickTool::Source::Palette);
    EXPECT_EQ(sceneManager.GetCurrentTool(), singleSelection.Get());
    EXPECT_FALSE(history->CanUndo());
}
}
