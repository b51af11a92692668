#pragma once
#include "Model/BrickGroup.h"
#include "View/WholeModelControl.h"

namespace PLOQ {
// A thumbnail of a group with all groups below it, as they were soon after the last SetGroup or OnModelEdited.
class BrickGroupControl : public WholeModelControl {
public:
    using WholeModelControl::WholeModelControl;

    // Null for none. It is kept alive. Makes the control interactive.
    void SetGroup(BrickGroup* shown, const Vector2& angles = GetDefaultViewAngles());
    BrickGroup* GetGroup() const { return group.Get(); }

protected:
    void ListNeeds(LazyLoadData& needs) const override;
    bool AddParts(BrickDraw& draw, MaterialSet set) override;

private:
    BasicArray<RefPointer<Part>> CollectParts() const;

    RefPointer<BrickGroup> group;
};
}
