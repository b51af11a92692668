#include "UI/StandardTextTooltipAugmentation.h"
#include "Render/Render.h"
#include "UI/ControlManager.h"
#include "UI/ControlManagerAugmentation.h"
#include "UI/FramedTextControl.h"

namespace PLOQ {
namespace {
struct SharedTooltip : ControlManagerAugmentation {
    static constexpr const char* Name = "SharedTooltip";
    explicit SharedTooltip(ControlManager& controlManager)
        : ControlManagerAugmentation(Name), control(new FramedTextControl(controlManager)) {}

    RefPointer<FramedTextControl> control;
};
}

bool StandardTextTooltipAugmentation::CreateSharedTooltipControl(ControlManager& controlManager, Texture* texture,
                                                                 const Rect& source, const FrameWidths& columns,
                                                                 const FrameWidths& rows) {
    Font::SystemTypeFontArgs arguments(Font::SystemType::ToolTips);
    arguments.color = Color::Black();
    const RefPointer<Font> font = controlManager.GetRender().CreateObject<Font>(arguments);
    if (!font)
        return false;
    const RefPointer<SharedTooltip> shared(new SharedTooltip(controlManager));
    shared->control->SetFont(font.Get());
    shared->control->SetImage(texture, source);
    shared->control->SetFrame(columns, rows);
    shared->control->SetDrawImageAsFrame(true);
    // One that is there already stays.
    shared->Attach(controlManager);
    return true;
}

void StandardTextTooltipAugmentation::SetText(const String& newText) {
    text = newText;
    Refresh();
}

bool StandardTextTooltipAugmentation::CreateTooltip(Tooltip& tooltip) {
    if (!GetControl())
        return false;
    const auto* shared = ObjectCast<SharedTooltip>(GetControl()->GetManager().GetAugmentation(SharedTooltip::Name));
    if (!shared)
        return false;
    tooltip.control = shared->control;
    return UpdateTooltip(tooltip);
}

bool StandardTextTooltipAugmentation::UpdateTooltip(Tooltip& tooltip) {
    auto* control = ObjectCast<RenderControl>(tooltip.control.Get());
    return control && !text.IsEmpty() && control->SetText(text);
}
}
