/*
 * Creates tooltips with one or two texts and sets up the frame they are shown in. A tooltip with
 * two texts observes the application and swaps its text when the user's choice changes.
 * InstallTooltips prepares a manager, while the two Create functions attach a tooltip to a single
 * control.
 */
#include "UI/Skin/Tooltips.h"
#include "Render/Texture.h"
#include "UI/Skin/SkinResources.h"
#include "UI/TooltipManager.h"

namespace PLOQ {
ExtendedTextTooltipAugmentation::ExtendedTextTooltipAugmentation(const String& newShortText,
                                                                 const String& newExtendedText) {
    SetSubject(&QMZApplication::Get());
    SetTexts(newShortText, newExtendedText);
}

void ExtendedTextTooltipAugmentation::SetTexts(const String& newShortText, const String& newExtendedText) {
    shortText = newShortText;
    extendedText = newExtendedText;
    // Calling the handler directly picks the right text for the present setting, without waiting
    // for the next change.
    OnExtendedTooltipChanged(QMZApplication::Get().AreTooltipsExtended());
}

bool InstallTooltips(ControlManager& manager) {
    // This happens even when the atlas is missing and the result is false.
    TooltipManager::Install(manager);
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, manager.GetRender());
    const FrameWidths borders{5, 5, 5};
    // The borders fill the whole picture: 5 + 5 + 5 = 15 each way.
    const Rect frame({844, 84}, borders.Sum(), borders.Sum());
    return atlas &&
           StandardTextTooltipAugmentation::CreateSharedTooltipControl(manager, atlas.Get(), frame, borders, borders);
}

RefPointer<StandardTextTooltipAugmentation> CreateTextTooltip(Control& control, const String& text) {
    const RefPointer<StandardTextTooltipAugmentation> tooltip(new StandardTextTooltipAugmentation(text));
    tooltip->Attach(control);
    return tooltip;
}

RefPointer<ExtendedTextTooltipAugmentation> CreateExtendedTextTooltip(Control& control, const String& shortText,
                                                                      const String& extendedText) {
    const RefPointer<ExtendedTextTooltipAugmentation> tooltip(
        new ExtendedTextTooltipAugmentation(shortText, extendedText));
    tooltip->Attach(control);
    return tooltip;
}
}
