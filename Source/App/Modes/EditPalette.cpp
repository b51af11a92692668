/*
 * Builds the palette with its pop-ups for boxes and colours, publishes them with their commands,
 * and keeps the parts agreeing on what is shown. Create makes and connects the controls;
 * OnScriptsCreated later finds the pane that the scripts have put around them and gives it its
 * edge and its slide command. A change of the application's palette clears the filters, then
 * refills bricks, boxes and colours in that order. A colour chosen in the grid comes back as a
 * filter or as a new material for the items, depending on the brand.
 */
#include "App/Modes/EditPalette.h"
#include "App/Modes/PaletteCommands.h"
#include "App/Panels/BoxFilterControl.h"
#include "App/Panels/FilterControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Foundation/TraceHook.h"
#include "Program/FunctionCommand.h"
#include "Program/QMZApplication.h"
#include "ScriptedUI/NewsForScripts.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaClass.h"
#include "Scripting/LuaState.h"
#include "UI/ControlManager.h"
#include "UI/Skin/AnimateShowHideControlCommand.h"
#include "UI/Skin/QMZPaneContainerControl.h"

namespace PLOQ {
EditPalette::EditPalette(Mode& owner) : mode(owner), workspace(owner.GetWorkspace()) {}

EditPalette::~EditPalette() = default;

// Each of the four observer bases has to get the call, as this override stands in for all of them.
void EditPalette::OnFinalRelease() {
    ControlObserver::OnFinalRelease();
    MaterialGridControlObserver::OnFinalRelease();
    BrickPaletteObserver::OnFinalRelease();
    BrickPaletteControlObserver::OnFinalRelease();
}

bool EditPalette::Create() {
    ControlManager& controls = workspace.controls;
    Control* root = &controls.GetMainRoot();
    // The order is forced: the palette control takes the colour pop-up by reference, and the box
    // pop-up takes the palette control.
    colorsOfBrick = new PaletteMaterialControl(controls, workspace.sceneManager);
    bricks = new BrickPaletteControl(controls, workspace.sceneManager, *colorsOfBrick);
    bricks->Create({64, 64});
    boxes = new FilterControl(controls, *bricks);
    colors = new MaterialGridControl(controls, workspace.sceneManager.GetDatabase());
    if (!colorsOfBrick->Create(root) || !boxes->Create(root) || !colors->Create(root))
        return false;
    MaterialGridControlObserver::SetSubject(colors.Get());
    ControlObserver::AddSubject(colors.Get());
    BrickPaletteControlObserver::SetSubject(bricks.Get());
    BrickPaletteObserver::SetSubject(&QMZApplication::Get().GetBrickPalette());
    PublishControls();
    // Must come before OnPaletteChanged, which refreshes the expand and collapse commands made
    // here. OpenFirstGroup comes last, as it looks for a group in the palette just filled.
    PublishCommands();
    OnPaletteChanged();
    OpenFirstGroup();
    return true;
}

void EditPalette::PublishControls() {
    LuaState& state = workspace.GetLuaState();
    RegisterClass(state, "BrickPaletteControl", "Control")
        .ForbidNew()
        .Add("GetNumberOfBags", &BrickPaletteControl::GetNumberOfBags)
        .Add("SetBrickFilterDescription", &BrickPaletteControl::SetBrickFilterDescription)
        .Add("ClearFilter", [this](BrickPaletteControl& palette) {
            // The pop-ups keep marks of their own. Clearing only the palette's filters would leave
            // a box and a colour marked that no longer narrow anything.
            boxes->ClearSelection();
            MarkColor(0);
            palette.ClearFilter();
        });
    RegisterLuaControl(state, "QMZ", "brickPaletteControl", *bricks, "BrickPaletteControl");
    mode.Publish("filterControlBox", *boxes);
    mode.Publish("materialGridControl", *colors);
}

void EditPalette::PublishCommands() {
    // These two are kept in members because a new palette may change whether they are enabled; the
    // other commands are published and not kept.
    expand = new ExpandMaingroupsCommand(*bricks);
    collapse = new CollapseMaingroupsCommand(*bricks);
    mode.Publish("expandMainGroups", expand);
    mode.Publish("collapseMainGroups", collapse);
    mode.Publish("hideMaterials", new HideMaterialsCommand(*bricks));
    mode.Publish("allColors", new FunctionCommand([this] { ShowAllColors(); }));
}

LuaObject EditPalette::FindPane() const {
    return workspace.GetLuaState().GetGlobals().Lookup("QMZ.controls.editMode.palette");
}

bool EditPalette::OnScriptsCreated() {
    const RefPointer<Control> pane = ObjectOf<Control>(FindPane());
    const RefPointer<AnimateShowHideControlCommand> slide(new AnimateShowHideControlCommand);
    // The pane is tested first, since both later tests follow the pointer. Each of the three
    // failures gets the same message, which names all that the scripts must provide.
    if (!pane || !pane->GetParent() || !slide->SetTarget(*pane)) {
        workspace.GetLuaState().ReportError(
            "QMZ.controls.editMode.palette must be a control with a parent and a SlidingHideAugmentation");
        return false;
    }
    mode.Publish("slidePalette", slide);
    // From here OnHidden also hears of the pane, and closes the pop-ups with it.
    ControlObserver::AddSubject(pane.Get());
    edge = new QMZPaneContainerControl(workspace.controls, *pane, QMZPaneContainerControl::Resizable::Yes);
    if (!edge->Setup(*pane->GetParent(), PaneEdge::Left, *slide)) {
        TraceLine("The edge of the palette can't be made.");
        return false;
    }
    edge->SetAxisAnchor(Axis::X, AnchorEdge::Start, AnchorEdge::End, 0, pane.Get());
    edge->SetAxisFillAnchors(Axis::Y);
    // The filters were set up in Create, before the pane was looked for, so the scripts are told
    // the present state now.
    OnFiltersChanged();
    return true;
}

void EditPalette::OnPaletteChanged() {
    const BrickPalette& palette = QMZApplication::Get().GetBrickPalette();
    // A box or colour of the last edition could leave nothing to see.
    bricks->ClearFilter();
    bricks->SetBrickPalette(palette);
    // The box is chosen before OfferColors looks for a box filter, so the colours are weighed
    // against the new choice.
    ShowBoxes(palette.GetCurrentBags());
    // The colour's filter was cleared above. OfferColors marks whatever stands here, so an old
    // value would mark a colour that filters nothing.
    chosenColor = 0;
    OfferColors();
    // There may be new groups.
    expand->UpdateEnable();
    collapse->UpdateEnable();
    const NewsForScripts news;
    LuaCall(FindPane(), "UpdateBrickPaletteControl").Run();
}

// The one with all bricks of the edition is chosen.
void EditPalette::ShowBoxes(const BrickPalette::Bags& bags) {
    FilterControl::Items rows;
    FilterItem* chosen = nullptr;
    float widest = 0;
    for (const RefPointer<const BrickPalette::Bag>& bag : bags) {
        const RefPointer<BoxFilterControl> row(new BoxFilterControl(workspace.controls, *bag));
        // A row that can't be made is left out, and the others are still offered.
        if (!row->Create())
            continue;
        rows.PushBack(row);
        widest = Max(widest, row->GetSize().x);
        // Only a bag that filters by brand, and by the present one, can be chosen. If several
        // match, the last wins; if none does, no row is selected.
        if (bag->brandFilter && bag->brand == QMZApplication::Get().GetBrand())
            chosen = row.Get();
    }
    // Every row gets the width of the widest plus 10: rows 90 and 120 wide give items of 130 by
    // 20.
    boxes->SetItems(rows, {widest + 10, 20});
    if (chosen)
        boxes->SelectItem(*chosen);
}

// Those of the grid that any brick of the box has. Null is all boxes.
static MaterialGrid KeepColorsWithBricks(const MaterialGrid& grid, const BrickPalette::Bricks& all,
                                         const BrickFilter* box, const BrickDatabase& database) {
    // One brick must pass both tests. A red brick outside the box and a blue one inside it don't
    // keep red in the grid.
    const auto findsBrick = [&](const MaterialBrickFilter& color) {
        return std::ranges::any_of(
            all, [&](const auto& brick) { return color.Match(*brick) && (!box || box->Match(*brick)); });
    };
    MaterialGrid kept;
    unsigned width = MaterialGrid::DefaultWidth;
    for (unsigned group = 0; group < MaterialGrid::GroupCount; ++group)
        for (const BasicArray<unsigned>& row : grid.GetRows(static_cast<MaterialGrid::Group>(group))) {
            // Taken from the row before any colour is dropped, so the new grid is laid out as wide
            // as the old: a last row of eight gives a width of 8, even if only three of its
            // colours stay. A grid without rows leaves the default width.
            width = row.Size();
            for (const unsigned material : row)
                if (material != 0 && findsBrick(MaterialBrickFilter(material)))
                    kept.AddMaterial(material, database);
        }
    kept.Layout(width);
    return kept;
}

void EditPalette::OfferColors() {
    constexpr float roomForAllColors = 60;
    BrickPalette& palette = QMZApplication::Get().GetBrickPalette();
    const BrickDatabase& database = workspace.sceneManager.GetDatabase();
    const MaterialGrid& grid = palette.GetCurrentMaterialGrid(database);
    const BrickFilter* box = bricks->GetFilter().FindFilter(BrickFilter::Box);
    // A restricted brand shows its whole grid and no room for the choice of all colours, which
    // ShowAllColors refuses there too.
    if (QMZApplication::Get().IsRestrictedBrand())
        colors->SetMaterialGrid(grid, 0);
    else
        colors->SetMaterialGrid(KeepColorsWithBricks(grid, palette.GetCurrentBricks(), box, database),
                                roomForAllColors);
    // The grid has just been replaced, so the mark is set again from the remembered colour; 0
    // stands for none.
    colors->SelectMaterial(chosenColor);
}

void EditPalette::MarkColor(unsigned material) {
    chosenColor = material;
    colors->SelectMaterial(material);
}

// So that the first sight is one of bricks.
void EditPalette::OpenFirstGroup() {
    // Front needs at least one control. If the first one isn't a divider, the cast gives null and
    // nothing is opened.
    if (bricks->GetNumberOfControls() == 0)
        return;
    if (auto* divider = dynamic_cast<MainGroupDividerControl*>(bricks->GetControls().Front().Get()))
        divider->SetToggled(true);
}

void EditPalette::OnMaterialSelected(unsigned material) {
    chosenColor = material;
    // For a restricted brand the colour is put on the items themselves and hides none of them.
    // Otherwise it becomes a filter, and only bricks that match it stay.
    if (QMZApplication::Get().IsRestrictedBrand())
        bricks->SetItemsMaterial(material);
    else
        bricks->AddFilter(new MaterialBrickFilter(material));
}

void EditPalette::OnFiltersChanged() {
    const NewsForScripts news;
    LuaCall(FindPane(), "ShowFilters")
        .Run(bricks->IsNarrowedBy(BrickFilter::Box), bricks->IsNarrowedBy(BrickFilter::Material));
}

// Another box may have been chosen since the last time.
void EditPalette::OnShown(Control& sender) {
    if (&sender == colors.Get())
        OfferColors();
}

// A key may slide the pane away, or leave the mode, while one of its pop-ups is open.
void EditPalette::OnHidden(Control& sender) {
    // The colour pop-up reports its own hiding here as well. Returning at once keeps that from
    // closing the rest, and ends the call that SetVisible below may cause.
    if (&sender == colors.Get())
        return;
    boxes->SetVisible(false);
    colors->SetVisible(false);
    colorsOfBrick->Close();
}

void EditPalette::ShowAllColors() {
    if (QMZApplication::Get().IsRestrictedBrand())
        return;
    MarkColor(0);
    // The filter serves only as a sample of its kind, so its 0 is no colour to look for. A box
    // filter stays in force.
    bricks->RemoveFiltersOfKind(MaterialBrickFilter(0));
}
}
