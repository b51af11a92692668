/*
 * Puts a small framed number on a control, as an augmentation found again by its name. AddTo makes
 * the hidden label, and ShowCount fills it and makes it visible.
 */
#include "View/BrickCountAugmentation.h"
#include "Program/QMZApplication.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static const char* const Name = "BrickCount";

BrickCountAugmentation::BrickCountAugmentation(Control& counted) : label(new FramedTextControl(counted.GetManager())) {
    label->Create({.parent = &counted, .rectangle = Rect(2, 2, 2, 2), .isVisible = false});
    label->SetFont(QMZApplication::Get().GetFont(FontUse::Count));
    label->RemoveBehaviour(SizeFromImage);
    label->SetImage(LoadTextureFromDataFolder(EditScreenAtlas, counted.GetManager().GetRender()).Get(),
                    Rect(374, 27, 381, 34));
    label->SetFrame({2, 3, 2}, {2, 3, 2});
    label->SetDrawImageAsFrame(true);
}

BrickCountAugmentation& BrickCountAugmentation::AddTo(Control& control) {
    // Asking twice gives the same object, so a control never gets a second label from here.
    if (BrickCountAugmentation* present = Find(control))
        return *present;
    const RefPointer<BrickCountAugmentation> added(new BrickCountAugmentation(control));
    added->Attach(control, Name);
    return *added;
}

BrickCountAugmentation* BrickCountAugmentation::Find(const Control& control) {
    // Something of another type under the same name also gives null.
    return dynamic_cast<BrickCountAugmentation*>(control.GetAugmentation(Name));
}

void BrickCountAugmentation::ShowCount(int count) {
    // The visibility counts too: shownCount starts at 0 with a hidden label, so a first
    // ShowCount(0) would otherwise show nothing.
    if (std::exchange(shownCount, count) == count && label->IsVisible())
        return;
    // Both frames are 7 by 7 in the same row of the atlas, 10 apart.
    label->SetImageRect(Rect({count < 0 ? 384.0f : 374, 27}, 7, 7));
    label->SetFont(QMZApplication::Get().GetFont(count < 0 ? FontUse::NegativeCount : FontUse::Count));
    String text;
    text.AppendInt(count);
    label->SetText(text);
    label->SetVisible(true);
}
}
