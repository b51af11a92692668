#pragma once
#include "Editing/BrickConnectSceneControlObserver.h"
#include "UI/ButtonControl.h"

namespace PLOQ {
// The button in the top right corner of a 3D view that shows all bricks again. It is there while some are hidden.
class HideToolControl : public ButtonControl, public BrickConnectSceneControlObserver {
public:
    // It becomes its child.
    explicit HideToolControl(BrickConnectSceneControl& sceneControl);

    void MouseClicked(const Vector2& point, int button) override;
    void OnFinalRelease() override;

private:
    void OnHiddenChanged(bool hidden) override { SetVisible(hidden); }
};
}
