/*
 * Lays out titled groups of colour swatches from top to bottom and reports the one that is
 * clicked. SetMaterialGrid() drops the old controls, lets AddGroup() place a title and a rectangle
 * of cells for each group, and fits the pop-up around them. The content array owns the controls,
 * while the swatches map only points into it, so the two have to be cleared and filled together.
 * The grid observes its cells for clicks, and the control manager, while shown, for presses
 * outside.
 */
#include "Editing/Tools/MaterialGridControl.h"
#include "Catalogue/MaterialGrid.h"
#include "Editing/Tools/MaterialItemControl.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"
#include "UI/Skin/SkinResources.h"
#include "UI/Skin/SkinWidgets.h"

namespace PLOQ {
static constexpr float Margin = 20, GroupGap = 30, TitleHeight = 20, CellGap = 10;

static float GetCellOffset(unsigned index) {
    // Includes the gap after each cell, so a width over n cells is this offset less one CellGap:
    // three cells take 3 * Side + 20.
    return static_cast<float>(index) * (MaterialItemControl::Side + CellGap);
}

MaterialGridControl::MaterialGridControl(ControlManager& controlManager, const BrickDatabase& catalogue)
    : QMZPopUpControl(controlManager), database(catalogue) {}

MaterialGridControl::~MaterialGridControl() = default;

void MaterialGridControl::OnFinalRelease() {
    ControlObserver::OnFinalRelease();
    ControlManagerObserver::OnFinalRelease();
    Notifier<MaterialGridControlObserver>::OnFinalRelease();
    QMZPopUpControl::OnFinalRelease();
}

bool MaterialGridControl::Create(Control* newParent, Control* after) {
    // The size of a grid without groups, 40 by 40, just as SetMaterialGrid() would give it.
    return QMZPopUpControl::Create(newParent, after) && SetSize({2 * Margin, 2 * Margin});
}

void MaterialGridControl::SetMaterialGrid(const MaterialGrid& grid, float spacerHeight) {
    // In the order of MaterialGrid::Group, whose value is the index.
    static constexpr const char* titleKeys[MaterialGrid::GroupCount] = {"SolidColorHeader", "TransparentColorHeader",
                                                                        "MetallicColorHeader", "LegacyColorHeader"};
    // Goes first, as its pointers would dangle once the content is released.
    swatches.Clear();
    content.Clear();

    Vector2 end(Margin, Margin);
    // There is no gap above the first group. That one starts at 20; if it ends at 150, the next
    // starts at 180.
    const auto getNextTop = [&] { return content.IsEmpty() ? end.y : end.y + GroupGap; };
    for (unsigned group = 0; group < MaterialGrid::GroupCount; ++group) {
        const Rows& rows = grid.GetRows(static_cast<MaterialGrid::Group>(group));
        // An empty group gets neither a title nor a gap.
        if (rows.IsEmpty())
            continue;
        const Vector2 groupEnd = AddGroup(rows, titleKeys[group], {Margin, getNextTop()});
        // The widest group decides the width, the last one the bottom.
        end = {Max(end.x, groupEnd.x), groupEnd.y};
    }
    // The spacer is set off like another group: after an end at 150, a spacer of 40 gives 150 + 30
    // + 40 = 220, and the margin makes it 240.
    if (spacerHeight > 0)
        end.y = getNextTop() + spacerHeight;
    SetSize(end + Vector2(Margin, Margin));
}

Vector2 MaterialGridControl::AddGroup(const Rows& rows, const char* titleKey, const Vector2& corner) {
    // At least one, so that the width can't become negative when the rows have no entries.
    unsigned columns = 1;
    for (const BasicArray<unsigned>& row : rows)
        columns = std::max(columns, row.Size());
    const Vector2 cells(GetCellOffset(columns) - CellGap, GetCellOffset(rows.Size()) - CellGap);
    const Vector2 first = corner + Vector2(0, TitleHeight);

    AddTitle(titleKey, Rect(corner, cells.x, TitleHeight));
    // Short rows are filled up with material 0, which AddCell() turns into a blank cell.
    for (unsigned y = 0; y < rows.Size(); ++y)
        for (unsigned x = 0; x < columns; ++x)
            AddCell(x < rows[y].Size() ? rows[y][x] : 0, first + Vector2(GetCellOffset(x), GetCellOffset(y)));
    return first + cells;
}

void MaterialGridControl::AddTitle(const char* titleKey, const Rect& line) {
    const RefPointer<RenderControl> title =
        CreateTextLabel(*this, QMZApplication::Get().GetFont(FontUse::GroupTitle), LocalizedString(titleKey));
    if (!title)
        return;
    title->SetGeometry(line.Position(), {title->GetSize().x, line.Height()});
    content.PushBack(title);

    const RefPointer<RenderControl> separator(new RenderControl(GetManager()));
    const Rect stroke({169, 393}, 3, 5);
    // The line begins 5 after the title and is centred in its height: (20 - 5) / 2 = 7.5 from the
    // top.
    const float left = title->GetRect().x1 + 5, top = line.y0 + (line.Height() - stroke.Height()) / 2;
    separator->SetImage(LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender()).Get(), stroke);
    // A title wider than the cells would make the length negative, hence the maximum.
    separator->Create({.parent = this, .rectangle = Rect({left, top}, Max(line.x1 - left, 0.0f), stroke.Height())});
    content.PushBack(separator);
}

void MaterialGridControl::AddCell(unsigned material, const Vector2& corner) {
    // Zero stands for no material. A swatch that can't be created is replaced by a blank as well,
    // so the layout keeps its shape.
    const RefPointer<MaterialItemControl> swatch(material ? new MaterialItemControl(GetManager(), database) : nullptr);
    RefPointer<Control> cell = swatch;
    if (swatch && swatch->Create(this)) {
        swatch->SetMaterial(material);
        swatch->SetHoverHighlight(true);
        AddButtonSound(*swatch);
        swatches[material] = swatch.Get();
    } else {
        cell = new Control(GetManager());
        // Blanks take the mouse too: a click on one closes the pop-up without a choice.
        cell->Create({.parent = this, .behaviour = TakesMouseInput, .isHitWithoutMask = true});
    }
    cell->SetGeometry(corner, {MaterialItemControl::Side, MaterialItemControl::Side});
    AddSubject(cell.Get());
    content.PushBack(cell);
}

MaterialItemControl* MaterialGridControl::FindSwatch(unsigned material) const {
    const auto found = swatches.find(material);
    return found == swatches.end() ? nullptr : found->second;
}

void MaterialGridControl::SelectMaterial(unsigned material) {
    for (const auto& [each, swatch] : swatches)
        swatch->SetSelected(each == material);
}

void MaterialGridControl::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (button != LeftButton)
        return;
    // An observer may let go of the pop-up while it is being notified, but it is still needed for
    // hiding.
    const HeldControl held(this);
    if (const auto* swatch = dynamic_cast<const MaterialItemControl*>(&sender)) {
        // Copied before anyone is notified, since an observer may fill the grid anew and so
        // release the swatch.
        const unsigned material = swatch->GetMaterial();
        SelectMaterial(material);
        Notifier<MaterialGridControlObserver>::Notify(&MaterialGridControlObserver::OnMaterialSelected, material);
    }
    SetVisible(false);
}

void MaterialGridControl::OnManagerMousePressed(const Vector2& pointer, int) {
    // The pointer comes in the manager's coordinates and has to be made local first. Any button
    // counts.
    if (!Rect(GetSize()).Contains(ToLocalPoint(pointer)))
        SetVisible(false);
}

void MaterialGridControl::Shown() {
    // Observed only while shown, so a hidden pop-up doesn't react to presses elsewhere.
    ControlManagerObserver::SetSubject(&GetManager());
    QMZPopUpControl::Shown();
}

void MaterialGridControl::Hidden() {
    ControlManagerObserver::Detach();
    QMZPopUpControl::Hidden();
}
}
