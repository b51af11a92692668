/*
 * Checks what happens when something moves through a scene: a whole selection tried at one place
 * after another, a cast against the terrain, and a single brick sliding to a target. Each test
 * fills its own BrickScene, and a selection lives in a second one. A series of hit tests has an
 * order: BeginHitTest takes the selection's scene, HitTest and the selection's terrain cast then
 * work with it, and after EndHitTest there is room again. The last test checks the tolerance that
 * shrinks shapes.
 */
#include "BrickScene.h"

namespace PLOQ {
TEST(Cast, AHitTestSeriesMovesOneSelectionAround) {
    BrickScene bricks, selection;
    bricks.Add(bricks.MakeBox(), Matrix3D::Identity());
    selection.Add(selection.MakeBox(), At({0, 0, 0}));
    selection.Add(selection.MakeBox(), At({0, 0.96f, 0}));

    // Outside a series there is always room.
    EXPECT_TRUE(bricks.scene->HitTest(Matrix3D::Identity(), nullptr));
    EXPECT_TRUE(bricks.scene->EndHitTest());
    float distance = -1;
    // With no selection to cast, nothing is hit, and the distance is the whole way: the length of
    // (3, 4, 0) is 5.
    EXPECT_FALSE(
        bricks.scene->TerrainCastScene(Matrix3D::Identity(), {3, 4, 0}, distance, PhysicsScene::Cast::HitTest));
    EXPECT_FLOAT_EQ(distance, 5);

    EXPECT_TRUE(bricks.scene->BeginHitTest(selection.scene.Get()));
    // Both selected bricks move together, so one of them is enough to spoil a place. Lowered by
    // 0.96, the upper one lands on the standing brick; turned over by Pi as well, it hangs at
    // -1.92 and the lower one at -0.96, so both are clear.
    const struct {
        const char* name;
        Vector3 place;
        float turn;
        bool fits;
    } cases[] = {
        {"beside", {1.6f, 0, 0}, 0, true},         {"on top", {0, 0.96f, 0}, 0, true}, // touching is no overlap
        {"half inside", {0.8f, 0, 0}, 0, false},   {"second brick", {0, -0.96f, 0}, 0, false},
        {"upside down", {0, -0.96f, 0}, Pi, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(bricks.scene->HitTest(At(c.place, {1, 0, 0}, c.turn), nullptr), c.fits) << c.name;
    // The selection may go before the series ends.
    selection = BrickScene();
    EXPECT_FALSE(bricks.scene->HitTest(Matrix3D::Identity(), nullptr));
    // A scene may be its own selection, and a new series may begin while the last one is still
    // open.
    EXPECT_TRUE(bricks.scene->BeginHitTest(bricks.scene.Get()));
    EXPECT_TRUE(bricks.scene->EndHitTest());
    EXPECT_TRUE(bricks.scene->HitTest(Matrix3D::Identity(), nullptr));
}

TEST(Cast, FindsTheTerrainAndNothingElse) {
    BrickScene bricks, selection;
    bricks.Add(bricks.MakeBox(), At({0, 6, 0}));
    selection.Add(selection.MakeBox({1, 1, 1}), Matrix3D::Identity());
    selection.Add(selection.MakeBox({1, 1, 1}), At({1.5f, -1, 0}));
    bricks.scene->BeginHitTest(selection.scene.Get());

    // 3 rows along z, 5 columns along x, 2 apart; a hill in the middle of the last column.
    BasicArray<float> heights;
    heights.Resize(15);
    // Samples go row by row, so row 1, column 4 is index 9. The height scale of 0.5 makes its 3 a
    // hill of 1.5, while GetHeight tells the 3 as it was given.
    heights[1 * 5 + 4] = 3;
    const RefPointer<PhysicsGeometrySampledHeightField> field =
        bricks.physics->CreateGeometrySampledHeightField(3, 5, {2, 0.5f, 2}, false, heights);
    EXPECT_FLOAT_EQ(field->GetHeight(1, 4), 3);
    EXPECT_FLOAT_EQ(field->GetHeight(4, 1), 0) << "out of range";
    EXPECT_EQ(bricks.physics->CreateGeometrySampledHeightField(3, 4, {1, 1, 1}, false, heights), nullptr);
    EXPECT_EQ(bricks.physics->CreateGeometrySampledHeightField(1, 15, {1, 1, 1}, false, heights), nullptr);

    const PhysicsPlacedConfiguredGeometry item{field, {}};
    const auto terrain = bricks.physics->CreateSceneryElement(&item, 1, {});
    const Matrix3D start = At({2, 9, 2});
    float distance = -1;
    const auto cast = [&](const Vector3& target, PhysicsScene::Cast way) {
        // Set back before each cast, so that a -1 afterwards shows that the cast wrote nothing.
        distance = -1;
        return bricks.scene->TerrainCastScene(start, target, distance, way);
    };
    EXPECT_FALSE(cast({2, -1, 2}, PhysicsScene::Cast::Ray));
    EXPECT_FLOAT_EQ(distance, -1) << "a ray that misses tells nothing";
    EXPECT_FALSE(cast({2, -1, 2}, PhysicsScene::Cast::HitTest));
    EXPECT_FLOAT_EQ(distance, 10);

    for (unsigned flags : {PhysicsScene::Target, PhysicsScene::Terrain}) {
        bricks.scene->AddSceneryElement(terrain.Get(), At({-1, 0, -1}), flags);
        // Moved by -1 in x and z, the flat ground lies at y 0 and the hilltop at (7, 1.5, 1),
        // which is 9.069 from (2, 9, 2). The selection's lower box reaches 2 below its origin, so
        // it lands after 9 - 2 = 7, less 0.007. A selection that hits nothing tells the whole way,
        // here 4.
        const struct {
            const char* name;
            Vector3 target;
            PhysicsScene::Cast way;
            bool hits;
            float distance;
        } cases[] = {
            {"ray down", {2, -11, 2}, PhysicsScene::Cast::Ray, true, 9},
            {"ray onto the hill", {7, 1.5f, 1}, PhysicsScene::Cast::Ray, true, 9.0691788f},
            {"ray that ends above", {2, 1, 2}, PhysicsScene::Cast::Ray, false, -1},
            {"ray beside the terrain", {20, -5, 2}, PhysicsScene::Cast::Ray, false, -1},
            {"selection down", {2, -11, 2}, PhysicsScene::Cast::HitTest, true, 7 - 0.007f},
            {"selection stays above", {2, 5, 2}, PhysicsScene::Cast::HitTest, false, 4},
        };
        for (const auto& c : cases) {
            EXPECT_EQ(cast(c.target, c.way), c.hits) << c.name;
            EXPECT_NEAR(distance, c.distance, 0.001f) << c.name;
        }
        bricks.scene->RemoveSceneryElement(terrain.Get());
    }
}

TEST(Cast, ABrickSlidesOutUnlessSomethingIsInItsWay) {
    BrickScene bricks;
    const auto moving = bricks.MakeBox();
    bricks.Add(moving, Matrix3D::Identity());
    // Walls at both sides, a roof, and something behind.
    for (const Vector3& place : {Vector3(-1.6f, 0, 0), Vector3(1.6f, 0, 0), Vector3(0, 0.96f, 0), Vector3(0, 0, -6.4f)})
        bricks.Add(bricks.MakeBox(), At(place));
    struct Judge : PhysicsCollisionCallback {
        const PhysicsPrimitiveElement* ignored = nullptr;
        Answer TestContact(const PhysicsGeometryIdentifier&, const PhysicsGeometryIdentifier& other) override {
            return other.element == ignored ? Ignored : Collision;
        }
    } judge;
    const auto isFree = [&](const Vector3& target) {
        return bricks.scene->TestCastPrimitiveElement(moving.Get(), target, &judge);
    };
    EXPECT_TRUE(isFree({0, 0, 10}));
    EXPECT_TRUE(isFree({0, -10, 0}));
    EXPECT_FALSE(isFree({0, 10, 0}));
    EXPECT_FALSE(isFree({10, 0, 0}));
    EXPECT_FALSE(isFree({0, 0, -10}));
    // The faces are 6.4 - 2 x 1.59 = 3.22 apart, so a slide of 3.1 stops short.
    EXPECT_TRUE(isFree({0, 0, -3.1f})) << "not far enough to hit";
    judge.ignored = bricks.elements[4].Get();
    EXPECT_TRUE(isFree({0, 0, -10}));
    EXPECT_TRUE(bricks.scene->TestCastPrimitiveElement(bricks.physics->CreatePrimitiveElement(nullptr, 0, {}).Get(),
                                                       {0, 10, 0}, nullptr));
}

TEST(Cast, BricksWithoutClearanceSlideAlongEachOther) {
    // Everything lies in everything by two margins, far from the origin and turned at will.
    const Vector3 half(0.8f, 0.48f, 1.6f);
    for (int angle = 0; angle < 12; ++angle) {
        const Matrix3D world = At({400, 30, -250}, {1, 2, 3}, angle * 0.5f);
        BrickScene bricks;
        const auto moving = bricks.MakeBox(half);
        bricks.Add(moving, world);
        // The walls cover z from -1.6 to 17.6 and the brick gets no further than 11.6, so it stays
        // between them all the way.
        for (int i = 0; i < 6; ++i)
            for (float side : {-1.6f, 1.6f})
                bricks.Add(bricks.MakeBox(half), world * At({side, 0, 3.2f * i}));
        EXPECT_TRUE(bricks.scene->TestCastPrimitiveElement(moving.Get(), world.TransformPoint({0, 0, 10}), nullptr))
            << angle;
        EXPECT_FALSE(
            bricks.scene->TestCastPrimitiveElement(moving.Get(), world.TransformPoint({0.01f, 0, 10}), nullptr))
            << angle;
    }
}

TEST(Cast, ShrunkShapesHaveMoreRoom) {
    BrickScene bricks;
    const RefPointer<PhysicsGeometryBox> box = bricks.physics->CreateGeometryBox({0.4f, 0.001f, 0.4f});
    const RefPointer<PhysicsGeometrySphere> sphere = bricks.physics->CreateGeometrySphere(0.1f);
    bricks.Add(bricks.Make(box), Matrix3D::Identity());
    const auto other = bricks.MakeBox({0.4f, 0.4f, 0.4f});
    // Half sizes of 0.4 + 0.4 at a distance of 0.795 overlap by 0.005.
    const Matrix3D close = At({0.795f, 0, 0});
    EXPECT_FALSE(bricks.HasRoom(other, close));
    bricks.scene->SetElementTolerance(true);
    EXPECT_TRUE(bricks.HasRoom(other, close));
    // Each half size of the box loses 0.0035, which takes the thin one from 0.001 to below zero.
    // The sphere loses 0.007 of its radius though no element uses it.
    EXPECT_TRUE(IsNear(box->GetHalfExtents(), {0.3965f, -0.0025f, 0.3965f}));
    EXPECT_NEAR(sphere->GetRadius(), 0.093f, 0.00001f);
    for (int i = 0; i < 3; ++i)
        bricks.scene->SetElementTolerance(true);
    EXPECT_GT(box->GetHalfExtents().y, -0.007f) << "nothing shrinks to nothing";
    // Switching off must bring back the sizes as they were created, however often it was switched
    // on before.
    bricks.scene->SetElementTolerance(false);
    EXPECT_TRUE(IsNear(box->GetHalfExtents(), {0.4f, 0.001f, 0.4f}, 0.000001f));
    EXPECT_FALSE(bricks.HasRoom(other, close));
}
}
