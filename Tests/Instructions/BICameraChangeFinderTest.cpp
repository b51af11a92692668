/*
 * Follows the choice of cameras from its parts to the whole: a graph that picks one camera per
 * layer, a view that measures how much of a brick stays visible, and the finder that turns a
 * removal order into building events with camera changes among them. Removal lists name the last
 * brick first, while the resulting events run in building order. In their text "|" stands for a
 * camera change, so the index of an event counts these as well.
 */
#include "Support/IsNear.h"
#include "TestGuide.h"

namespace PLOQ {
TEST(BICameraGraph, ChangesSeldomAndPrefersAbove) {
    // Cameras 0 to 3 look from above.
    const struct {
        const char* name;
        // Each layer holds the cameras that would do for one step. Being below weighs more than
        // changing: the path 0, 4, 3 changes twice, though 4, 4, 4 would suit the same layers
        // without a change.
        std::vector<std::vector<unsigned>> layers;
        BasicArray<unsigned> path;
    } cases[] = {
        {"no steps", {}, {}},
        {"the first from above", {{4, 2, 1}}, {2}},
        {"one that suits all", {{0, 1}, {0, 1, 2}, {1, 2}}, {1, 1, 1}},
        {"below only where it must", {{0, 4}, {4}, {4, 5, 3}}, {0, 4, 3}},
        {"stays where it is below", {{4, 5}, {5, 6}}, {5, 5}},
    };
    for (const auto& c : cases) {
        BICameraGraph graph;
        for (const std::vector<unsigned>& layer : c.layers) {
            BasicArray<BICameraGraph::Camera> cameras;
            for (const unsigned number : layer)
                cameras.PushBack({number, number < 4});
            graph.AddLayer(cameras);
        }
        EXPECT_EQ(graph.FindPath(), c.path) << c.name;
    }
}

TEST(BIOcclusionView, CountsWhatShowsBehindTheChosenBricks) {
    TestGuide test(3);
    const auto makeBox = [](const Vector3& middle) {
        // The second value is half the size. At distance 10 the nearer box spans slopes from 0 to
        // 0.2, and the one at 20 spans -0.05 to 0.05, so its part right of 0 is covered.
        BIOcclusionView::Box box{{}, {1, 1, 0.01f}};
        box.place.SetPosition(middle);
        return box;
    };
    // The nearer one covers the right half of the other; the third is out of sight.
    BIOcclusionView view({}, 0.5f, 0.5f, 128);
    view.Draw(*test["a"].AsPrimitive(), {makeBox({0, 0, -20})});
    view.Draw(*test["b"].AsPrimitive(), {makeBox({1, 0, -10})});
    view.Draw(*test["c"].AsPrimitive(), {makeBox({50, 0, -10})});
    EXPECT_EQ(view.GetVisibleFraction(test["a"], {0, 0, 0}), 1);
    // The flags follow the order of drawing and tell which bricks may hide the one asked for. Here
    // that is "b"; with no flag set, "a" counts as fully visible.
    EXPECT_NEAR(view.GetVisibleFraction(test["a"], {0, 1, 0}), 0.5f, 0.02f);
    EXPECT_EQ(view.GetVisibleFraction(test["b"], {1, 0, 0}), 1);
    // A brick that fills no pixel has no fraction to give, so the result is NaN and not 0.
    EXPECT_TRUE(std::isnan(view.GetVisibleFraction(test["c"], {0, 0, 0})));
}

static BIEventList FindEvents(TestGuide& test, const char* removed, Vector2 viewSize = {}) {
    return BICameraChangeFinder::FindEvents(CollectEventBricks(test.Events(removed)), {viewSize}, test.progress);
}

TEST(BICameraChangeFinder, MakesStepsOfFourAndTakesInTheWholeModel) {
    TestGuide tower(26);
    for (const Vector2 viewSize : {Vector2(), Vector2(1000, 400)}) {
        const BIEventList events = FindEvents(tower, "zyxwvutsrqponmlkjihgfedcba", viewSize);
        // 26 is 2 + 6 * 4: the incomplete step comes first, as the steps are filled from the end.
        EXPECT_EQ(Text(events), "|ab|cdef|ghij|klmn|opqr|stuv|wxyz");
        const StorageScene2::Camera& camera = *events[0].GetCamera();
        EXPECT_EQ(events[3].GetCamera(), &camera);
        EXPECT_TRUE(camera.transformation.GetAxisZ().AlmostEqual(Vector3(1, 1, 1) / Sqrt(3), 0.001f));

        // The top is in the picture, but not lost in it.
        Matrix3D view;
        ASSERT_TRUE(view.Invert(camera.transformation));
        const Vector3 top = view.TransformPoint({0, 26 * 0.96f, 0});
        // A view of 1000 by 400 has the ratio 0.4, and 0.75 applies where no size is given, so the
        // edge lies at a slope of 0.0875 or about 0.164.
        const float edge = 35.0f / 160 * (viewSize.x > 0 ? 0.4f : 0.75f);
        EXPECT_LT(top.y / -top.z, edge);
        EXPECT_GT(top.y / -top.z, edge / 2);
    }
}

TEST(BICameraChangeFinder, SeesEachBrickOfAModelThatIsHundredsOfKnobsWide) {
    TestGuide test(24);
    test.AddBrick({2, 2}, {400, 0, 0});
    EXPECT_EQ(Text(FindEvents(test, "xwvutsrqponmlkjihgfedcbay")), "|y|abcd|efgh|ijkl|mnop|qrst|uvwx");
}

TEST(BICameraChangeFinder, LooksFromBelowForWhatIsHiddenFromAbove) {
    // Three bricks would fit into one step, but no side shows them all: the plate hides "b" from
    // above and "c" from below.
    TestGuide test{{{12, 12}, {0, 1, 0}}, {{2, 2}, {5, 0, 5}}, {{2, 2}, {5, 2, 5}}};
    const BIEventList events = FindEvents(test, "cba");
    ASSERT_EQ(Text(events), "|ab|c");
    EXPECT_LT(events[0].GetCamera()->transformation.GetAxisZ().y, 0);
    EXPECT_GT(events[3].GetCamera()->transformation.GetAxisZ().y, 0);
    EXPECT_GE(events[0].GetCamera()->distance, 50);
}
}
