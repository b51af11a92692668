#pragma once
#include "UI/ControlAugmentation.h"

namespace PLOQ {
// An augmentation that hears the events of its control and of whichever is that control's parent.
class SpyOnThisAndParentAugmentation : public ControlAugmentationControlObserver {
public:
    bool Attach(Control& newControl, const String& newName) override;
    void Detach() override;
    void OnParentChanged(Control& sender) override;

protected:
    // Null while detached, and while the control has no parent.
    Control* GetWatchedParent() const { return watchedParent.Get(); }

private:
    void Watch(Control* parent);

    WeakControl watchedParent;
};
}
