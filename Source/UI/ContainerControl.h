#pragma once
#include "UI/BufferedAbleRenderControl.h"
#include "UI/ControlManagerObserver.h"
#include "UI/SliderAugmentation.h"

namespace PLOQ {
// Shows a part of one larger control, and scrolls it with the wheel, with arrows and with the thumbs of up to two bars.
// It draws nothing itself: the caller brings thumbs, arrows and corner, in any order, and the container keeps them.
//
//     RefPointer<ContainerControl> list(new ContainerControl(manager));
//     list->Create({.parent = panel, .rectangle = {0, 0, 200, 300}});
//     list->SetScrollBar(Axis::Y, *thumb, 12);
//     list->SetContent(*rows);
class ContainerControl : public BufferedAbleRenderControl {
public:
    struct Margins {
        float left = 0, top = 0, right = 0, bottom = 0;
    };

    explicit ContainerControl(ControlManager& controlManager);
    ~ContainerControl() override;

    // Null at first. The one before is hidden, and the new one shows its top left corner.
    Control* GetContent() const { return content.Get(); }
    void SetContent(Control& newContent);
    // What cuts the content off.
    Control& GetViewport() const { return *viewport; }
    // Between the container's edges, or its bars, and the viewport.
    void SetMargins(const Margins& newMargins);

    // Only an axis with a bar scrolls. `thickness` counts the first time; the thumb lies 2 from the track's side.
    void SetScrollBar(Axis axis, Control& thumb, float thickness);
    // Both are null without that bar. The slider's value is how far the content is scrolled.
    Control* GetTrack(Axis axis) const { return GetBar(axis).track.Get(); }
    SliderAugmentation* GetSlider(Axis axis) const { return GetBar(axis).slider.Get(); }
    // As far as it goes.
    void ScrollTo(Axis axis, double distance);
    void SetScrollButtons(Axis axis, Control& decrease, Control& increase);
    // Fills the place between the two increasing arrows.
    void SetCorner(Control& newCorner);
    // Content that fits stays where its owner puts it along that axis, instead of at the start.
    void Unpin(Axis axis) { GetBar(axis).isPinned = false; }

    // Only needed after an arrow has changed its size.
    void LayoutScrollBars();

    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;

protected:
    // Fits sliders and thumbs to the sizes of content and viewport.
    virtual void UpdateContentLayout();

private:
    struct Bar {
        RefPointer<Control> track, thumb, decrease, increase;
        RefPointer<SliderAugmentation> slider;
        bool isPinned = true;
    };
    // A member and no base, so that derived classes are free to be observers of their own.
    class Watcher : public ControlObserver, public SliderAugmentationObserver, public ControlManagerObserver {
    public:
        explicit Watcher(ContainerControl& owner) : container(owner) {}
        void OnRectangleChanged(Control& sender, const Vector2&, const Vector2&) override { OnResized(sender); }
        void OnScaleChanged(Control& sender, const Vector2&) override { OnResized(sender); }
        void OnMouseClicked(Control& sender, const Vector2&, int) override;
        void OnSliderValueChanged(SliderAugmentation&, double, Axis axis) override { container.PositionContent(axis); }
        void OnManagerMouseWheel(int wheel, float delta) override;
        void OnFinalRelease() override {}

    private:
        void OnResized(const Control& sender);

        ContainerControl& container;
    };

    Bar& GetBar(Axis axis) { return bars[axis == Axis::Y]; }
    const Bar& GetBar(Axis axis) const { return bars[axis == Axis::Y]; }
    void LayoutBar(Axis axis);
    void UpdateBar(Axis axis);
    void PositionContent(Axis axis);
    void ScrollBy(Axis axis, double distance);

    RefPointer<Control> viewport, content, corner;
    Bar bars[2];
    Margins margins;
    Watcher watcher{*this};
};
}
