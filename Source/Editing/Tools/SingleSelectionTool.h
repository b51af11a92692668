#pragma once
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// A click selects that part alone. While Ctrl is held it works, and looks, like the tool for several.
class SingleSelectionTool : public SelectionTool {
public:
    explicit SingleSelectionTool(ClickStickTool& carrier) : SelectionTool(carrier, CursorId::Pointer) {}

    void ApplyTo(const Parts& parts) override;

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnKeyboardFocusGained(Control&, FocusReason, Control*, int modifiers) override { FollowCtrl(modifiers); }
    void OnKeyboardFocusLost(Control&, Control*) override { FollowCtrl(0); }
    void OnKeyPressed(Control&, Key, int modifiers, bool) override { FollowCtrl(modifiers); }
    void OnKeyReleased(Control&, Key, int modifiers) override { FollowCtrl(modifiers); }

protected:
    void OnPickClicked() override;
    void OnPickReleased() override {}

private:
    void FollowCtrl(int modifiers);

    bool isCtrlHeld = false;
};
}
