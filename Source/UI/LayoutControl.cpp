/*
 * Takes controls off the list and out of the tree, then lays out what remains.
 */
#include "UI/LayoutControl.h"

namespace PLOQ {
void LayoutControl::RemoveControl(Control& control) {
    RefPointer<Control>* place = std::find(items.begin(), items.end(), &control);
    if (place == items.end())
        return;
    // The list may have been the last to hold the control, which Dismiss still needs.
    const HeldControl held(this), item(&control);
    items.Erase(place);
    Dismiss(control);
    Layout();
}

void LayoutControl::RemoveControls() {
    const HeldControl held(this);
    // From the end, where children are cheapest to take out.
    for (BasicArray<RefPointer<Control>> removed = std::move(items); !removed.IsEmpty(); removed.PopBack())
        Dismiss(*removed.Back());
    // Once for all of them, not after each.
    Layout();
}

void LayoutControl::Dismiss(Control& control) {
    if (control.GetParent() == this)
        control.SetParent(nullptr);
}
}
