#pragma once
#include "Editing/Tools/SelectionFilters.h"
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// A click selects all parts of that design whose bodies have that material.
class SameColorAndDesignSelectionTool : public SelectionTool {
public:
    explicit SameColorAndDesignSelectionTool(ClickStickTool& carrier)
        : SelectionTool(carrier, CursorId::SelectSameColorAndShape,
                        {IncludeSceneOnlyFilter, IncludeMaterialOnlyFilter, IncludeDesignOnlyFilter}) {}
};
}
