#pragma once
#include "UI/ControlAugmentation.h"
#include "UI/FramedTextControl.h"

namespace PLOQ {
// A small number in the top left corner of a thumbnail: how many of the brick are left. It is hidden at first.
class BrickCountAugmentation : public ControlAugmentation {
public:
    // The control keeps it, under the name "BrickCount".
    static BrickCountAugmentation& AddTo(Control& control);
    // Null when the control has none.
    static BrickCountAugmentation* Find(const Control& control);

    // Below 0 it takes another frame and font.
    void ShowCount(int count);
    void Hide() { label->SetVisible(false); }
    FramedTextControl& GetLabel() const { return *label; }

private:
    explicit BrickCountAugmentation(Control& counted);

    const RefPointer<FramedTextControl> label;
    int shownCount = 0;
};
}
