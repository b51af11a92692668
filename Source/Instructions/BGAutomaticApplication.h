#pragma once
#include "Foundation/Vector2.h"
#include "Instructions/BGPlayback.h"
#include "Instructions/BIProgress.h"
#include "Instructions/BIStorage.h"
#include "Model/SceneObserver.h"

namespace PLOQ {
class BGAutomaticApplication;

class BGAutomaticApplicationObserver : public Observer<BGAutomaticApplication, BGAutomaticApplicationObserver> {
public:
    // From 0 to 1, on the thread that generates. It falls back when an attempt has failed.
    virtual void OnProgress(float /*fraction*/) {}
    // These two come from Refresh.
    virtual void OnPositionChanged() {}
    virtual void OnStepBoundary(bool /*isAtBoundary*/) {}
};

// Makes the building guide of a scene, or takes up a stored one, and plays it.
//
//     application->Initialize(scene, *holder.GetStorage());
//     application->SetViewSize({width, height});
//     if (application->Generate() >= 0) {                    // on any thread
//         application->GetPlayback()->NextStep();
//         application->Refresh(BGAutomaticApplication::Moved::ByStep);
//     }
//     if (const RefPointer<BIStorage> storage = application->StoreResult())
//         holder.SetStorage(storage);
//
// From Initialize until Reset the scene keeps its bricks. While Generate runs
// on a worker, other threads call nothing but Cancel and GetProgress; they may draw the scene, but leave its physics
// alone. Generate never waits for the main thread.
class BGAutomaticApplication : public SceneObserver, public Notifier<BGAutomaticApplicationObserver> {
public:
    BGAutomaticApplication();
    ~BGAutomaticApplication() override;
    void OnFinalRelease() override;

    // A stored guide that fits the scene is taken up; otherwise Generate makes a new one. It forgets an earlier cancel.
    void Initialize(Scene& scene, const BIStorage& stored);
    // After Initialize, which sets a BIProgramGeneric.
    void SetProgram(const BIProgram& program);
    // Of the 3D view: the cameras of the steps are fitted to its shape.
    void SetViewSize(const Vector2& size) { viewSize = size; }

    // Once after each Initialize. 0 or more is success: the number of attempts at the model that failed first. -1 when
    // it was cancelled or found no order.
    [[nodiscard]] int Generate();
    void Cancel() { progress.Cancel(); }
    bool IsCancelled() const { return progress.IsCancelled(); }
    float GetProgress() const { return progress.GetFraction(); }

    // Null unless Generate has succeeded for a scene with bricks. It lasts until Reset, as all its bricks do.
    BGPlayback* GetPlayback() const { return playback.get(); }
    // Tells the observers where the playback stands.
    enum class Moved { ByBrick, ByStep };
    void Refresh(Moved moved);

    // The guide as it is now; null when there is none.
    RefPointer<BIStorage> CreateStorage();
    // The same, and Reset.
    RefPointer<BIStorage> StoreResult();
    // Lets go of the scene and of all that was generated.
    void Reset();

    void OnTransformsChanged() override;

private:
    int GenerateGuide(BIBrick& model);
    // With all substeps below it.
    int GeneratePart(BIBrick& part, unsigned depth, BIEventList& events);

    BIProgress progress;
    Vector2 viewSize;
    String name;
    std::unique_ptr<BIEngine> engine;
    BIEventMap guide; // until the playback has it
    std::unique_ptr<BGPlayback> playback;
};
}
