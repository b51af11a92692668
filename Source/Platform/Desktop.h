#pragma once
#include "Foundation/Rect.h"

namespace PLOQ {
// The connection to the desktop. Everything that opens a window asks for it first, on the main thread.
class Desktop {
public:
    // Connects on the first call. False when there is no display; the first such answer says so on stderr.
    [[nodiscard]] static bool Connect();
    static bool IsConnected();
    // What the desktop's own bars leave of the main screen, in pixels. Only when connected.
    static Rect GetRoomForWindows();
    // For good: the last thing that `main` does, when windows, cursors, fonts and sounds have been let go.
    static void Disconnect();
};
}
