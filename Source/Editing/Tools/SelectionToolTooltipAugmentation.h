#pragma once
#include "UI/StandardTextTooltipAugmentation.h"

namespace PLOQ {
class BrickDatabase;
class PrimitiveElement;

// Tells a developer all about the brick under the mouse, while the preferences "DeveloperMode" and "BRICKTOOLTIP" are
// both on.
class SelectionToolTooltipAugmentation : public StandardTextTooltipAugmentation {
public:
    // Null takes the tooltip away.
    void Describe(const PrimitiveElement* element, const BrickDatabase& database);

    bool CreateTooltip(Tooltip& tooltip) override;
};
}
