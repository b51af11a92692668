#include "UI/StretchableButtonControl.h"
#include "UI/ControlDrawContext.h"

namespace PLOQ {
StretchableButtonControl::StretchableButtonControl(ControlManager& controlManager) : ButtonControl(controlManager) {
    RemoveBehaviour(SizeFromImage);
}

void StretchableButtonControl::CreateSlices(const NineSlices& slices, const Vector2& margin) {
    pattern = slices;
    textMargin = margin;
    InvalidateUnlessDrawing();
}

bool StretchableButtonControl::ResizeToFitText(int maxWidth) {
    TextLayout* text = GetTextLayout();
    if (!text)
        return SetSize({});
    text->SetMaxWidth(maxWidth);
    text->SetEllipsis(true);
    Vector2 needed = text->GetSize();
    if (maxWidth > 0)
        needed.x = Min(needed.x, static_cast<float>(maxWidth));
    return SetSize(needed + textMargin + textMargin);
}

void StretchableButtonControl::DrawImage(ControlDrawContext& context, const Color& color) {
    context.DrawSlices(CutLikeCorners(Rect(GetSize()), pattern), *GetImage(), CutLikeCorners(GetImageRect(), pattern),
                       color);
}
}
