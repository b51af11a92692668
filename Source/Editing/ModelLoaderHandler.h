#pragma once
#include "Foundation/Thread.h"
#include "ModelFiles/StorageScene2.h"
#include <memory>

namespace PLOQ {
class BIStorage;
class Scene;
class SceneResources;
struct SceneLoadMap;

// Work that takes long enough for a progress bar. It is cancelled by Thread::RequestStop.
class ProgressBarThread : public Thread {
public:
    // In percent.
    int GetProgress() const { return progress; }
    bool IsCancelled() const { return IsStopping(); }

protected:
    std::atomic<int> progress = 0;
};

// Fills an empty scene with a stored model, and reads the geometry files that drawing it will need. Whoever starts it
// keeps an update of the scene open, and leaves scene and model alone until it has ended. Its result is false when it
// was cancelled or has failed; the scene may hold some bricks then.
//
// The palette belongs to the main thread, so the bricks get their entries when they come into the scene control.
class ModelLoaderProgressBarThread : public ProgressBarThread {
public:
    using StoredBricks = BasicArray<RefPointer<StorageScene2::Brick>>;

    ModelLoaderProgressBarThread(SceneResources& sceneResources, Scene& filled, StorageScene2& stored);
    ~ModelLoaderProgressBarThread() override;

    StorageScene2& GetModel() const { return *model; }

    // All the rest once it has ended.
    bool HasSucceeded() const { return GetResult() && !IsCancelled(); }
    // The catalogue doesn't have them.
    const StoredBricks& GetMissingBricks() const { return missing; }
    // They collide, or can't be connected.
    const StoredBricks& GetUnplacedBricks() const { return unplaced; }
    // Empty for a model without one.
    const RefPointer<BIStorage>& GetBuildingGuide() const { return guide; }
    // One that doesn't fit the model, or one too many: saving the model over its file would delete it.
    bool IsGuideLeftOut() const { return isGuideLeftOut; }

private:
    bool Run() override;
    void ReadBuildingGuide(const SceneLoadMap& loaded);

    SceneResources& resources;
    const RefPointer<Scene> scene;
    const RefPointer<StorageScene2> model;
    const RefPointer<BIStorage> guide;
    StoredBricks missing, unplaced;
    bool isGuideLeftOut = false;
};

// What a stored model can be loaded into: the scene control, or the hand of a tool. ModelLoadProgress makes the calls.
class ModelLoaderHandler {
public:
    virtual ~ModelLoaderHandler() = default;

    // LoadFinished follows whatever it answers.
    virtual bool StartLoad(StorageScene2& model) = 0;
    // On the main thread, when the loader thread has ended. Does nothing when the handler has given the load up.
    virtual void LoadFinished() = 0;
    virtual void CancelLoad();

    // Null before the first load.
    const std::shared_ptr<ModelLoaderProgressBarThread>& GetLoaderThread() const { return loaderThread; }

protected:
    bool StartLoaderThread(SceneResources& resources, Scene& scene, StorageScene2& model);
    // Cancels it if it still runs, and waits for its end.
    void StopLoaderThread();

private:
    std::shared_ptr<ModelLoaderProgressBarThread> loaderThread;
};
}
