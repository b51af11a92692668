#pragma once
#include "UI/Control.h"

namespace PLOQ {
// Something added to one control under a name: a tooltip, a sound, the object that scripts see. The control keeps it
// alive until it is detached, or until the control goes.
//
//     RefPointer<ControlAugmentation> sound(new ButtonSoundAugmentation(click));
//     sound->Attach(button, "sound");
class ControlAugmentation : public virtual Object {
public:
    // Leaves the control that it had. False, and nothing changes, when another one has that name there. Attaching to
    // the same control again keeps the old name.
    virtual bool Attach(Control& newControl, const String& newName);
    // Destroys it, unless somebody else holds it.
    virtual void Detach();

    // Null while detached.
    Control* GetControl() const { return control; }
    const String& GetName() const { return name; }

private:
    Control* control = nullptr;
    String name;
};

// An augmentation that hears the events of its control, and of whichever others it observes.
class ControlAugmentationControlObserver : public ControlAugmentation, public ControlObserver {
public:
    bool Attach(Control& newControl, const String& newName) override;
    void Detach() override;
};
}
