#pragma once
#include "UI/RenderControl.h"

namespace PLOQ {
// A bar of 272 x 27 that fills from the left as its value comes up to the maximum.
class ProgressBarControl : public RenderControl {
public:
    using RenderControl::RenderControl;

    // False without the atlas.
    [[nodiscard]] bool Create(Control* newParent, Control* after = nullptr);

    // At 0, as at first, the bar stays empty.
    float GetMaximum() const { return maximum; }
    void SetMaximum(float newMaximum);
    float GetValue() const { return value; }
    void SetValue(float newValue);

private:
    void UpdateFill();

    RefPointer<RenderControl> fill;
    float maximum = 0, value = 0;
};
}
