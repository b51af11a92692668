/*
 * Scrolls one content control behind a viewport child, with the sliders holding the distance.
 * Wheel, arrows and ScrollTo only set a slider's value; the watcher hears of it, and
 * PositionContent turns it into a negative content position. The other way round, a resized
 * container, viewport or content leads to UpdateContentLayout, which refits ranges and thumbs.
 * Bars, arrows and corner may come in any order, because each setter ends in LayoutScrollBars,
 * which measures the parts there are.
 */
#include "UI/ContainerControl.h"
#include "UI/ControlManager.h"

namespace PLOQ {
static constexpr float ThumbInset = 2, ShortestThumb = 15;
static constexpr double ArrowStep = 32, WheelStep = 40, SidewaysWheelStep = 10;

// 0 for a part that isn't there.
static float GetLength(const RefPointer<Control>& part, Axis axis) {
    return part ? Along(part->GetSize(), axis) : 0;
}

static void Adopt(Control& parent, Control& part) {
    part.SetParent(&parent);
    part.SetVisible(true);
    part.SetEnable(true);
    part.SetActive(true);
}

ContainerControl::ContainerControl(ControlManager& controlManager)
    : BufferedAbleRenderControl(controlManager), viewport(new Control(controlManager)) {
    SetVisible(true);
    SetEnable(true);
    SetActive(true);
    viewport->Create({.parent = this, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    viewport->SetFillAnchors();
    watcher.ControlObserver::AddSubject(viewport.Get());
    watcher.SetSubject(&controlManager);
}

// The watcher is declared last and so destroyed first, while the parts it observes are still held.
ContainerControl::~ContainerControl() = default;

void ContainerControl::SetContent(Control& newContent) {
    const HeldControl held(this);
    // Held before the old content is let go, as both may be the same control: it is then hidden,
    // adopted again and shown.
    const RefPointer<Control> shown(&newContent);
    // Content stays null until the new one is in place. UpdateBar and PositionContent return early
    // meanwhile, so resetting the sliders below moves neither control.
    if (const RefPointer<Control> old = std::exchange(content, nullptr)) {
        watcher.ControlObserver::RemoveSubject(old.Get());
        old->SetVisible(false);
    }
    Adopt(*viewport, *shown);
    shown->SetPosition({0, 0});
    for (const Axis axis : {Axis::X, Axis::Y})
        ScrollTo(axis, 0);
    content = shown;
    watcher.ControlObserver::AddSubject(shown.Get());
    UpdateContentLayout();
}

void ContainerControl::SetMargins(const Margins& newMargins) {
    margins = newMargins;
    LayoutScrollBars();
}

void ContainerControl::SetScrollBar(Axis axis, Control& thumb, float thickness) {
    const HeldControl held(this);
    Bar& bar = GetBar(axis);
    const Axis across = GetOtherAxis(axis);
    if (!bar.track) {
        Vector2 size;
        // Only the thickness is set here; the length comes from the fill anchors in LayoutBar.
        Along(size, across) = thickness;
        bar.track = new Control(GetManager());
        bar.track->Create(
            {.parent = this, .rectangle = Rect(size), .behaviour = TakesMouseInput, .isHitWithoutMask = true});
        bar.slider = new SliderAugmentation;
        bar.slider->SetPrimaryAxis(axis);
        watcher.SliderAugmentationObserver::AddSubject(bar.slider.Get());
    }
    const RefPointer<Control> kept(&thumb);
    bar.thumb = kept;
    Adopt(*bar.track, thumb);
    Vector2 position;
    Along(position, across) = ThumbInset;
    thumb.SetPosition(position);
    bar.slider->Attach(thumb, "tab");
    LayoutScrollBars();
}

void ContainerControl::SetScrollButtons(Axis axis, Control& decrease, Control& increase) {
    const HeldControl held(this);
    // Both are held before either is assigned. If a caller swaps the two arrows, the first
    // assignment drops the bar's reference to the old decreasing arrow, which is the new
    // increasing one.
    const RefPointer<Control> arrows[] = {&decrease, &increase};
    GetBar(axis).decrease = arrows[0];
    GetBar(axis).increase = arrows[1];
    for (const RefPointer<Control>& arrow : arrows) {
        Adopt(*this, *arrow);
        watcher.ControlObserver::AddSubject(arrow.Get());
    }
    LayoutScrollBars();
}

void ContainerControl::SetCorner(Control& newCorner) {
    const HeldControl held(this);
    // Held first, since the assignment lets the former corner go, and that may be this same
    // control.
    const RefPointer<Control> kept(&newCorner);
    corner = kept;
    Adopt(*this, newCorner);
    LayoutScrollBars();
}

void ContainerControl::LayoutScrollBars() {
    const HeldControl held(this);
    const Bar &horizontal = GetBar(Axis::X), &vertical = GetBar(Axis::Y);
    // Own point plus offset gives the container's point, so insets are negative at the start and
    // positive at the end: a left margin of 5 becomes -5, and a right margin of 5 beside a track
    // 12 wide becomes 17.
    viewport->SetFillAnchors(-margins.left, margins.right + GetLength(vertical.track, Axis::X), -margins.top,
                             margins.bottom + GetLength(horizontal.track, Axis::Y));
    LayoutBar(Axis::Y);
    LayoutBar(Axis::X);
    if (corner) {
        corner->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomRight);
        corner->SetSize({GetLength(vertical.increase, Axis::X), GetLength(horizontal.increase, Axis::Y)});
    }
    UpdateContentLayout();
}

// Along the far edge: an arrow, the track, an arrow, and room for the other bar's arrow.
void ContainerControl::LayoutBar(Axis axis) {
    const Axis across = GetOtherAxis(axis);
    // A copy, whose references keep the parts alive if an event replaces them during the layout.
    const Bar bar = GetBar(axis);
    const float cornerLength = GetLength(GetBar(across).increase, axis);
    for (const RefPointer<Control>& part : {bar.decrease, bar.track, bar.increase})
        if (part)
            part->SetAxisAnchor(across, AnchorEdge::End, AnchorEdge::End);
    if (bar.decrease)
        bar.decrease->SetAxisAnchor(axis, AnchorEdge::Start, AnchorEdge::Start);
    // With arrows of 12 by 12 on both bars, the track starts 12 inside and ends 12 + 12 = 24
    // before the far edge.
    if (bar.track)
        bar.track->SetAxisFillAnchors(axis, -GetLength(bar.decrease, axis),
                                      GetLength(bar.increase, axis) + cornerLength);
    if (bar.increase)
        bar.increase->SetAxisAnchor(axis, AnchorEdge::End, AnchorEdge::End, cornerLength);
}

void ContainerControl::UpdateContentLayout() {
    const HeldControl held(this);
    UpdateBar(Axis::Y);
    UpdateBar(Axis::X);
}

void ContainerControl::UpdateBar(Axis axis) {
    const Bar bar = GetBar(axis);
    // Whoever has a slider has a thumb too, as SetScrollBar sets both before it lays anything out.
    if (!content || !bar.slider || IsReleased())
        return;
    // The distance is read back from the content before the slider is touched, since a changed
    // value moves the content.
    const float whole = Along(content->GetExtent(), axis), scrolled = -Along(content->GetPosition(), axis);
    const float hidden = whole - GetLength(viewport, axis), own = Along(GetSize(), axis);
    const float room = own - GetLength(bar.decrease, axis) - GetLength(bar.increase, axis) -
                       GetLength(GetBar(GetOtherAxis(axis)).track, axis);
    Vector2 thumbSize = bar.thumb->GetSize();
    // The thumb takes the share of the room that the container shows of the content. In a
    // container 300 long, with arrows of 12 and another track of 12, the room is 264: content of
    // 1000 gives floor(79.2) = 79, content of 10000 gives 7, raised to 15. Empty content would
    // divide by zero and gets the shortest thumb.
    Along(thumbSize, axis) = Max(whole > Epsilon ? std::floor(room * own / whole) : 0, ShortestThumb);
    bar.thumb->SetSize(thumbSize);
    bar.thumb->SetVisible(hidden > 0);

    // A slider without a range would leave its hidden thumb anywhere.
    constexpr float idleRange = 10;
    bar.slider->SetMaximum(hidden > 0 ? hidden : idleRange);
    bar.slider->SetValue(hidden > 0 ? scrolled : 0);
    // The value may be the same as before, and the content beyond the end nevertheless.
    PositionContent(axis);
}

void ContainerControl::PositionContent(Axis axis) {
    const Bar& bar = GetBar(axis);
    // Pinned content follows the slider even when it fits; unpinned content does so only while it
    // is longer than the container.
    if (!content || !bar.slider || !(bar.isPinned || GetLength(content, axis) > Along(GetSize(), axis)))
        return;
    Vector2 position = content->GetPosition();
    // Keeps positions whole: a value of 10.4 puts the content at -11, and the next UpdateBar reads
    // 11 back from there.
    Along(position, axis) = static_cast<float>(std::floor(-bar.slider->GetValue()));
    content->SetPosition(position);
}

void ContainerControl::ScrollTo(Axis axis, double distance) {
    const HeldControl held(this);
    if (SliderAugmentation* slider = GetSlider(axis))
        slider->SetValue(distance);
}

void ContainerControl::ScrollBy(Axis axis, double distance) {
    if (const SliderAugmentation* slider = GetSlider(axis))
        ScrollTo(axis, slider->GetValue() + distance);
}

void ContainerControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    // First, since the viewport follows through its anchors.
    BufferedAbleRenderControl::RectangleChanged(oldPosition, oldSize);
    UpdateContentLayout();
}

void ContainerControl::Watcher::OnResized(const Control& sender) {
    // The arrows are watched as well, for their clicks, so the sender decides. Their resizes are
    // ignored here.
    if (!container.IsReleased() && (&sender == container.content.Get() || &sender == container.viewport.Get()))
        container.UpdateContentLayout();
}

void ContainerControl::Watcher::OnMouseClicked(Control& sender, const Vector2&, int) {
    for (const Axis axis : {Axis::X, Axis::Y}) {
        const Bar& bar = container.GetBar(axis);
        // A missing arrow is null and matches no sender; clicks on viewport or content, which are
        // watched too, match neither.
        if (&sender == bar.decrease.Get() || &sender == bar.increase.Get())
            return container.ScrollBy(axis, &sender == bar.decrease.Get() ? -ArrowStep : ArrowStep);
    }
}

void ContainerControl::Watcher::OnManagerMouseWheel(int wheel, float delta) {
    // The manager reports every wheel turn in its window, so the container answers only while the
    // hot control is itself or lies below it.
    const Control* hot = container.GetManager().GetHotControl();
    if (!hot || (hot != &container && !hot->IsDescendantOf(container)))
        return;
    // A positive delta scrolls towards the start: 1 on wheel 0 moves the distance by -40.
    if (wheel == 0)
        container.ScrollBy(Axis::Y, -delta * WheelStep);
    else if (wheel == 1)
        container.ScrollBy(Axis::X, -delta * SidewaysWheelStep);
}
}
