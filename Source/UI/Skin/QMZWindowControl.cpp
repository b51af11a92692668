/*
 * Draws a window frame from atlas slices and looks after its title, its two buttons and its resize
 * cursors. LayoutFrame is the one place that arranges title and buttons; resizing, activating,
 * deactivating, minimising and restoring all lead to it. It reads the window's present state each
 * time, so those events may come in whatever order. The button watcher only calls Minimize or
 * Restore, and the swap of the buttons follows from there.
 */
#include "UI/Skin/QMZWindowControl.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
// The right and bottom borders hold the shadow too.
static constexpr WindowControl::Measures Frame{
    .left = 2, .top = 2, .right = 12, .bottom = 10, .titleHeight = 18, .cornerSize = 5};

QMZWindowControl::QMZWindowControl(ControlManager& controlManager) : WindowControl(controlManager) {
    RemoveBehaviour(TakesKeyboardFocus);
    SetMeasures(Frame);
    SetContentMinimumSize({});
}

bool QMZWindowControl::Create(Buttons buttons) {
    atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas)
        return false;
    if (buttons != Buttons::None) {
        minimizeButton = CreateButton(0, buttons);
        restoreButton = CreateButton(32, buttons);
    }
    LayoutFrame();
    return true;
}

RefPointer<ButtonControl> QMZWindowControl::CreateButton(float atlasY, Buttons buttons) {
    // The four looks lie 16 apart in a row: the minimise button's at y 0, the restore button's at
    // y 32.
    const auto cell = [&](float x) { return Rect({x, atlasY}, 13, 13); };
    const RefPointer<ButtonControl> button(new ButtonControl(GetManager()));
    button->Create({.parent = this});
    button->SetImages(atlas.Get(), {cell(52), cell(68), cell(84), cell(100)});
    if (buttons == Buttons::WithSound)
        AddButtonSound(*button);
    buttonWatcher.AddSubject(button.Get());
    return button;
}

// With an empty content the width would be 2 + 0 + 12 = 14, so 30 applies; the height is 18 + 0 +
// 10 = 28. A negative content height counts as 0.
void QMZWindowControl::SetContentMinimumSize(const Vector2& smallest) {
    SetMinimumWindowSize(
        {Max(Frame.left + smallest.x + Frame.right, 30), Frame.titleHeight + Max(smallest.y, 0) + Frame.bottom});
}

void QMZWindowControl::LayoutFrame() {
    const float width = GetSize().x;
    // The title reaches from x 10 to 55 short of the right edge: to 145 in a window 200 wide. Up
    // to a width of 65 its right end stays at 10, so that it becomes empty and doesn't turn inside
    // out.
    TitleLook title{.rect = {10, 0, Max(width - 55, 10), 16}, .color = Color::Black()};
    if (IsActiveWindow())
        title.shadow = Color::FromBytes(64, 128, 255, 128);
    SetTitleLook(title);
    if (!minimizeButton)
        return;
    // Both buttons have the same place, and just one of them shows at a time.
    minimizeButton->SetPosition({width - 24, 3});
    minimizeButton->SetVisible(!IsMinimized());
    restoreButton->SetPosition({width - 24, 3});
    restoreButton->SetVisible(IsMinimized());
}

void QMZWindowControl::ButtonWatcher::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (button != LeftButton)
        return;
    if (&sender == window.minimizeButton.Get())
        window.Minimize();
    else
        window.Restore();
}

void QMZWindowControl::DrawFrame(ControlDrawContext& context) {
    if (!atlas)
        return;
    const Rect whole(GetSize());
    const auto cut = [&](float left, float right) {
        return CutIntoSlices(whole, {left, 0, right}, {Frame.titleHeight, 0, Frame.bottom});
    };
    // The corners are wider than the borders between them, and each row has widths of its own.
    const NineSlices rows[] = {cut(4, Frame.right), cut(Frame.left, Frame.right), cut(11, 11)};
    NineSlices rects;
    // Slices 0 to 2 come from the first cut, 3 to 5 from the second and 6 to 8 from the third, so
    // slice 4 is rows[1][4]. The cuts share their heights, which makes the rows meet without a
    // gap.
    for (unsigned i = 0; i < rects.size(); ++i)
        rects[i] = rows[i / 3][i];
    context.DrawSlices(rects, *atlas, CutIntoSlices({36, 232, 57, 317}, {5, 0, 9}, {18, 0, 9}));
}

void QMZWindowControl::UpdateCursor(const Vector2& point) {
    if (!CanResize())
        return;
    // During a drag the zone where it began decides, since the pointer may have left that zone by
    // then.
    switch (GetDragZone() != DragZone::None ? GetDragZone() : HitZone(point)) {
    case DragZone::TopLeft:
    case DragZone::BottomRight: return SetCursor(CursorId::DiagonalRightDownLeftUp);
    case DragZone::TopRight:
    case DragZone::BottomLeft: return SetCursor(CursorId::DiagonalRightUpLeftDown);
    default: return WindowControl::UpdateCursor(point);
    }
}
}
