#include "UI/Skin/ProgressBarDialog.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "UI/Skin/ProgressBarControl.h"
#include "UI/Skin/QMZButtonControl.h"
#include "UI/Skin/SkinResources.h"

namespace PLOQ {
static constexpr float Margin = 10;

ProgressBarDialog::ProgressBarDialog(ControlManager& controlManager) : ModalControl(controlManager) {}

ProgressBarDialog::~ProgressBarDialog() = default;

bool ProgressBarDialog::Create() {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(PopupAtlas, GetManager().GetRender());
    bar = new ProgressBarControl(GetManager());
    if (!atlas || !ModalControl::Create() || !bar->Create(&GetContent()))
        return false;
    icon = new RenderControl(GetManager());
    icon->Create({.parent = &GetContent(), .rectangle = Rect({Margin, Margin}, 0, 0)});
    icon->SetImage(atlas.Get(), Rect({453, 63}, 59, 59));
    label = CreateLabel(FontUse::DialogTitle, Rect({icon->GetRect().x1 + Margin, Margin}, bar->GetSize()));
    button = CreateButton(LocalizedString("CANCEL"));
    if (!label || !button)
        return false;
    button->SetAnchor(AnchorPoint::BottomRight, AnchorPoint::BottomRight, {Margin, Margin});
    SetAcceptButton(button.Get());
    SetCancelButton(button.Get());
    return true;
}

void ProgressBarDialog::ShowProgress(const String& text) {
    isCancelled = false;
    lastUpdateCount = 0;
    label->SetText(text);
    label->ResizeHeightToFitText();
    bar->SetPosition({label->GetPosition().x, label->GetRect().y1 + 4});
    GetContent().SetSize(
        {label->GetRect().x1 + Margin, Max(bar->GetRect().y1, icon->GetRect().y1) + button->GetSize().y + 2 * Margin});
    Show();
}

bool ProgressBarDialog::HasHeardUser() {
    // The picture that is due comes with the first update or the second. The desktop's events follow it, and the window
    // hands them on with the update after that. One to spare, for a picture that the mouse itself causes.
    constexpr unsigned enough = 6;
    return isCancelled || ++lastUpdateCount > enough;
}

void ProgressBarDialog::SetProgress(float value, float maximum) {
    bar->SetMaximum(maximum);
    bar->SetValue(value);
}
}
