#pragma once
#include "UI/Skin/QMZPaneToggleControl.h"

namespace PLOQ {
// The edge of a side pane: a strip 13 wide with a tab that slides the pane away and back. The strip of a resizable one
// can be dragged while the pane shows. Its owner anchors it beside the pane.
class QMZPaneContainerControl : public Control, private ControlObserver {
public:
    enum class Resizable : bool { No, Yes };

    // The pane is not held.
    QMZPaneContainerControl(ControlManager& controlManager, Control& pane, Resizable isResizable);

    // The tab runs `command`. False without the atlas, and when the pane has no SlidingHideAugmentation.
    [[nodiscard]] bool Setup(Control& newParent, PaneEdge edge, Command& command);
    // Null before Setup.
    QMZPaneToggleControl* GetTab() const { return tab.Get(); }

    void OnFinalRelease() override;

private:
    bool CanDrag() const;
    void UpdateCursor();
    void OnShown(Control&) override { UpdateCursor(); }
    void OnHidden(Control&) override { UpdateCursor(); }
    void OnMousePressed(Control& sender, const Vector2& point, int) override;
    void OnMouseMoved(Control& sender, const Vector2&) override;

    WeakControl content;
    RefPointer<RenderControl> handle;
    RefPointer<QMZPaneToggleControl> tab;
    Resizable resizable;
    // Where the strip was pressed, in its own units.
    Vector2 grabOffset;
};
}
