#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/Tools/GestureRecord.h"
#include "Foundation/Updater.h"
#include "Model/Scene.h"

namespace PLOQ {
class Mesh;

// Brings a clicked knob, hole or axle to a second one of the same model, by letting its joints move. The user watches
// them go, while the scene control is modal. When they meet, they are connected, as one step of the history; when they
// don't, all is back where it was, and the second one gets the mark of failure.
class HingeAlignTool : public BrickConnectSceneControlTool, public UpdateObserver {
public:
    // All that lie in one place.
    using Features = BasicArray<Scene::Feature>;

    HingeAlignTool();
    ~HingeAlignTool() override;
    // False when a picture is missing, or the renderer fails.
    [[nodiscard]] bool Initialise(Render& render);

    // After the first click, only those that fit the first ones.
    const Features& GetHoverFeatures() const { return hover; }
    bool IsAligning() const { return UpdateObserver::GetSubject() != nullptr; }
    bool HasFailed() const { return !second.IsEmpty() && !IsAligning(); }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnRender3D(Render& render) override;
    void OnTransformsChanged() override { UpdateHover(); }
    void OnSceneContentChanged() override;
    void OnMouseEntered(Control&, const Vector2&) override { UpdateHover(); }
    void OnMouseMoved(Control&, const Vector2&) override { UpdateHover(); }
    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void Update() override;
    void OnFinalRelease() override;

private:
    void UpdateHover();
    void ForgetPicks();
    void StartAligning();
    PhysicsScene::StepResult MakeDueSteps(Scene& scene);
    void StopAligning(BrickConnectSceneControl& control);

    RefPointer<Mesh> firstMarker, secondMarker, failedMarker;
    Features first, second, hover;

    GestureRecord alignRecord;
    Scene::Poses posesBefore;
    // The clock's time that the steps so far have come to.
    std::uint64_t steppedMs = 0, deadlineMs = 0;
    // The solver itself connects bricks, or puts them back.
    bool isStepping = false;
};
}
