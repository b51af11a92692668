#pragma once
#include "Editing/BrickConnectSceneControl.h"

namespace PLOQ {
// The base of every tool. While it is the scene manager's present one, it observes the scene control twice: as a
// control, for mouse and keyboard, and as an editor, for its news and to draw into it.
//
//     void HideTool::OnAttached(BrickConnectSceneControl* control) {
//         BrickConnectSceneControlTool::OnAttached(control);
//         ...
//
// A tool is detached before the model is saved, cleared or loaded. It must then put back what it carries, end what it
// previews, and withdraw the records of gestures that are not finished.
class BrickConnectSceneControlTool : public BrickConnectSceneControlObserver, public ControlObserver {
public:
    // The flag goes to the control's observers with each of its cursors.
    explicit BrickConnectSceneControlTool(bool newCursorFlag = false) : cursorFlag(newCursorFlag) {}

    // For the scene manager. Null only detaches.
    void AttachTo(BrickConnectSceneControl* control) { BrickConnectSceneControlObserver::SetSubject(control); }
    bool IsAttached() const { return BrickConnectSceneControlObserver::GetSubject() != nullptr; }
    // The one that it was last attached to, while that lives; else null.
    BrickConnectSceneControl* GetSceneControl() const;

    // The tool that the user takes for the present one: one that works for another answers that one.
    virtual BrickConnectSceneControlTool* GetTool() { return this; }
    // Does its work on parts that were chosen elsewhere, as in the tree of groups.
    virtual void ApplyTo(const BasicArray<RefPointer<Part>>&) {}
    // Escape: the user wants everything back as it was. The default tool follows.
    virtual void GiveUp() {}

    // Its own, which shows whenever it is attached.
    void SetCursor(CursorId shape);
    CursorId GetCursor() const { return cursor; }
    // One for the moment.
    void ApplyCursor(CursorId shape);

    // Both ask for a new picture.
    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;
    // Is to the tool as if the mouse had moved.
    void OnCameraMoved() override;
    void OnFinalRelease() override;

private:
    WeakControl sceneControl;
    CursorId cursor = CursorId::Pointer;
    const bool cursorFlag;
};
}
