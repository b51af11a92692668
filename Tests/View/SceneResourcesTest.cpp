/*
 * Checks that a scene's resources are handed out once, refused when unknown, and loaded on request
 * within a time budget. The fixture is itself the callback of its requests: it notes each one,
 * moves the stopped clock on and loads the data, so that the order of service can be read from its
 * two lists. gtest builds a new fixture for each test, so nothing that one test has loaded helps
 * the next.
 */
#include "Foundation/Clock.h"
#include "Render/SingleMesh.h"
#include "Support/Program/TestProgram.h"
#include "Support/View/TestBricks.h"
#include <gtest/gtest.h>

namespace PLOQ {
// With caches that are empty.
class SceneResourcesTest : public testing::Test, public LazyLoadCallback {
protected:
    SceneResourcesTest() { InitialiseForTest(*resources); }
    // The clock is shared by the whole program, so it has to run again even after a test that
    // failed while it stood still.
    ~SceneResourcesTest() override { ResumeClock(); }

    LazyLoadData MakeRequest(unsigned design) { return {{design}, {21}, {}, MaterialSet::Palette, this}; }
    // Each call costs exactly 2 ms of the stopped clock, which makes the time budget independent
    // of the machine. The exchange cancels the chosen request during the first call and passes 0
    // afterwards. The copy without a callback keeps LoadAll from reporting back to this object. An
    // unknown design makes the result false, and the request then turns up in failed as well.
    bool OnLazyLoadComplete(const LazyLoadData& request) override {
        served.push_back(request.designs.Front());
        StopClockAt(GetMilliseconds() + 2);
        resources->CancelLazyLoad(std::exchange(cancelledByCallback, 0));
        LazyLoadData silent = request;
        silent.callback = nullptr;
        return resources->LoadAll(silent);
    }
    void OnLazyLoadFailed(const LazyLoadData& request) override { failed.push_back(request.designs.Front()); }

    using Designs = std::vector<unsigned>;
    const RefPointer<SceneResources> resources{new SceneResources};
    Designs served, failed;
    unsigned cancelledByCallback = 0;
};

TEST_F(SceneResourcesTest, KeepsEachThingOnceAndRefusesWhatIsUnknown) {
    const Primitive &tile = *resources->GetDatabase().GetPrimitive(1205),
                    &hose = *resources->GetDatabase().GetPrimitive(3801);
    ASSERT_TRUE(resources->GetPartMesh(tile, 1));
    EXPECT_EQ(resources->GetDecorationMesh(tile, 1), resources->GetPartMesh(tile, 1));
    EXPECT_FALSE(resources->GetPartMesh(tile, 2));
    EXPECT_FALSE(resources->GetPartMesh(hose, 0));
    EXPECT_TRUE(resources->GetFlexGeometry(hose, 0));
    EXPECT_FALSE(resources->GetFlexGeometry(tile, 0));

    // A mesh takes the shared material of its set, so the pointers are equal, while the same
    // colour in another set is another object.
    EXPECT_EQ(resources->CreatePartMesh(tile, 0, 21, MaterialSet::Scene)->GetMaterial(),
              resources->GetMaterial(21, MaterialSet::Scene));
    EXPECT_NE(resources->GetMaterial(21, MaterialSet::Scene), resources->GetMaterial(21, MaterialSet::BuildingGuide));
    EXPECT_FALSE(resources->CreatePartMesh(tile, 0, 99999, MaterialSet::Scene));
    EXPECT_TRUE(resources->CreateDecorationMesh(tile, 1, 501)->IsDecal());
    EXPECT_FALSE(resources->CreateDecorationMesh(tile, 1, 99999));
}

TEST_F(SceneResourcesTest, ServesTheNewestRequestsFirstWithinItsTime) {
    StopClockAt(GetMilliseconds());
    for (const unsigned design : {1001, 9002, 1009, 77777, 9002})
        EXPECT_NE(resources->RequestLazyLoad(MakeRequest(design)), 0u);
    resources->CancelLazyLoad(1000);
    EXPECT_EQ(served, Designs{});
    // Newest first, 9002 and 77777 use up the time. 1009 has to wait, but the older request for
    // 9002 is served too, as its design is loaded by then. 1009 and 1001 are left for the next
    // update.
    MainUpdater::Instance()->Update();
    EXPECT_EQ(served, (Designs{9002, 77777, 9002})) << "two in time, and one that needs nothing more";
    EXPECT_EQ(failed, Designs{77777});

    served.clear();
    EXPECT_EQ(resources->RequestLazyLoad(MakeRequest(9002)), 0u);
    EXPECT_EQ(served, Designs{9002}) << "at once";
    const unsigned observers = MainUpdater::Instance()->GetObserverCount();
    // Request 1 is the one for 1001, made first. Cancelling it while 1009 is being served leaves
    // nothing waiting, so the resources stop observing the updater.
    cancelledByCallback = 1;
    MainUpdater::Instance()->Update();
    EXPECT_EQ(served, (Designs{9002, 1009}));
    EXPECT_EQ(MainUpdater::Instance()->GetObserverCount(), observers - 1);
}

TEST_F(SceneResourcesTest, LoadsAllThatASceneUses) {
    LazyLoadData usage;
    CollectBrickUsage(*LoadScene(*LoadSampleModel("Crane"), *resources), usage);
    // Geometry alone doesn't complete the usage.
    resources->ReadGeometry(usage);
    EXPECT_FALSE(resources->IsLazyLoadComplete(usage));
    EXPECT_TRUE(resources->LoadAll(usage));
    EXPECT_TRUE(resources->IsLazyLoadComplete(usage));
    usage.AddDecorations({0, 99999});
    EXPECT_FALSE(resources->LoadAll(usage));
}
}
