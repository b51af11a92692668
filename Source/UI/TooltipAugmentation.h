#pragma once
#include "UI/ControlAugmentation.h"

namespace PLOQ {
class TooltipManager;

// What is on the screen of a tooltip.
struct Tooltip {
    RefPointer<Control> control;
    // Whatever shall live as long, such as its children.
    BasicArray<RefPointer<Control>> extras;
};

// Knows what to show while the mouse rests on its control; when and where is up to the TooltipManager. A control has
// at most one.
class TooltipAugmentation : public ControlAugmentation {
public:
    static constexpr const char* Name = "tooltip";

    // Takes the place of the tooltip that the control had, and shows if the mouse is there already.
    bool Attach(Control& newControl) { return Attach(newControl, Name); }
    // The name is always the same.
    bool Attach(Control& newControl, const String&) override;
    void Detach() override;

    // After a change of what it shows: updates a tooltip on the screen, and starts the delay of a coming one anew.
    void Refresh();
    // The tooltip stays inside this control, which is not held. Null is the window.
    Control* GetBoundsControl() const { return bounds.Get(); }
    void SetBoundsControl(Control* boundsControl) { bounds = boundsControl; }
    // The tooltip stands below or above this control, which is not held. Null is the pointer.
    Control* GetUncoveredControl() const { return uncovered.Get(); }
    void SetUncoveredControl(Control* keptInSight) { uncovered = keptInSight; }

    // For the manager to call.
    virtual unsigned GetDelayMs() const { return 0; }
    // False when there is nothing to show.
    virtual bool CreateTooltip(Tooltip&) { return false; }
    // False takes it from the screen.
    virtual bool UpdateTooltip(Tooltip&) { return false; }
    virtual void DestroyTooltip(Tooltip&) {}

private:
    friend class TooltipManager;

    // While this one is shown or about to be.
    TooltipManager* manager = nullptr;
    WeakControl bounds, uncovered;
};
}
