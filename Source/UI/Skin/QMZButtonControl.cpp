/*
 * Builds a text button from an atlas picture cut into slices, and sizes it by its text plus a
 * margin on each side.
 */
#include "UI/Skin/QMZButtonControl.h"
#include "Program/QMZApplication.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static const Vector2 TextMargin(10, 4);

bool QMZButtonControl::Create(const String& text, Control* newParent, const Vector2& corner) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas || !Control::Create({.parent = newParent, .rectangle = Rect(corner, 0, 0)}))
        return false;
    const auto cell = [](float x) { return Rect({x, 171}, 16, 26); };
    // The slices add up to the cell: 7 + 2 + 7 is 16 across, and 8 + 10 + 8 is 26 down.
    CreateSlices(CutIntoSlices(cell(99), {7, 2, 7}, {8, 10, 8}), TextMargin);
    SetImages(atlas.Get(), {cell(99), cell(117), cell(135), cell(153)});
    SetFont(QMZApplication::Get().GetFont(FontUse::DialogButton));
    SetText(text);
    return SetTextAlignment(HorizontalAlignment::Center, VerticalAlignment::Center) && ResizeToFitText();
}

bool QMZButtonControl::ResizeToFitText(int maxWidth) {
    TextLayout* text = EnsureTextLayout();
    if (!text)
        return false;
    text->SetMaxWidth(maxWidth);
    // A text of 30 x 16 counts as 50 wide by default, so with the margins the button becomes 70 x
    // 24.
    return SetSize(Vector2(Max(text->GetSize().x, minimumTextWidth), text->GetSize().y) + TextMargin + TextMargin);
}
}
