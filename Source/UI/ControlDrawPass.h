#pragma once
#include "UI/ControlDrawContext.h"

namespace PLOQ {
class Control;
class ControlManager;

// One frame of a manager's controls: first the buffers that are dirty, the innermost first, then the window. Nothing is
// visited that is hidden or cut away.
class ControlDrawPass {
public:
    ControlDrawPass(ControlManager& controlManager, ControlDrawBuffers& buffers);

    // False when there is nothing to draw on, or a frame is under way already.
    bool Run();

private:
    void UpdateBuffers(Control& control);
    void DrawWithChildren(Control& control);
    template <class Visit> void ForEachChildInSight(Control& control, const Visit& visit);

    ControlManager& manager;
    ControlDrawContext context;
};
}
