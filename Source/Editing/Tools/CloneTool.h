#pragma once
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// Hands copies of whole bricks to the placing tool, which comes back here after the drop: of what is selected when the
// tool is chosen, of the brick that is clicked, of what a rubber band encloses.
class CloneTool : public SelectionTool {
public:
    explicit CloneTool(ClickStickTool& carrier) : SelectionTool(carrier, CursorId::Clone) {}

    void ApplyTo(const Parts& parts) override;

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;

protected:
    void OnPickDragged() override {}
    void OnPickClicked() override;
    void OnPickReleased() override { CloneSelection(); }

private:
    void CloneSelection();
};
}
