#include "UI/StretchableToggleControl.h"
#include "UI/ControlDrawContext.h"

namespace PLOQ {
void StretchableToggleControl::CreateSlices(Texture* texture, const FrameWidths& newColumns,
                                            const FrameWidths& newRows) {
    sheet = texture;
    columns = newColumns;
    rows = newRows;
    InvalidateUnlessDrawing();
}

void StretchableToggleControl::SetLookOffset(unsigned index, const Vector2& offset) {
    lookOffsets.at(index) = offset;
    InvalidateUnlessDrawing();
}

void StretchableToggleControl::ApplyLook() {
    InvalidateUnlessDrawing();
    ToggleControl::ApplyLook();
}

void StretchableToggleControl::Draw(ControlDrawContext& context) {
    if (sheet) {
        const Rect source(lookOffsets.at(GetShownIndex()), columns.Sum(), rows.Sum());
        context.SetViewport(ViewportMode::TwoD);
        context.DrawSlices(CutIntoSlices(Rect(GetSize()), columns, rows), *sheet, CutIntoSlices(source, columns, rows));
    }
    ToggleControl::Draw(context);
}
}
