#include "Instructions/BGPlayback.h"
#include "TestGuide.h"

namespace PLOQ {
namespace {
// It opens with a substep, which opens with another one.
struct NestedGuide : TestGuide {
    NestedGuide() : TestGuide(8), playback(GetEngine(), GetModel(), MakeGuide()) {}

    BIEventMap MakeGuide() {
        BIEventMap guide{Events("|(abc)|de|(fg)|h"), {}};
        guide.substeps[(*this)["abc"].AsSubstep()] = Events("|(ab)|c");
        guide.substeps[(*this)["ab"].AsSubstep()] = Events("|ab");
        guide.substeps[(*this)["fg"].AsSubstep()] = Events("|f|g");
        guide.root[2] = BIEvent::Step(outer.Get());
        guide.substeps[(*this)["fg"].AsSubstep()][0] = BIEvent::Step(inner.Get());
        return guide;
    }

    // Step, level and what is shown.
    std::string GetState() const {
        return std::to_string(playback.GetCurrentStep()) + std::string(playback.GetLevelCount(), '>') +
               Text(playback.GetShownPrimitives());
    }

    RefPointer<StorageScene2::Camera> outer{new StorageScene2::Camera}, inner{new StorageScene2::Camera};
    BGPlayback playback;
};

// What the first substeps are added to is still empty, and nobody is shown that.
const std::vector<std::string> Steps = {"0>", "1>>ab", "2>abc", "3>abcde", "4>>f", "5>>fg", "6>abcdefg", "7>abcdefgh"};
}

TEST(BGPlayback, ShowsTheSameOnTheWayBack) {
    std::vector<std::string> bricks = Steps;
    bricks.insert(bricks.begin() + 3, "3>abcd");
    bricks.insert(bricks.begin() + 1, "1>>>a");
    for (const bool byStep : {true, false}) {
        NestedGuide test;
        BGPlayback& playback = test.playback;
        const std::vector<std::string>& states = byStep ? Steps : bricks;
        EXPECT_EQ(playback.GetTotalSteps(), 7u);
        for (unsigned i = 0; i < states.size(); ++i) {
            EXPECT_EQ(test.GetState(), states[i]);
            EXPECT_EQ(playback.IsAtEnd(), i + 1 == states.size());
            EXPECT_EQ((byStep ? playback.NextStep() : playback.NextBrick()).bricks.IsEmpty(), i + 1 == states.size());
        }
        for (std::size_t i = states.size(); i-- > 0;) {
            EXPECT_EQ(test.GetState(), states[i]);
            EXPECT_EQ(playback.IsAtStart(), i == 0);
            byStep ? playback.PreviousStep() : playback.PreviousBrick();
        }
        EXPECT_EQ(test.GetState(), "0>");
    }
}

TEST(BGPlayback, SeeksFromAnyBrickToAnyStep) {
    for (unsigned brickCount = 0; brickCount <= 9; ++brickCount) {
        for (unsigned step = 0; step < Steps.size(); ++step) {
            NestedGuide test;
            for (unsigned i = 0; i < brickCount; ++i)
                test.playback.NextBrick();
            test.playback.SeekToStep(step);
            EXPECT_EQ(test.GetState(), Steps[step]) << "from brick " << brickCount;
        }
    }
}

TEST(BGPlayback, TellsTheBricksAndTheCameraOfEachMove) {
    NestedGuide test;
    BGPlayback& playback = test.playback;
    const auto describe = [&](const BGPlayback::Move& move) {
        return Text(move.bricks) + (move.camera == test.outer ? " outer" : move.camera == test.inner ? " inner" : "");
    };
    playback.SeekToStep(2);
    EXPECT_EQ(describe(playback.NextStep()), "de outer");
    EXPECT_EQ(describe(playback.NextBrick()), "f inner");
    EXPECT_EQ(Text(playback.CollectPlacedPrimitives(BGPlayback::Extent::Applied)), "abcdefh");
    EXPECT_EQ(describe(playback.PreviousBrick(BGPlayback::CrossParts::No)), "f");
    EXPECT_EQ(describe(playback.NextBrick(BGPlayback::CrossParts::No)), "f inner");
    EXPECT_EQ(describe(playback.NextStep()), "g");
    EXPECT_EQ(describe(playback.NextStep()), "(fg) outer");
    EXPECT_EQ(describe(playback.PreviousBrick(BGPlayback::CrossParts::No)), "(fg) outer");
    EXPECT_EQ(describe(playback.NextBrick(BGPlayback::CrossParts::No)), "(fg)");
    EXPECT_EQ(describe(playback.PreviousStep()), " inner");
    EXPECT_EQ(describe(playback.PreviousStep()), "g inner");
    EXPECT_EQ(describe(playback.PreviousStep()), "f outer");
    EXPECT_EQ(describe(playback.SeekTo(0)), "ed(abc)");

    playback.OnSceneMoved();
    EXPECT_EQ(describe(playback.NextBrick()), "");
    EXPECT_EQ(describe(playback.NextBrick()), "a");
}

TEST(BGPlayback, LooksAtAFirstPartAsItsLastBrickWasSeen) {
    const RefPointer<StorageScene2::Camera> outer(new StorageScene2::Camera), inner(new StorageScene2::Camera);
    TestGuide tower(3);
    BIEventMap guide{tower.Events("|(ab)c"), {}};
    guide.root[0] = BIEvent::Step(outer.Get());
    guide.substeps[tower["ab"].AsSubstep()] = BIEventList{BIEvent::Step(inner.Get())};
    guide.substeps[tower["ab"].AsSubstep()].Append(tower.Events("ab"));
    BGPlayback playback(tower.GetEngine(), tower.GetModel(), std::move(guide));
    EXPECT_EQ(playback.NextStep().camera, inner);
    EXPECT_EQ(playback.NextStep().camera, outer);
    EXPECT_EQ(playback.PreviousStep().camera, inner);
    EXPECT_EQ(playback.SeekToStep(2).camera, outer);
    EXPECT_EQ(playback.SeekToStep(1).camera, inner);
}

TEST(BGPlayback, FindsFromWhereEachBrickOfAStepComes) {
    TestGuide tower(4);
    BGPlayback playback(tower.GetEngine(), tower.GetModel(), {tower.Events("|bcda"), {}});
    playback.FindDirections(playback.NextStep().bricks);
    EXPECT_EQ(tower["c"].GetDirection().y, 10);
    EXPECT_EQ(tower["a"].GetDirection().y, -10);
    EXPECT_EQ(Text(playback.GetShownPrimitives()), "abcd");
}

TEST(BGPlayback, FindsADirectionForABrickThatHasNoWayIn) {
    // "b" goes below "c", and "a" is in its way.
    TestGuide blocked{{{2, 2}, {0, 0, 0}}, {{2, 2}, {0, 2, 0}}, {{2, 2}, {0, 3, 0}}};
    TestGuide wedged(3);
    for (const auto& [test, height] : {std::pair{&blocked, -10}, {&wedged, 10}}) {
        BGPlayback playback(test->GetEngine(), test->GetModel(), {test->Events("|acb"), {}});
        playback.FindDirections(playback.NextStep().bricks);
        EXPECT_EQ((*test)["b"].GetDirection().y, height);
    }
}

TEST(BGPlayback, TellsWhatRemainsOfThePartAndOfTheModel) {
    using enum BGPlayback::Extent;
    NestedGuide test;
    BGPlayback& playback = test.playback;
    playback.SeekToStep(3);
    BIGenerator& model = playback.GetCurrentGenerator();
    EXPECT_EQ(Text(playback.CollectRemainingPrimitives(Applied, test.Events("g"))), "fh");
    EXPECT_EQ(playback.CollectRemainingUnits(Applied), (BIBrickSet{&test["f"], &test["g"], &test["h"], &test["fg"]}));

    playback.NextStep();
    EXPECT_EQ(Text(playback.CollectRemainingPrimitives(Applied)), "g") << "the outer level has spoken for h";
    EXPECT_EQ(Text(playback.CollectRemainingPrimitives(WholeLevel)), "");
    EXPECT_EQ(Text(model.CollectRemainingPrimitives(Applied, test.Events("f"))), "gh");

    playback.LeavePart();
    BIEventList marked = test.Events("|(abc)defg");
    marked.Append({BIEvent::Marker(), BIEvent::Brick(test["h"])});
    model.SetEvents(marked, 5);
    EXPECT_EQ(model.CollectRemainingUnits(Applied), BIBrickSet{&test["g"]});
    EXPECT_EQ(playback.CollectRemainingUnits(Applied), BIBrickSet{&test["g"]});
}

TEST(BIGeneratorDestructive, TakesAPartApartWithOrWithoutItsSubsteps) {
    TestGuide tower(4);
    tower["cd"];
    BIGeneratorDestructive withUnits(tower.GetEngine(), tower.GetEngine().program);
    ASSERT_TRUE(withUnits.Load(tower.GetModel()));
    EXPECT_EQ(Text(withUnits.GetEvents()), "|ab|(cd)");

    BIGeneratorDestructive plain(tower.GetEngine(), tower.GetEngine().program);
    ASSERT_TRUE(plain.Generate(tower.GetModel()));
    EXPECT_EQ(Text(plain.GetEvents()), "|abcd");
    EXPECT_FALSE(plain.StepBack());
    EXPECT_TRUE(plain.StepForward()->IsStep());
    plain.FastForward();
    EXPECT_FALSE(plain.StepForward());
    EXPECT_EQ(plain.StepBack()->GetBrick(), &tower["d"]);
}

TEST(BIGeneratorConstructive, RestartsASingleBrick) {
    TestGuide single(1);
    BIGeneratorConstructive generator(single.GetEngine(), single.GetModel());
    EXPECT_EQ(generator.Restart(), 0);
    EXPECT_EQ(Text(generator.GetEvents()), "|a");
}

TEST(BGPlayback, GeneratesASubstepThatHasNoList) {
    TestGuide tower(3);
    BGPlayback playback(tower.GetEngine(), tower.GetModel(), {tower.Events("|a|(bc)"), {}});
    playback.NextStep();
    EXPECT_EQ(Text(playback.NextStep().bricks), "bc");
    EXPECT_EQ(Text(*playback.GetGuide().Find(*tower["bc"].AsSubstep())), "|bc");
}

TEST(BGPlayback, NeverStoresAListThatHasLostBricks) {
    TestGuide tower(3);
    BGPlayback playback(tower.GetEngine(), tower.GetModel(), {tower.Events("|abc"), {}});
    playback.NextStep();
    EXPECT_EQ(playback.TakeEvent(BGPlayback::Take::LastBrick, BGPlayback::MarkUsed::No)->GetBrick(), &tower["c"]);
    EXPECT_EQ(Text(playback.GetCurrentGenerator().GetEvents()), "|ab?");
    EXPECT_FALSE(playback.IsAtEnd());
    EXPECT_EQ(Text(playback.GetGuide().root), "|abc");
    EXPECT_EQ(playback.GetCurrentGenerator().Regenerate(), 0);
    EXPECT_EQ(Text(playback.GetGuide().root), "|ab|c");
}

TEST(BGPlayback, FollowsTheLevelsFromAMark) {
    NestedGuide test;
    BGPlayback& playback = test.playback;
    playback.MarkStackDepth();
    playback.SeekToStep(4);
    EXPECT_TRUE(playback.IsDeeperThanMark() && !playback.IsShallowerThanMark());
    playback.ShowPlayedBricks();
    EXPECT_EQ(test.GetState(), "4>>abcdef");
    playback.MarkStackDepth();
    EXPECT_EQ(Text(playback.LeavePart()), "(fg)");
    EXPECT_TRUE(!playback.IsDeeperThanMark() && playback.IsShallowerThanMark());
}

TEST(BIGenerator, AnswersForItsListFromTheCursor) {
    TestGuide tower(8);
    BIGenerator generator(tower.GetEngine(), tower.GetModel());
    generator.SetEvents(tower.Events("|a|bcd|(ef)(gh)"), 4);
    EXPECT_EQ(generator.FindEvent(tower["c"]), 1);
    EXPECT_EQ(generator.FindEventOf(BIGenerator::Kind::Substep, 1, 1), 4);
    EXPECT_EQ(generator.FindEventOf(BIGenerator::Kind::Primitive, -1, -1), -2);
    EXPECT_EQ(Text(generator.CollectCurrentStepBricks()), "bcd");
    EXPECT_EQ(generator.CollectTrailingSubsteps().Size(), 2u);
    EXPECT_EQ(Text(generator.MakeRangeBrick(0, 4)), "(ab)");
    EXPECT_FALSE(generator.MakeRangeBrick(2, 3) || generator.MakeRangeBrick(2, 10));

    generator.InsertEvent(BIEvent::Jumper());
    generator.DropPendingEvents();
    EXPECT_EQ(Text(generator.GetAppliedEvents()), "|a|b?");
    EXPECT_FALSE(generator.IsAtEnd());
    EXPECT_EQ(Text(generator.CollectRemainingPrimitives()), "cdefgh");
}

TEST(BIEvent, SplitsIntoSteps) {
    TestGuide tower(6);
    BIEventList events = tower.Events("a||b(cd)e|f|");
    const RefPointer<StorageScene2::Camera> camera(new StorageScene2::Camera);
    events[2] = BIEvent::Step(camera.Get());
    std::string text;
    for (const BIStepRecord& step : SplitIntoSteps(events))
        text += (step.camera ? "*" : " ") + Text(step.events);
    EXPECT_EQ(text, " a*b*(cd)e f");
    EXPECT_EQ(MergeStepEvents(events)[1].GetCamera(), camera);
}
}
