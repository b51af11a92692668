#include "Instructions/BGAutomaticApplication.h"
#include "Buildings.h"
#include "GuideChecker.h"
#include "Model/SceneMaps.h"
#include "ModelFiles/ModelLoaderAbstract.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/TraceListener.h"
#include "TestGuide.h"
#include <latch>
#include <random>
#include <thread>

namespace PLOQ {
namespace {
using namespace Buildings;
using Designs = std::vector<unsigned>;

struct Guided {
    explicit Guided(const RefPointer<Scene>& newScene, const BIStorage& stored = {}) : scene(newScene) {
        application->Initialize(*scene, stored);
    }
    explicit Guided(const RefPointer<StorageScene2>& model) : Guided(MakeScene(*model, *MakeBrickConnect())) {}

    const BIEventMap& GetGuide() const { return application->GetPlayback()->GetGuide(); }

    RefPointer<Scene> scene;
    RefPointer<BGAutomaticApplication> application{new BGAutomaticApplication};
};

struct ProgressListener : BGAutomaticApplicationObserver {
    void OnProgress(float fraction) override {
        fractions.push_back(fraction);
        if (action)
            action();
    }
    std::vector<float> fractions;
    std::function<void()> action;
};

std::string SaveAsText(const Scene& scene, const BIStorage& guide) {
    StorageScene2 model;
    SceneSaveMap saved;
    scene.SaveToStorageScene2(model, saved);
    EXPECT_TRUE(guide.SaveToStorageScene2(model, saved));
    AString text;
    EXPECT_TRUE(ModelSaverQBFML5().MakeText(model, text));
    return {text.Data(), text.Length()};
}

std::string GetGuideText(const std::string& file) {
    const std::size_t cameras = file.find("<Cameras"), bricks = file.find("<Bricks");
    return file.substr(cameras, bricks - cameras) + file.substr(file.find("<BuildingInstructions"));
}
}

TEST(BGAutomaticApplication, MakesGuidesThatCanBeFollowed) {
    const struct {
        const char* name;
        RefPointer<StorageScene2> model;
        Vector2 viewSize = {};
        Designs slippedUnder = {};
    } cases[] = {
        {"house", LoadSampleModel("House")},
        {"car", LoadSampleModel("Car")},
        // The winch lies in two bearings, and the post under the second one only fits in from below.
        {"crane", LoadSampleModel("Crane"), {}, {1001}},
        {"wall", MakeWall(60)},
        {"castle", MakeCastle(300)},
        {"string", MakeOnGround(3802)},
        {"skeleton", MakeOnGround(9033)},
        {"hinges", MakeMachine(12)},
        {"axles", MakeGearBox(3, false)},
        {"threaded gears", MakeGearBox(3, true)},
        {"house in a wide view", LoadSampleModel("House"), {1280, 640}},
        {"house without groups", WithoutGroups(LoadSampleModel("House"))},
        {"hut on the bare grid", MakeHut()},
        {"gate", MakeGate()},
        {"table", MakeTable()},
        {"bridge", MakeBridge()},
        {"dog", MakeDog()},
        {"child at a wall", MakeChildAtWall()},
        {"child with a broom", MakeChildWithBroom()},
        {"figure in a shut tower", MakeTowerWithFigure()},
        {"table in a hut on the grid", MakeHutWithTable()},
        {"loose brick between floor and roof", MakeHutWithLooseBrick()},
        {"lamp under the ceiling", MakeHutWithLamp()},
        {"lamps that hold two plates together", MakeHutWithThreeLamps()},
        {"lamp and floor in one group", MakeGroupedHutWithLamp()},
        {"house with a lamp", MakeHouseWithLamp()},
        {"tree with hanging branches", MakeTree()},
    };
    for (const auto& c : cases) {
        Guided guided(c.model);
        guided.application->SetViewSize(c.viewSize);
        ASSERT_EQ(guided.application->Generate(), 0) << c.name;
        BGPlayback& playback = *guided.application->GetPlayback();
        const unsigned stepCount = playback.GetTotalSteps();
        for (unsigned step = 1; step <= stepCount; ++step) {
            const BIPrimitiveSet before = playback.GetShownPrimitives();
            playback.NextStep();
            EXPECT_TRUE(playback.GetShownPrimitives() != before) << c.name << ": nothing new in step " << step;
        }
        EXPECT_TRUE(playback.IsAtEnd()) << c.name;
        const GuideReport report(*guided.application->StoreResult(), *guided.scene);
        EXPECT_EQ(report.missing, Designs()) << c.name;
        EXPECT_EQ(report.repeated, Designs()) << c.name;
        EXPECT_EQ(report.floating, Designs()) << c.name;
        EXPECT_EQ(report.forced, Designs()) << c.name;
        EXPECT_EQ(report.slippedUnder, c.slippedUnder) << c.name;
        EXPECT_EQ(report.seenFromUnderGround, std::vector<unsigned>()) << c.name;
        EXPECT_EQ(report.stepCount, stepCount) << c.name;
        EXPECT_LE(report.largestStep, 4u) << c.name;
        EXPECT_LE(report.cameraTurns, report.stepCount / 5) << c.name;
    }
}

TEST(GuideChecker, FindsWhatIsWrong) {
    // "b" stands on "a" below the roof "e".
    TestGuide test{
        {{6, 2}, {0, 0, 0}}, {{2, 2}, {0, 1, 0}}, {{2, 2}, {4, 1, 0}}, {{2, 2}, {4, 2, 0}}, {{6, 2}, {0, 3, 0}}};
    const std::pair<const char*, std::array<std::size_t, 5>> cases[] = {
        {"|abcde", {0, 0, 0, 0, 0}}, {"|abcd", {1, 0, 0, 0, 0}},  {"|abcd|e|e", {0, 1, 0, 1, 0}},
        {"|abdce", {0, 0, 1, 1, 0}}, {"|acdeb", {0, 0, 0, 1, 0}}, {"|bacde", {0, 0, 0, 0, 1}},
    };
    for (const auto& [events, counts] : cases) {
        BIStorage storage;
        ASSERT_TRUE(storage.SetFromEvents({test.Events(events), {}}));
        const GuideReport report(storage, *test.scene);
        EXPECT_EQ((std::array{report.missing.size(), report.repeated.size(), report.floating.size(),
                              report.forced.size(), report.slippedUnder.size()}),
                  counts)
            << events;
    }
}

TEST(BGAutomaticApplication, BuildsFiguresDoorsAndWindowsTogether) {
    for (const auto& [name, model] : {std::pair{"House", LoadSampleModel("House")},
                                      {"Car", LoadSampleModel("Car")},
                                      {"Crane", LoadSampleModel("Crane")},
                                      {"Child", MakeChildAtWall()}}) {
        Guided guided(model);
        ASSERT_EQ(guided.application->Generate(), 0);
        std::map<const Brick*, const BIBrick*> units;
        for (const BIBrick* unit : CollectEventBricks(guided.GetGuide().root)) {
            for (const PrimitiveElement* element : unit->GetElements()) {
                const Brick* brick = element->GetPart()->GetBrick();
                EXPECT_EQ(units.emplace(brick, unit).first->second, unit) << name << ", " << brick->GetDesignID();
            }
        }
        for (const auto& [substep, events] : guided.GetGuide().substeps)
            EXPECT_TRUE(!substep->IsFigure() || events[1].GetBrick()->HasMainGroup(251)) << name << ": legs come first";
        const BIEventList& events = guided.GetGuide().root;
        if (events[1].GetBrick()->HasMainGroup(218))
            EXPECT_TRUE(events[2].IsStep()) << name << ": the ground plate has a step of its own";
        else
            EXPECT_STREQ(name, "Car");
    }
}

TEST(BGAutomaticApplication, StandsAFigureOnItsLegsAndNotOnItsBroom) {
    Guided guided(MakeChildWithBroom());
    ASSERT_EQ(guided.application->Generate(), 0);
    EXPECT_TRUE(guided.GetGuide().root[1].GetBrick()->HasMainGroup(251));
}

TEST(BGAutomaticApplication, FurnishesARoomWhileItsWallsAreLow) {
    constexpr unsigned torso = 4001, looseBrick = 1007;
    for (const auto& [model, design] : {std::pair{MakeTowerWithFigure(), torso},
                                        {MakeHutWithLooseBrick(), looseBrick},
                                        {MakeSeveral(9, MakeHutWithLooseBrick), looseBrick}}) {
        Guided guided(model);
        ASSERT_EQ(guided.application->Generate(), 0);
        std::map<std::pair<long, long>, float> wallTops; // by plot
        for (const BIBrick* unit : CollectEventBricks(guided.GetGuide().root)) {
            const Vector3 plot = unit->GetBoundingBox().Center() / PlotSize;
            float& wallTop = wallTops[{std::lround(plot.x), std::lround(plot.z)}];
            const float top = unit->GetBoundingBox().maximum.y;
            EXPECT_TRUE(!unit->ContainsDesign(design) || wallTop < top + 1) << design << " can't be seen any more";
            wallTop = Max(wallTop, top);
        }
    }
}

TEST(BGAutomaticApplication, GuidesThroughSmallAndLooseModels) {
    TestGuide empty, single(1);
    TestGuide loose{{{2, 2}, {0, 5, 0}}, {{2, 2}, {0, 0, 0}}, {{2, 2}, {0, 1, 0}}, {{2, 2}, {4, 0, 0}}};
    for (const auto& [test, events] : {std::pair{&single, "|a"}, {&loose, "|(bc)|d|a"}}) {
        Guided guided(test->scene);
        ASSERT_EQ(guided.application->Generate(), 0);
        EXPECT_EQ(Text(guided.GetGuide().root), events);
    }
    Guided nothing(empty.scene);
    EXPECT_EQ(nothing.application->Generate(), 0);
    EXPECT_FALSE(nothing.application->StoreResult());
}

TEST(BGAutomaticApplication, KeepsItsVetoesForLooseBricksThatNothingFrees) {
    // A file may have them inside each other.
    const Model model(new StorageScene2);
    AddBrick(*model, 1007, 0, 0, 0);
    AddBrick(*model, 1007, 0.5f, 1, 0);
    Guided guided(model);
    ASSERT_EQ(guided.application->Generate(), 0);
    EXPECT_EQ(CollectEventBricks(guided.GetGuide().root).Size(), 2u);
}

TEST(BGAutomaticApplication, GivesUpOneVetoAfterTheOtherWhenItIsStuck) {
    struct Never : BIStrategyTest {
        const char* GetName() const override { return "Never"; }
        bool Passes(const BISituation&, BIBrick&) const override { return false; }
    };
    struct Against : BIStrategy {
        void Score(const BISituation&, BIScores& scores) const override {
            for (BIScores::Candidate& candidate : scores.GetCandidates())
                scores.Accumulate(candidate, -1);
        }
    };
    const TraceListener trace;
    TestGuide tower(3);
    BIProgram program = BIProgramGeneric();
    program.AddVeto(std::make_shared<Never>());
    Guided guided(tower.scene);
    guided.application->SetProgram(program);
    EXPECT_EQ(guided.application->Generate(), 5) << "three times with three vetoes, then with two, then with one";
    EXPECT_EQ(Text(guided.GetGuide().root), "|abc");
    EXPECT_EQ(trace.Count("without the veto"), 3u);

    program.AddStrategy(std::make_shared<Against>(), 1);
    guided.application->Initialize(*tower.scene, {});
    guided.application->SetProgram(program);
    EXPECT_EQ(guided.application->Generate(), -1);
    EXPECT_FALSE(guided.application->StoreResult());
}

TEST(BGAutomaticApplication, LosesNoBrickOfRandomHeapsEvenWithoutVetoes) {
    for (unsigned seed = 0; seed < 40; ++seed) {
        const TraceListener trace;
        std::mt19937 random(seed);
        TestGuide test;
        for (int i = 0; i < 150; ++i)
            test.AddBrick({2 + int(random() % 3), 2}, {int(random() % 14), int(random() % 6), int(random() % 4)});
        Guided guided(test.scene);
        if (seed % 2 != 0) {
            // This one cuts the model into loose pieces wherever it can.
            BIProgram cutting = BIProgramGeneric({.isArticulationVeto = false});
            cutting.Relax();
            guided.application->SetProgram(cutting);
        }
        ASSERT_GE(guided.application->Generate(), 0) << seed;

        const RefPointer<BIStorage> storage = guided.application->CreateStorage();
        const GuideReport report(*storage, *test.scene);
        EXPECT_TRUE(report.missing.empty() && report.repeated.empty()) << seed;
        EXPECT_EQ(report.stepCount, guided.application->GetPlayback()->GetTotalSteps()) << seed;
        const std::string events = Text(guided.GetGuide().root);
        guided.application->Initialize(*test.scene, *storage);
        ASSERT_EQ(guided.application->Generate(), 0);
        EXPECT_EQ(Text(guided.GetGuide().root), events) << seed;
        EXPECT_TRUE(report.floating.empty() || trace.Count("without the veto") > 0) << seed;
        EXPECT_TRUE(report.forced.empty() ||
                    trace.Count("without the veto Connectivity") + trace.Count("no way in") > 0)
            << seed;
    }
}

TEST(BGAutomaticApplication, TellsWhetherThePlaybackStandsBetweenSteps) {
    struct Listener : BGAutomaticApplicationObserver {
        void OnPositionChanged() override { heard += '.'; }
        void OnStepBoundary(bool isAtBoundary) override { heard += isAtBoundary ? "|" : ""; }
        std::string heard;
    } listener;
    Guided guided(TestGuide(7).scene);
    ASSERT_EQ(guided.application->Generate(), 0);
    listener.SetSubject(guided.application.Get());
    for (int i = 0; i < 5; ++i) {
        guided.application->GetPlayback()->NextBrick();
        guided.application->Refresh(BGAutomaticApplication::Moved::ByBrick);
    }
    EXPECT_EQ(listener.heard, "...|..");
}

TEST(BGAutomaticApplication, MakesTheSameGuideAgainAndKeepsItThroughAFile) {
    Guided first(LoadSampleModel("House")), second(LoadSampleModel("House"));
    ASSERT_EQ(first.application->Generate(), 0);
    ASSERT_EQ(second.application->Generate(), 0);
    const std::string file = SaveAsText(*first.scene, *first.application->StoreResult());
    EXPECT_TRUE(SaveAsText(*second.scene, *second.application->StoreResult()) == file);

    StorageScene2 model;
    ASSERT_TRUE(ModelLoaderAbstract(&GetCatalogue()).Load(AString(file.c_str()), model, 0));
    const RefPointer<Scene> scene = MakeBrickConnect()->NewScene();
    SceneLoadMap loaded;
    BasicArray<RefPointer<StorageScene2::Brick>> unplaced, unbuilt;
    ASSERT_TRUE(scene->LoadFromStorageScene2(model, loaded, unplaced, unbuilt, GetCatalogue(), nullptr, nullptr));
    BIStorage stored;
    ASSERT_TRUE(stored.LoadFromStorageScene2(model.buildingInstructions.Front(), loaded, *scene));
    EXPECT_EQ(GetGuideText(SaveAsText(*scene, stored)), GetGuideText(file));

    // Taken up as it is, and stored from the middle of a substep.
    Guided played(scene, stored);
    ProgressListener listener;
    listener.SetSubject(played.application.Get());
    ASSERT_EQ(played.application->Generate(), 0);
    EXPECT_EQ(listener.fractions, (std::vector{0.33f, 0.66f, 1.0f}));
    while (!played.application->GetPlayback()->IsInsidePart())
        played.application->GetPlayback()->NextBrick();
    EXPECT_EQ(GetGuideText(SaveAsText(*scene, *played.application->StoreResult())), GetGuideText(file));
}

TEST(BGAutomaticApplication, CanBeCancelledAtAnyMomentFromAnotherThread) {
    Guided guided(LoadSampleModel("Car"));
    BGAutomaticApplication& application = *guided.application;
    const std::string before = SaveAsText(*guided.scene, {});
    ProgressListener listener;
    listener.SetSubject(&application);
    ASSERT_EQ(application.Generate(), 0);
    const std::string whole = SaveAsText(*guided.scene, *application.StoreResult());
    EXPECT_TRUE(std::ranges::is_sorted(listener.fractions) && listener.fractions.back() == 1);

    const std::size_t reportCount = listener.fractions.size();
    for (std::size_t moment = 1; moment < reportCount; moment += 4) {
        std::latch reached(1), cancelled(1);
        listener.fractions.clear();
        listener.action = [&] {
            if (listener.fractions.size() == moment) {
                reached.count_down();
                cancelled.wait();
            }
        };
        application.Initialize(*guided.scene, {});
        std::thread worker([&] { EXPECT_EQ(application.Generate(), -1) << moment; });
        reached.wait();
        application.Cancel();
        cancelled.count_down();
        worker.join();
        EXPECT_EQ(listener.fractions.size(), moment) << "it has done nothing more";
        EXPECT_FALSE(application.StoreResult());
    }
    listener.action = {};
    EXPECT_EQ(SaveAsText(*guided.scene, {}), before);
    application.Initialize(*guided.scene, {});
    ASSERT_EQ(application.Generate(), 0);
    EXPECT_EQ(SaveAsText(*guided.scene, *application.StoreResult()), whole);
}
}
