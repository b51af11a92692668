#pragma once
#include "UI/ButtonControl.h"

namespace PLOQ {
// A button of any size: the image of each look is stretched between corners that keep theirs.
class StretchableButtonControl : public ButtonControl {
public:
    explicit StretchableButtonControl(ControlManager& controlManager);

    // Only the sizes of the four corners count. The margin lies on each side of the text.
    void CreateSlices(const NineSlices& slices, const Vector2& margin);
    // With the margins. A text wider than `maxWidth` ends in an ellipsis; 0 is no limit.
    bool ResizeToFitText(int maxWidth = 0) override;

protected:
    void DrawImage(ControlDrawContext& context, const Color& color) override;

private:
    NineSlices pattern;
    Vector2 textMargin;
};
}
