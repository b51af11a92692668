/*
 * Dresses a thumbnail with a frame picture and a delete button, and handles the mouse for both.
 * Decorate makes the object, ties it to the thumbnail and then has it listen to the button as
 * well. The pointer's coming and going only swaps the picture, while a click on the button leads
 * through a question to the palette, which removes the group.
 */
#include "App/Panels/DeleteGroupAugmentation.h"
#include "Catalogue/BrickPalette.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"
#include "UI/ButtonControl.h"
#include "UI/Skin/Tooltips.h"
#include "View/StorageSceneControl.h"

namespace PLOQ {
static constexpr const char *PlainFrame = "QMZgraphics01.templatebox", *LitFrame = "QMZgraphics01.templateboxover";

void DeleteGroupAugmentation::Decorate(StorageSceneControl& thumbnail, BrickPalette& palette) {
    // The local reference keeps the object alive until Attach has tied it to the thumbnail.
    const RefPointer<DeleteGroupAugmentation> augmentation(new DeleteGroupAugmentation(thumbnail, palette));
    augmentation->Attach(thumbnail, "DeleteGroupAugmentation");
    augmentation->AddSubject(augmentation->deleteButton.Get());
}

DeleteGroupAugmentation::DeleteGroupAugmentation(StorageSceneControl& decorated, BrickPalette& holder)
    : thumbnail(decorated), palette(holder), deleteButton(new ButtonControl(decorated.GetManager())) {
    thumbnail.SetDrawImageAsFrame(true);
    thumbnail.SetFrame({9, 0, 9}, {9, 0, 9});
    thumbnail.SetImageByName(PlainFrame);
    deleteButton->CreateWithLook("QMZgraphics01.deletebutton", {.parent = &thumbnail, .isHitWithoutMask = true});
    deleteButton->SetAnchor(AnchorPoint::TopRight, AnchorPoint::TopRight, {3, -3});
    CreateTextTooltip(*deleteButton, LocalizedString("DeleteTemplateTooltip"));
}

DeleteGroupAugmentation::~DeleteGroupAugmentation() = default;

void DeleteGroupAugmentation::OnMouseEntered(Control&, const Vector2&) {
    thumbnail.SetImageByName(LitFrame);
}

void DeleteGroupAugmentation::OnMouseLeft(Control&, const Vector2&) {
    thumbnail.SetImageByName(PlainFrame);
}

void DeleteGroupAugmentation::OnMouseClicked(Control& sender, const Vector2&, int button) {
    // The handlers serve more than one sender, so a click counts only when it comes from the
    // button, and with the left mouse button.
    if (&sender != deleteButton.Get() || button != LeftButton)
        return;
    // It goes with its template, and this with it.
    const HeldControl held(&thumbnail);
    // The order matters: the palette is asked only after a yes, and the error shows only when the
    // removal fails. After a no, nothing changes.
    if (AskUser("DELETETEMPLATEDIALOGUE", "DELETETEMPLATEDIALOGUETITLE") &&
        !palette.RemoveLibraryGroup(thumbnail.GetStorageScene()))
        TellUser(ErrorMessage, LocalizedString("TemplateNotDeleted"), "DELETETEMPLATEDIALOGUETITLE");
}
}
