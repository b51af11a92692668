/*
 * Scores candidate bricks and picks one of them. The first test looks at single strategies, which
 * fill a score list for a situation made of the kind of work, the events so far and the scene. The
 * others run whole programs, which combine strategies, drop what a veto rejects and take the
 * highest score that is left.
 */
#include "TestGuide.h"

namespace PLOQ {
TEST(BIStrategy, ScoresFromItsPointOfView) {
    // Stairs that go up along x, a knob a step; "d" has been taken off.
    TestGuide test{{{2, 2}, {0, 0, 0}}, {{2, 2}, {1, 1, 0}}, {{2, 2}, {2, 2, 0}}, {{2, 2}, {3, 3, 0}}};
    BGScene scene(*test.scene, test.GetRepository());
    scene.AddBricks(test.Set("abc"));
    // The set puts the substep behind the single bricks, and the expected scores are in the same
    // order.
    const BIBrickSet candidates{&test["a"], &test["b"], &test["c"], &test["bc"]};
    const BIStrategySubsteps substeps;
    const BIStrategySweeping sweeping;
    const BIStrategyIntegration integration;
    // Heights are taken at the lower end, so the substep is as high as "b": it gets 0.5, doubled
    // to 1.
    const BIStrategyGroundUp groundUp(BIBrick::Point::BoxMinimum);
    const BIStrategyNearby nearby(2);
    const BIStrategyBalance balance;
    const BIStrategyArticulation articulation;
    constexpr auto removing = BISituation::Removing, adding = BISituation::Adding;
    // The substep counts twice. Squared distances in steps: 9, 4, 1 and 2.25 from "d"; 1, 0, 1 and 0.25 from the
    // middle.
    const struct {
        const char* name;
        const BIStrategy& strategy;
        BISituation::Work work;
        // The last letter is the latest event. After "da", nearness to "d" counts 2/3 and nearness
        // to "a" 1/3, so "b" gets 0.625 * 2/3 + 0.75 / 3 = 2/3.
        const char* events;
        // Values are scaled between their extremes. For "nearby" the squared distances 9, 4, 1 and
        // 2.25 become (9 - x) / 8, which is 0, 0.625, 1 and 0.84375, and doubling the last gives
        // 1.6875.
        float scores[4];
    } cases[] = {
        {"substeps at first", substeps, removing, "", {0, 0, 0, 4}},
        {"substeps after a brick", substeps, removing, "d", {0, 0, 0, 0}},
        {"sweeping", sweeping, removing, "d", {0, 0.25f, 0.5f, 0.5f}},
        {"integration", integration, removing, "d", {1 / 3.f, 1 / 3.f, 1 / 3.f, 2 / 3.f}},
        {"from the top", groundUp, removing, "d", {0, 0.5f, 1, 1}},
        {"from the ground", groundUp, adding, "d", {1, 0.5f, 0, 1}},
        {"nearby", nearby, removing, "d", {0, 0.625f, 1, 1.6875f}},
        {"nearer to the brick before last", nearby, removing, "da", {1 / 3.f, 2 / 3.f, 2 / 3.f, 1.41667f}},
        {"balance", balance, removing, "d", {1, 0, 1, 0.5f}},
        {"articulation", articulation, removing, "d", {0, 1, 0, 0}},
    };
    for (const auto& c : cases) {
        BIScores scores(candidates);
        const BIEventList events = test.Events(c.events);
        c.strategy.Score({c.work, events, scene}, scores);
        for (unsigned i = 0; i < 4; ++i)
            EXPECT_NEAR(scores.GetCandidates()[i].score, c.scores[i], 0.001f) << c.name << ", candidate " << i;
    }
}

TEST(BIProgram, TakesTheBestThatNoVetoRejects) {
    TestGuide tower(4);
    BGScene scene(*tower.scene, tower.GetRepository());
    scene.AddBricks(tower.Set("abcd"));
    // The names limit just the candidates. The scene keeps all four bricks, so "b" and "c" remain
    // held from both sides.
    const auto select = [&](const BIProgram& program, const char* names) {
        const BIPrimitiveSet set = tower.Set(names);
        return Text(program.Select({BISituation::Removing, {}, scene}, {set.begin(), set.end()}, tower.progress));
    };
    BIProgram program = BIProgramGeneric();
    EXPECT_EQ(select(program, "abcd"), "d");
    EXPECT_EQ(select(program, "abc"), "a");
    EXPECT_EQ(select(program, "bc"), "");
    // After the first call a veto still asks for a way out. The second call leaves no veto, so one
    // of the held bricks is taken after all.
    program.Relax();
    EXPECT_EQ(select(program, "bc"), "") << "they still have no way out";
    program.Relax();
    EXPECT_TRUE(program.HasNoVetoStrategy());
    EXPECT_EQ(select(program, "bc"), "c");
    EXPECT_EQ(select(BIProgram(), "abc"), "c") << "the last of equal ones";
}

TEST(BIProgram, LeavesATenthOfItsScoreToWhatOverlapsAPenalisedSubstep) {
    TestGuide tower(14);
    const BGScene scene(*tower.scene, tower.GetRepository());
    BIProgram program;
    program.AddStrategy(std::make_shared<BIStrategyGroundUp>(BIBrick::Point::BoxMinimum), 1);
    BIBrickSubstep* const top[] = {tower["mn"].AsSubstep()};
    const auto select = [&](const char* names) {
        // "a" is in both sets to hold the bottom of the scale at 0; otherwise "b" or "c" would be
        // the lowest and score 0.
        const BIPrimitiveSet set = tower.Set(names);
        return Text(program.Select({BISituation::Removing, {}, scene, top}, {set.begin(), set.end()}, tower.progress));
    };
    // By height "n" scores 1, "b" 1/13 and "c" 2/13.
    EXPECT_EQ(select("abn"), "n");
    // "n" overlaps the penalised (mn), so its 1 shrinks to 0.1. That still beats 1/13, about
    // 0.077, for "b", but not 2/13, about 0.154, for "c".
    EXPECT_EQ(select("acn"), "c");
}
}
