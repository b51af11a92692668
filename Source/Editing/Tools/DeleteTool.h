#pragma once
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// "Delete": removes the bricks that are selected when it is chosen, then those that are clicked or enclosed by a band.
class DeleteTool : public SelectionTool {
public:
    explicit DeleteTool(ClickStickTool& carrier) : SelectionTool(carrier, CursorId::DeletePointer) {}

    void ApplyTo(const Parts& parts) override;
    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;

private:
    void OnPickDragged() override {}
    void OnPickClicked() override;
    void OnPickReleased() override;
};
}
