#pragma once
#include "UI/ToggleControl.h"

namespace PLOQ {
// A toggle of any size on a stretched frame. The frames of all its looks are alike in size and lie on one sheet; image
// and text of a look are drawn on top.
class StretchableToggleControl : public ToggleControl {
public:
    using ToggleControl::ToggleControl;

    void CreateSlices(Texture* texture, const FrameWidths& newColumns, const FrameWidths& newRows);
    // Where on the sheet the frame of that look begins; (0, 0) until set.
    void SetLookOffset(unsigned index, const Vector2& offset);

    void ApplyLook() override;
    void Draw(ControlDrawContext& context) override;

private:
    RefPointer<Texture> sheet;
    FrameWidths columns, rows;
    std::array<Vector2, LookCount> lookOffsets;
};
}
