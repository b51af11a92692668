#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Platform/Dialogs.h"

class QWidget;
class QWindow;

namespace PLOQ {
// The client area of a window, as Qt knows it. Null for nobody, and for a window that is not on the desktop.
QWindow* FindQtSurface(const DialogOwner* window);
// The frame around it.
QWidget* FindQtFrame(const DialogOwner* window);

// Moves the keyboard between a frame and a window inside it, which must be shown. Qt's own way asks the window manager,
// for which nothing changes, and is ignored when the last event was before the last such move.
void MoveKeyboardTo(QWindow& window);
}
