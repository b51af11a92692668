/*
 * Swallows user input meant for windows outside the modal one, through an event filter on the
 * whole application. A true result from the filter ends an event before its window sees it.
 * Nothing is remembered between events: each time the window tree tells anew where the receiver
 * belongs.
 */
#include "Platform/ModalFilter.h"
#include "Platform/QtWindow.h"
#include <QCoreApplication>
#include <QEvent>
#include <QWindow>

namespace PLOQ {
static bool ComesFromUser(QEvent::Type type) {
    switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::Enter:
    case QEvent::Leave:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::ShortcutOverride:
    case QEvent::InputMethod:
    case QEvent::FocusIn:
    case QEvent::Close:
    case QEvent::ContextMenu:
    case QEvent::DragEnter:
    case QEvent::Drop: return true;
    default: return false;
    }
}

ModalFilter::ModalFilter(const DialogOwner& modalWindow) : window(modalWindow) {
    qApp->installEventFilter(this);
}

// What the user does arrives at windows; Qt hands it on to the widgets in them.
bool ModalFilter::eventFilter(QObject* receiver, QEvent* event) {
    return receiver->isWindowType() && ComesFromUser(event->type()) && !Dialogs::IsOpen() &&
           !BelongsToModalWindow(static_cast<QWindow&>(*receiver));
}

bool ModalFilter::BelongsToModalWindow(const QWindow& other) const {
    // A menu is a top-level window itself, so climbing its parents wouldn't lead to the frame.
    if (other.type() == Qt::Popup)
        return true;
    const QWindow* frame = &other;
    while (frame->parent())
        frame = frame->parent();
    // With no surface the answer is false, and then only pop-ups get through.
    const QWindow* surface = FindQtSurface(&window);
    return surface && surface->parent() == frame;
}
}
