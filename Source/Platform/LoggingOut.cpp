#include "Platform/LoggingOut.h"
#include "Platform/EventGuard.h"
#include <QGuiApplication>
#include <QSessionManager>

namespace PLOQ {
LoggingOut::LoggingOut(Application& asked) : application(asked) {
    connect(qGuiApp, &QGuiApplication::commitDataRequest, this,
            [this](QSessionManager& manager) { GuardEvent([&] { OnAsked(manager); }); });
    qGuiApp->installEventFilter(this);
}

void LoggingOut::OnAsked(QSessionManager& manager) {
    hasAgreed = false;
    // A manager that lets nobody talk takes no objection either. The user is still asked when it tells us to end.
    if (!application.HasUnsavedWork() || !manager.allowsInteraction())
        return;
    hasAgreed = application.CanQuit();
    if (!hasAgreed)
        manager.cancel();
}

bool LoggingOut::eventFilter(QObject* receiver, QEvent* event) {
    // Qt doesn't tell when another program has cancelled. But then the user goes on working.
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress)
        hasAgreed = false;
    // Otherwise Qt presses the close button of every window.
    if (!hasAgreed || receiver != qGuiApp || event->type() != QEvent::Quit)
        return false;
    GuardEvent([this] {
        application.OnQuit();
        application.Quit(true);
    });
    return true;
}
}
