#include "Support/IsNear.h"
#include "TestGuide.h"

namespace PLOQ {
TEST(BGScene, FindsTheWayOutThatJointsAndOtherBricksLeave) {
    // "b" stands on "a" below a roof, "e", that doesn't touch it.
    TestGuide test{
        {{6, 2}, {0, 0, 0}}, {{2, 2}, {0, 1, 0}}, {{2, 2}, {4, 1, 0}}, {{2, 2}, {4, 2, 0}}, {{6, 2}, {0, 3, 0}}};
    BGScene scene(*test.scene, test.GetRepository());
    scene.AddBricks(test.Set("abcde"));
    const auto findWay = [&](const char* brick, BGScene::Sweep sweep = BGScene::Sweep::Yes) {
        return scene.FindRemovalDirection(test[brick], sweep).value_or(Vector3()).y;
    };
    EXPECT_EQ(findWay("e"), 1);
    EXPECT_EQ(findWay("a"), -1);
    EXPECT_EQ(findWay("d"), 0) << "held from both sides";
    EXPECT_EQ(findWay("de"), 1);
    EXPECT_EQ(findWay("b", BGScene::Sweep::No), 1);
    EXPECT_EQ(findWay("b"), 0) << "the roof is in the way";
    test["e"].SetCollisionEnabled(false);
    EXPECT_EQ(findWay("b"), 1);
    test["e"].SetCollisionEnabled(true);
    scene.RemoveBricks(test.Set("e"));
    EXPECT_EQ(findWay("b"), 1);
    EXPECT_TRUE(IsNear(scene.GetDirection(test["b"], BGScene::Sweep::Yes), Vector3(0, 10, 0)));

    // Once the roof is on, "d" could not come between any more.
    scene.RemoveBricks(test.Set("d"));
    EXPECT_TRUE(scene.FindInsertionDirection(test["e"], 0, BGScene::Sweep::Yes));
    EXPECT_FALSE(scene.FindInsertionDirection(test["e"], 1, BGScene::Sweep::Yes));
}

TEST(BGScene, StandsOnTheGround) {
    // Two towers, "ac" and "bd", under the beam "e", with "f" on top and "g" hanging from the beam's end.
    TestGuide test{{{2, 2}, {0, 0, 0}}, {{2, 2}, {4, 0, 0}}, {{2, 2}, {0, 1, 0}}, {{2, 2}, {4, 1, 0}},
                   {{8, 2}, {0, 2, 0}}, {{2, 2}, {0, 3, 0}}, {{2, 2}, {6, 1, 0}}};
    BGScene scene(*test.scene, test.GetRepository());
    scene.AddBricks(test.Set("abcdefg"));
    const auto canLeave = [&](const char* brick) {
        return scene.FindRemovalDirection(test[brick], BGScene::Sweep::Yes).has_value();
    };
    EXPECT_TRUE(canLeave("a"));
    scene.PutOnGround();
    EXPECT_FALSE(canLeave("a"));
    EXPECT_TRUE(canLeave("g"));

    EXPECT_FALSE(scene.StandsWithout(test["e"])) << "what hangs from it would fall";
    scene.RemoveBricks(test.Set("g"));
    EXPECT_FALSE(scene.StandsWithout(test["e"])) << "and so would what stands on it";
    scene.RemoveBricks(test.Set("f"));
    EXPECT_TRUE(scene.StandsWithout(test["e"]));
}
}
