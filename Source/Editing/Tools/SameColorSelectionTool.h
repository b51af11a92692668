#pragma once
#include "Editing/Tools/SelectionFilters.h"
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// A click selects all parts whose bodies have that material.
class SameColorSelectionTool : public SelectionTool {
public:
    explicit SameColorSelectionTool(ClickStickTool& carrier)
        : SelectionTool(carrier, CursorId::SelectSameColor, {IncludeSceneOnlyFilter, IncludeMaterialOnlyFilter}) {}
};
}
