/*
 * Sizes the control to its laid-out text plus the margin on both sides whenever a text is set.
 */
#include "UI/FramedTextControl.h"

namespace PLOQ {
static const Vector2 Margin(3, 2);

FramedTextControl::FramedTextControl(ControlManager& controlManager) : RenderControl(controlManager) {
    RemoveBehaviour(SizeFromImage);
    SetTransparent(true);
    SetAlignmentOffsets(Margin);
}

bool FramedTextControl::SetText(const String& text) {
    if (!RenderControl::SetText(text))
        return false;
    GetTextLayout()->SetMaxWidth(0);
    // A text of 50 by 12 gives a control of 56 by 16.
    return SetSize(GetTextLayout()->GetSize() + Margin + Margin);
}
}
