/*
 * Finds the Qt window that has an owner's native handle, and climbs its parents to the frame's
 * widget.
 */
#include "Platform/QtWindow.h"
#include <QGuiApplication>
#include <QWidget>
#include <QWindow>

namespace PLOQ {
QWindow* FindQtSurface(const DialogOwner* window) {
    // handle() is tested first because winId() would create a native window where there is none.
    if (const NativeHandle handle = window ? window->GetNativeHandle() : 0)
        for (QWindow* surface : QGuiApplication::allWindows())
            if (surface->handle() && surface->winId() == handle)
                return surface;
    return nullptr;
}

QWidget* FindQtFrame(const DialogOwner* window) {
    QWindow* frame = FindQtSurface(window);
    while (frame && frame->parent())
        frame = frame->parent();
    return frame ? QWidget::find(frame->winId()) : nullptr;
}
}
