#pragma once
#include "Foundation/RefPointer.h"
#include <functional>

namespace PLOQ {
class UndoAction;
class UndoManager;

// Stands in the history while a tool is in the middle of a gesture, so that undo gives the gesture up before it touches
// the model. A member of the tool, which withdraws it before it records what has come of the gesture.
class GestureRecord {
public:
    GestureRecord();
    ~GestureRecord();

    // `giveUp` leads back to where the gesture began. What it records can be redone.
    void Open(UndoManager& undoManager, std::function<void()> giveUp);
    // Nothing when it isn't open.
    void Withdraw();

private:
    RefPointer<UndoManager> history;
    RefPointer<UndoAction> action;
};
}
