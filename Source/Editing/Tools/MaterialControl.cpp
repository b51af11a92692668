/*
 * Fills a pop-up with one cell for each palette entry that passes the filter, and keeps the counts
 * on the cells up to date. ShowForBrick() gathers the entries of a design and hands them to
 * ShowItems(), which builds the cells, labels them and shows them. Later changes of the counts or
 * of the preference only go through UpdateBrickCounting() and leave the cells in place. Clicks are
 * passed on to the derived class.
 */
#include "Editing/Tools/MaterialControl.h"
#include "Catalogue/BrickFilter.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/Tools/BricksLeft.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"
#include "UI/ButtonControl.h"
#include "UI/ControlManager.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/Tooltips.h"
#include "View/BrickCountAugmentation.h"

namespace PLOQ {
MaterialControl::MaterialControl(ControlManager& controlManager, BrickConnectSceneManager& resources)
    : BrickChoiceControl(controlManager, resources, {.corner = Vector2(2, 3), .total = Vector2(9, 14)}),
      filter(new CompositeBrickFilter) {}

MaterialControl::~MaterialControl() = default;

// Each base class has its own version, and this override hides them all from the caller, so each
// has to be called. The observers go before the control.
void MaterialControl::OnFinalRelease() {
    PreferencesObserver::OnFinalRelease();
    BrickConnectSceneControlObserver::OnFinalRelease();
    BrickChoiceControl::OnFinalRelease();
}

bool MaterialControl::Create(Control* newParent, Control* after) {
    PreferencesObserver::SetSubject(Preferences::Instance().Get());
    // Observes the scene control of this moment, whereas UpdateBrickCounting() asks for the
    // current one each time.
    BrickConnectSceneControlObserver::SetSubject(sceneManager.GetSceneControl());
    return BrickChoiceControl::Create(newParent, after);
}

void MaterialControl::SetBrickFilter(const BrickFilter& newFilter) {
    // Cells that are already shown stay; the next ShowItems() chooses by the new filter.
    filter = &newFilter;
}

bool MaterialControl::ShowForBrick(const BrickPalette::Brick& entry, const std::optional<Vector2>& viewAngles) {
    // The bucket is sorted, so that the entries of a design stand together.
    Entries run;
    // Stops at the first other design after the run: looking for 7 in 5, 7, 7, 9 skips the 5,
    // takes both 7s and ends at the 9.
    for (const RefPointer<BrickPalette::Brick>& each : QMZApplication::Get().GetBrickPalette().GetCurrentBricks())
        if (each->designID == entry.designID)
            run.PushBack(each.Get());
        else if (!run.IsEmpty())
            break;
    return ShowItems(run, viewAngles, ExtraButton::No);
}

bool MaterialControl::ShowItems(const Entries& entries, const std::optional<Vector2>& viewAngles, ExtraButton extra) {
    // Comes before BeginCells(), so that a missing picture leaves the present cells untouched.
    if (extra == ExtraButton::Yes && !EnsureExtraButton())
        return false;
    const bool isDetailed = Preferences::Instance()->GetBoolOr("ShowExtendedBrickToolTip", false);
    BeginCells();
    for (const RefPointer<const BrickPalette::Brick>& entry : entries) {
        if (!filter->Match(*entry))
            continue;
        const RefPointer<BricksControl> cell =
            CreateBrickItemControl(*entry, GetItemPlace(), isDetailed ? ItemTooltip::Detailed : ItemTooltip::Name);
        if (cell && viewAngles)
            cell->SetViewAngles(*viewAngles);
        AddCell(cell.Get());
    }
    if (extra == ExtraButton::Yes)
        AddCell(extraButton.Get());
    // Needs the complete set of cells, since it walks through GetCells().
    UpdateBrickCounting();
    return ShowCells();
}

bool MaterialControl::EnsureExtraButton() {
    // Made at first need and used again for later showings.
    if (extraButton)
        return true;
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(EditScreenAtlas, GetManager().GetRender());
    if (!atlas)
        return false;
    const Rect sign({193, 386}, 48, 48);
    extraButton = new ButtonControl(GetManager());
    // The rectangle given to Create() decides the size, not the 48 by 48 picture.
    extraButton->RemoveBehaviour(SizeFromImage);
    extraButton->SetImages(atlas.Get(), {sign, sign, sign, sign});
    CreateTextTooltip(*extraButton, LocalizedString("REMOVETHISBRICK"));
    return extraButton->Create({.rectangle = Rect(0, 0, CellSide, CellSide), .isHitWithoutMask = true});
}

void MaterialControl::OnCellClicked(Control& cell) {
    // Compared by address first; the other cells were created as BricksControl, which makes the
    // cast below valid.
    if (&cell == extraButton.Get())
        OnExtraButton();
    else
        OnItemChosen(static_cast<BricksControl&>(cell));
}

void MaterialControl::OnPreferenceChanged(const String& key) {
    if (key.EqualsNoCase(ShowBrickCountsKey))
        UpdateBrickCounting();
}

void MaterialControl::UpdateBrickCounting() {
    const BrickConnectSceneControl* control = sceneManager.GetSceneControl();
    const bool showsCounts = control && AreBricksLeftShown(*filter);
    for (const RefPointer<Control>& cell : GetCells()) {
        // The extra button is among the cells too and is no BricksControl, so this test has to
        // stay ahead of the cast.
        BrickCountAugmentation* label = BrickCountAugmentation::Find(*cell);
        if (!label)
            continue;
        const BrickPalette::Brick& entry = static_cast<BricksControl&>(*cell).GetBricks().Front()->GetPaletteBrick();
        if (showsCounts)
            ShowBricksLeft(*cell, entry, *filter, control->GetCounts());
        else
            label->Hide();
    }
}
}
