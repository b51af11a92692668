#pragma once
#include "Model/BrickGroup.h"
#include "View/ModelControl.h"

namespace PLOQ {
// A thumbnail of a group with all groups below it, as they were at its last Draw after SetGroup or ResetGeometry.
class BrickGroupControl : public ModelControl {
public:
    using ModelControl::ModelControl;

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
