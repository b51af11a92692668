#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/ModelLoaderHandler.h"
#include "Editing/Tools/CarriedBricksView.h"
#include "Editing/Tools/ClickStickCastUtility.h"
#include "Editing/Tools/GestureRecord.h"
#include "Foundation/Updater.h"

namespace PLOQ {
// Places bricks: they hang on the pointer, snap to where they connect, turn with the arrow keys or W, A, S, D, and a
// click drops them as one step of the history. Undo, or any other tool, ends the carrying; what was taken out of the
// scene goes back.
//
//     RefPointer<ClickStickTool> tool(new ClickStickTool(sceneManager));
//     if (tool->Initialise())
//         tool->Carry(items, ClickStickTool::Source::Palette);
//
// Carry, PickUp and StartLoad make it the present tool, and take the place of what it carried. After the drop it gives
// way to the return tool; null is the default one.
class ClickStickTool : public BrickConnectSceneControlTool,
                       public UpdateObserver,
                       public ModelLoaderHandler,
                       private CastRecord::ReplayListener {
public:
    using Items = BrickConnectSceneControl::PrimitiveBricks;

    // The manager outlives it.
    explicit ClickStickTool(BrickConnectSceneManager& manager);
    ~ClickStickTool() override;
    [[nodiscard]] bool Initialise();

    enum class Source {
        // A brick keeps the turn that its design had the last time. With the preference "REPEATPASTE", the next one
        // hangs on the pointer after the drop.
        Palette,
        // Of bricks as they stood in a scene.
        Copies
    };
    // Items whose design the catalogue doesn't have are left out.
    void Carry(Items items, Source source, BrickConnectSceneControlTool* nextTool = nullptr);

    struct Grab {
        BasicArray<RefPointer<Part>> parts;
        // One of theirs, held at this point of the world. It looks for connections first, or alone.
        RefPointer<PrimitiveElement> element;
        Vector3 point;
        bool takesCopies = false;
        Scene::Lead lead = Scene::Lead::First;
    };
    // For parts of the edited scene.
    void PickUp(const Grab& grab, BrickConnectSceneControlTool* nextTool = nullptr);

    // A whole model comes onto the pointer. When that fails or is cancelled, the edited one stays as it is.
    bool StartLoad(StorageScene2& model) override;
    void LoadFinished() override;

    // Lets go of what it carries, and stays the present tool.
    void Discard();

    bool IsCarrying() const { return cast.IsCasting(); }
    // Only while it is carrying: the bricks, and where they would go.
    const Scene& GetCarriedScene() const { return *carriedScene; }
    const ClickStickCastUtility& GetCast() const { return cast; }

    BrickConnectSceneControlTool* GetTool() override;
    void GiveUp() override;
    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;
    void OnRender3D(Render&) override { view.DrawThroughModel(*GetSceneControl()); }
    void OnTransformsChanged() override { castRay.reset(); }
    void OnSceneContentChanged() override { castRay.reset(); }
    void OnHiddenChanged(bool) override { castRay.reset(); }

    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnKeyPressed(Control& sender, Key key, int modifiers, bool repeated) override;
    void OnKeyReleased(Control& sender, Key key, int modifiers) override;

    // Casts, when the pointer, the camera or the scene has changed.
    void Update() override;
    void OnFinalRelease() override;

private:
    // False when there is no scene to place anything in.
    bool TakeOver(BrickConnectSceneControlTool* nextTool);
    void HoldAtBottomCenter();
    void BeginCarrying(const PrimitiveElement* lead = nullptr, Scene::Lead use = Scene::Lead::First);
    bool IsFormerPlacePointedAt(const Ray& ray) const;
    void Drop();
    void EndLoading();
    void Turn(ClickStickCastUtility::Turn turn);

    void StartRecordingOrReplay();
    void OnReplayFinished(bool wasReadWhole) override;
    void OnReplayMismatch(int step, unsigned recordedFlags, unsigned flags, const Matrix3D& recorded,
                          const Matrix3D& computed) override;

    BrickConnectSceneManager& sceneManager;
    RefPointer<Scene> carriedScene;
    ClickStickCastUtility cast;
    CarriedBricksView view;

    // Let go when the carrying ends, for it mostly holds this one.
    RefPointer<BrickConnectSceneControlTool> returnTool;
    GestureRecord carryRecord;
    bool isLifted = false, isRepeatable = false, isLoading = false;
    // The design that the cast's orientation was chosen for; 0 for none.
    unsigned lastPaletteDesign = 0;

    // What the cast's result is for; none when it is out of date.
    std::optional<Ray> castRay;
    std::optional<Vector2> pressPoint;
    // What was selected before the bricks were taken in hand.
    BasicArray<RefPointer<Part>> formerSelection;
};
}
