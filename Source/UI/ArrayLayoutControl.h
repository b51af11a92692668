#pragma once
#include "UI/LayoutControl.h"

namespace PLOQ {
// Lines up the visible ones of its controls, and follows when one of them changes its size, comes or goes. It moves
// them and never resizes them.
class ArrayLayoutControl : public LayoutControl {
public:
    // Which of its own sides follow the controls: none, the one along the line, or also the one across.
    enum class AutoSizeMode { Off, Single, Both };

    explicit ArrayLayoutControl(ControlManager& controlManager) : LayoutControl(controlManager) {}

    // Side by side, each control a column, as at first; or else one below the other.
    bool GetColumnMode() const { return axis == Axis::X; }
    void SetColumnMode(bool isSideBySide) { Change(axis, isSideBySide ? Axis::X : Axis::Y); }
    // The first control stands at the far end.
    bool GetReverseMode() const { return isReversed; }
    void SetReverseMode(bool reverses) { Change(isReversed, reverses); }
    AutoSizeMode GetAutoSizeMode() const { return autoSizeMode; }
    void SetAutoSizeMode(AutoSizeMode mode) { Change(autoSizeMode, mode); }
    float GetSpacing() const { return spacing; }
    void SetSpacing(float gap) { Change(spacing, RoundToPixel(gap)); }
    void SetStartMargin(float margin) { Change(startMargin, RoundToPixel(margin)); }
    void SetEndMargin(float margin) { Change(endMargin, RoundToPixel(margin)); }

    // Both make it a child.
    void AddControl(Control& control) { InsertControl(control, items.Size()); }
    void InsertControl(Control& control, unsigned index);

    // Only needed after a change of its own size, which it doesn't follow by itself.
    void Layout() override;

protected:
    void Dismiss(Control& control) override;

private:
    // A member and no base, so that derived classes are free to be observers of their own.
    class ItemObserver : public ControlObserver {
    public:
        explicit ItemObserver(ArrayLayoutControl& owner) : array(owner) {}
        void OnRectangleChanged(Control&, const Vector2&, const Vector2&) override { array.ItemChanged(); }
        void OnScaleChanged(Control&, const Vector2&) override { array.ItemChanged(); }
        void OnShown(Control&) override { array.ItemChanged(); }
        void OnHidden(Control&) override { array.ItemChanged(); }

    private:
        ArrayLayoutControl& array;
    };

    template <class T> void Change(T& setting, T value) {
        if (std::exchange(setting, value) != value)
            Layout();
    }
    void ItemChanged();
    Vector2 Measure() const;

    Axis axis = Axis::X;
    AutoSizeMode autoSizeMode = AutoSizeMode::Single;
    float spacing = 0, startMargin = 0, endMargin = 0;
    bool isReversed = false, isInLayout = false;
    ItemObserver itemObserver{*this};
};

// Reads "off", "single" or "both" at `pos`, before a comma, white space or the end. Anything else is false and Single.
bool ParseArrayAutoSizeMode(const String& text, unsigned& pos, ArrayLayoutControl::AutoSizeMode& mode);
}
