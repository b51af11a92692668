#pragma once
#include "Editing/Tools/BrickChoiceControl.h"

namespace PLOQ {
class Part;

// A pop-up with the decorations that the catalogue has for one surface of a part, and the bare surface last. Each is
// shown on the whole brick, from where the 3D view looks. What choosing one does is up to the derived class.
class DecorationControl : public BrickChoiceControl {
public:
    DecorationControl(ControlManager& controlManager, BrickConnectSceneManager& resources);

    bool CanDecorate(const Part& part, unsigned surface) const;
    // For a part of a brick. False, and closed, when there is none for that surface.
    bool ShowDecorations(const Part& part, unsigned surface);

protected:
    // 0 for the bare one.
    virtual void OnDecorationChosen(unsigned decoration) = 0;

private:
    void OnCellClicked(Control& cell) override;

    // By cell.
    BasicArray<unsigned> offers;
};
}
