/*
 * Observes the scene control a second time, as a control, for as long as the tool is attached, and
 * shows the tool's own cursor again at each attachment.
 */
#include "Editing/BrickConnectSceneControlTool.h"
#include "UI/ControlManager.h"

namespace PLOQ {
BrickConnectSceneControl* BrickConnectSceneControlTool::GetSceneControl() const {
    return static_cast<BrickConnectSceneControl*>(sceneControl.Get());
}

void BrickConnectSceneControlTool::SetCursor(CursorId shape) {
    cursor = shape;
    ApplyCursor(shape);
}

void BrickConnectSceneControlTool::ApplyCursor(CursorId shape) {
    // The cursor is the present tool's.
    if (IsAttached() && GetSceneControl())
        GetSceneControl()->SetCursor(shape, cursorFlag);
}

void BrickConnectSceneControlTool::OnAttached(BrickConnectSceneControl* control) {
    // Set before ApplyCursor, which finds the control through it. OnDetached leaves it, so
    // GetSceneControl still answers afterwards.
    sceneControl = control;
    AddSubject(control);
    control->RequestRedraw();
    ApplyCursor(cursor);
}

void BrickConnectSceneControlTool::OnDetached(BrickConnectSceneControl* control) {
    RemoveSubject(control);
    control->RequestRedraw();
}

void BrickConnectSceneControlTool::OnCameraMoved() {
    BrickConnectSceneControl& control = *GetSceneControl();
    const ControlManager& manager = control.GetManager();
    // The last mouse position is played again only while this control is the hot one and the mouse
    // isn't lost.
    if (manager.GetHotControl() == &control && !manager.IsMouseLost())
        OnMouseMoved(control, manager.GetMousePosition(control));
}

void BrickConnectSceneControlTool::OnFinalRelease() {
    BrickConnectSceneControlObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
}
}
