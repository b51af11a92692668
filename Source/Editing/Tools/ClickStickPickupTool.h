#pragma once
#include "Editing/Tools/PickTool.h"

namespace PLOQ {
class ClickStickTool;

// A pick tool whose drag hands the part, with the selection, to the placing tool; that one comes back here after the
// drop. With Shift it carries copies. With Alt only the dragged part looks for something to connect with.
class ClickStickPickupTool : public PickTool {
public:
    // What dragging a part that isn't selected does to the selection.
    enum class Unselected { Replaces, Joins };

    explicit ClickStickPickupTool(ClickStickTool& carrier, Unselected rule = Unselected::Replaces,
                                  bool newCursorFlag = false);
    ~ClickStickPickupTool() override;

protected:
    void OnPickDragged() override;
    ClickStickTool& GetClickStickTool() const { return *clickStickTool; }

private:
    const RefPointer<ClickStickTool> clickStickTool;
    const Unselected unselected;
};
}
