#pragma once
#include "Editing/BrickConnectSceneControlObserver.h"
#include "UI/RenderControl.h"

namespace PLOQ {
// One line about the selection: which brick it is, or how many there are; without one, how many the model has. The
// layout gives it its font.
class InfoBoxControl : public RenderControl, private BrickConnectSceneControlObserver {
public:
    using RenderControl::RenderControl;

    // The text stays as it is until the model or the selection changes.
    void Attach(BrickConnectSceneControl& sceneControl) { SetSubject(&sceneControl); }

    void OnFinalRelease() override;

private:
    void OnSelectionChanged(const BasicArray<RefPointer<Part>>&) override { Update(); }
    void OnSceneContentChanged() override { Update(); }
    void OnBricksChanged() override { Update(); }
    void OnSceneReplaced() override { Update(); }
    void Update();
};
}
