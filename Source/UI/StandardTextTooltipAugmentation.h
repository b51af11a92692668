#pragma once
#include "UI/NineSlices.h"
#include "UI/TooltipAugmentation.h"

namespace PLOQ {
class Texture;

// A tooltip of plain text, which comes at once. All of a manager's show in one FramedTextControl.
//
//     RefPointer<TooltipAugmentation>(new StandardTextTooltipAugmentation("Undo"))->Attach(button);
class StandardTextTooltipAugmentation : public TooltipAugmentation {
public:
    // Once for each manager, with the frame that lies behind the texts; until then none shows. False without a font.
    [[nodiscard]] static bool CreateSharedTooltipControl(ControlManager& controlManager, Texture* texture,
                                                         const Rect& source, const FrameWidths& columns,
                                                         const FrameWidths& rows);

    explicit StandardTextTooltipAugmentation(const String& newText = {}) : text(newText) {}

    const String& GetText() const { return text; }
    void SetText(const String& newText);

    bool CreateTooltip(Tooltip& tooltip) override;
    bool UpdateTooltip(Tooltip& tooltip) override;

private:
    String text;
};
}
