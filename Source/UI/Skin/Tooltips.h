#pragma once
#include "Program/QMZApplication.h"
#include "UI/StandardTextTooltipAugmentation.h"

namespace PLOQ {
// A tooltip with two texts, of which the longer one shows while the user has asked for extended tooltips.
class ExtendedTextTooltipAugmentation : public StandardTextTooltipAugmentation, private QMZApplicationObserver {
public:
    explicit ExtendedTextTooltipAugmentation(const String& newShortText = {}, const String& newExtendedText = {});

    const String& GetShortText() const { return shortText; }
    const String& GetExtendedText() const { return extendedText; }
    void SetTexts(const String& newShortText, const String& newExtendedText);
    void CopyTextsFrom(const ExtendedTextTooltipAugmentation& other) { SetTexts(other.shortText, other.extendedText); }

    void Detach() override { StandardTextTooltipAugmentation::Detach(); }

private:
    void OnExtendedTooltipChanged(bool isExtended) override { SetText(isExtended ? extendedText : shortText); }

    String shortText, extendedText;
};

// Once for each manager: from now on its controls' tooltips show, in the program's frame. False without that picture.
[[nodiscard]] bool InstallTooltips(ControlManager& manager);

// Both take the place of the tooltip that the control had. The control keeps them alive.
RefPointer<StandardTextTooltipAugmentation> CreateTextTooltip(Control& control, const String& text);
RefPointer<ExtendedTextTooltipAugmentation> CreateExtendedTextTooltip(Control& control, const String& shortText,
                                                                      const String& extendedText);
}
