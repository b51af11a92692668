/*
 * Keeps a control's table of named augmentations in step with each augmentation's pointer back to
 * it, and an observer's subscription in step with both.
 */
#include "UI/ControlAugmentation.h"

namespace PLOQ {
bool ControlAugmentation::Attach(Control& newControl, const String& newName) {
    if (control == &newControl)
        return true;
    // The new entry comes before the old one goes, so a taken name changes nothing.
    if (newControl.IsReleased() || !newControl.augmentations.try_emplace(newName, this).second)
        return false;
    if (control)
        control->augmentations.erase(name);
    control = &newControl;
    name = newName;
    return true;
}

void ControlAugmentation::Detach() {
    if (!control)
        return;
    // Erasing the entry may drop the last reference; this one holds the object until the end.
    const RefPointer<ControlAugmentation> kept(this);
    std::exchange(control, nullptr)->augmentations.erase(name);
}

bool ControlAugmentationControlObserver::Attach(Control& newControl, const String& newName) {
    Control* old = GetControl();
    if (!ControlAugmentation::Attach(newControl, newName))
        return false;
    if (old && old != &newControl)
        RemoveSubject(old);
    AddSubject(&newControl);
    return true;
}

void ControlAugmentationControlObserver::Detach() {
    if (!GetControl())
        return;
    const RefPointer<ControlAugmentation> kept(this);
    RemoveSubject(GetControl());
    ControlAugmentation::Detach();
}
}
