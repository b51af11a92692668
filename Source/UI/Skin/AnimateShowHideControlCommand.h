#pragma once
#include "Foundation/Command.h"
#include "UI/SlidingHideAugmentation.h"

namespace PLOQ {
// Slides a pane out of view, or back, in as many milliseconds as the preference "ShowHideSlideDuration" said when the
// command was made.
class AnimateShowHideControlCommand : public Command {
public:
    AnimateShowHideControlCommand();

    // False, and no target, when the control has no SlidingHideAugmentation under its usual name.
    bool SetTarget(Control& control);

    void Do() override;
    // Whatever is asked: it is enabled while it has a target that stands still.
    void SetEnable(bool) override { Command::SetEnable(target && !target->IsSliding()); }

private:
    RefPointer<SlidingHideAugmentation> target;
    std::uint64_t durationMs = 500;
};
}
