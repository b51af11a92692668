#pragma once
#include "Editing/Tools/DecorationControl.h"
#include "Model/Brick.h"

namespace PLOQ {
// The pop-up of "Decorate". The choice goes on that surface of all of the brick's parts that are like the picked one,
// as one step of the history.
class DecorationToolControl : public DecorationControl {
public:
    using DecorationControl::DecorationControl;

    // As ShowDecorations.
    bool ShowForTarget(const Part& part, unsigned surface);

private:
    void OnDecorationChosen(unsigned decoration) override;

    RefPointer<Brick> target;
    unsigned targetDesign = 0, targetSurface = 0;
};
}
