#include "Editing/BrickConnectSceneControlTool.h"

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
    sceneControl = control;
    AddSubject(control);
    control->RequestRedraw();
    ApplyCursor(cursor);
}

void BrickConnectSceneControlTool::OnDetached(BrickConnectSceneControl* control) {
    RemoveSubject(control);
    control->RequestRedraw();
}

void BrickConnectSceneControlTool::OnFinalRelease() {
    BrickConnectSceneControlObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
}
}
