#pragma once
#include "UI/StretchableControl.h"

namespace PLOQ {
// The base of panels that pop up: a floating card with its shadow, which keeps the mouse from what lies below. Escape
// hides it; when else it does is up to the derived class.
class QMZPopUpControl : public StretchableControl {
public:
    using StretchableControl::StretchableControl;

    // Hidden, and without a size. False without the atlas.
    [[nodiscard]] virtual bool Create(Control* newParent, Control* after = nullptr);
    // Above its siblings, with its corner as near to that place in the parent as it can be while it lies inside.
    virtual bool ShowAt(const Vector2& corner);

    void Shown() override;
};
}
