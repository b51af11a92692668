/*
 * Carries parts in a scene of their own, movingScene, between a drag that lifts them and the
 * detaching of the tool, which puts them down or returns them. Before the move a press remembers a
 * part; during it, a press looks for a grip of the handle instead. Each drag of the handle leads
 * to CastAgain, which finds the new place and has the view follow. Initialise must succeed first,
 * as movingScene is used unchecked.
 */
#include "Editing/Tools/MoveTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/PickTool.h"
#include "Model/BrickConnect.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "UI/ControlManager.h"

namespace PLOQ {
MoveTool::MoveTool(BrickConnectSceneManager& manager) : sceneManager(manager), view(manager) {}

MoveTool::~MoveTool() = default;

bool MoveTool::Initialise() {
    movingScene = sceneManager.GetBrickConnect().NewScene();
    return movingScene && view.Initialise() && handleView.Initialise(sceneManager.GetRender());
}

void MoveTool::OnDetached(BrickConnectSceneControl* control) {
    press.reset();
    grip.reset();
    EndMove(*control);
    BrickConnectSceneControlTool::OnDetached(control);
}

void MoveTool::OnSceneContentChanged() {
    press.reset();
    CastAgain();
}

void MoveTool::OnMousePressed(Control&, const Vector2& point, int button) {
    if (button != LeftButton)
        return;
    const BrickConnectSceneControl& control = *GetSceneControl();
    press.reset();
    if (IsMoving())
        grip = handle.FindGrip(control.GetCamera().ScreenToRay(point));
    else if (const PickedPart picked = control.GetPicker().PickPart(point))
        press = {picked.element, point, picked.point};
}

void MoveTool::OnMouseMoved(Control& sender, const Vector2& point) {
    if (!sender.IsButtonPressed(LeftButton) || sender.GetManager().IsMouseLost())
        return;
    if (press && PickTool::IsDrag(point - press->point)) {
        // The exchange gives BeginMove a value of its own that lives until the call ends. A
        // reference into press would dangle as soon as OnDetached or OnSceneContentChanged resets
        // it during the lift.
        BeginMove(*std::exchange(press, std::nullopt));
    } else if (grip && handle.DragTo(*grip, GetSceneControl()->GetCamera().ScreenToRay(point))) {
        wasDragged = true;
        CastAgain();
    }
}

void MoveTool::BeginMove(const Press& start) {
    const RefPointer<MoveTool> kept(this);
    BrickConnectSceneControl& control = *GetSceneControl();
    SceneEdits::Parts parts = control.GetSelection().GetParts();
    // A part outside the selection is carried along with the selected ones, not instead of them.
    if (!control.GetSelection().Contains(*start.element->GetPart()))
        parts.PushBack(start.element->GetPart());
    // The handle takes the axes of the pressed element, but sits where the mouse hit it.
    handle.transform = start.element->GetWorldTransform();
    handle.transform.SetPosition(start.hit);
    wasDragged = false;

    control.GetEdits().LiftParts(parts, *movingScene);
    // Whoever has heard of that may have chosen another tool.
    if (!IsAttached()) {
        // The detaching may have come before the parts were in movingScene, and its EndMove then
        // had nothing to do. EndMove returns at once when the scene is empty, so a second call
        // does no harm.
        EndMove(control);
        return;
    }
    // Takes the hit point to the origin, from where CastAgain moves it to the handle. With a hit
    // at (10, 0, 5) and the handle dragged to (12, 0, 5), the two translations add up to (2, 0,
    // 0), just the way that the handle has gone.
    cast.grabOffset.SetTranslation(-start.hit);
    const Scene::Lead lead =
        control.GetManager().GetModifiers() & ShiftModifier ? Scene::Lead::Only : Scene::Lead::First;
    if (!cast.Begin(control.GetScene(), *movingScene, start.element.Get(), lead)) {
        sceneManager.SetCurrentTool(nullptr);
        return;
    }
    view.Show(*movingScene, CarriedBricksView::Look::Solid);
    control.RequestRedraw();
    // Not ClosedHand, which shows the keys that turn carried bricks.
    ApplyCursor(CursorId::Grabbed);
    moveRecord.Open(control.GetUndoManager(), [this] {
        // Must come before the tool is given up: without a result, EndMove returns the parts
        // instead of placing them.
        cast.ResetResult();
        sceneManager.SetCurrentTool(nullptr);
    });
}

void MoveTool::CastAgain() {
    // Until the handle is first dragged, changes of the scene or the camera start no cast.
    if (!IsMoving() || !wasDragged)
        return;
    Matrix3D toHandle;
    toHandle.SetTranslation(handle.transform.GetPosition());
    cast.CastAt(toHandle * cast.grabOffset);
    view.Follow(cast, *GetSceneControl());
    GetSceneControl()->RequestRedraw();
}

void MoveTool::EndMove(BrickConnectSceneControl& control) {
    if (movingScene->IsEmpty())
        return;
    cast.End();
    moveRecord.Withdraw();
    if (cast.CanConnect()) {
        view.PlayDropSound();
        control.GetEdits().PlaceScene(*movingScene, cast.GetResult(), SceneEdits::Origin::Lifted);
    } else {
        control.GetEdits().ReturnParts(*movingScene);
    }
    // Only now, since CanConnect and PlaceScene above still need the result.
    cast.ResetResult();
    control.ClearPrimitiveBricks();
    view.Clear(control);
}

void MoveTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue& second) {
    view.Queue(*GetSceneControl(), opaque, second);
}

void MoveTool::OnRender3D(Render& render) {
    view.DrawThroughModel(*GetSceneControl());
    if (IsMoving())
        handleView.DrawInFrontOfAll(render, handle);
}
}
