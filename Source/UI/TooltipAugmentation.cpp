/*
 * Ties a tooltip's source to a control and hands it to the TooltipManager if the mouse is inside.
 * The manager pointer is set only while this one is current there, so Cancel here can't end
 * another's tooltip.
 */
#include "UI/TooltipAugmentation.h"
#include "UI/TooltipManager.h"

namespace PLOQ {
bool TooltipAugmentation::Attach(Control& newControl, const String&) {
    if (GetControl() == &newControl)
        return true;
    const HeldControl held(&newControl);
    if (manager)
        manager->Cancel();
    if (ControlAugmentation* other = newControl.GetAugmentation(Name))
        other->Detach();
    if (!ControlAugmentation::Attach(newControl, Name))
        return false;
    if (newControl.IsMouseInside())
        if (TooltipManager* tooltips = TooltipManager::Find(newControl.GetManager()))
            tooltips->SetCurrent(*this);
    return true;
}

void TooltipAugmentation::Detach() {
    if (!GetControl())
        return;
    // Cancelling and detaching may give up the last other reference to this object.
    const RefPointer<TooltipAugmentation> kept(this);
    if (manager)
        manager->Cancel();
    ControlAugmentation::Detach();
}

void TooltipAugmentation::Refresh() {
    if (manager)
        manager->Evaluate();
}
}
