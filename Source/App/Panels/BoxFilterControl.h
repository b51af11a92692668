#pragma once
#include "App/Panels/FilterItem.h"

namespace PLOQ {
// The row that narrows the palette to one bag. Those of whole editions stand out to the left.
class BoxFilterControl : public FilterItem {
public:
    BoxFilterControl(ControlManager& controlManager, const BrickPalette::Bag& box);

    // As large as the bag's name, and without a parent. False without the atlas.
    [[nodiscard]] bool Create();

private:
    const String label;
};
}
