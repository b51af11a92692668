#pragma once
#include "Editing/BrickConnectSceneControlObserver.h"
#include "UI/BufferedAbleRenderControl.h"
#include <memory>

namespace PLOQ {
class BI;
class BrickConnectSceneManager;
class BrickCounts;
class BrickPalette;
class CameraDrag;
class DeveloperDisplays;
class GroupEdits;
class PrimitiveElementBrick;
class Scene;
class SceneCamera;
class SceneDocument;
class SceneEdits;
class ScenePicker;
class SceneRenderer;
class SceneSelection;
class Scenery;
class UndoManager;

// The 3D view in which a model is built. It does little itself: it holds an object for each job, passes the scene's
// news and the user's input to them, and then to its observers, of which the present tool is one.
//
//     RefPointer<BrickConnectSceneControl> control(
//         new BrickConnectSceneControl(manager, sceneManager, history, palette));
//     if (control->Create()) {
//         control->SetParent(parent);
//         sceneManager.SetSceneControl(control.Get());
//         control->GetEdits().DeleteSelection();
//     }
//
// The objects that it hands out live as long as it does, and nobody else holds them.
class BrickConnectSceneControl : public BufferedAbleRenderControl, public Notifier<BrickConnectSceneControlObserver> {
public:
    // It keeps all of them alive. The scene manager is initialised.
    BrickConnectSceneControl(ControlManager& controlManager, BrickConnectSceneManager& resources, UndoManager& history,
                             BrickPalette& clipBoard);
    ~BrickConnectSceneControl() override;
    // Once, before anything else, when somebody holds it. Null for a new scene. It is visible and takes input then, but
    // has no parent. False when the grid can't be made.
    [[nodiscard]] bool Create(Scene* scene = nullptr);

    SceneDocument& GetDocument() const { return *document; }
    SceneSelection& GetSelection() const { return *selection; }
    SceneEdits& GetEdits() const { return *edits; }
    GroupEdits& GetGroupEdits() const { return *groupEdits; }
    SceneCamera& GetCamera() const { return *camera; }
    CameraDrag& GetCameraDrag() const { return *cameraDrag; }
    ScenePicker& GetPicker() const { return *picker; }
    SceneRenderer& GetRenderer() const { return *renderer; }
    BrickCounts& GetCounts() const { return *counts; }
    Scenery& GetScenery() const { return *scenery; }
    DeveloperDisplays& GetDeveloperDisplays() const { return *developerDisplays; }

    BrickConnectSceneManager& GetSceneManager() const { return *sceneManager; }
    UndoManager& GetUndoManager() const { return *undoManager; }
    BrickPalette& GetClipBoard() const { return *palette; }
    Render& GetRender() const;

    // What everybody asks of the document. The scene is not to be kept across a load, other than by observing it.
    Scene& GetScene() const;
    bool IsSceneEmpty() const;
    bool IsLoading() const;
    bool IsModified() const;
    void SetModified(bool isModified);
    BI& GetBuildingInstructions() const;

    // Entering it clears the selection; leaving it shows the whole model again, from where the user saw it.
    void SetBuildingGuideMode(bool isOn);
    bool IsBuildingGuideMode() const { return buildingGuideMode; }

    // What the placing tool carries, kept for pasting it again.
    using PrimitiveBricks = BasicArray<RefPointer<PrimitiveElementBrick>>;
    const PrimitiveBricks& GetPrimitiveBricks() const { return primitiveBricks; }
    void SetPrimitiveBricks(const PrimitiveBricks& bricks);
    void ClearPrimitiveBricks();

    // Tells the observers too.
    void SetCursor(CursorId shape, bool flag = false);
    void RequestRedraw() { Invalidate(); }

    bool HitTest(const Vector2&) override { return true; }
    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseMoved(const Vector2& point) override;
    void MouseReleased(const Vector2& point, int button) override;
    void MouseWheel(int axis, float delta) override;
    void KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) override;
    void KeyPressed(Key key, int modifiers, bool repeated) override;
    void Char(char16_t character, int modifiers, bool repeated) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

    // For the objects that it holds.
    template <class Callback, class... Arguments> void Tell(Callback callback, const Arguments&... arguments) {
        Notifier<BrickConnectSceneControlObserver>::Notify(callback, arguments...);
    }
    void WatchScene(Scene& scene);

    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<BrickConnectSceneControlObserver>::AddObserver;
    using Notifier<BrickConnectSceneControlObserver>::RemoveObserver;

private:
    class Watcher;

    const RefPointer<BrickConnectSceneManager> sceneManager;
    const RefPointer<UndoManager> undoManager;
    const RefPointer<BrickPalette> palette;

    const std::unique_ptr<SceneDocument> document;
    const std::unique_ptr<SceneSelection> selection;
    const std::unique_ptr<SceneEdits> edits;
    const std::unique_ptr<GroupEdits> groupEdits;
    const std::unique_ptr<SceneCamera> camera;
    const std::unique_ptr<CameraDrag> cameraDrag;
    const std::unique_ptr<ScenePicker> picker;
    const std::unique_ptr<SceneRenderer> renderer;
    const RefPointer<BrickCounts> counts;
    const std::unique_ptr<Scenery> scenery;
    const std::unique_ptr<DeveloperDisplays> developerDisplays;
    const std::unique_ptr<Watcher> watcher;

    PrimitiveBricks primitiveBricks;
    bool buildingGuideMode = false;
};
}
