/*
 * Looks up a control's sliding part by name and starts it with a duration that is read once, in
 * the constructor.
 */
#include "UI/Skin/AnimateShowHideControlCommand.h"
#include "Foundation/ObjectCast.h"
#include "Settings/Preferences.h"

namespace PLOQ {
AnimateShowHideControlCommand::AnimateShowHideControlCommand() {
    String text;
    // A missing or empty preference keeps the 500 milliseconds, while text that can't be read
    // gives 0.
    if (!Preferences::Instance()->GetString("ShowHideSlideDuration", text) || text.IsEmpty())
        return;
    if (unsigned pos = 0; !text.ParseUInt64(pos, durationMs))
        durationMs = 0;
}

bool AnimateShowHideControlCommand::SetTarget(Control& control) {
    target = ObjectCast<SlidingHideAugmentation>(control.GetAugmentation(SlidingHideAugmentation::UsualName));
    return target != nullptr;
}

void AnimateShowHideControlCommand::Do() {
    if (target)
        target->Start(durationMs);
}
}
