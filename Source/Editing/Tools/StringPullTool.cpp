/*
 * Lets the user fix points of a flexible part to handles and move those while a solver runs. A
 * press either grabs a handle or adds an anchor; mouse moves then pass the grabbed handle's
 * transform on to its solver anchor. The anchor list is the lasting record, while the solver and
 * its anchors can be thrown away and made again from it by FastenAnchors. `selected` is an index
 * into that list, so it must be reset whenever an entry is removed.
 */
#include "Editing/Tools/StringPullTool.h"
#include "Editing/SceneCamera.h"
#include "Model/StringPullSolverCallback.h"
#include "UI/ControlManager.h"

namespace PLOQ {
StringPullTool::StringPullTool() : PullTool(Outcome::Keep) {}

StringPullTool::~StringPullTool() = default;

std::optional<StringPullTool::Selection> StringPullTool::FindHandle(const Ray& ray) const {
    std::optional<Selection> nearest;
    for (unsigned anchor = 0; anchor < anchors.Size(); ++anchor) {
        const std::optional<AxisHandle::Grip> grip = anchors[anchor].handle.FindGrip(ray);
        // Handles may overlap on the screen; the one nearest along the ray wins, and of two
        // equally near the earlier stays.
        if (grip && (!nearest || grip->distance < nearest->grip.distance))
            nearest = {anchor, *grip};
    }
    return nearest;
}

void StringPullTool::OnMousePressed(Control&, const Vector2& point, int button) {
    if (button != LeftButton)
        return;
    selected = FindHandle(GetSceneControl()->GetCamera().ScreenToRay(point));
    // A handle goes before the part behind it: a hold is only looked for when no handle was hit,
    // so grabbing one never adds another.
    if (const std::optional<Hold> hold = selected ? std::nullopt : PickHold(point))
        AddAnchor(*hold);
}

void StringPullTool::AddAnchor(const Hold& hold) {
    Scene& scene = GetSceneControl()->GetScene();
    BeginPull();
    // A fastened hold must be loosened first, and the solver is ended before that. The anchors
    // stay in the list without their solver anchors, so FastenAnchors below fastens the old ones
    // again along with the new one.
    if (hold.IsFastened()) {
        UnfastenAnchors();
        scene.EndSolver(false);
        Loosen(hold);
    }
    // The steps above return nothing, so this is where it shows whether a pull is under way.
    if (!IsPulling())
        return;
    AxisHandle handle;
    handle.transform.SetTranslation(hold.GetInWorld().GetPosition());
    anchors.PushBack({hold, handle, nullptr});
    if (!FastenAnchors())
        EndPull(Outcome::Keep);
    GetSceneControl()->RequestRedraw();
}

bool StringPullTool::FastenAnchors() {
    // Only what is missing is made. With two anchors fastened and a third just added, one solver
    // anchor is created; after UnfastenAnchors, the solver and all three are.
    if (!solver)
        solver = GetSceneControl()->GetScene().CreateStringPullSolverCallback();
    for (auto& [hold, handle, solverAnchor] : anchors) {
        if (solver && !solverAnchor)
            solverAnchor =
                solver->CreateAnchor(hold.GetBody(), hold.GetInBody(), handle.transform, hold.CollectPulledBodies());
        if (!solverAnchor)
            return false;
    }
    return true;
}

void StringPullTool::UnfastenAnchors() {
    for (Anchor& anchor : anchors)
        if (const RefPointer<AnchorPhysicsSolverAnchor> held = std::exchange(anchor.solverAnchor, nullptr))
            held->Detach();
    solver = nullptr;
}

void StringPullTool::DropAnchors() {
    selected.reset();
    UnfastenAnchors();
    anchors.Clear();
}

void StringPullTool::OnMouseMoved(Control& sender, const Vector2& point) {
    if (!selected || !sender.IsButtonPressed(LeftButton) || sender.GetManager().IsMouseLost())
        return;
    Anchor& anchor = anchors[selected->anchor];
    // When the drag yields nothing, neither the solver nor the view is bothered.
    if (!anchor.handle.DragTo(selected->grip, GetSceneControl()->GetCamera().ScreenToRay(point)))
        return;
    anchor.solverAnchor->SetTargetTransform(anchor.handle.transform);
    GetSceneControl()->RequestRedraw();
}

void StringPullTool::OnKeyPressed(Control&, Key key, int, bool) {
    if (key != Key::Delete || !selected)
        return;
    // Or the solver would go on with nothing to show for it.
    if (anchors.Size() == 1) {
        EndPull(Outcome::Keep);
        return;
    }
    // The selection is emptied in the same step, since its index would no longer fit the list
    // after the removal.
    Anchor* removed = &anchors[std::exchange(selected, std::nullopt)->anchor];
    // This reference keeps the solver anchor alive once its entry is gone, so that it can still be
    // detached.
    const RefPointer<AnchorPhysicsSolverAnchor> held = removed->solverAnchor;
    anchors.RemoveUnordered(removed);
    held->Detach();
    GetSceneControl()->RequestRedraw();
}

void StringPullTool::OnRender3D(Render& render) {
    for (const Anchor& anchor : anchors)
        handleView.Draw(render, anchor.handle, anchor.hold.GetInWorld().GetPosition());
}
}
