/*
 * Walks the user through replacing or removing the bricks that have no exact match among the
 * buyable palette entries. OnAttached opens a group in the history, and Refresh fills
 * substitutions, from which the picking, the fading and the buttons all work. Each change of the
 * bricks comes back through OnBricksChanged and refreshes that list. Once it is empty, the
 * continuation trigger runs the waiting command and leaves the tool. OnDetached closes the group,
 * keeping or reverting the changes as revertsOnLeave says.
 */
#include "Editing/Tools/BuyabilityTool.h"
#include "Catalogue/BrickFilter.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/BrickCounts.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "Editing/UndoManager.h"
#include "Program/Messages.h"
#include "Settings/LocalizedString.h"
#include <unordered_set>

namespace PLOQ {
static void TellThatAllAreBuyable() {
    TellUser(InformationMessage, LocalizedString("ALLBRICKSAREBUYABLEDIALOGUE"), "ALLBRICKSAREBUYABLEDIALOGUETITLE");
}

BuyabilityTool::BuyabilityTool()
    : MaterialTool(ExtraButton::Yes), continuation([this] { Continue(); }), allBuyableMessage(TellThatAllAreBuyable) {}

void BuyabilityTool::OnFinalRelease() {
    MaterialTool::OnFinalRelease();
    SliderControlObserver::OnFinalRelease();
}

bool BuyabilityTool::Initialise(Control& parent, BrickConnectSceneManager& resources) {
    for (RefPointer<ButtonControl>* button :
         {&controls.autoSubstituteButton, &controls.removeAllButton, &controls.stopButton, &controls.resetButton}) {
        *button = new ButtonControl(parent.GetManager());
        (*button)->Create({.isHitWithoutMask = true});
        // Two bases of the tool are observers, so the calls name the one whose AddSubject they
        // mean.
        ControlObserver::AddSubject(button->Get());
    }
    controls.transparencySlider = new QMZSliderControl(parent.GetManager(), 0, 1, 0.05f, 0.5f);
    SliderControlObserver::AddSubject(controls.transparencySlider.Get());
    return MaterialTool::Initialise(parent, resources) &&
           controls.transparencySlider->Create(QMZSliderControl::Track::Odd, "SubstitutionTransparency", nullptr);
}

// The shop sells the same bricks in every edition, and only this bucket lists them colour by colour.
void BuyabilityTool::AddCandidates(BrickMatcher& empty) const {
    empty.AddCandidates(QMZApplication::Get().GetBrickPalette().GetBricks(BrickPaletteBuckets::Crafton),
                        BuyableBrickFilter());
}

void BuyabilityTool::OnAttached(BrickConnectSceneControl* control) {
    MaterialTool::OnAttached(control);
    // Returns while isWorking is still false, so OnDetached has no group to end and doesn't touch
    // the renderer.
    if (control->GetCounts().AreAllBricksBuyable()) {
        allBuyableMessage.Start(0);
        Leave();
        return;
    }
    control->GetSelection().UnhideAll();
    isWorking = true;
    revertsOnLeave = false;
    control->GetUndoManager().BeginGroup();
    if (continueCommand)
        continueCommand->SetEnable(false);
    Refresh();
    // The counts can deny what the matcher finds: an exact match for every brick. Refresh has then
    // already started the continuation, which leaves the tool, so only the message is added here.
    if (substitutions.IsEmpty()) {
        allBuyableMessage.Start(0);
        return;
    }
    control->GetRenderer().SetSecondListOpacity(controls.transparencySlider->GetValue());
    control->GetRenderer().RebuildRecordsExcept(GetNonBuyableBricks());
}

void BuyabilityTool::OnDetached(BrickConnectSceneControl* control) {
    // A continuation that is still waiting must not run the command after the tool has gone.
    continuation.Stop();
    substitutions.Clear();
    SetPickLists({});
    MaterialTool::OnDetached(control);
    // Taken out before the early return, so the command is let go on both paths. It is enabled
    // last, when the group is closed and the renderer is back to normal.
    const RefPointer<Command> command = std::exchange(continueCommand, nullptr);
    // Cleared before EndGroup, so that OnBricksChanged does nothing if a revert brings bricks
    // back.
    if (!std::exchange(isWorking, false))
        return;
    control->GetUndoManager().EndGroup(revertsOnLeave ? UndoManager::Ending::Revert : UndoManager::Ending::Keep);
    control->GetRenderer().SetSecondListOpacity(1);
    control->GetRenderer().RebuildRenderRecords();
    if (command)
        command->SetEnable(true);
}

void BuyabilityTool::Refresh() {
    // MatchScene appends, so the old list has to go first.
    substitutions.Clear();
    // A scene without bricks counts as buyable too. The other branch calls off a continuation that
    // is still waiting when a later change brings in a brick without a match.
    if (GetMatcher().MatchScene(GetSceneControl()->GetScene(), substitutions))
        continuation.Start(0);
    else
        continuation.Stop();
    Parts parts;
    for (const BrickMatcher::Substitutions& each : substitutions)
        parts.Append(each.brick->GetParts());
    SetPickLists(parts);
}

PickTool::Bricks BuyabilityTool::GetNonBuyableBricks() const {
    Bricks bricks;
    for (const BrickMatcher::Substitutions& each : substitutions)
        bricks.PushBack(each.brick);
    return bricks;
}

// Not OnPartsDescriptionChanged: in editions with free colours a new look keeps its entry, and nobody is told.
void BuyabilityTool::OnBricksChanged() {
    if (!isWorking)
        return;
    // Copied before Refresh clears substitutions. If the list was A and B and is now B and C, then
    // A is faded, C is made solid, and B keeps its record.
    const Bricks before = GetNonBuyableBricks();
    Refresh();
    const Bricks now = GetNonBuyableBricks();
    ShowAs(SceneRenderer::Look::Faded, before, now);
    ShowAs(SceneRenderer::Look::Solid, now, before);
}

void BuyabilityTool::ShowAs(SceneRenderer::Look look, const Bricks& bricks, const Bricks& exceptions) const {
    std::unordered_set<const Brick*> leftOut;
    for (const RefPointer<Brick>& brick : exceptions)
        leftOut.insert(brick.Get());
    for (const RefPointer<Brick>& brick : bricks)
        if (!leftOut.contains(brick.Get()))
            GetSceneControl()->GetRenderer().RebuildBrickRecord(*brick, look);
}

void BuyabilityTool::OnMouseClicked(Control& sender, const Vector2&, int button) {
    if (!isWorking || button != LeftButton)
        return;
    if (&sender == controls.autoSubstituteButton.Get()) {
        SubstituteAll();
    } else if (&sender == controls.removeAllButton.Get()) {
        GetSceneControl()->GetEdits().RemoveBricks(GetNonBuyableBricks());
    } else if (&sender == controls.stopButton.Get() || &sender == controls.resetButton.Get()) {
        // Set before Leave, because OnDetached reads it to choose how the group ends.
        revertsOnLeave = &sender == controls.resetButton.Get();
        Leave();
    }
}

void BuyabilityTool::OnSliderControlValueChanged(SliderControl&, float newValue, float) {
    // While the tool isn't working the value just stays in the slider, and OnAttached reads it
    // from there.
    if (isWorking)
        GetSceneControl()->GetRenderer().SetSecondListOpacity(newValue);
}

void BuyabilityTool::SubstituteAll() {
    Bricks swapped, removed;
    BasicArray<const BrickPalette::Brick*> looks;
    // Both edits can change substitutions through OnBricksChanged, so the lists are complete
    // before the first edit. The nth of looks belongs to the nth of swapped: a brick with
    // candidates X and Y goes to swapped and X to looks, while one without candidates goes to
    // removed alone.
    for (const auto& [brick, candidates] : substitutions) {
        (candidates.IsEmpty() ? removed : swapped).PushBack(brick);
        if (!candidates.IsEmpty())
            looks.PushBack(candidates.Front().Get());
    }
    BrickConnectSceneControl& control = *GetSceneControl();
    const SceneUpdate update(&control.GetScene());
    control.GetEdits().ApplyPaletteBrickLooks(swapped, looks);
    control.GetEdits().RemoveBricks(removed);
}

void BuyabilityTool::Continue() {
    // Keeps the tool alive to the end of this method, even if the command or Leave drops the last
    // other reference.
    const RefPointer<BuyabilityTool> kept(this);
    if (const RefPointer<Command> command = continueCommand) {
        // OnAttached has disabled the command, so it is enabled before it is done. The group in
        // the history is still open at this point.
        command->SetEnable(true);
        command->Do();
    }
    Leave();
}

void BuyabilityTool::Leave() {
    // The command may have changed the tool already, and then there is nothing left to leave.
    if (IsAttached())
        GetSceneControl()->GetSceneManager().SetCurrentTool(nullptr);
}
}
