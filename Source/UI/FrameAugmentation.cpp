/*
 * Puts the control at its left and top margins and sizes the parent to fit, again after each
 * change that the observer hears of.
 */
#include "UI/FrameAugmentation.h"

namespace PLOQ {
bool FrameAugmentation::Attach(Control& newControl, const String& newName) {
    if (!ControlAugmentationControlObserver::Attach(newControl, newName))
        return false;
    Update(newControl);
    return true;
}

void FrameAugmentation::SetMargins(const Margins& newMargins) {
    margins = newMargins;
    if (GetControl())
        Update(*GetControl());
}

void FrameAugmentation::Update(Control& changed) {
    if (&changed != GetControl())
        return;
    // Moving it tells observers, who may let go of it.
    const HeldControl framed(&changed);
    // Margins of 2, 3, 4 and 5 around an extent of 100 by 20 make the parent 106 by 28.
    const Vector2 before(margins.left, margins.top), after(margins.right, margins.bottom);
    framed->SetPosition(before);
    if (Control* frame = framed->GetParent())
        frame->SetSize(before + framed->GetExtent() + after);
}
}
