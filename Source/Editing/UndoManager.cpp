#include "Editing/UndoManager.h"

namespace PLOQ {
class UndoManager::GroupUndoAction : public UndoAction {
public:
    GroupUndoAction(UndoManager& owner, Steps recorded) : manager(owner), children(std::move(recorded)) {}

    // The opposites of the children become a group again.
    void Perform() override {
        manager.histories.PushBack({});
        for (unsigned i = children.Size(); i-- > 0;)
            children[i].action->Perform();
        manager.CloseGroup();
    }

private:
    UndoManager& manager;
    const Steps children;
};

UndoManager::UndoManager() {
    histories.PushBack({});
}

UndoManager::~UndoManager() = default;

const UndoManager::History& UndoManager::GetHistoryInUse() const {
    // A group that is being performed collects its opposites in a history above. Whoever hears of its edits and asks
    // must not be answered from that one: they would never be told that the answer has changed back.
    for (const History& history : histories)
        if (history.mode != Mode::Recording)
            return history;
    return histories.Back();
}

void UndoManager::Push(UndoAction* action, State goal) {
    History& history = histories.Back();
    history.dropped = history.mode == Mode::Recording ? std::exchange(history.redo, {}) : Steps();
    (history.mode == Mode::Undoing ? history.redo : history.undo).PushBack({action, goal});
    present = ++newest;
}

void UndoManager::BringRedoBack(History& history) {
    if (!history.dropped.IsEmpty())
        history.redo = std::exchange(history.dropped, {});
}

void UndoManager::Add(UndoAction* action) {
    Push(action, present);
    TellChanges();
}

void UndoManager::Remove(UndoAction* action) {
    const RefPointer<UndoAction> kept(action);
    History& history = histories.Back();
    for (Steps* steps : {&history.undo, &history.redo}) {
        const auto place =
            std::find_if(steps->begin(), steps->end(), [&](const Step& each) { return each.action == kept; });
        if (place == steps->end())
            continue;
        // It has changed nothing, so the state after it is the one before it.
        if (steps == &history.undo && place + 1 != steps->end()) {
            (place + 1)->goal = place->goal;
        } else if (steps == &history.undo) {
            present = place->goal;
            BringRedoBack(history);
        }
        steps->Erase(place);
    }
    TellChanges();
}

void UndoManager::Clear() {
    // Actions may look at the manager as they go.
    const BasicArray<History> dropped = std::exchange(histories, {History()});
    saved = present = ++newest;
    toldCanUndo = toldCanRedo = false;
    toldAtSavedStep = true;
    Notify(&UndoManagerObserver::OnCanUndoChanged, false);
    Notify(&UndoManagerObserver::OnCanRedoChanged, false);
    Notify(&UndoManagerObserver::OnAtSavedStepChanged, true);
}

void UndoManager::Undo() {
    PerformNewest(&History::undo, Mode::Undoing);
}

void UndoManager::Redo() {
    PerformNewest(&History::redo, Mode::Redoing);
}

void UndoManager::PerformNewest(Steps History::* steps, Mode mode) {
    const unsigned level = histories.Size() - 1;
    Steps& stack = histories[level].*steps;
    if (stack.IsEmpty())
        return;
    const Step step = stack.Back();
    stack.PopBack();

    const Mode former = std::exchange(histories[level].mode, mode);
    ++performing;
    step.action->Perform();
    --performing;
    // Whoever heard of the edit may have closed the group, or cleared the history.
    if (level < histories.Size() && histories[level].mode == mode) {
        histories[level].mode = former;
        present = step.goal;
        if (mode == Mode::Undoing)
            BringRedoBack(histories[level]); // it may have been a gesture
    }
    TellChanges();
}

void UndoManager::MarkSaved() {
    saved = present;
    TellChanges();
}

void UndoManager::BeginGroup() {
    histories.PushBack({});
    TellChanges();
}

bool UndoManager::CloseGroup() {
    if (histories.Size() == 1)
        return false;
    Steps children = std::move(histories.Back().undo);
    histories.PopBack();
    if (children.IsEmpty())
        return false;
    const State goal = children.Front().goal;
    Push(new GroupUndoAction(*this, std::move(children)), goal);
    return true;
}

void UndoManager::EndGroup(Ending ending) {
    if (CloseGroup() && ending == Ending::Revert)
        Undo();
    TellChanges();
}

void UndoManager::TellChanges() {
    if (performing > 0)
        return;
    if (const bool canUndo = CanUndo(); std::exchange(toldCanUndo, canUndo) != canUndo)
        Notify(&UndoManagerObserver::OnCanUndoChanged, canUndo);
    if (const bool canRedo = CanRedo(); std::exchange(toldCanRedo, canRedo) != canRedo)
        Notify(&UndoManagerObserver::OnCanRedoChanged, canRedo);
    if (const bool isAtSavedStep = IsAtSavedStep(); std::exchange(toldAtSavedStep, isAtSavedStep) != isAtSavedStep)
        Notify(&UndoManagerObserver::OnAtSavedStepChanged, isAtSavedStep);
}
}
