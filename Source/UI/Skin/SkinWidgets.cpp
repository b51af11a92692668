/*
 * Assembles labels, check boxes and text buttons from plain controls, atlas pictures and the
 * application's label font. Each function loads and creates first and returns null as soon as
 * something fails, so the steps after that can count on every part. The check box builds its text
 * with CreateTextLabel.
 */
#include "UI/Skin/SkinWidgets.h"
#include "Program/QMZApplication.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
RefPointer<RenderControl> CreateTextLabel(Control& parent, Font* font, const String& text) {
    const RefPointer<RenderControl> label(new RenderControl(parent.GetManager()));
    label->SetTransparent(true);
    // The order matters: the text and the font must both be set before the label is fitted to
    // them. The first failure skips the rest.
    const bool isMade =
        label->Create({.parent = &parent}) && label->SetText(text) && label->SetFont(font) && label->ResizeToFitText();
    return isMade ? label : nullptr;
}

RefPointer<ToggleControl> CreateCheckBox(Control& parent, const Vector2& position, const String& text, float labelX) {
    ControlManager& manager = parent.GetManager();
    Font* font = QMZApplication::Get().GetFont(FontUse::Label);
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(PopupAtlas, manager.GetRender());
    const RefPointer<ToggleControl> toggle(new ToggleControl(manager));
    const RefPointer<RenderControl> box(new RenderControl(manager));
    // The toggle comes before the box, which is created as its child.
    if (!atlas || !toggle->Create({.parent = &parent}) || !box->Create({.parent = toggle.Get()}))
        return nullptr;
    const RefPointer<RenderControl> label = CreateTextLabel(*toggle, font, text);
    if (!label)
        return nullptr;
    label->SetPosition({labelX, 0});

    toggle->SetImageTarget(box.Get());
    // Empty and checked cells alternate: empty at x 0, checked at 13, then their pressed forms at
    // 26 and 39. The first two looks share a picture, so hovering changes nothing.
    const Rect empty(0, 182, 13, 195), emptyDown(26, 182, 39, 195);
    const Rect checked(13, 182, 26, 195), checkedDown(39, 182, 51, 195);
    toggle->SetImages(atlas.Get(), {empty, empty, emptyDown, emptyDown});
    toggle->SetImages(atlas.Get(), {checked, checked, checkedDown, checkedDown}, ToggleControl::FirstToggledLook);
    toggle->SetTextTarget(label.Get());
    toggle->SetFont(font);
    toggle->SetText(text);

    // Only now do the box and the label have their sizes and places. The toggle grows around both,
    // which is what lets a click on either reach it.
    toggle->FitToChildren();
    toggle->SetPosition(position);
    return toggle;
}

RefPointer<StretchableButtonControl> CreateStretchableTextButton(Control& parent, const String& text) {
    ControlManager& manager = parent.GetManager();
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(EditScreenAtlas, manager.GetRender());
    const RefPointer<StretchableButtonControl> button(new StretchableButtonControl(manager));
    if (!atlas || !button->Create({.parent = &parent, .rectangle = {0, 0, 120, 20}}))
        return nullptr;
    const Rect plain({260, 200}, 44, 14), lit({360, 205}, 44, 14);
    // Both pictures are 44 x 14, so the slices cut from one serve for the other too.
    button->CreateSlices(CutIntoSlices(lit, {3, 0, 3}, {3, 0, 3}), {});
    button->SetImages(atlas.Get(), {plain, lit, lit, plain});
    button->SetFont(QMZApplication::Get().GetFont(FontUse::Label));
    button->SetText(text);
    button->SetAlignmentOffsets({5, 5});
    return button;
}
}
