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
}
