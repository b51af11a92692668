#pragma once
#include "Foundation/Notifier.h"
#include "Foundation/RefPointer.h"
#include <cstdint>

namespace PLOQ {
class UndoManager;

// The way back from one edit. It takes it by making the opposite edit, which records its own way back as every edit
// does: so no action knows whether it undoes or redoes.
class UndoAction : public virtual Object {
public:
    virtual void Perform() = 0;
};

class UndoManagerObserver : public Observer<UndoManager, UndoManagerObserver> {
public:
    virtual void OnCanUndoChanged(bool) {}
    virtual void OnCanRedoChanged(bool) {}
    virtual void OnAtSavedStepChanged(bool) {}
};

// The history of edits, without a limit. It knows nothing of scenes.
//
//     undoManager->BeginGroup();
//     ... edits, each of which calls Add ...
//     undoManager->EndGroup();
//     undoManager->Undo();    // takes all of them back
//
// An open group has a history of its own: Undo, Redo and Remove reach only what was added to it.
class UndoManager : public Notifier<UndoManagerObserver> {
public:
    UndoManager();
    ~UndoManager() override;

    // After a new edit nothing can be redone any more.
    void Add(UndoAction* action);
    // Withdraws the action of a gesture that came to nothing, without performing it. What could be redone before the
    // gesture can be redone again.
    void Remove(UndoAction* action);
    void Clear();

    bool CanUndo() const { return !GetHistoryInUse().undo.IsEmpty(); }
    bool CanRedo() const { return !GetHistoryInUse().redo.IsEmpty(); }
    void Undo();
    void Redo();

    // Whether undo and redo have led back to where the model was when it was saved, or cleared. Once an edit has taken
    // the place of that step, nothing leads there.
    bool IsAtSavedStep() const { return present == saved; }
    void MarkSaved();

    // Groups nest. An empty one leaves no trace; one that is reverted is undone at once, and can be redone. Clear
    // closes them all, and an end that comes after that does nothing.
    enum class Ending { Keep, Revert };
    void BeginGroup();
    void EndGroup(Ending ending = Ending::Keep);

private:
    class GroupUndoAction;
    // A number for each state that the model has been in: the way back from an edit is another action each time that it
    // is undone and redone, but it leads to the same state.
    using State = std::uint64_t;
    struct Step {
        RefPointer<UndoAction> action;
        State goal;
    };
    using Steps = BasicArray<Step>;
    enum class Mode { Recording, Undoing, Redoing };
    struct History {
        Steps undo, redo; // the newest is the last
        // What could be redone before the newest step was recorded. Only while `redo` is empty.
        Steps dropped;
        Mode mode = Mode::Recording;
    };

    const History& GetHistoryInUse() const;
    void Push(UndoAction* action, State goal);
    // When the newest step may have gone without a trace. If it has left one, `dropped` is empty.
    static void BringRedoBack(History& history);
    void PerformNewest(Steps History::* steps, Mode mode);
    // False when it was empty.
    bool CloseGroup();
    void TellChanges();

    // The manager's own, then those of the open groups.
    BasicArray<History> histories;
    State present = 0, saved = 0, newest = 0;
    int performing = 0;
    bool toldCanUndo = false, toldCanRedo = false, toldAtSavedStep = true;
};
}
