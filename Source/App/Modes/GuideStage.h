#pragma once
#include "Editing/BrickConnectSceneControlObserver.h"
#include "Foundation/Updater.h"
#include "Instructions/BIBrick.h"
#include "View/BrickDraw.h"
#include <optional>

namespace PLOQ {
// What the 3D view shows of a guide: what is built, the new bricks as they glide in one after the other, and the camera
// on its way to that of the step. When it ends, the view is as it was before. It must not outlive the control.
class GuideStage final : private BrickConnectSceneControlObserver, private UpdateObserver {
public:
    explicit GuideStage(BrickConnectSceneControl& sceneControl);
    ~GuideStage() override;
    void OnFinalRelease() override {}

    // `arriving` are among the shown ones, and know their directions. What was still on its way is there at once.
    void Show(const BIPrimitiveSet& shown, const BasicArray<BIBrick*>& arriving);
    void TurnTo(StorageScene2::Camera& camera);
    void LookThrough(StorageScene2::Camera& camera);
    bool IsMoving() const { return UpdateObserver::GetSubject() != nullptr; }

    // All that is shown, with the new bricks in their places.
    void QueueStill(RenderQueue& queue) const;

private:
    struct Arrival {
        BrickDraw draw;
        Vector3 way; // from its place to where it comes from
        std::uint64_t startMs;
    };
    // Of the camera. Those between two lie on a circle round the model, not on a line through it.
    struct Pose {
        Vector3 target;
        float heading, elevation, distance;
    };
    struct Turn {
        Pose from, to;
        std::uint64_t startMs;
    };

    Pose GetPose() const;
    void SetPose(const Pose& pose);
    void StartMoving();
    void Update() override;
    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;

    BrickConnectSceneControl& control;
    const bool wasGridShown;
    BasicArray<Arrival> arrivals;
    std::optional<Turn> turn;
};
}
