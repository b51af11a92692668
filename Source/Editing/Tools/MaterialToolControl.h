#pragma once
#include "Editing/Tools/MaterialControl.h"
#include "Model/Brick.h"

namespace PLOQ {
// The pop-up of "Change the look": the chosen entry gives a brick of the scene its colours and decorations, and the
// extra button removes the brick. Either is one step of the history.
class MaterialToolControl : public MaterialControl {
public:
    using MaterialControl::MaterialControl;

    // False when there is nothing to show.
    bool ShowForTarget(Brick& brick, const Entries& entries, ExtraButton extra);

private:
    void OnItemChosen(BricksControl& cell) override;
    void OnExtraButton() override;
    // Null when the target is no longer in the scene.
    RefPointer<Brick> TakeTarget();

    RefPointer<Brick> target;
};
}
