#include "Editing/UndoManager.h"

namespace PLOQ {
class UndoManager::GroupUndoAction : public UndoAction {
public:
    GroupUndoAction(UndoManager& owner, Actions recorded) : manager(owner), children(std::move(recorded)) {}

    // The opposites of the children become a group again.
    void Perform() override {
        manager.histories.PushBack({});
        for (unsigned i = children.Size(); i-- > 0;)
            children[i]->Perform();
        manager.CloseGroup();
    }

private:
    UndoManager& manager;
    const Actions children;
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

void UndoManager::Push(UndoAction* action) {
    History& history = histories.Back();
    if (history.mode == Mode::Recording)
        history.redo.Clear();
    (history.mode == Mode::Undoing ? history.redo : history.undo).PushBack(action);
}

void UndoManager::Add(UndoAction* action) {
    Push(action);
    TellChanges();
}

void UndoManager::Remove(UndoAction* action) {
    const RefPointer<UndoAction> kept(action);
    for (Actions* actions : {&histories.Back().undo, &histories.Back().redo})
        if (const auto place = actions->Find(kept); place != actions->end())
            actions->Erase(place);
    TellChanges();
}

void UndoManager::Clear() {
    // Actions may look at the manager as they go.
    const BasicArray<History> dropped = std::exchange(histories, {History()});
    toldCanUndo = toldCanRedo = false;
    Notify(&UndoManagerObserver::OnCanUndoChanged, false);
    Notify(&UndoManagerObserver::OnCanRedoChanged, false);
}

void UndoManager::Undo() {
    PerformNewest(&History::undo, Mode::Undoing);
}

void UndoManager::Redo() {
    PerformNewest(&History::redo, Mode::Redoing);
}

void UndoManager::PerformNewest(Actions History::* actions, Mode mode) {
    const unsigned level = histories.Size() - 1;
    Actions& stack = histories[level].*actions;
    if (stack.IsEmpty())
        return;
    const RefPointer<UndoAction> action = stack.Back();
    stack.PopBack();

    const Mode former = std::exchange(histories[level].mode, mode);
    ++performing;
    action->Perform();
    --performing;
    // Whoever heard of the edit may have closed the group.
    if (level < histories.Size())
        histories[level].mode = former;
    TellChanges();
}

bool UndoManager::HasEdits() const {
    return std::any_of(histories.begin(), histories.end(), [](const History& each) { return !each.undo.IsEmpty(); });
}

void UndoManager::BeginGroup() {
    if (histories.Back().mode == Mode::Recording)
        histories.Back().redo.Clear();
    histories.PushBack({});
    TellChanges();
}

bool UndoManager::CloseGroup() {
    if (histories.Size() == 1)
        return false;
    Actions children = std::move(histories.Back().undo);
    histories.PopBack();
    if (children.IsEmpty())
        return false;
    Push(new GroupUndoAction(*this, std::move(children)));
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
}
}
