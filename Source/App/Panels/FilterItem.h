/*
 * Joins a row that can be toggled to the filter it offers.
 */
#pragma once
#include "Catalogue/BrickFilter.h"
#include "UI/StretchableToggleControl.h"

namespace PLOQ {
// A row of a FilterControl, which alone toggles it.
class FilterItem : public StretchableToggleControl {
public:
    FilterItem(ControlManager& controlManager, const RefPointer<BrickFilter>& offered)
        : StretchableToggleControl(controlManager), filter(offered) {}

    const RefPointer<BrickFilter>& GetFilter() const { return filter; }

    // Goes past the toggle class straight to ButtonControl, so a click leaves the mark alone and
    // FilterControl's handler sets it.
    void MouseClicked(const Vector2& point, int button) override { ButtonControl::MouseClicked(point, button); }

private:
    const RefPointer<BrickFilter> filter;
};
}
