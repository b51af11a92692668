/*
 * Plays the steps of a guide in the 3D view by splitting the drawing: the renderer holds the parts
 * that are already built, while the arriving bricks are queued here with an offset that shrinks to
 * nothing. Camera turns and glides run on the clock rather than by frames, and Update() asks for
 * redraws until both have ended. Call TurnTo() before Show() for a step, since Show() lets the
 * bricks wait for a turn that is under way.
 */
#include "App/Modes/GuideStage.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneRenderer.h"
#include "Foundation/Clock.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Model/UniqueList.h"
#include "View/SceneView.h"

namespace PLOQ {
static constexpr unsigned GlideMs = 400, TurnMs = 500;

// From 0 at the start to 1 at the end, and afterwards.
static float GetShare(std::uint64_t startMs, unsigned durationMs) {
    // The comparison comes first because an unsigned difference would wrap round for a start that
    // lies ahead. 100 ms into a glide of 400 the share is 0.25.
    const std::uint64_t now = GetMilliseconds();
    return now <= startMs ? 0 : Min(static_cast<float>(now - startMs) / static_cast<float>(durationMs), 1);
}

static BasicArray<RefPointer<Part>> CollectParts(const BIPrimitiveSet& primitives) {
    UniqueList<Part> parts;
    for (const BIBrickPrimitive* primitive : primitives)
        for (const PrimitiveElement* element : primitive->GetElements())
            parts.Add(element->GetPart());
    return parts.Take();
}

GuideStage::GuideStage(BrickConnectSceneControl& sceneControl)
    : control(sceneControl), wasGridShown(control.GetRenderer().IsGridShown()) {
    control.SetBuildingGuideMode(true);
    // For a guide from a file that has no cameras.
    control.GetCamera().FitCameraToScene();
    // Substeps are built in the air, and some steps are seen from below.
    control.GetRenderer().ShowGrid(false);
    BrickConnectSceneControlObserver::SetSubject(&control);
}

GuideStage::~GuideStage() {
    control.GetRenderer().ShowGrid(wasGridShown);
    control.SetBuildingGuideMode(false);
}

void GuideStage::Show(const BIPrimitiveSet& shown, const BasicArray<BIBrick*>& arriving) {
    arrivals.Clear();
    BIPrimitiveSet fresh;
    // A turn that began at 1000 ends at 1500, so three bricks then start at 1500, 1900 and 2300.
    // The starts rise along the list, which Update() and OnQueueRender() rely on.
    std::uint64_t startMs = turn ? std::max(GetMilliseconds(), turn->startMs + TurnMs) : GetMilliseconds();
    for (const BIBrick* brick : arriving) {
        arrivals.PushBack({BrickDraw(control.GetSceneManager()), brick->GetDirection(), startMs});
        for (const RefPointer<Part>& part : CollectParts(brick->GetPrimitives()))
            arrivals.Back().draw.AddScenePart(*part, MaterialSet::Scene);
        brick->CollectPrimitives(fresh);
        startMs += GlideMs;
    }
    // The new ones are left out here because OnQueueRender() draws them, also after they have
    // landed.
    control.GetRenderer().ShowParts(CollectParts(Without(shown, fresh)), {});
    if (!arrivals.IsEmpty())
        StartMoving();
}

void GuideStage::LookThrough(StorageScene2::Camera& camera) {
    turn.reset();
    StorageScene2 view;
    view.camera = &camera;
    control.GetCamera().SetCameraFromModel(view);
}

void GuideStage::TurnTo(StorageScene2::Camera& camera) {
    // The camera works out the new pose itself: it is set to the goal, read and put back. A turn
    // under way is dropped by LookThrough(), and the new one begins where the camera is then.
    const Pose from = GetPose();
    LookThrough(camera);
    // Going from heading 3 to -3, the difference of -6 becomes about 0.28 and the goal 3.28.
    Pose to = GetPose();
    // The shorter way round.
    to.heading = from.heading + std::remainder(to.heading - from.heading, TwoPi);
    constexpr float tolerance = 0.01f;
    if (to.target.AlmostEqual(from.target, tolerance) && AlmostEqual(to.heading, from.heading, tolerance) &&
        AlmostEqual(to.elevation, from.elevation, tolerance) && AlmostEqual(to.distance, from.distance, tolerance))
        return;
    SetPose(from);
    turn = {from, to, GetMilliseconds()};
    StartMoving();
}

GuideStage::Pose GuideStage::GetPose() const {
    const SceneCamera& camera = control.GetCamera();
    const Vector3 toEye = camera.GetCameraPosition() - camera.GetCameraTarget();
    return {camera.GetCameraTarget(), toEye.Heading(), toEye.Elevation(), toEye.Length()};
}

void GuideStage::SetPose(const Pose& pose) {
    // This must undo GetPose(), or TurnTo() couldn't put the camera back.
    const float level = Cos(pose.elevation);
    const Vector3 toEye(level * Sin(pose.heading), -Sin(pose.elevation), level * Cos(pose.heading));
    control.GetCamera().SetCameraLookAt(pose.target + toEye * pose.distance, pose.target, {0, 1, 0});
}

void GuideStage::StartMoving() {
    UpdateObserver::SetSubject(MainUpdater::Instance().Get());
}

void GuideStage::Update() {
    if (turn) {
        // Slow at both ends: a time of 0.25 gives a share of about 0.16, and 0.5 gives 0.5.
        const float time = GetShare(turn->startMs, TurnMs), share = time * time * (3 - 2 * time);
        const auto mix = [&](auto Pose::* value) {
            return turn->from.*value + (turn->to.*value - turn->from.*value) * share;
        };
        SetPose({mix(&Pose::target), mix(&Pose::heading), mix(&Pose::elevation), mix(&Pose::distance)});
        if (time == 1)
            turn.reset();
    }
    control.RequestRedraw();
    // The last brick starts last, so when it has landed, all have.
    if (!turn && (arrivals.IsEmpty() || GetShare(arrivals.Back().startMs, GlideMs) == 1))
        UpdateObserver::Detach();
}

void GuideStage::OnQueueRender(Render&, RenderQueue&, RenderQueue& second) {
    for (const Arrival& arrival : arrivals) {
        if (GetMilliseconds() < arrival.startMs)
            break;
        // It slows down towards its place.
        const float timeLeft = 1 - GetShare(arrival.startMs, GlideMs);
        Matrix3D placement;
        placement.SetPosition(arrival.way * (timeLeft * timeLeft));
        arrival.draw.QueueAt(second, control.GetCamera().GetCameraPosition(), placement);
    }
}

void GuideStage::QueueStill(RenderQueue& queue) const {
    const Camera& camera = control.GetCamera().GetCamera();
    SceneView& view = control.GetRenderer().GetView();
    view.Update();
    view.QueueSurfaces(queue, camera);
    for (const Arrival& arrival : arrivals)
        arrival.draw.Queue(queue, camera.GetPosition());
}
}
