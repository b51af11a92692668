/*
 * Runs a pop-up in which rows and a remove button drive a FilterControlManager. SetItems fills the
 * layout and listens to each row; a click then ends in SelectItem, which adds the row's filter, or
 * in the removal of that kind. Create has to succeed first, since SetItems takes the button's size
 * into account. While the pop-up is shown it also watches the control manager, to learn when to
 * hide.
 */
#include "App/Panels/FilterControl.h"
#include "App/Panels/FilterControlManager.h"
#include "Settings/LocalizedString.h"
#include "UI/ControlManager.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"

namespace PLOQ {
static constexpr float Margin = 15;

FilterControl::FilterControl(ControlManager& controlManager, FilterControlManager& driven)
    : QMZPopUpControl(controlManager), filters(driven), layout(new MatrixLayoutControl(controlManager)),
      removeButton(new ButtonControl(controlManager)) {}

FilterControl::~FilterControl() = default;

// This one override stands in for those of three bases, so each has to be called by name.
void FilterControl::OnFinalRelease() {
    ControlManagerObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
    QMZPopUpControl::OnFinalRelease();
}

bool FilterControl::Create(Control* newParent, Control* after) {
    const RefPointer<Texture> icons =
        LoadTextureFromDataFolder("Graphics/Icon_general02.png", GetManager().GetRender());
    // The first failure ends the chain, and what was made before it stays, so the pop-up is usable
    // only after true.
    if (!icons || !QMZPopUpControl::Create(newParent, after) ||
        !layout->Create({.parent = this, .rectangle = Rect({Margin, Margin}, 0, 0)}) ||
        !removeButton->Create({.parent = this, .isHitWithoutMask = true}))
        return false;
    // The four pictures lie in one row, 138 apart: 3, 141, 279, 417.
    const auto look = [](float left) { return Rect({left, 358}, 130, 55); };
    removeButton->SetImages(icons.Get(), {look(3), look(141), look(279), look(417)});
    removeButton->SetAnchor(AnchorPoint::Bottom, AnchorPoint::Bottom, {0, Margin});
    CreateTextTooltip(*removeButton, LocalizedString("REMOVEBOXFILTER"));
    AddButtonSound(*removeButton);
    AddSubject(removeButton.Get());
    return true;
}

void FilterControl::SetItems(const Items& newItems, const Vector2& cellSize) {
    // Never narrower than the button. After {150, 20}, a cell size of {0, 30} keeps the width of
    // 150.
    const float width = Max(cellSize.x > 0 ? cellSize.x : layout->GetMatrixSize().x, removeButton->GetSize().x);
    // Has to come before items is overwritten, as that array is the only record of which rows are
    // listened to.
    for (const RefPointer<FilterItem>& item : items)
        RemoveSubject(item.Get());
    layout->RemoveControls();
    layout->SetMatrixSize({width, cellSize.y});
    layout->SetSize({width, 0});
    items = newItems;
    for (const RefPointer<FilterItem>& item : items) {
        layout->AddControl(*item);
        AddSubject(item.Get());
    }
    // Three margins in height: above the rows, between them and the button, and below it. Rows 150
    // wide and 40 high in all, with a button 55 high, give 180 by 140.
    SetSize({width + 2 * Margin, layout->GetSize().y + removeButton->GetSize().y + 3 * Margin});
}

void FilterControl::SelectItem(FilterItem& item) {
    ClearSelection();
    item.SetToggled(true);
    SetVisible(false);
    filters.AddFilter(item.GetFilter());
}

void FilterControl::ClearSelection() {
    for (const RefPointer<FilterItem>& item : items)
        item->SetToggled(false);
}

void FilterControl::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (button != LeftButton)
        return;
    // Hiding and changing filters run code elsewhere, so the pop-up is held until the handler is
    // done.
    const HeldControl held(this);
    // Only the remove button and the rows are subjects, so any other sender is a FilterItem and
    // the cast holds.
    if (&sender != removeButton.Get())
        return SelectItem(static_cast<FilterItem&>(sender));
    ClearSelection();
    SetVisible(false);
    // The first row stands for the whole kind. Without rows there is nothing to name the kind by.
    if (!items.IsEmpty())
        filters.RemoveFiltersOfKind(*items.Front()->GetFilter());
}

void FilterControl::Shown() {
    // Until the pointer has been inside, its moves elsewhere don't hide the pop-up, which may open
    // away from it.
    wasEntered = false;
    SetSubject(&GetManager());
    QMZPopUpControl::Shown();
}

void FilterControl::Hidden() {
    SetSubject(nullptr);
    QMZPopUpControl::Hidden();
}

bool FilterControl::Contains(const Control* control) const {
    return control && (control == this || control->IsDescendantOf(*this));
}

void FilterControl::OnManagerHotControlChanged(Control*, Control* newHot) {
    if (Contains(newHot))
        wasEntered = true;
    else if (wasEntered)
        SetVisible(false);
}

void FilterControl::OnManagerMousePressed(const Vector2& pointer, int) {
    // A press where there is no control counts as outside too, since Contains is false for null.
    if (!Contains(GetManager().ControlAt(pointer)))
        SetVisible(false);
}
}
