#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/Tools/HingePanel.h"
#include "Editing/Tools/HingeRings.h"
#include "Editing/Tools/OutlineBoxes.h"
#include "Editing/Tools/TurnedJoint.h"
#include <functional>

namespace PLOQ {
struct Placement;

// Turns the hinge or ball that a clicked part sits on: by its rings, by the panel, or with the left and right arrow
// keys. Tab chooses the axis of a ball, and another click on the part its next joint. A click on a ring means the limb
// behind it.
//
// A turn lasts from its first step until another joint or another tool is chosen. It is one step of the history from
// the start; the connections that it has come to are made at its end.
class HingeTool : public BrickConnectSceneControlTool, private HingePanel::Listener {
public:
    HingeTool();
    ~HingeTool() override;
    // False when a picture is missing, or the renderer fails.
    [[nodiscard]] bool Initialise(ControlManager& controlManager, BrickConnectSceneManager& sceneManager);
    // For handing it the rows.
    HingePanel& GetPanel() { return panel; }

    const TurnedJoint& GetJoint() const { return joint; }
    int GetCurrentAxis() const { return currentAxis; }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnQueueRender(Render& render, RenderQueue& opaque, RenderQueue& second) override;
    void OnRender3D(Render& render) override;
    void OnSceneContentChanged() override;

    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnMouseLeft(Control& sender, const Vector2& point) override;
    void OnKeyPressed(Control& sender, Key key, int modifiers, bool repeated) override;

private:
    class UndoHingeTool;
    // Of a ring.
    struct Drag {
        Vector3 axis;
        // Where a hinge was grabbed, and its angle then; where a ball was pointed at last.
        Vector3 direction;
        float angle;
        Vector2 pressPoint;
        bool hasBegun = false;
    };

    void OnAngleStepped(int row, float step) override;
    void OnAngleChosen(int row, float angle) override;

    void PickJoint(const Vector2& point);
    void PickBehindRing(const Vector2& point);
    void TakeNextJoint();
    void LetGo();
    void ShowJoint();
    bool GrabRing(const Vector2& point);
    // False as long as the press may be a click.
    bool HasDragBegun(const Vector2& point);
    void DragRing(const Ray& ray);
    void PointAtRing(std::optional<int> ring);

    void RotateBy(float angle, const Vector3& axis);
    // `turn` answers whether the joint has given way.
    void ApplyRotation(const std::function<bool()>& turn);
    void FindTouchedParts();
    Placement FindNewConnections() const;
    void EndRotation(const Placement& found);

    TurnedJoint joint;
    HingeRings rings{joint};
    HingePanel panel{*this};
    OutlineBoxes partBox;

    // Of the turn in progress. The history holds it, and it takes leave when it goes.
    UndoHingeTool* openRecord = nullptr;
    // Around the parts that it would connect with.
    OutlineBoxes touchedBoxes;
    int currentAxis = 0;
    std::optional<int> ringPointedAt;
    std::optional<Drag> drag;
};
}
