#pragma once
#include "UI/ContainerControl.h"

namespace PLOQ {
// A scrolling container with the program's bars: a thumb along the right and the bottom edge, and no arrows.
class ScrollContainerControl : public ContainerControl {
public:
    using ContainerControl::ContainerControl;

    // False without the atlas.
    [[nodiscard]] bool CreateBars();
};
}
