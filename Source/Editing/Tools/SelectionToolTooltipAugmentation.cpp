/*
 * Holds a description of the hovered element as its text and decides whether a tooltip may appear.
 * Developer mode is checked when the text is set, the preference each time a tooltip is asked for.
 * An empty text means no tooltip.
 */
#include "Editing/Tools/SelectionToolTooltipAugmentation.h"
#include "Editing/DeveloperDisplays.h"
#include "Model/ElementDescription.h"
#include "Settings/Preferences.h"

namespace PLOQ {
void SelectionToolTooltipAugmentation::Describe(const PrimitiveElement* element, const BrickDatabase& database) {
    SetText(element && DeveloperDisplays::IsDeveloperMode() ? DescribeSelectedElement(database, *element) : String());
}

bool SelectionToolTooltipAugmentation::CreateTooltip(Tooltip& tooltip) {
    return Preferences::Instance()->GetBoolOr("BRICKTOOLTIP", false) && !GetText().IsEmpty() &&
           StandardTextTooltipAugmentation::CreateTooltip(tooltip);
}
}
