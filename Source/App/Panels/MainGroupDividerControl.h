#pragma once
#include "UI/ToggleControl.h"

namespace PLOQ {
// The cell of the palette that stands before the bricks of one main group. It is toggled while the group is open.
class MainGroupDividerControl : public ToggleControl {
public:
    using ToggleControl::ToggleControl;

    // With the picture of that group, or else the default one. False when that, or the atlas, is missing too.
    [[nodiscard]] bool Create(Control& newParent, unsigned mainGroup);

protected:
    void ToggledOn() override;
    void ToggledOff() override;

private:
    void UpdateMarker();

    RefPointer<RenderControl> marker;
};
}
