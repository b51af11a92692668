#include "Editing/Tools/MoveTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneSelection.h"
#include "Model/BrickConnect.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "Platform/SimpleSound.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static constexpr const char* DropSoundName = "IA_drop.mp3";

MoveTool::MoveTool(BrickConnectSceneManager& manager) : sceneManager(manager), view(manager) {}

MoveTool::~MoveTool() = default;

bool MoveTool::Initialise() {
    movingScene = sceneManager.GetBrickConnect().NewScene();
    dropSound = LoadSound(DropSoundName);
    PreferencesObserver::SetSubject(Preferences::Instance().Get());
    return movingScene && view.Initialise() && handleView.Initialise(sceneManager.GetRender());
}

void MoveTool::OnPreferenceChanged(const String& key) {
    if (key.EqualsNoCase("PLAYSOUND"))
        dropSound = LoadSound(DropSoundName);
}

void MoveTool::OnFinalRelease() {
    BrickConnectSceneControlTool::OnFinalRelease();
    PreferencesObserver::OnFinalRelease();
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

static bool IsDrag(const Vector2& way) {
    return Max(Abs(way.x), Abs(way.y)) > 3 && Min(Abs(way.x), Abs(way.y)) > 1;
}

void MoveTool::OnMouseMoved(Control& sender, const Vector2& point) {
    if (!sender.IsButtonPressed(LeftButton) || sender.GetManager().IsMouseLost())
        return;
    if (press && IsDrag(point - press->point)) {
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
    if (!control.GetSelection().Contains(*start.element->GetPart()))
        parts.PushBack(start.element->GetPart());
    handle.transform = start.element->GetWorldTransform();
    handle.transform.SetPosition(start.hit);
    wasDragged = false;

    control.GetEdits().LiftParts(parts, *movingScene);
    // Whoever has heard of that may have chosen another tool.
    if (!IsAttached()) {
        EndMove(control);
        return;
    }
    cast.grabOffset.SetTranslation(-start.hit);
    const Scene::Lead lead =
        control.GetManager().GetModifiers() & ShiftModifier ? Scene::Lead::Only : Scene::Lead::First;
    if (!cast.Begin(control.GetScene(), *movingScene, start.element.Get(), lead)) {
        sceneManager.SetCurrentTool(nullptr);
        return;
    }
    view.Show(*movingScene);
    control.RequestRedraw();
    // Not ClosedHand, which shows the keys that turn carried bricks.
    ApplyCursor(CursorId::Grabbed);
    moveRecord.Open(control.GetUndoManager(), [this] {
        cast.ResetResult();
        sceneManager.SetCurrentTool(nullptr);
    });
}

void MoveTool::CastAgain() {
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
        if (dropSound)
            dropSound->Play();
        control.GetEdits().PlaceScene(*movingScene, cast.GetResult(), SceneEdits::Origin::Lifted);
    } else {
        control.GetEdits().ReturnParts(*movingScene);
    }
    cast.ResetResult();
    control.ClearPrimitiveBricks();
    view.Clear(control);
}

void MoveTool::OnQueueRender(Render&, RenderQueue& opaque, RenderQueue& second) {
    view.Queue(*GetSceneControl(), opaque, second);
}

void MoveTool::OnRender3D(Render& render) {
    if (IsMoving())
        handleView.Draw(render, handle);
}
}
