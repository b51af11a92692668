/*
 * Runs a pop-up of cells that closes by itself. A derived class fills it with BeginCells, AddCell
 * and ShowCells. AddCell makes the pop-up an observer of the cell, which brings clicks and mouse
 * movements here, while the manager's news of the pointer and of dialogs decides when to close.
 * The ways out lead through Close, which hides the pop-up and drops its cells.
 */
#include "Editing/Tools/BrickChoiceControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/Skin/SkinResources.h"
#include "UI/TooltipAugmentation.h"

namespace PLOQ {
BrickChoiceControl::BrickChoiceControl(ControlManager& controlManager, BrickConnectSceneManager& resources,
                                       const Margins& around)
    : StretchableControl(controlManager), sceneManager(resources), margins(around),
      layout(new MatrixLayoutControl(controlManager)) {
    layout->SetMatrixSize({CellSide, CellSide});
}

BrickChoiceControl::~BrickChoiceControl() = default;

// Three bases have an OnFinalRelease of their own, so each has to be called. The control's comes
// last, after those of the two observers.
void BrickChoiceControl::OnFinalRelease() {
    ControlObserver::OnFinalRelease();
    ControlManagerObserver::OnFinalRelease();
    StretchableControl::OnFinalRelease();
}

bool BrickChoiceControl::Create(Control* newParent, Control* after) {
    const RefPointer<Texture> atlas = LoadTextureFromDataFolder(MainAtlas, GetManager().GetRender());
    if (!atlas || !CreateSlices(atlas.Get(), CutIntoSlices(Rect({73, 520}, 24, 24), {11, 2, 11}, {11, 2, 11})))
        return false;
    SetTransparent(true);
    ControlManagerObserver::SetSubject(&GetManager());
    // It takes the mouse, or a click on its frame would go to the 3D view that it may be a child of.
    return Control::Create({.parent = newParent,
                            .after = after,
                            .behaviour = TakesMouseInput,
                            .isHitWithoutMask = true,
                            .isVisible = false}) &&
           layout->Create({.parent = this, .rectangle = Rect(margins.corner, 0, 0)});
}

void BrickChoiceControl::PlaceAtPointer(const Vector2& point) {
    // A point of (100, 50) puts the corner at (90, 40). Without this overlap, the pointer's next
    // movement could find it outside, and the pop-up would close.
    SetPosition(point - Vector2(10, 10));
    ConstrainToParent();
}

void BrickChoiceControl::Close() {
    const HeldControl held(this);
    SetVisible(false);
    BeginCells();
}

const BasicArray<RefPointer<Control>>& BrickChoiceControl::GetCells() const {
    return layout->GetControls();
}

void BrickChoiceControl::BeginCells() {
    RemoveAllSubjects();
    layout->RemoveControls();
}

ItemPlace BrickChoiceControl::GetItemPlace() {
    return {*layout, sceneManager};
}

void BrickChoiceControl::AddCell(Control* cell) {
    if (!cell)
        return;
    AddSubject(cell);
    if (auto* tooltip = dynamic_cast<TooltipAugmentation*>(cell->GetAugmentation(TooltipAugmentation::Name)))
        tooltip->SetUncoveredControl(this);
    layout->AddControl(*cell);
}

bool BrickChoiceControl::ShowCells() {
    const unsigned count = GetCells().Size();
    if (count == 0) {
        Close();
        return false;
    }
    // Rounds the rows up: 11 cells give 8 columns and (11 + 7) / 8 = 2 rows, thus 512 by 128
    // before the margins, while 3 cells make one row of 3.
    const unsigned columns = std::min(count, MaxColumns), rows = (count + MaxColumns - 1) / MaxColumns;
    const Vector2 cells(static_cast<float>(columns) * CellSide, static_cast<float>(rows) * CellSide);
    SetSize(cells + margins.total);
    layout->SetSize(cells);
    SetVisible(true);
    MoveAfter(nullptr);
    return true;
}

void BrickChoiceControl::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (button != LeftButton)
        return;
    // Close drops the cells, the clicked one among them, so both controls are held until the
    // method ends.
    const HeldControl held(this), clicked(&sender);
    OnCellClicked(sender);
    Close();
}

void BrickChoiceControl::OnMouseMoved(Control& sender, const Vector2&) {
    // The cell that is dragged with the right button leads: its angles are copied to the others at
    // each movement, and it is left out itself.
    const auto* turned = dynamic_cast<const ModelControl*>(&sender);
    if (!turned || !turned->IsButtonPressed(RightButton))
        return;
    for (const RefPointer<Control>& cell : GetCells())
        if (auto* other = dynamic_cast<ModelControl*>(cell.Get()); other && other != turned)
            other->SetViewAngles(turned->GetViewAngles());
}

bool BrickChoiceControl::IsShownWithout(const Vector2& rootPoint) const {
    // False for a hidden pop-up too, which has nothing left to close.
    return IsVisible() && !Rect(GetSize()).Contains(ToLocalPoint(rootPoint));
}

void BrickChoiceControl::OnManagerMouseMoved(const Vector2& pointer) {
    // Turning a cell may lead the pointer far out.
    const Control* hot = GetManager().GetHotControl();
    const bool holdsMouse = hot && hot->IsDescendantOf(*this) && (hot->IsCapturingMouse() || hot->GetPressedButtons());
    if (!holdsMouse && IsShownWithout(pointer))
        Close();
}

// Tests the pointer and not the new hot control, so going from one cell to another or onto the
// frame leaves the pop-up open.
void BrickChoiceControl::OnManagerHotControlChanged(Control*, Control*) {
    if (IsShownWithout(GetManager().GetMousePosition()))
        Close();
}

void BrickChoiceControl::OnManagerModalControl(bool isModal, Control&) {
    if (isModal && IsVisible())
        Close();
}
}
