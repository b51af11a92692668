#pragma once
#include "Editing/Tools/SelectionFilters.h"
#include "Editing/Tools/SelectionTool.h"

namespace PLOQ {
// A click selects all that hangs together with the part, by joints too.
class ConnectedSelectionTool : public SelectionTool {
public:
    explicit ConnectedSelectionTool(ClickStickTool& carrier)
        : SelectionTool(carrier, CursorId::SelectConnected, {IncludeModelOnlyFilter}) {}
};
}
