#pragma once
#include "Scripting/LuaClass.h"
#include "Scripting/LuaLayout.h"
#include "UI/Control.h"
#include "UI/ControlAugmentation.h"

namespace PLOQ {
// An augmentation that is its own object for scripts and layouts. It leaves its control when its table goes.
template <class Augmentation> class LuaControlAugmentation : public LuaLayout, public Augmentation {
public:
    using Augmentation::Augmentation;

protected:
    void OnUnbound() override { static_cast<ControlAugmentation&>(*this).Detach(); }
};

// A script class whose Create(control) makes a `Wrapper` of the arguments and attaches it under `attachName`.
template <class Wrapper, class... Arguments>
LuaClass RegisterAugmentationClass(LuaState& state, const char* className, const char* attachName,
                                   Arguments... arguments) {
    return RegisterClass(state, className, "ControlAugmentation")
        .Add("Create", [=](const NewInstance& self, Control* control) {
            const RefPointer<Wrapper> wrapper(new Wrapper(arguments...));
            wrapper->Bind(self);
            if (control)
                wrapper->Attach(*control, attachName);
        });
}
}
