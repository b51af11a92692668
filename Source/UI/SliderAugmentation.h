#pragma once
#include "UI/SpyOnThisAndParentAugmentation.h"

namespace PLOQ {
class SliderAugmentation;

//     observer->AddSubject(slider);
class SliderAugmentationObserver : public ObserverN<SliderAugmentation, SliderAugmentationObserver> {
public:
    virtual void OnSliderValueChanged(SliderAugmentation&, double /*value*/, Axis) {}
};

// Makes its control a thumb that can be dragged about in its parent, the track; a press on the track brings it there.
// On each axis its place stands for a value from 0 to a maximum. Along an axis whose maximum is 0 it stays where it is.
class SliderAugmentation : public SpyOnThisAndParentAugmentation, public Notifier<SliderAugmentationObserver> {
public:
    // Enables the thumb, and lets it take the mouse.
    bool Attach(Control& newControl, const String& newName) override;

    // The one that is meant where none is named; y at first.
    void SetPrimaryAxis(Axis axis) { primaryAxis = axis; }
    double GetMaximum(Axis axis) const { return GetRange(axis).maximum; }
    void SetRange(Axis axis, double maximum);
    void SetMaximum(double maximum) { SetRange(primaryAxis, maximum); }
    double GetValue(Axis axis) const { return GetRange(axis).value; }
    double GetValue() const { return GetValue(primaryAxis); }
    void SetValue(Axis axis, double value);
    void SetValue(double value) { SetValue(primaryAxis, value); }
    void SetThumbSizeLimits(const Vector2& smallest, const Vector2& largest);

    // Places the thumb. Only needed after a change of its size, which it doesn't follow by itself.
    void Update();

    void OnMousePressed(Control& sender, const Vector2& point, int button) override;
    void OnMouseMoved(Control& sender, const Vector2& point) override;
    void OnRectangleChanged(Control& sender, const Vector2& oldPosition, const Vector2& oldSize) override;
    void OnFinalRelease() override;

private:
    struct Range {
        double maximum = 0, value = 0;

        bool IsEnabled() const { return maximum > 0; }
        void Set(double wanted);
    };

    Range& GetRange(Axis axis) { return ranges[axis == Axis::Y]; }
    const Range& GetRange(Axis axis) const { return ranges[axis == Axis::Y]; }
    void MoveThumbTo(const Vector2& corner);
    void UpdateAndTell(double oldX, double oldY);

    Range ranges[2];
    Axis primaryAxis = Axis::Y;
    Vector2 smallestThumb, largestThumb = {100000, 100000};
    Vector2 grabPoint; // on the thumb
};
}
