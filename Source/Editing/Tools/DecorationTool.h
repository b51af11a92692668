#pragma once
#include "Editing/Tools/SurfacePickTool.h"

namespace PLOQ {
class DecorationToolControl;

// "Decorate": a click on a surface that can carry a picture opens the pop-up with its pictures at the pointer.
class DecorationTool : public SurfacePickTool {
public:
    DecorationTool();
    ~DecorationTool() override;

    // The pop-up becomes a child of `parent`. False when it or the highlight can't be made.
    [[nodiscard]] bool Initialise(Control& parent, BrickConnectSceneManager& resources);
    // After Initialise.
    DecorationToolControl& GetPanel() const { return *decorationPanel; }

    void OnAttached(BrickConnectSceneControl* control) override;
    void OnDetached(BrickConnectSceneControl* control) override;

private:
    bool AcceptSurface(const Surface& surface) const override;
    void OnSurfaceClicked(const Surface& surface, const Vector2& point) override;
    void OnSceneContentChanged() override;

    RefPointer<DecorationToolControl> decorationPanel;
};
}
