#pragma once
#include "UI/RenderControl.h"

namespace PLOQ {
// A panel whose frame is made of nine children, one for each slice, which follow its size through their anchors. What
// is added afterwards lies above them. They take no mouse input and are not hit.
class StretchableControl : public RenderControl {
public:
    using RenderControl::RenderControl;

    // In place of those that it had.
    bool CreateSlices(Texture* texture, const NineSlices& sources);
    // Null until they are made.
    RenderControl* GetSlice(Slice slice) const { return slices[slice].Get(); }

private:
    std::array<RefPointer<RenderControl>, 9> slices;
};
}
