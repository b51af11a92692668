#pragma once
#include "Foundation/String.h"
#include "Foundation/Vector2.h"

namespace PLOQ {
// What a window should be like, and where it is by now. Positions and sizes are those of the whole window with its
// frame, in screen pixels.
struct WindowDescription {
    String title;
    Vector2 position;
    Vector2 size;
    Vector2 minimumSize; // 0: none
    bool fullScreen = false;
    bool framed = true;
    bool resizable = true;
    int colourDepth = 0; // bits per pixel; 0: that of the screen
    bool hidden = false;
    int icon = 0; // see WindowIcon.h; 0: none
};
}
