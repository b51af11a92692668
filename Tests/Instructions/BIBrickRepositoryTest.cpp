/*
 * Builds small models and checks what the repository makes of their bricks: the substeps it
 * offers, how bricks hold each other, how assemblies split into primitives, and which groups and
 * middles they have. The guide's bricks are named "a", "b", "c" and so on in the order they were
 * added, and asking for several names, as in tower["bc"], yields the substep of those bricks. A
 * substep can be on offer, set aside, offered again and used up, so the order of calls in the
 * first test matters.
 */
#include "Instructions/ConnectionAnalysis.h"
#include "Support/IsNear.h"
#include "Support/Model/GeneratedModels.h"
#include "TestGuide.h"

namespace PLOQ {
TEST(BIBrickRepository, HandsOutEachSubstepOnceUntilItIsUsed) {
    TestGuide tower(3);
    BIBrickRepository& repository = tower.GetRepository();
    EXPECT_FALSE(repository.GetSubstep(tower.Set("a")));
    BIBrickSubstep* lower = repository.GetSubstep(tower.Set("ab"));
    BIBrickSubstep* whole = repository.GetSubstep(tower.Set("abc"));
    // "whole" is on offer too, but a substep that fills the entire given set doesn't count as
    // being within it.
    EXPECT_EQ(repository.CollectAvailableWithin(tower.Set("abc")),
              (BIBrickSet{&tower["a"], &tower["b"], &tower["c"], lower}));

    // Setting aside just hides a substep: asking for the same bricks brings back the same object
    // and puts it on offer again. Once it is marked as used, the same question yields a new one.
    repository.SetAside(*lower);
    EXPECT_EQ(repository.CollectAvailableSubsteps(), BasicArray<BIBrickSubstep*>{whole});
    EXPECT_EQ(repository.GetSubstep(tower.Set("ab")), lower);
    EXPECT_EQ(repository.CollectAvailableSubsteps().Size(), 2u);
    repository.MarkUsed(*lower);
    EXPECT_NE(repository.GetSubstep(tower.Set("ab")), lower);
}

TEST(BIBrickRepository, ReducesASubstepToARestThatHangsTogether) {
    TestGuide tower(4);
    BIBrickRepository& repository = tower.GetRepository();
    const BIBrickSubstep& chain = *tower["abc"].AsSubstep();
    // Without "b" the ends "a" and "c" are apart, "d" isn't part of the chain, and without "a" and
    // "b" a single brick is left, which makes no substep.
    for (const char* removed : {"b", "d", "ab"})
        EXPECT_FALSE(chain.CreateReduced(tower.Set(removed), repository)) << removed;
    const BIBrick* rest = chain.CreateReduced(tower.Set("c"), repository);
    ASSERT_EQ(Text(rest), "(ab)");
    EXPECT_FLOAT_EQ(rest->GetWeight(), 0.45f);
}

TEST(BIBrickRepository, KnowsHowBricksHoldAndWhereTheyAre) {
    TestGuide tower(3);
    const BIBrick& upper = tower["bc"];
    // Bricks are 0.96 high, so "b" has its middle at 1.44 and "c" at 2.4, which averages 1.92.
    EXPECT_TRUE(IsNear(upper.GetCentroid(), Vector3(0.4f, 1.92f, 0.4f)));
    ASSERT_EQ(upper.GetConnections().Size(), 1u);
    // The joint between "b" and "c" lies inside the substep, so the partner outside it is the one
    // listed.
    const auto& [below, connection] = *upper.GetConnections().begin();
    EXPECT_EQ(below, &tower["a"]);
    ASSERT_EQ(connection.directions.Size(), 1u);
    EXPECT_TRUE(IsNear(connection.directions[0].vector, Vector3(0, 1, 0)));
    // Seen from "a" the same joint points down: directions belong to the brick whose connections
    // are read.
    EXPECT_TRUE(IsNear(below->GetConnections().begin()->second.directions[0].vector, Vector3(0, -1, 0)));
    EXPECT_GT(connection.strength, 0);

    // The last argument narrows the partners. "b" touches "a" as well, but "c" alone was asked
    // for.
    const BIBrick::Connections upwards = AnalyzeConnections(tower["b"], tower.GetRepository(), tower.Set("c"));
    ASSERT_EQ(upwards.Size(), 1u);
    EXPECT_EQ(upwards.begin()->first, &tower["c"]);
}

TEST(BIBrickRepository, LetsAnAxleLeaveBothWaysAndSplitsOnlyListedAssemblies) {
    const RefPointer<Scene> gears = MakeScene(*MakeGearBox(1, false), *MakeBrickConnect());
    const BIBrickRepository repository(*gears);
    const BIBrick& axle = **std::ranges::find_if(repository.GetPrimitives(),
                                                 [](const BIBrick* brick) { return brick->ContainsDesign(2405); });
    EXPECT_EQ(axle.GetConnections().Size(), 4u);
    for (const auto& [partner, connection] : axle.GetConnections()) {
        float weight = 0;
        EXPECT_TRUE(connection.FindWeight({0, 0, 1}, weight) && connection.FindWeight({0, 0, -1}, weight));
        // A failed search must leave the weight as it was, since the 6.4 checked next comes from
        // the searches along z.
        EXPECT_FALSE(connection.FindWeight({0, 1, 0}, weight));
        EXPECT_FLOAT_EQ(weight, 6.4f);
    }

    // The driver has nine parts; each of the four wheels has two.
    const RefPointer<Scene> car = MakeScene(*LoadSampleModel("Car"), *MakeBrickConnect());
    // Splitting the driver turns one brick into nine, which is 8 more. Were the wheels split as
    // well, it would be 12 more.
    EXPECT_EQ(BIBrickRepository(*car).GetPrimitives().Size(), car->GetBricks().Size() + 8);
}

TEST(BIBrickRepository, KnowsTheMainGroupsOfItsBricks) {
    const RefPointer<Scene> house = MakeScene(*LoadSampleModel("House"), *MakeBrickConnect());
    const BIBrickRepository repository(*house);
    const BIBrick& torso = **std::ranges::find_if(repository.GetPrimitives(),
                                                  [](const BIBrick* brick) { return brick->ContainsDesign(4001); });
    EXPECT_TRUE(torso.HasMainGroup(240) && torso.HasMainGroupIn({218, 240}));
    EXPECT_FALSE(torso.HasMainGroup(245) || torso.HasMainGroupIn({218, 245}));
}

TEST(BIBrickRepository, GivesABoneWithoutSizeAMiddle) {
    TestGuide test;
    Matrix3D place;
    place.SetPosition({1, 2, 3});
    const RefPointer<Primitive> point = MakeDesign(70001, {}, {});
    // With no volumes there is no box to take the middle of, so the centroid has to fall back on
    // the brick's position.
    point->bones.Front().collisionVolumes.Clear();
    ASSERT_TRUE(test.Add(point.Get(), place));
    EXPECT_TRUE(IsNear(test["a"].GetCentroid(), Vector3(1, 2, 3)));
}
}
