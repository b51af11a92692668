#include "ScriptedUI/LuaControlAugmentation.h"
#include "ScriptedUI/ClassRegistration.h"
#include "UI/ButtonSoundAugmentation.h"

namespace PLOQ {
void RegisterControlAugmentationClasses(LuaState& state, SimpleSound* click) {
    RegisterClass(state, "ControlAugmentation", "Layout");
    RegisterAugmentationClass<LuaControlAugmentation<ButtonSoundAugmentation>>(state, "ButtonSoundAugmentation",
                                                                               "buttonSound", click)
        .AddIdle({"Connect", "Disconnect"});
}
}
