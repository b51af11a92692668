#pragma once
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
class HideToolControl;

// "Hide": hides the bricks that are selected when it is chosen, then those that are clicked or enclosed by a band.
// That is no edit, and leaves nothing in the history.
class HideTool : public SelectionTool {
public:
    explicit HideTool(ClickStickTool& carrier);
    ~HideTool() override;

    // Null until the tool is first chosen. From then on it stays in the 3D view, whatever the tool.
    HideToolControl* GetUnhideButton() const { return unhideButton.Get(); }

    void ApplyTo(const Parts& parts) override;
    void OnAttached(BrickConnectSceneControl* control) override;

private:
    void OnPickDragged() override {}
    void OnPickClicked() override;
    void OnPickReleased() override;
    // Their whole bricks.
    void HideParts(const Parts& parts) const;

    RefPointer<HideToolControl> unhideButton;
};
}
