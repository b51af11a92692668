/*
 * Lays a frame with a title around one content control and keeps the two sizes in step. A change
 * of the window passes through RectangleChanged, which corrects the size and then fits the
 * content. A change of the content comes through the watcher, which resizes the window around it.
 * isFittingContent keeps the second path from answering the first. While isMinimized is set both
 * paths rest, so the content keeps the size from which Restore rebuilds the window. Mouse presses
 * on the frame start a drag, whose zone HitZone picks.
 */
#include "UI/WindowControl.h"
#include "Render/Render.h"
#include "Render/TextLayoutRender.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include "UI/ScopedValue.h"

namespace PLOQ {
WindowControl::WindowControl(ControlManager& controlManager) : Control(controlManager) {
    AddBehaviour(TakesMouseInput | TakesKeyboardFocus);
    watcher.SetSubject(&controlManager);
}

WindowControl::~WindowControl() = default;

void WindowControl::SetContent(Control& newContent) {
    const HeldControl held(this);
    const RefPointer<Control> shown(&newContent);
    if (shown == content || !shown->SetActive(true))
        return;
    // From here on the new content is accepted; if SetActive refused it, the old one is still in
    // place and watched.
    shown->SetEnable(true);
    shown->SetVisible(!isMinimized);
    watcher.RemoveAllSubjects();
    if (const RefPointer<Control> old = std::exchange(content, shown))
        old->SetParent(nullptr);
    // Comes before the watcher gets its new subject, so this first fitting isn't reported back as
    // a change made by the content.
    FitContent();
    shown->SetParent(this, this);
    watcher.AddSubject(shown.Get());
}

// The layout is made at the first title. If that fails, the result is false and the next call
// tries again.
bool WindowControl::SetTitle(const String& title) {
    if (!titleLayout)
        titleLayout = CreateTitleLayout();
    Invalidate();
    return titleLayout && titleLayout->SetText(title);
}

RefPointer<TextLayoutRender> WindowControl::CreateTitleLayout() {
    Render& render = GetManager().GetRender();
    Font::SystemTypeFontArgs fontArguments(Font::SystemType::TitleBar);
    TextLayout::CreateArgs arguments("");
    arguments.font = render.CreateObject<Font>(fontArguments);
    const RefPointer<TextLayoutRender> layout =
        arguments.font ? render.CreateObject<TextLayoutRender>(arguments) : nullptr;
    if (layout)
        layout->SetEllipsis(true);
    return layout;
}

void WindowControl::SetMeasures(const Measures& newMeasures) {
    measures = newMeasures;
    Invalidate();
    // The window keeps its size and the content gives way. A minimized window leaves its content
    // alone, since Restore needs that size.
    if (!isMinimized)
        FitContent();
}

void WindowControl::SetTitleLook(const TitleLook& look) {
    titleLook = look;
    Invalidate();
}

// A minimized window ignores the new limit for now; it takes effect in RectangleChanged when
// Restore enlarges the window.
void WindowControl::SetMinimumWindowSize(const Vector2& smallest) {
    smallestSize = smallest;
    SetSize(GetAllowedSize());
}

// The title's height counts from the window's upper edge and includes the border there: with top 4
// and titleHeight 24 the content starts at 24, not at 28.
Rect WindowControl::GetContentRect() const {
    return {measures.left, Max(measures.top, measures.titleHeight), GetSize().x - measures.right,
            GetSize().y - measures.bottom};
}

// The reverse of GetContentRect. With borders of 4 and titleHeight 24, a content of 200 x 100
// needs 208 x 128, and that window's content rectangle is 200 x 100 again.
Vector2 WindowControl::GetSizeAroundContent() const {
    const Vector2 inside = content ? content->GetSize() : Vector2();
    return GetContentRect().Position() + inside + Vector2(measures.right, measures.bottom);
}

// The one that is nearest to the present size.
Vector2 WindowControl::GetAllowedSize() const {
    constexpr float narrowestTitleBar = 20;
    // Only the title bar and the lower border remain, 24 + 4 = 28 high in the same example.
    // smallestSize doesn't count here, or the window couldn't shrink that far.
    if (isMinimized)
        return {Max(GetSizeAroundContent().x, narrowestTitleBar), GetContentRect().y0 + measures.bottom};
    return {Max(GetSize().x, smallestSize.x), Max(GetSize().y, smallestSize.y)};
}

void WindowControl::FitContent() {
    const HeldControl held(this);
    const ScopedValue fitting(isFittingContent, true);
    if (content)
        content->SetRectangle(GetContentRect());
}

void WindowControl::Minimize() {
    if (std::exchange(isMinimized, true))
        return;
    const HeldControl held(this);
    if (content)
        content->SetVisible(false);
    // isMinimized is already set: GetAllowedSize needs it for the small size, and RectangleChanged
    // to leave the content unfitted.
    SetSize(GetAllowedSize());
    Minimized();
}

void WindowControl::Restore() {
    if (!std::exchange(isMinimized, false))
        return;
    const HeldControl held(this);
    // Takes in whatever size the content got while hidden. If the result is below smallestSize,
    // RectangleChanged enlarges it and the content with it.
    SetSize(GetSizeAroundContent());
    if (content)
        content->SetVisible(true);
    Restored();
}

void WindowControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    // Comes here again, unless anchors or size limits stand against it.
    SetSize(GetAllowedSize());
    // Compared after the correction above. A mere move makes no call to Resized.
    if (GetSize() != oldSize)
        Resized(oldSize);
    if (!isMinimized)
        FitContent();
    Control::RectangleChanged(oldPosition, oldSize);
}

void WindowControl::Watcher::OnRectangleChanged(Control&, const Vector2&, const Vector2&) {
    if (!window.isMinimized && !window.isFittingContent && !window.IsReleased())
        window.SetSize(window.GetSizeAroundContent());
}

// Focus on the window itself is handed to the content if that can take it. isActiveWindow stays as
// it was then, and a call with the content as focus counts as inside.
void WindowControl::FollowFocus(const Control* focus) {
    if (IsReleased())
        return;
    const HeldControl held(this);
    if (focus == this && content && content->HasBehaviour(TakesKeyboardFocus) && !isMinimized) {
        content->SetKeyboardFocus(true);
        return;
    }
    const bool isInside = focus && (focus == this || focus->IsDescendantOf(*this));
    // Only crossing the window's edge counts; focus that passes between two controls inside
    // changes nothing.
    if (std::exchange(isActiveWindow, isInside) == isInside)
        return;
    Invalidate();
    if (!isInside)
        return Deactivated();
    MoveAfter(nullptr);
    Activated();
}

// Borders go before the title, so its upper strip resizes. With borders of 4 and cornerSize 16,
// the point (10, 2) is TopLeft, while (10, 20) is Title.
DragZone WindowControl::HitZone(const Vector2& point) const {
    const Vector2& whole = GetSize();
    if (!Rect(whole).Contains(point))
        return DragZone::None;
    const auto alongBorder = [&](Axis axis, DragZone start, DragZone middle, DragZone end) {
        const float place = Along(point, axis);
        // The start is asked first. On a side only 28 high, with corners of 16, places below 16
        // belong to the start, the rest to the end, and no middle is left.
        return place < measures.cornerSize ? start : place >= Along(whole, axis) - measures.cornerSize ? end : middle;
    };
    if (point.x < measures.left)
        return alongBorder(Axis::Y, DragZone::TopLeft, DragZone::Left, DragZone::BottomLeft);
    if (point.x >= whole.x - measures.right)
        return alongBorder(Axis::Y, DragZone::TopRight, DragZone::Right, DragZone::BottomRight);
    if (point.y < measures.top)
        return alongBorder(Axis::X, DragZone::TopLeft, DragZone::Top, DragZone::TopRight);
    if (point.y >= whole.y - measures.bottom)
        return alongBorder(Axis::X, DragZone::BottomLeft, DragZone::Bottom, DragZone::BottomRight);
    return point.y < measures.titleHeight ? DragZone::Title : DragZone::None;
}

void WindowControl::UpdateCursor(const Vector2& point) {
    const bool isDragging = drag.IsUnderWay();
    // A drag keeps the zone it began with, since the mouse may be off the border by now.
    switch (isDragging ? drag.GetZone() : HitZone(point)) {
    case DragZone::Title: return SetCursor(isDragging ? CursorId::Grabbed : CursorId::Grabable);
    case DragZone::Left:
    case DragZone::TopLeft: return SetCursor(CursorId::Left);
    case DragZone::Top:
    case DragZone::TopRight: return SetCursor(CursorId::Up);
    case DragZone::Right:
    case DragZone::BottomLeft: return SetCursor(CursorId::Right);
    case DragZone::Bottom:
    case DragZone::BottomRight: return SetCursor(CursorId::Down);
    case DragZone::None: return SetCursor(CursorId::Pointer);
    }
}

void WindowControl::MousePressed(const Vector2& point, int button) {
    if (button == LeftButton && !drag.IsUnderWay()) {
        drag.Begin(*this, point, HitZone(point));
        UpdateCursor(point);
    }
    Control::MousePressed(point, button);
}

void WindowControl::MouseMoved(const Vector2& point) {
    // A window that was disabled meanwhile has not heard of the release.
    if (!IsButtonPressed(LeftButton))
        drag.End();
    if (drag.IsUnderWay())
        drag.Apply(*this, point, {.minimumSize = smallestSize, .allowsResizing = CanResize()});
    else
        UpdateCursor(point);
    Control::MouseMoved(point);
}

void WindowControl::MouseReleased(const Vector2& point, int button) {
    if (button == LeftButton) {
        drag.End();
        // After End, so that the cursor suits what lies under the mouse and no longer the drag.
        UpdateCursor(point);
    }
    Control::MouseReleased(point, button);
}

// Ends the drag as soon as the window stops being the hot control, even if no release arrives.
void WindowControl::Watcher::OnManagerHotControlChanged(Control* oldHot, Control*) {
    if (oldHot == &window)
        window.drag.End();
}

void WindowControl::Draw(ControlDrawContext& context) {
    context.SetViewport(ViewportMode::TwoD);
    if (!content)
        context.FillRect(Color::White(), GetContentRect());
    DrawFrame(context);
    // The title comes after the frame, which would otherwise paint over it. A width below 1 would
    // become 0 as a whole number in DrawTitle.
    if (titleLayout && titleLook.rect.Width() >= 1)
        DrawTitle(context);
}

void WindowControl::DrawTitle(ControlDrawContext& context) {
    // Set at each drawing, because SetTitleLook may have changed the rectangle, and before
    // AlignRect, which has to place the text as shortened to this width.
    titleLayout->SetMaxWidth(static_cast<int>(titleLook.rect.Width()));
    const Vector2 corner = titleLayout->AlignRect(titleLook.rect.Size(), titleLook.rect.Position());
    if (titleLook.shadow)
        context.DrawText(corner + Vector2(1, 1), *titleLayout, *titleLook.shadow);
    context.DrawText(corner, *titleLayout, titleLook.color);
}
}
