/*
 * Ties the editing view together: it owns the helpers for document, camera, selection and drawing,
 * and hands each event to the one concerned. Mouse and key events go to a helper first and then to
 * the base class. News from the scene, the undo history and the preferences arrives at the
 * Watcher, which updates the renderer or the counts before it tells the control's own observers.
 * Create must succeed before the undo and preference news is heard, and OnFinalRelease cuts these
 * ties again.
 */
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/BrickCounts.h"
#include "Editing/CameraDrag.h"
#include "Editing/DeveloperDisplays.h"
#include "Editing/GroupEdits.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneDocument.h"
#include "Editing/SceneEdits.h"
#include "Editing/ScenePicker.h"
#include "Editing/SceneRenderer.h"
#include "Editing/SceneSelection.h"
#include "Editing/Scenery.h"
#include "Editing/Terrain.h"
#include "Editing/UndoManager.h"
#include "Settings/Preferences.h"
#include "UI/ControlManager.h"
#include "View/PrimitiveElementBrick.h"

namespace PLOQ {
using ControlNews = BrickConnectSceneControlObserver;

// A member and no base, so that the control has only one kind of subject to be.
class BrickConnectSceneControl::Watcher : public SceneObserver, public UndoManagerObserver, public PreferencesObserver {
public:
    explicit Watcher(BrickConnectSceneControl& watching) : control(watching) {}

    // Each base has a Detach of its own, so all three must be named. The Watcher holds a plain
    // reference to the control and must hear nothing once that is released.
    void OnFinalRelease() override {
        SceneObserver::Detach();
        UndoManagerObserver::Detach();
        PreferencesObserver::Detach();
    }

    // The renderer comes first, so that an observer which asks for a redraw finds it already
    // informed. Moving bricks leaves the counts alone, unlike a change of content.
    void OnTransformsChanged() override {
        control.renderer->OnSceneChanged();
        control.Tell(&ControlNews::OnTransformsChanged);
    }
    void OnContentChanged() override {
        control.renderer->OnSceneChanged();
        control.counts->TellCounts();
        control.Tell(&ControlNews::OnSceneContentChanged);
    }
    void OnRigidElementsChanged(const BasicArray<RigidElement*>&, const BasicArray<RigidElement*>&,
                                const BasicArray<RigidElement*>&) override {
        control.renderer->OnMeshesChanged();
        control.Tell(&ControlNews::OnBricksChanged);
    }

    // The flag that comes with the news is ignored; the document has the say on whether anything
    // is modified.
    void OnAtSavedStepChanged(bool) override { control.Tell(&ControlNews::OnModifiedChanged, control.IsModified()); }

    void OnPreferenceChanged(const String& key) override {
        if (key.EqualsNoCase("DeveloperMode"))
            control.RequestRedraw();
        else if (key.EqualsNoCase("SelectedPostProcessingEffect"))
            SelectPreferredEffect();
    }
    void SelectPreferredEffect() {
        // Stays 0 unless GetInt writes to it, so 0 is the effect chosen by default.
        std::uint32_t index = 0;
        Preferences::Instance()->GetInt("SelectedPostProcessingEffect", index);
        control.renderer->SelectPostProcessingEffect(index);
    }

private:
    BrickConnectSceneControl& control;
};

// The helpers get the control while it is still being built, so their constructors may keep the
// reference but must not reach through it for other helpers. Members are initialised in the order
// of their declaration, whatever the order here.
BrickConnectSceneControl::BrickConnectSceneControl(ControlManager& controlManager, BrickConnectSceneManager& resources,
                                                   UndoManager& history, BrickPalette& clipBoard)
    : BufferedAbleRenderControl(controlManager), sceneManager(&resources), undoManager(&history), palette(&clipBoard),
      document(new SceneDocument(*this)), selection(new SceneSelection(*this)), edits(new SceneEdits(*this)),
      groupEdits(new GroupEdits(*this)), camera(new SceneCamera(*this)), cameraDrag(new CameraDrag(*this)),
      picker(new ScenePicker(*this)), renderer(new SceneRenderer(*this)), counts(new BrickCounts(*this)),
      scenery(new Scenery(*this)), developerDisplays(new DeveloperDisplays(*this)), watcher(new Watcher(*this)) {}

BrickConnectSceneControl::~BrickConnectSceneControl() = default;

bool BrickConnectSceneControl::Create(Scene* scene) {
    document->SetScene(scene);
    // A failure leaves the scene set but the undo, preference and palette subscriptions not yet
    // made.
    if (!renderer->Initialise())
        return false;
    LoadPreferredTerrain(*this);
    camera->FitCameraToScene();
    SetBufferFormat({.alphaMode = Texture::AlphaMode::Opaque});
    // Read once by hand, as OnPreferenceChanged only answers to later changes.
    watcher->SelectPreferredEffect();

    watcher->UndoManagerObserver::SetSubject(undoManager.Get());
    watcher->PreferencesObserver::SetSubject(Preferences::Instance().Get());
    counts->SetSubject(palette.Get());
    return Control::Create({.behaviour = TakesMouseInput | TakesKeyboardFocus, .isHitWithoutMask = true});
}

void BrickConnectSceneControl::OnFinalRelease() {
    // Another control may have taken the focus since; its registration must stay.
    if (sceneManager->GetSceneControl() == this)
        sceneManager->SetSceneControl(nullptr);
    document->GiveUpLoad();
    // Detaching comes before the history is cleared, so that news from clearing it does not reach
    // a control that is being taken apart.
    watcher->OnFinalRelease();
    counts->OnFinalRelease();
    Notifier<ControlNews>::OnFinalRelease();
    // Its records point here.
    undoManager->Clear();
    BufferedAbleRenderControl::OnFinalRelease();
}

void BrickConnectSceneControl::WatchScene(Scene& scene) {
    // Names the one base that is to watch the scene; the undo and preference subscriptions stay as
    // they are.
    watcher->SceneObserver::SetSubject(&scene);
}

Render& BrickConnectSceneControl::GetRender() const {
    return GetManager().GetRender();
}

Scene& BrickConnectSceneControl::GetScene() const {
    return document->GetScene();
}

bool BrickConnectSceneControl::IsSceneEmpty() const {
    return GetScene().GetBricks().IsEmpty();
}

bool BrickConnectSceneControl::IsLoading() const {
    return document->IsLoading();
}

bool BrickConnectSceneControl::IsModified() const {
    return document->IsModified();
}

void BrickConnectSceneControl::SetModified(bool isModified) {
    document->SetModified(isModified);
}

BI& BrickConnectSceneControl::GetBuildingInstructions() const {
    return document->GetBuildingInstructions();
}

void BrickConnectSceneControl::SetBuildingGuideMode(bool isOn) {
    // Set before the helpers are called, so that any of them asking the control sees the new mode.
    // The steps run on every call, even if the mode stays the same.
    buildingGuideMode = isOn;
    if (!isOn) {
        renderer->RebuildRenderRecords();
        camera->EndTour();
        return;
    }
    camera->BeginTour();
    selection->ClearSelection();
    developerDisplays->EndIsolation();
}

void BrickConnectSceneControl::SetPrimitiveBricks(const PrimitiveBricks& bricks) {
    primitiveBricks = bricks;
}

void BrickConnectSceneControl::ClearPrimitiveBricks() {
    primitiveBricks.Clear();
}

void BrickConnectSceneControl::SetCursor(CursorId shape, bool flag) {
    Control::SetCursor(shape);
    // The flag means nothing to the control itself; it is only passed on to observers.
    Tell(&ControlNews::OnCursorChanged, shape, flag);
}

// --- Input. Tools hear all of it afterwards, as observers. ---

void BrickConnectSceneControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    camera->OnResized();
    BufferedAbleRenderControl::RectangleChanged(oldPosition, oldSize);
}

void BrickConnectSceneControl::MousePressed(const Vector2& point, int button) {
    if (button == RightButton)
        cameraDrag->Begin(point);
    else if (button == MiddleButton)
        developerDisplays->OnMiddleButton(point);
    BufferedAbleRenderControl::MousePressed(point, button);
}

void BrickConnectSceneControl::MouseMoved(const Vector2& point) {
    // Shift is read at each move, so a drag can change between orbit and pan halfway. A lost mouse
    // moves nothing, even if the button still counts as pressed.
    if (IsButtonPressed(RightButton) && !GetManager().IsMouseLost())
        cameraDrag->MoveTo(point,
                           GetManager().GetModifiers() & ShiftModifier ? CameraDrag::Way::Pan : CameraDrag::Way::Orbit);
    BufferedAbleRenderControl::MouseMoved(point);
}

void BrickConnectSceneControl::MouseReleased(const Vector2& point, int button) {
    if (button == RightButton)
        cameraDrag->End(point);
    BufferedAbleRenderControl::MouseReleased(point, button);
}

void BrickConnectSceneControl::MouseWheel(int axis, float delta) {
    constexpr float distancePerNotch = 5;
    // Only axis 0 zooms: a delta of -2 gives -10. Other axes still reach the base class.
    if (axis == 0)
        camera->ZoomCamera(delta * distancePerNotch);
    BufferedAbleRenderControl::MouseWheel(axis, delta);
}

void BrickConnectSceneControl::KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) {
    sceneManager->SetSceneControl(this);
    BufferedAbleRenderControl::KeyboardFocusGained(reason, previous, modifiers);
}

void BrickConnectSceneControl::KeyPressed(Key key, int modifiers, bool repeated) {
    if (key == Key::Escape) {
        // The pointer keeps the tool alive during GiveUp, whatever that does to the current tool.
        // The tool must give up its work before it is replaced by none.
        if (const RefPointer<BrickConnectSceneControlTool> tool = sceneManager->GetCurrentTool())
            tool->GiveUp();
        sceneManager->SetCurrentTool(nullptr);
    }
    BufferedAbleRenderControl::KeyPressed(key, modifiers, repeated);
}

void BrickConnectSceneControl::Char(char16_t character, int modifiers, bool repeated) {
    // Shift alone is let through, since it is part of typing capitals; with any other modifier the
    // character is kept from the developer displays.
    if ((modifiers & ~ShiftModifier) == 0)
        developerDisplays->OnChar(character);
    BufferedAbleRenderControl::Char(character, modifiers, repeated);
}

void BrickConnectSceneControl::Draw(ControlDrawContext& context) {
    renderer->Draw(context);
    // Comes after drawing, so whatever the camera changes here shows in the next frame at the
    // earliest.
    camera->OnDrawn();
}
}
