/*
 * Registers three augmentations that scripts can create and attach to controls. The common class
 * "ControlAugmentation" is registered first, because RegisterAugmentationClass names it for each
 * of the others. Create and the attaching come from that template; only the frame adds a method
 * and a layout attribute of its own.
 */
#include "ScriptedUI/LuaControlAugmentation.h"
#include "ScriptedUI/ClassRegistration.h"
#include "Scripting/LayoutElement.h"
#include "UI/ButtonSoundAugmentation.h"
#include "UI/FrameAugmentation.h"
#include "UI/SlidingHideAugmentation.h"

namespace PLOQ {
using LuaButtonSoundAugmentation = LuaControlAugmentation<ButtonSoundAugmentation>;
using LuaSlidingHideAugmentation = LuaControlAugmentation<SlidingHideAugmentation>;

namespace {
class LuaFrameAugmentation : public LuaControlAugmentation<FrameAugmentation> {
public:
    using Number = std::optional<float>;

    // A side without a value keeps its present margin: with margins 1, 2, 3, 4, giving only top as
    // 5 results in 1, 5, 3, 4.
    void SetFrame(Number left, Number top, Number right, Number bottom) {
        const Margins old = GetMargins();
        SetMargins(
            {left.value_or(old.left), top.value_or(old.top), right.value_or(old.right), bottom.value_or(old.bottom)});
    }
    void Layout(const LayoutElement& element, LayoutContext& context) override {
        LuaLayout::Layout(element, context);
        const Margins old = GetMargins();
        // The rectangle serves as four margins here, not as two corners: x0, y0, x1, y1 stand for
        // left, top, right, bottom. The present margins go in as the starting values.
        if (const auto frame = element.ReadRect("frame", {old.left, old.top, old.right, old.bottom}))
            SetMargins({frame->x0, frame->y0, frame->x1, frame->y1});
    }
};
}

void RegisterControlAugmentationClasses(LuaState& state, SimpleSound* click) {
    RegisterClass(state, "ControlAugmentation", "Layout");
    RegisterAugmentationClass<LuaButtonSoundAugmentation>(state, "ButtonSoundAugmentation", "buttonSound", click)
        .AddIdle({"Connect", "Disconnect"});
    RegisterAugmentationClass<LuaFrameAugmentation>(state, "FrameAugmentation", "frame")
        .Add("SetFrame", &LuaFrameAugmentation::SetFrame);
    RegisterAugmentationClass<LuaSlidingHideAugmentation>(state, "SlidingHideAugmentation",
                                                          SlidingHideAugmentation::UsualName);
}
}
