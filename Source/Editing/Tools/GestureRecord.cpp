/*
 * Keeps at most one action per record in the undo history, which gives the gesture up when
 * performed; opening again or destroying the record takes it out.
 */
#include "Editing/Tools/GestureRecord.h"
#include "Editing/UndoManager.h"

namespace PLOQ {
namespace {
class UndoGesture : public UndoAction {
public:
    explicit UndoGesture(std::function<void()> function) : giveUp(std::move(function)) {}
    void Perform() override { giveUp(); }

private:
    const std::function<void()> giveUp;
};
}

GestureRecord::GestureRecord() = default;

GestureRecord::~GestureRecord() {
    Withdraw();
}

void GestureRecord::Open(UndoManager& undoManager, std::function<void()> giveUp) {
    Withdraw();
    history = &undoManager;
    action = new UndoGesture(std::move(giveUp));
    undoManager.Add(action.Get());
}

void GestureRecord::Withdraw() {
    // Both members are emptied before Remove runs, so a repeated call finds no action and does
    // nothing.
    if (const RefPointer<UndoAction> withdrawn = std::exchange(action, nullptr))
        std::exchange(history, nullptr)->Remove(withdrawn.Get());
}
}
