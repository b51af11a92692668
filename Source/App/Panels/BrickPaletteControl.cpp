/*
 * Lists the bricks of a palette as cells under foldable group dividers, narrowed by a set of
 * filters and by the text searched for. A change of filters runs through ApplyFilter(): it marks
 * the items that pass, brings the brick counts up to date and ends in UpdateLayout(), which
 * decides what is visible and in which order. Folding groups or materials needs only that last
 * step. Items point into the palette they were made from, so that must live as long as it is
 * shown. The composite filter is shared with the colour pop-up, so it is changed in place.
 */
#include "App/Panels/BrickPaletteControl.h"
#include "App/Panels/MaterialPickerAugmentation.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/BrickCounts.h"
#include "Editing/Tools/BricksLeft.h"
#include "UI/Skin/SkinResources.h"
#include "View/BrickCountAugmentation.h"

namespace PLOQ {
static const char* const DetailedTooltipKey = "ShowExtendedBrickToolTip";

static ItemTooltip GetPreferredTooltip() {
    return Preferences::Instance()->GetBoolOr(DetailedTooltipKey, false) ? ItemTooltip::Detailed : ItemTooltip::Name;
}

BrickPaletteControl::BrickPaletteControl(ControlManager& controlManager, BrickConnectSceneManager& resources,
                                         PaletteMaterialControl& colors, Dividers dividerUse)
    : MatrixLayoutControl(controlManager), sceneManager(resources), colorPopUp(&colors),
      showsDividers(dividerUse == Dividers::Shown), filter(new CompositeBrickFilter),
      descriptionFilter(new DescriptionBrickFilter(&resources.GetDatabase(), {})) {
    filter->SetFilter(descriptionFilter);
    colorPopUp->SetBrickFilter(*filter);
}

BrickPaletteControl::~BrickPaletteControl() = default;

void BrickPaletteControl::Create(const Vector2& cellSides) {
    PaletteMaterialControlObserver::SetSubject(colorPopUp.Get());
    PreferencesObserver::SetSubject(Preferences::Instance().Get());
    // Thousands of bricks in one column are far higher than controls usually may be.
    SetMaxSize({100000, 1 << 24});
    SetMatrixSize(cellSides);
    Control::Create({});
}

void BrickPaletteControl::OnFinalRelease() {
    BrickConnectSceneControlObserver::OnFinalRelease();
    PreferencesObserver::OnFinalRelease();
    PaletteMaterialControlObserver::OnFinalRelease();
    ToggleControlObserver::OnFinalRelease();
    ControlObserver::OnFinalRelease();
    SliderControlObserver::OnFinalRelease();
    Notifier<BrickPaletteControlObserver>::OnFinalRelease();
    BricksControlItemPressedNotifier::OnFinalRelease();
    MatrixLayoutControl::OnFinalRelease();
}

// The pop-up closes before the cells go, and a search text opens the groups, or finds in folded
// ones would stay hidden.
void BrickPaletteControl::SetBrickPalette(const BrickPalette& shown) {
    palette = &shown;
    colorPopUp->Close();
    ReleaseItems();
    const ItemTooltip tooltip = GetPreferredTooltip();
    for (const RefPointer<BrickPalette::Brick>& entry : shown.GetCurrentBricks())
        AddBrickItem(*entry, tooltip);
    // The new cells haven't had SetItemsMaterial(), so tooltips mustn't use the earlier choice.
    itemsMaterial = 0;
    descriptionFilter->Prepare(shown.GetCurrentBricks());
    if (descriptionFilter->HasText())
        ToggleAllDividers(true);
    ApplyFilter();
}

void BrickPaletteControl::ReleaseItems() {
    // The cells leave the observer and the layout before they are dropped. Dividers stay in their
    // map for the next palette.
    ControlObserver::RemoveAllSubjects();
    SetControls({});
    buffers.Follow(*this);
    // From the end, where children are cheapest to take out.
    while (!items.IsEmpty())
        items.PopBack();
}

void BrickPaletteControl::AddBrickItem(const BrickPalette::Brick& entry, ItemTooltip tooltip) {
    // A brick without a cell is left out entirely, and brings no divider of its own.
    const RefPointer<BricksControl> cell = CreateBrickItemControl(entry, {*this, sceneManager, this}, tooltip);
    if (!cell)
        return;
    items.PushBack({&entry, cell});
    // Also for groups that are filtered away, so that opening all means all.
    if (showsDividers)
        GetMainGroupDivider(entry.mainGroup);
}

unsigned BrickPaletteControl::GetNumberOfBags() const {
    return palette ? palette->GetCurrentBags().Size() : 0;
}

void BrickPaletteControl::SetItemsMaterial(unsigned material) {
    // With the material at hand, no cell shows its waiting sign in between.
    if (!palette || !sceneManager.GetMaterial(material, MaterialSet::Palette))
        return;
    itemsMaterial = material;
    for (const Item& item : items)
        item.cell->SetMaterial(material);
    if (GetPreferredTooltip() == ItemTooltip::Detailed)
        UpdateTooltips();
    // The descriptions are prepared for this material, so with a text other bricks may pass now.
    descriptionFilter->Prepare(palette->GetCurrentBricks(), material);
    if (descriptionFilter->HasText())
        ApplyFilter();
}

void BrickPaletteControl::SetBrickFilterDescription(const String& text) {
    const HeldControl held(this);
    // Clearing the text leaves the groups open that it had opened.
    descriptionFilter->SetText(text);
    if (!text.IsEmpty())
        ToggleAllDividers(true);
    ApplyFilter();
}

void BrickPaletteControl::AddFilter(const RefPointer<BrickFilter>& added) {
    filter->SetFilter(added);
    FiltersChanged();
}

void BrickPaletteControl::RemoveFiltersOfKind(const BrickFilter& like) {
    filter->RemoveFiltersOfKind(like);
    FiltersChanged();
}

void BrickPaletteControl::RemoveFilter(const RefPointer<BrickFilter>& removed) {
    filter->RemoveFilter(removed);
    FiltersChanged();
}

void BrickPaletteControl::ClearFilter() {
    // This takes out the text filter too; without putting it back, the typed text would no longer
    // count.
    filter->Clear();
    AddFilter(descriptionFilter);
}

void BrickPaletteControl::FiltersChanged() {
    const HeldControl held(this);
    ApplyFilter();
    Notifier<BrickPaletteControlObserver>::Notify(&BrickPaletteControlObserver::OnFiltersChanged);
}

bool BrickPaletteControl::IsNarrowedBy(BrickFilter::Kind kind) const {
    const BrickFilter* asked = filter->FindFilter(kind);
    // A filter that lets every item pass doesn't narrow anything, nor does any filter while there
    // are no items.
    return asked && std::ranges::any_of(items, [&](const Item& item) { return !asked->Match(*item.entry); });
}

void BrickPaletteControl::SetHideMaterials(bool hides) {
    if (std::exchange(hidesMaterials, hides) != hides)
        UpdateLayout();
}

// Answers whether any passes.
bool BrickPaletteControl::MatchItems() {
    bool isAnyLeft = false;
    // No early end at the first match: every item needs its mark set afresh, or UpdateLayout()
    // would use old ones.
    for (Item& item : items)
        isAnyLeft |= item.passesFilter = filter->Match(*item.entry);
    return isAnyLeft;
}

void BrickPaletteControl::ApplyFilter() {
    // Always forgiving, "red" would find all that is green.
    descriptionFilter->SetSpelling(DescriptionBrickFilter::Spelling::Exact);
    if (!MatchItems() && descriptionFilter->MayBeMisspelt()) {
        descriptionFilter->SetSpelling(DescriptionBrickFilter::Spelling::Forgiving);
        MatchItems();
    }
    UpdateBrickCounting();
    UpdateLayout();
}

// Whatever stays visible is never hidden in between, which would take the mouse from it.
void BrickPaletteControl::UpdateLayout() {
    // One pass over the items, in which `previous` is the last that is neither filtered away nor
    // folded. With designs 10, 10, 20 and materials hidden, the second 10 disappears, and on
    // reaching 20 the first is marked as standing for others. This needs bricks of one design to
    // follow each other; were the first 10 filtered away, the second would take its place.
    BasicArray<RefPointer<Control>> listed;
    BasicSet<unsigned> listedGroups;
    const Item* previous = nullptr;
    bool isPreviousFolded = false, isExpanded = true;
    for (const Item& item : items) {
        const bool isFolded = hidesMaterials && previous && item.entry->designID == previous->entry->designID;
        if (!item.passesFilter || isFolded) {
            // Only folded items that pass count, so a picker isn't offered for materials that are
            // filtered away.
            isPreviousFolded |= item.passesFilter;
            item.cell->SetVisible(false);
            continue;
        }
        if (previous)
            MarkFolded(*previous->cell, std::exchange(isPreviousFolded, false));
        if (showsDividers && (!previous || item.entry->mainGroup != previous->entry->mainGroup)) {
            const auto found = dividers.find(item.entry->mainGroup);
            // A group whose divider couldn't be made is always open.
            isExpanded = found == dividers.end() || found->second->GetToggled();
            // A group that comes up again further down gets its divider just once.
            if (found != dividers.end() && listedGroups.insert(found->first).second)
                listed.PushBack(found->second);
        }
        item.cell->SetVisible(isExpanded);
        if (isExpanded)
            listed.PushBack(item.cell);
        // Also in closed groups, so that the folding of materials and the change of group are
        // still noticed.
        previous = &item;
    }
    // Within the loop a cell is marked only when its successor comes, so the last is still due.
    if (previous)
        MarkFolded(*previous->cell, isPreviousFolded);
    for (const auto& [mainGroup, divider] : dividers)
        divider->SetVisible(listedGroups.Contains(mainGroup));
    SetControls(std::move(listed));
    buffers.Follow(*this);
}

void BrickPaletteControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    const HeldControl held(this);
    MatrixLayoutControl::RectangleChanged(oldPosition, oldSize);
    buffers.Follow(*this);
}

void BrickPaletteControl::ScaleChanged(const Vector2& oldScale) {
    buffers.Follow(*this);
    MatrixLayoutControl::ScaleChanged(oldScale);
}

void BrickPaletteControl::MarkFolded(BricksControl& cell, bool isFolded) {
    // A cell gets its picker when it first folds others; one that never did has none to switch
    // off.
    if (isFolded)
        MaterialPickerAugmentation::AddTo(cell, *colorPopUp).SetEnable(true);
    else if (MaterialPickerAugmentation* picker = MaterialPickerAugmentation::Find(cell))
        picker->SetEnable(false);
}

MainGroupDividerControl* BrickPaletteControl::GetMainGroupDivider(unsigned mainGroup) {
    if (const auto found = dividers.find(mainGroup); found != dividers.end())
        return found->second.Get();
    // A divider that fails isn't remembered, so the next brick of its group tries again.
    const RefPointer<MainGroupDividerControl> divider(new MainGroupDividerControl(GetManager()));
    if (!divider->Create(*this, mainGroup))
        return nullptr;
    divider->SetVisible(false);
    ToggleControlObserver::AddSubject(divider.Get());
    AddButtonSound(*divider);
    dividers[mainGroup] = divider;
    return divider.Get();
}

bool BrickPaletteControl::HasDivider(bool isExpanded) const {
    return std::any_of(dividers.begin(), dividers.end(),
                       [&](const auto& each) { return each.second->GetToggled() == isExpanded; });
}

// Without laying anything out.
void BrickPaletteControl::ToggleAllDividers(bool isExpanded) {
    // Not observed meanwhile, or each divider would report its own toggling; observers get one
    // message for all.
    ToggleControlObserver::RemoveAllSubjects();
    for (const auto& [mainGroup, divider] : dividers) {
        divider->SetToggled(isExpanded);
        ToggleControlObserver::AddSubject(divider.Get());
    }
    Notifier<BrickPaletteControlObserver>::Notify(&BrickPaletteControlObserver::OnMainGroupsToggled, isExpanded);
}

void BrickPaletteControl::SetAllExpanded(bool isExpanded) {
    const HeldControl held(this);
    ToggleAllDividers(isExpanded);
    UpdateLayout();
}

void BrickPaletteControl::MainGroupsToggled(bool isExpanded) {
    const HeldControl held(this);
    Notifier<BrickPaletteControlObserver>::Notify(&BrickPaletteControlObserver::OnMainGroupsToggled, isExpanded);
    UpdateLayout();
}

// It observes the scene control just while it shows counts.
void BrickPaletteControl::UpdateBrickCounting() {
    // A new subject calls OnAttached() or OnDetached(), which turn the counting on and off. The
    // counts are shown anew even for the same subject, since other cells may have passed the
    // filter.
    const bool showsCounts = AreBricksLeftShown(*filter);
    BrickConnectSceneControlObserver::SetSubject(showsCounts ? sceneManager.GetSceneControl() : nullptr);
    if (BrickConnectSceneControlObserver::GetSubject())
        OnBrickCountsChanged();
}

void BrickPaletteControl::OnAttached(BrickConnectSceneControl* control) {
    control->GetCounts().SetBrickCountingEnabled(true);
}

void BrickPaletteControl::OnDetached(BrickConnectSceneControl* control) {
    // A control that is already released is left alone, but the numbers on the cells are hidden in
    // either case.
    if (!control->IsReleased())
        control->GetCounts().SetBrickCountingEnabled(false);
    for (const Item& item : items)
        BrickCountAugmentation::AddTo(*item.cell).Hide();
}

void BrickPaletteControl::OnBrickCountsChanged() {
    const BrickCounts& used = BrickConnectSceneControlObserver::GetSubject()->GetCounts();
    // Cells that don't pass are skipped; they are caught up on when ApplyFilter() lets them
    // through, as it marks before it counts.
    for (const Item& item : items)
        if (item.passesFilter)
            ShowBricksLeft(*item.cell, *item.entry, *filter, used);
}

void BrickPaletteControl::UpdateTooltips() {
    const ItemTooltip tooltip = GetPreferredTooltip();
    for (const Item& item : items)
        SetItemTooltip(*item.cell, sceneManager.GetDatabase(), tooltip, itemsMaterial);
}

void BrickPaletteControl::OnPreferenceChanged(const String& key) {
    if (key.EqualsNoCase(DetailedTooltipKey))
        UpdateTooltips();
    else if (key.EqualsNoCase(ShowBrickCountsKey))
        UpdateBrickCounting();
    else if (key.EqualsNoCase("SortByIdOnly"))
        UpdateLayout();
}

void BrickPaletteControl::OnAttached(SliderControl* slider) {
    // A slider at 150 when it is attached gives a scale of 1.5 at once, without waiting for it to
    // move.
    OnSliderControlValueChanged(*slider, slider->GetValue(), 0);
}

void BrickPaletteControl::OnSliderControlValueChanged(SliderControl&, float percent, float) {
    SetScale({percent / 100, percent / 100});
    Layout();
}

void BrickPaletteControl::OnMousePressed(Control& sender, const Vector2&, int button) {
    // The cast holds only while nothing but cells is watched through ControlObserver; dividers go
    // through ToggleControlObserver.
    if (button == LeftButton)
        TellPressed(static_cast<BricksControl&>(sender));
}

void BrickPaletteControl::TellPressed(BricksControl& cell) {
    // Holds the brick until the observers are done, even if one of them changes the cell.
    const RefPointer<PrimitiveElementBrick> brick = cell.GetBricks().Front();
    BricksControlItemPressedNotifier::Notify(&BricksControlItemPressedObserver::OnBrickItemPressed, *brick);
}
}
