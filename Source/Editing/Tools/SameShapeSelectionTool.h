#pragma once
#include "Editing/Tools/SelectionFilters.h"
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// A click selects all parts of that design.
class SameShapeSelectionTool : public SelectionTool {
public:
    explicit SameShapeSelectionTool(ClickStickTool& carrier)
        : SelectionTool(carrier, CursorId::SelectSameShape, {IncludeSceneOnlyFilter, IncludeDesignOnlyFilter}) {}
};
}
