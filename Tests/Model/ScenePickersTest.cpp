/*
 * Builds a small row of bricks, runs one scene query after another over it and compares what comes
 * back, and in which order, with a string of row places. The picks with rays, cones, spheres and
 * frustums go through one helper that makes a picker over an empty list and hands it to the scene.
 * The later tests call the scene or a picker directly, to leave elements out, to look again after
 * a physics move, or to test features and boxes without a scene query.
 */
#include "Model/ScenePickers.h"
#include "Model/RigidElement.h"
#include "Support/IsNear.h"
#include "Support/TestScene.h"

namespace PLOQ {
// Bricks in a row along x, 8 units apart: "0", "1", "2". The last but one is hidden.
struct ScenePickersTest : testing::Test {
    // Declared before the reference below, which is bound to the scene it holds; members are
    // initialised in this order.
    TestScene test;
    Scene& scene = *test.scene;
    std::vector<PrimitiveElement*> row;

    ScenePickersTest() {
        for (int i = 0; i < 4; ++i) {
            // The place counts knobs, not units: 10 knobs of 0.8 make the 8 units between
            // neighbours, so a brick two knobs wide at place 1 reaches from x 7.6 to 9.2.
            Brick* brick = test.AddBrick({2, 2}, {10 * i, 0, 0});
            row.push_back(&GetElement(*brick));
            if (i == 2)
                brick->SetHidden(true);
        }
    }

    // The places in the row of what is hit, nearest first.
    template <class Picker, class... Arguments> std::string Pick(const Arguments&... arguments) const {
        // The picker writes into this list, so it must outlive the picker and be read after the
        // scene has run it.
        Scene::OrderedHits hits;
        Picker picker(arguments..., hits);
        scene.Pick(picker);
        std::string places;
        // Each hit adds one digit, so the length of the string is also the number of hits. An
        // element that isn't in the row shows up as 4, the distance to the end, and fails the
        // comparison.
        for (const Scene::PrimitiveElementWithDistance& hit : hits)
            places += std::to_string(std::find(row.begin(), row.end(), hit.element) - row.begin());
        return places;
    }
};

TEST_F(ScenePickersTest, FindTheNearestFirst) {
    const Vector3 before(-10, 0.5f, 0.4f), behind(40, 0.5f, 0.4f), along(1, 0, 0);
    EXPECT_EQ(Pick<Scene::RayPicker>(Ray{before, along}), "0123");
    EXPECT_EQ(Pick<Scene::RayPicker>(Ray{behind, -along}), "3210");
    EXPECT_EQ(Pick<Scene::RayPicker>(Ray{Vector3(12, 0.5f, 0.4f), along}), "23") << "nothing behind the eye";
    EXPECT_EQ(Pick<Scene::RayPicker>(Ray{Vector3(-10, 4, 0.4f), along}), "");
    EXPECT_EQ(Pick<Scene::HideAwareRayPicker>(Ray{before, along}), "013");
    // At the ground, 20 below the tip, an angle of 0.3 reaches about 6.2 to each side: from x 2.2
    // to 14.6, which takes in brick 1 alone.
    EXPECT_EQ(Pick<Scene::ConePicker>(Cone({8.4f, 20, 0.4f}, {0, -1, 0}, 0.3f)), "1");
    // This one reaches about 9.7 to each side of 16.4, so bricks 1 and 3 are touched at their near
    // ends, while the hidden brick 2 in the very middle must be missing.
    EXPECT_EQ(Pick<Scene::HideAwareConePicker>(Cone({16.4f, 20, 0.4f}, {0, -1, 0}, 0.45f)), "13");
    // The hidden brick 2 begins 6.6 from the centre and would come before brick 0, which ends 7.8
    // away.
    EXPECT_EQ(Pick<Scene::HideAwareOrderedElementsSpherePicker>(Sphere({9, 0, 0}, 9)), "10");
}

TEST_F(ScenePickersTest, AFrustumTakesOnlyWhatLiesInItAsAWhole) {
    // From above, as wide on the ground as from x0 to x1.
    const auto look = [](float x0, float x1) {
        Frustum frustum;
        // The tip is 50 above the ground and the four corners go round in order, so the frustum
        // narrows a little towards the top of the bricks.
        frustum.Set({(x0 + x1) / 2, 50, 0}, {x0, 0, -9}, {x1, 0, -9}, {x1, 0, 9}, {x0, 0, 9});
        return frustum;
    };
    EXPECT_EQ(Pick<Scene::FrustumPicker>(look(-2, 40)).size(), 4u);
    EXPECT_EQ(Pick<Scene::HideAwareFrustumPicker>(look(-2, 40)).size(), 3u);
    EXPECT_EQ(Pick<Scene::FrustumPicker>(look(-2, 8.4f)), "0") << "half of the second one sticks out";
    // Brick 0 begins at x -0.4 and brick 1 ends at 9.2, just inside. Brick 1 comes first because
    // it is a little nearer to the middle at 4.45.
    EXPECT_EQ(Pick<Scene::FrustumPicker>(look(-0.5f, 9.4f)), "10") << "their spheres stick out, but they don't";
}

TEST_F(ScenePickersTest, LeaveOutOrKeepToSomeElements) {
    Scene::PrimitiveSpherePicker::Hits hits;
    Scene::PrimitiveSpherePicker picker({{}, 100}, hits);
    const auto takeHits = [&] {
        std::vector<PrimitiveElement*> elements;
        for (const auto& [element, world] : hits)
            elements.push_back(element);
        // The picker goes on writing into the same hits, so they are emptied between two picks.
        hits.Clear();
        return elements;
    };
    scene.PickExcluding(picker, {row[1]->GetRigidElement()});
    // Place 2 is here although it is hidden: this picker doesn't look at that.
    EXPECT_EQ(takeHits(), (std::vector{row[0], row[2], row[3]}));
    TestScene other;
    // The element of the other scene must be passed over, and the rest come in the order of the
    // list, not of the row.
    scene.PickAmong(picker, {row[3], &GetElement(*other.AddBrick({1, 1}, {})), row[0]});
    EXPECT_EQ(takeHits(), (std::vector{row[3], row[0]}));
}

TEST_F(ScenePickersTest, FindWhatThePhysicsHasMoved) {
    const Matrix3D moved = KnobPlace{0, 20, 0}.GetTransform();
    // The transform goes straight to the physics element, so the scene has to be notified before
    // the next pick. The brick ends at x 0 and y 19.2, right above brick 0.
    row[1]->GetRigidElement()->GetPhysicsElement().SetTransform(moved);
    scene.NotifyTransformsChanged();
    EXPECT_EQ(Pick<Scene::RayPicker>(Ray{Vector3(-10, 19.7f, 0.4f), Vector3(1, 0, 0)}), "1");
    EXPECT_EQ(Pick<Scene::RayPicker>(Ray{Vector3(-10, 0.5f, 0.4f), Vector3(1, 0, 0)}), "023");
}

TEST_F(ScenePickersTest, FindAllFeaturesInOnePlace) {
    const RefPointer<Brick> first = test.MakeBrick(GetBrickDesign({1, 1})),
                            second = test.MakeBrick(GetBrickDesign({1, 1}));
    const struct {
        const char* name;
        float height; // of the second one above the first
        BasicArray<PrimitiveElement*> found;
    } cases[] = {
        {"as good as the same", 0.00005f, {&GetElement(*first), &GetElement(*second)}},
        {"a little lower", -0.0005f, {&GetElement(*first)}},
        {"a little higher", 0.0005f, {&GetElement(*second)}},
    };
    for (const auto& c : cases) {
        BasicArray<Scene::Feature> features;
        // The ray comes down from above, so the higher of two features is the nearer one. A nearer
        // feature replaces what was found before, a farther one is dropped, and one that differs
        // by next to nothing joins it.
        Scene::HideAwareSamePlaceFeaturesPicker picker({{0, 3, 0}, {0, -1, 0}}, 2.5f, features);
        Matrix3D above;
        above.SetPosition({0, c.height, 0});
        picker.Visit(GetElement(*first), {}, {});
        picker.Visit(GetElement(*second), above, {});
        BasicArray<PrimitiveElement*> found;
        for (const Scene::Feature& feature : features) {
            found.PushBack(feature.element);
            EXPECT_EQ(feature.cell, 4) << "the knob in the middle of the face";
        }
        EXPECT_EQ(found, c.found) << c.name;
    }
}

// A ray that starts inside meets the box at its own origin, and on a miss the point must still
// equal a default one. Aslant, x reaches 0 after 1 / 0.6 = 1.667, where y is 0.8 * 1.667 = 1.333;
// begun 1.5 higher it would be at 2.833, above the box.
TEST(IntersectRayBox, TellsWhereTheRayComesIn) {
    const BoundingBox box(0, 0, 0, 2, 2, 2);
    const struct {
        const char* name;
        Vector3 origin, direction;
        bool hits;
        Vector3 point;
    } cases[] = {
        {"straight", {-1, 1, 1}, {1, 0, 0}, true, {0, 1, 1}},
        {"from the far side", {1, 5, 1}, {0, -1, 0}, true, {1, 2, 1}},
        {"aslant", {-1, 0, 1}, {0.6f, 0.8f, 0}, true, {0, 1.3333f, 1}},
        {"from inside", {1, 1, 1}, {0, 0, 1}, true, {1, 1, 1}},
        {"away from it", {-1, 1, 1}, {-1, 0, 0}, false, {}},
        {"past it", {-1, 3, 1}, {1, 0, 0}, false, {}},
        {"past a corner", {-1, 1.5f, 1}, {0.6f, 0.8f, 0}, false, {}},
    };
    for (const auto& c : cases) {
        Vector3 point;
        ASSERT_EQ(IntersectRayBox(box, {c.origin, c.direction}, point), c.hits) << c.name;
        EXPECT_TRUE(IsNear(point, c.point, 0.001f)) << c.name;
    }
}
}
