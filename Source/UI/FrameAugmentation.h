#pragma once
#include "UI/ControlAugmentation.h"

namespace PLOQ {
// Keeps the parent of its control wrapped around that control, with a margin on each side.
class FrameAugmentation : public ControlAugmentationControlObserver {
public:
    struct Margins {
        float left = 0, top = 0, right = 0, bottom = 0;
    };

    bool Attach(Control& newControl, const String& newName) override;
    const Margins& GetMargins() const { return margins; }
    void SetMargins(const Margins& newMargins);

    void OnParentChanged(Control& sender) override { Update(sender); }
    void OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) override { Update(sender); }
    void OnScaleChanged(Control& sender, const Vector2&) override { Update(sender); }

private:
    void Update(Control& changed);

    Margins margins;
};
}
