#include "UI/SpyOnThisAndParentAugmentation.h"

namespace PLOQ {
bool SpyOnThisAndParentAugmentation::Attach(Control& newControl, const String& newName) {
    if (!ControlAugmentationControlObserver::Attach(newControl, newName))
        return false;
    Watch(newControl.GetParent());
    return true;
}

void SpyOnThisAndParentAugmentation::Detach() {
    Watch(nullptr);
    ControlAugmentationControlObserver::Detach();
}

void SpyOnThisAndParentAugmentation::OnParentChanged(Control& sender) {
    if (&sender == GetControl())
        Watch(sender.GetParent());
}

void SpyOnThisAndParentAugmentation::Watch(Control* parent) {
    if (GetWatchedParent() != GetControl())
        RemoveSubject(GetWatchedParent());
    watchedParent = parent;
    if (GetWatchedParent())
        AddSubject(parent);
}
}
