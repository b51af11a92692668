#pragma once
#include "UI/Control.h"

namespace PLOQ {
// Lays out the controls of a list. Unlike other parents it keeps them alive.
class LayoutControl : public Control {
public:
    const BasicArray<RefPointer<Control>>& GetControls() const { return items; }
    unsigned GetNumberOfControls() const { return items.Size(); }
    // Both take it out of the tree, unless it has found another parent.
    void RemoveControl(Control& control);
    void RemoveControls();

    virtual void Layout() = 0;

protected:
    using Control::Control;

    // Called for each control that has left the list.
    virtual void Dismiss(Control& control);

    BasicArray<RefPointer<Control>> items;
};
}
