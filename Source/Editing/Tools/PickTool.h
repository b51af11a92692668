#pragma once
#include "Editing/BrickConnectSceneControlTool.h"
#include "Foundation/Vector3.h"

namespace PLOQ {
class PrimitiveElement;

// The base of tools that work on parts which the user points out. It turns the left button into three gestures, and
// tells of each through its hooks: a click on a part, a drag that began on a part, and a rubber band that began beside
// all parts. It changes nothing itself.
//
// Hooks may do anything, also choose another tool. There is a scene control whenever one is called.
class PickTool : public BrickConnectSceneControlTool {
public:
    using Parts = BasicArray<RefPointer<Part>>;
    using Bricks = BasicArray<RefPointer<Brick>>;

    explicit PickTool(bool newCursorFlag = false);
    ~PickTool() override;

    // Whether the mouse has gone that way, in pixels, on purpose; less is a hand that trembles. A rubber band must also
    // have some width and height.
    static bool IsDrag(const Vector2& way);
    static bool IsBand(const Vector2& size);

    // Ends a press as a release would, without a click.
    void OnDetached(BrickConnectSceneControl* control) override;
    void OnRender2D(Render& render, ControlDrawContext& context) override;
    // Forgets the pressed element: no click and no drag comes of that press.
    void OnSceneContentChanged() override;

    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnMouseReleased(Control& sender, const Vector2& point, int button) override;
    void OnCaptureLost(Control& sender) override;

protected:
    virtual void OnPickPressed() {}
    // With every move, once the mouse has gone a few pixels from where it pressed a part.
    virtual void OnPickDragged() {}
    // The release is on the pressed element. OnPickReleased follows.
    virtual void OnPickClicked() {}
    virtual void OnRubberBandBegin() {}
    virtual void OnRubberBandChanged() {}
    virtual void OnRubberBandEnd() {}
    // Once for every press.
    virtual void OnPickReleased() {}

    // Null when the press was beside all parts, and after it. Never null in OnPickClicked and OnPickDragged.
    PrimitiveElement* GetPressedElement() const { return pressedElement.Get(); }
    // In the world.
    const Vector3& GetPressedHitPoint() const { return pressedHitPoint; }
    // In the control.
    const Vector2& GetPressPoint() const { return pressPoint; }
    // Those that lie inside the band with all their elements, the nearest first.
    const Parts& GetBandParts() const { return bandParts; }

    // Only these parts can be pressed, unless there are none; and those bricks, though they are not in the scene.
    void SetPickLists(const Parts& onlyParts, const Bricks& extraBricks = {});
    // The order of the rest is not kept.
    void RemoveFromPickLists(const Part& part);
    void RemoveFromPickLists(const Brick& brick);

private:
    enum class State { Idle, PressedOnPart, DraggingPart, PressedOnNothing, Banding };

    bool IsOwnControl(const Control& sender) const { return &sender == GetSceneControl(); }
    PrimitiveElement* Pick(const Vector2& point, Vector3& hitPoint) const;
    void DragPart();
    void DragBand();
    void EndPress();

    State state = State::Idle;
    Vector2 pressPoint;
    RefPointer<PrimitiveElement> pressedElement;
    Vector3 pressedHitPoint;
    Rect band;
    Parts bandParts;
    Parts pickRestriction;
    Bricks extraCandidates;
};
}
