/*
 * Fills a scene from a stored model on a thread of its own. StartLoaderThread first ends an
 * earlier load, then makes a new thread object, whose Run loads the bricks, then the building
 * guide, then the geometry they use. Percentages come out through one atomic number. The results
 * stay in the thread object and are to be read once it has ended.
 */
#include "Editing/ModelLoaderHandler.h"
#include "Instructions/BIStorage.h"
#include "Model/SceneLoading.h"
#include "Model/SceneMaps.h"
#include "View/SceneResources.h"

namespace PLOQ {
namespace {
class ProgressReporter : public Scene::LoadCallback {
public:
    ProgressReporter(const Thread& loading, std::atomic<int>& shown) : thread(loading), progress(shown) {}

    bool AcceptBrick(const StorageScene2::Brick&, Brick&) override { return true; }
    bool Progress(int percent) override {
        progress = percent;
        // This answer is how a request to stop reaches a load that is under way.
        return !thread.IsStopping();
    }

private:
    const Thread& thread;
    std::atomic<int>& progress;
};
}

ModelLoaderProgressBarThread::ModelLoaderProgressBarThread(SceneResources& sceneResources, Scene& filled,
                                                           StorageScene2& stored)
    : resources(sceneResources), scene(&filled), model(&stored), guide(new BIStorage) {}

ModelLoaderProgressBarThread::~ModelLoaderProgressBarThread() {
    // Run uses the members of this class, so the thread must have ended before they are destroyed.
    Stop();
}

bool ModelLoaderProgressBarThread::Run() {
    SceneLoadMap loaded;
    ProgressReporter reporter(*this, progress);
    if (!scene->LoadFromStorageScene2(*model, loaded, unplaced, missing, resources.GetDatabase(), &reporter, nullptr))
        return false;
    ReadBuildingGuide(loaded);
    LazyLoadData usage;
    CollectBrickUsage(*scene, usage);
    resources.ReadGeometry(usage);
    progress = 100;
    return true;
}

// The first that fits, since a scene has one.
void ModelLoaderProgressBarThread::ReadBuildingGuide(const SceneLoadMap& loaded) {
    // Once the guide holds something, a later one isn't read; it only raises the flag if it has
    // events.
    for (const StorageScene2::BI& stored : model->buildingInstructions)
        if (guide->IsEmpty() ? !guide->LoadFromStorageScene2(stored, loaded, *scene) : !stored.events.IsEmpty())
            isGuideLeftOut = true;
}

bool ModelLoaderHandler::StartLoaderThread(SceneResources& resources, Scene& scene, StorageScene2& model) {
    StopLoaderThread();
    loaderThread = std::make_shared<ModelLoaderProgressBarThread>(resources, scene, model);
    return loaderThread->Start();
}

void ModelLoaderHandler::StopLoaderThread() {
    if (loaderThread && loaderThread->IsRunning())
        loaderThread->Stop();
}

void ModelLoaderHandler::CancelLoad() {
    if (loaderThread)
        loaderThread->RequestStop();
}
}
