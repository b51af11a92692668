/*
 * Pulls a flexible part between two clicks. The first click picks a hold, loosens it and anchors
 * it in a solver, each mouse move hands the solver a new pointer ray, and the second click steps
 * the scene until a connection is found or the wait fails. The boxes are rebuilt at every update
 * from the same FindConnections that decides the second click, so they show what it would keep.
 */
#include "Editing/Tools/ClickPullTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Model/ClickPullSolverCallback.h"
#include "UI/ControlManager.h"
#include "View/MarkerMeshes.h"

namespace PLOQ {
ClickPullTool::ClickPullTool() : PullTool(Outcome::GiveUp) {}

ClickPullTool::~ClickPullTool() = default;

bool ClickPullTool::Initialise(BrickConnectSceneManager& sceneManager) {
    return highlightBoxes.Initialise(sceneManager, Color::Green());
}

void ClickPullTool::OnMousePressed(Control&, const Vector2& point, int button) {
    if (button != LeftButton)
        return;
    if (IsPulling())
        EndPull(WaitForConnection() ? Outcome::Keep : Outcome::GiveUp);
    else if (const std::optional<Hold> hold = PickHold(point))
        Start(*hold, GetSceneControl()->GetCamera().ScreenToRay(point));
}

void ClickPullTool::Start(const Hold& hold, const Ray& ray) {
    BeginPull();
    Loosen(hold);
    // Asked again after Loosen, so that no solver is made for a pull that has ended meanwhile.
    if (!IsPulling())
        return;
    solver = GetSceneControl()->GetScene().CreateClickPullSolverCallback();
    const Matrix3D held = hold.GetInWorld();
    if (solver)
        anchor = solver->AddAnchor(hold.GetBody(), hold.GetInBody(), held, hold.CollectPulledBodies(), ray,
                                   held.GetPosition());
    // Covers a solver that wasn't created as well as one that gave no anchor.
    if (!anchor)
        EndPull(Outcome::GiveUp);
}

void ClickPullTool::OnMouseMoved(Control& sender, const Vector2& point) {
    if (solver && !sender.GetManager().IsMouseLost())
        solver->Update(GetSceneControl()->GetCamera().ScreenToRay(point));
}

void ClickPullTool::Update() {
    PullTool::Update();
    highlightBoxes.Clear();
    for (const PrimitiveConnectionInfo& connection : FindConnections().connections)
        for (const PrimitiveElement* element : {connection.elementA, connection.elementB})
            highlightBoxes.Add(MakePartBoundingBoxTransform(*element));
}

Placement ClickPullTool::FindConnections() const {
    Placement found;
    if (solver && solver->GetAlignmentState() == AnchorPhysicsSolverAnchor::Arrived && solver->CommitConnections(found))
        return found;
    return {};
}

bool ClickPullTool::WaitForConnection() {
    // Who clicks at once needn't wait until it has come: most ways take 20 to 60 steps. It also comes to rest where
    // nothing holds it, and on its way into a hole.
    for (int stepsLeft = 100; FindConnections().connections.IsEmpty(); --stepsLeft) {
        // The loop condition is tested once more after the last step: 100 steps, 101 searches, and
        // about 1.7 seconds of simulated time at most.
        if (stepsLeft == 0 || !solver || solver->GetAlignmentState() == AnchorPhysicsSolverAnchor::Stuck)
            return false;
        GetSceneControl()->GetScene().StepSolver(1 / 60.0f);
    }
    return true;
}

void ClickPullTool::DropAnchors() {
    highlightBoxes.Clear();
    solver = nullptr;
    // The member is emptied before Detach, so a second call finds nothing left to detach.
    if (const RefPointer<AnchorPhysicsSolverAnchor> held = std::exchange(anchor, nullptr))
        held->Detach();
}

void ClickPullTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue&) {
    highlightBoxes.Queue(opaque);
}
}
