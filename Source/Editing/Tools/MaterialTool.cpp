/*
 * Turns a click on a brick into a list of matching palette bricks, and hands both to a pop-up,
 * which makes the edit itself. The matcher is filled at the first click and kept until the brand
 * changes. Initialise makes the pop-up, and the other methods use it unchecked, so it has to
 * succeed before the tool is attached.
 */
#include "Editing/Tools/MaterialTool.h"
#include "Catalogue/BrickFilter.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneSelection.h"
#include "Model/PrimitiveElement.h"

namespace PLOQ {
MaterialTool::MaterialTool(ExtraButton extra) : extraButton(extra) {
    QMZApplicationObserver::SetSubject(&QMZApplication::Get());
    SetCursor(CursorId::Paint);
}

void MaterialTool::OnFinalRelease() {
    PickTool::OnFinalRelease();
    QMZApplicationObserver::OnFinalRelease();
}

bool MaterialTool::Initialise(Control& parent, BrickConnectSceneManager& resources) {
    materialPanel = new MaterialToolControl(parent.GetManager(), resources);
    return materialPanel->Create(&parent);
}

void MaterialTool::OnAttached(BrickConnectSceneControl* control) {
    PickTool::OnAttached(control);
    control->GetSelection().ClearSelection();
}

void MaterialTool::OnDetached(BrickConnectSceneControl* control) {
    materialPanel->Close();
    PickTool::OnDetached(control);
}

void MaterialTool::AddCandidates(BrickMatcher& empty) const {
    empty.AddCandidates(QMZApplication::Get().GetBrickPalette().GetCurrentBricks(), CompositeBrickFilter());
}

const BrickMatcher& MaterialTool::GetMatcher() {
    if (!matcher)
        AddCandidates(matcher.emplace(GetSceneControl()->GetSceneManager().GetDatabase()));
    return *matcher;
}

void MaterialTool::OnPickClicked() {
    Brick& brick = *GetPressedElement()->GetPart()->GetBrick();
    BrickMatcher::Entries nearest;
    GetMatcher().Match(brick, nearest);
    // The press point is in the coordinates of the scene control, while the pop-up is placed in
    // those of its parent.
    if (materialPanel->ShowForTarget(brick, nearest, extraButton))
        materialPanel->PlaceAtPointer(GetSceneControl()->ConvertPoint(materialPanel->GetParent(), GetPressPoint()));
}

void MaterialTool::OnSceneContentChanged() {
    PickTool::OnSceneContentChanged();
    // The open list was matched with the brick as it was at the click.
    materialPanel->Close();
}
}
