/*
 * Draws one material as a small square in its colour, with a tooltip, a frame for hovering or
 * selection, and chequers behind transparent materials. All the pictures are parts of one sheet
 * that Create() loads, so Create() has to come before SetMaterial(). The setters only store state
 * and ask for a redraw where needed; Draw() then picks the frame.
 */
#include "Editing/Tools/MaterialItemControl.h"
#include "Catalogue/BrickDatabase.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"

namespace PLOQ {
// They stand in one row of the sheet, each at this x.
enum class SwatchIcon { Chequers = 149, Overlay = 195, Hovered = 241, Selected = 287, Square = 333 };

static Rect GetRectOf(SwatchIcon icon) {
    // The value of the enumerator is itself the x position, so changing one moves the part that is
    // cut out.
    return Rect({static_cast<float>(icon), 592}, MaterialItemControl::Side, MaterialItemControl::Side);
}

MaterialItemControl::MaterialItemControl(ControlManager& controlManager, const BrickDatabase& catalogue)
    : RenderControl(controlManager), database(catalogue), overlay(new RenderControl(controlManager)) {}

MaterialItemControl::~MaterialItemControl() = default;

void MaterialItemControl::OnFinalRelease() {
    Notifier<MaterialItemControlObserver>::OnFinalRelease();
    RenderControl::OnFinalRelease();
}

bool MaterialItemControl::Create(Control* newParent, Control* after) {
    // Loaded before anything else is set up, so a failure leaves the control as it was.
    icons = LoadTextureFromDataFolder("Graphics/Icon_general.png", GetManager().GetRender());
    if (!icons)
        return false;
    // The size is fixed at Side, whatever picture is set later.
    RemoveBehaviour(SizeFromImage);
    SetTransparent(true);
    overlay->Create({.parent = this});
    overlay->SetImage(icons.Get(), GetRectOf(SwatchIcon::Overlay));
    overlay->SetFillAnchors();
    return Control::Create({.parent = newParent,
                            .after = after,
                            .rectangle = Rect(0, 0, Side, Side),
                            .behaviour = TakesMouseInput,
                            .isHitWithoutMask = true});
}

void MaterialItemControl::SetMaterial(unsigned newMaterial) {
    // Setting the same material again neither rebuilds the tooltip nor notifies anyone.
    if (std::exchange(material, newMaterial) == newMaterial)
        return;
    // For a number that the catalogue doesn't know, picture, colour and tooltip stay as they were,
    // but observers still hear of the change.
    if (MaterialColors colors; database.GetMaterialColors(material, colors)) {
        SetImage(icons.Get(), GetRectOf(SwatchIcon::Square));
        SetBlendColor(colors.diffuse);
        String number;
        number.AppendInt(static_cast<int>(material));
        // Material 21 looks up the text "Material21" and shows it after "21 - ".
        CreateTextTooltip(*this, number + " - " + LocalizedString("Material" + number));
    }
    Notifier<MaterialItemControlObserver>::Notify(&MaterialItemControlObserver::OnMaterialChanged, newMaterial);
}

void MaterialItemControl::SetSelected(bool selected) {
    if (std::exchange(isSelected, selected) != selected)
        Invalidate();
}

void MaterialItemControl::SetHoverHighlight(bool highlights) {
    hasHoverHighlight = highlights;
    Invalidate();
}

void MaterialItemControl::MouseEntered(const Vector2& point) {
    // Without the highlight, entering changes nothing in the drawing, so no redraw is requested.
    // The base class hears of it in either case.
    if (hasHoverHighlight)
        Invalidate();
    RenderControl::MouseEntered(point);
}

void MaterialItemControl::MouseLeft(const Vector2& point) {
    if (hasHoverHighlight)
        Invalidate();
    RenderControl::MouseLeft(point);
}

void MaterialItemControl::Draw(ControlDrawContext& context) {
    // Drawn ahead of the base class, so that the chequers lie beneath the blended square and show
    // through.
    if (icons && database.IsMaterialTransparent(material)) {
        context.SetViewport(ViewportMode::TwoD);
        context.DrawImagePart(Rect(GetSize()), *icons, GetRectOf(SwatchIcon::Chequers));
    }
    RenderControl::Draw(context);
    // Hovering wins over selection: a selected swatch under the pointer gets the hover frame, and
    // its own again when the pointer leaves.
    const bool isHovered = hasHoverHighlight && IsMouseInside();
    if (icons && (isHovered || isSelected))
        context.DrawImagePart(Rect(GetSize()), *icons,
                              GetRectOf(isHovered ? SwatchIcon::Hovered : SwatchIcon::Selected));
}
}
