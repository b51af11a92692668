/*
 * Holds the selection twice: `parts` keeps the order of choosing, and `members` answers Contains
 * without a search. Both must list the same parts, so a change to one is made to the other before
 * TellChange, which drops the selection boxes and then informs the observers. Hiding works on
 * whole bricks and keeps its state in the bricks themselves, so the hidden ones are found by going
 * through the scene.
 */
#include "Editing/SceneSelection.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/SceneRenderer.h"
#include "Model/Brick.h"
#include "Model/Scene.h"

namespace PLOQ {
using ControlNews = BrickConnectSceneControlObserver;

SceneSelection::SceneSelection(BrickConnectSceneControl& owner) : control(owner) {}

SceneSelection::~SceneSelection() = default;

void SceneSelection::SetSelection(const BasicArray<RefPointer<Part>>& chosen) {
    const bool wasEmpty = IsEmpty();
    Replace(chosen);
    TellChange(wasEmpty);
}

void SceneSelection::Replace(const BasicArray<RefPointer<Part>>& chosen) {
    BasicArray<RefPointer<Part>> unique; // `chosen` may be our own list
    members.clear();
    for (const RefPointer<Part>& part : chosen)
        if (members.insert(part.Get()).second)
            unique.PushBack(part);
    parts = std::move(unique);
}

void SceneSelection::ToggleSelection(Part& part) {
    const bool wasEmpty = IsEmpty();
    if (members.erase(&part)) {
        parts.Erase(parts.Find(&part));
    } else {
        members.insert(&part);
        parts.PushBack(&part);
    }
    TellChange(wasEmpty);
}

void SceneSelection::ClearSelection() {
    SetSelection({});
}

void SceneSelection::SelectAll() {
    BasicArray<RefPointer<Part>> all;
    control.GetScene().GetParts(all);
    Replace(all);
    TellChange(true);
}

void SceneSelection::Deselect(const BasicArray<RefPointer<Brick>>& bricks) {
    // The set shrinks first, and its size then shows whether anything was selected: with five
    // parts selected and two of them in these bricks, 3 is compared with 5, and the list is cut
    // down to what the set still has.
    for (const RefPointer<Brick>& brick : bricks)
        for (const RefPointer<Part>& part : brick->GetParts())
            members.erase(part.Get());
    if (members.size() == parts.Size())
        return;
    const auto isGone = [&](const RefPointer<Part>& part) { return !Contains(*part); };
    parts.EraseRange(std::remove_if(parts.begin(), parts.end(), isGone), parts.end());
    TellChange(false);
}

void SceneSelection::TellChange(bool wasEmpty) {
    // Comes before the news, so that an observer who reacts to it meets no outdated boxes.
    control.GetRenderer().InvalidateSelectionBoxes();
    if (IsEmpty() != wasEmpty)
        control.Tell(&ControlNews::OnSelectionEmptyChanged, IsEmpty());
    control.Tell(&ControlNews::OnSelectionChanged, parts);
}

void SceneSelection::HideParts(const BasicArray<RefPointer<Brick>>& bricks) {
    if (bricks.IsEmpty())
        return;
    {
        // The update ends with the inner block, so OnHiddenChanged is told after it, while the
        // news of the selection still falls within it.
        const SceneUpdate update(&control.GetScene());
        for (const RefPointer<Brick>& brick : bricks)
            brick->SetHidden(true);
        Deselect(bricks);
    }
    control.Tell(&ControlNews::OnHiddenChanged, true);
}

BasicArray<RefPointer<Brick>> SceneSelection::GetHiddenBricks() const {
    BasicArray<RefPointer<Brick>> hidden;
    for (const RefPointer<Brick>& brick : control.GetScene().GetBricks())
        if (brick->IsHidden())
            hidden.PushBack(brick);
    return hidden;
}

void SceneSelection::UnhideAll() {
    {
        const SceneUpdate update(&control.GetScene());
        // Goes through a list of its own. The parts don't return to the selection.
        for (const RefPointer<Brick>& brick : GetHiddenBricks())
            brick->SetHidden(false);
    }
    control.Tell(&ControlNews::OnHiddenChanged, false);
}
}
