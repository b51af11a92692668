#include "Platform/QtWindow.h"
#include <QGuiApplication>
#include <QWidget>
#include <QWindow>
#include <xcb/xcb.h>

namespace PLOQ {
QWindow* FindQtSurface(const DialogOwner* window) {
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

void MoveKeyboardTo(QWindow& window) {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11)
        return window.requestActivate();
    xcb_set_input_focus(x11->connection(), XCB_INPUT_FOCUS_PARENT, static_cast<xcb_window_t>(window.winId()),
                        XCB_CURRENT_TIME);
    xcb_flush(x11->connection());
}
}
