#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/Tools/AxisHandle.h"
#include "Editing/Tools/CarriedBricksView.h"
#include "Editing/Tools/ClickStickCastUtility.h"
#include "Editing/Tools/GestureRecord.h"

namespace PLOQ {
// Moves bricks by a handle. Dragging a part lifts it out of the scene, with the selection; then they follow the handle,
// and snap to what they come near. With Shift held at the start, only that part looks for connections.
//
// The move lasts until another tool is chosen. Then they are put down, as one step of the history, or go back when they
// don't fit. Undo gives the move up.
class MoveTool : public BrickConnectSceneControlTool {
public:
    // The manager outlives it.
    explicit MoveTool(BrickConnectSceneManager& manager);
    ~MoveTool() override;
    [[nodiscard]] bool Initialise();

    bool IsMoving() const { return cast.IsCasting(); }
    // While it is moving.
    const AxisHandle& GetHandle() const { return handle; }

    void OnDetached(BrickConnectSceneControl* control) override;
    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;
    void OnRender3D(Render& render) override;
    void OnTransformsChanged() override { CastAgain(); }
    void OnSceneContentChanged() override;

    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;

private:
    struct Press {
        RefPointer<PrimitiveElement> element;
        Vector2 point;
        Vector3 hit;
    };

    void BeginMove(const Press& start);
    void CastAgain();
    void EndMove(BrickConnectSceneControl& control);

    BrickConnectSceneManager& sceneManager;
    RefPointer<Scene> movingScene;
    ClickStickCastUtility cast;
    CarriedBricksView view;
    AxisHandleView handleView;

    // On a part, before the move.
    std::optional<Press> press;
    AxisHandle handle;
    std::optional<AxisHandle::Grip> grip;
    bool wasDragged = false;
    GestureRecord moveRecord;
};
}
