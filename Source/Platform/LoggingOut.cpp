#include "Platform/LoggingOut.h"
#include "Platform/EventGuard.h"
#include <QGuiApplication>
#include <QSessionManager>
#include <QSocketNotifier>
#include <QStyleHints>
#include <QTimer>
#include <csignal>
#include <dlfcn.h>
#include <sys/socket.h>

namespace PLOQ {
// The manager goes as soon as it has told everybody to end. Its library would then end the process, in the middle of
// our own end. Qt has loaded that library, and we need nothing else of it.
static void SurviveManager() {
    using Handler = void (*)(void* connection);
    void* const library = dlopen("libICE.so.6", RTLD_LAZY | RTLD_NOLOAD);
    if (!library)
        return;
    if (void* const setter = dlsym(library, "IceSetIOErrorHandler"))
        reinterpret_cast<Handler (*)(Handler)>(setter)([](void*) {});
    // At the very end Qt takes leave of a manager that may not be there any more.
    std::signal(SIGPIPE, SIG_IGN);
}

LoggingOut::LoggingOut(Application& asked) : application(asked) {
    SurviveManager();
    connect(qGuiApp, &QGuiApplication::commitDataRequest, this,
            [this](QSessionManager& manager) { GuardEvent([&] { OnAsked(manager); }); });
    qGuiApp->installEventFilter(this);
}

void LoggingOut::OnAsked(QSessionManager& manager) {
    // Where nobody may talk, nobody may object either. Many managers ask so once more when all have agreed, and then
    // the answer from before still holds. Without one, the user is asked when the manager tells us to end.
    if (!application.HasUnsavedWork() || !manager.allowsInteraction())
        return;
    hasAgreed = application.CanQuit();
    endOfAnswer.setRemainingTime(QGuiApplication::styleHints()->mouseDoubleClickInterval());
    if (!hasAgreed)
        manager.cancel();
}

bool LoggingOut::eventFilter(QObject* receiver, QEvent* event) {
    bool isDone = false;
    GuardEvent([&] { isDone = HandleEvent(*receiver, *event); });
    return isDone;
}

// True when Qt has nothing more to do.
bool LoggingOut::HandleEvent(QObject& receiver, const QEvent& event) {
    switch (event.type()) {
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
        // Qt doesn't tell when another program has cancelled. But then the user goes on working. The second press of a
        // double click on the answer is no work yet.
        hasAgreed = hasAgreed && !endOfAnswer.hasExpired();
        return false;
    case QEvent::SockAct: return KeepWaiting(receiver);
    case QEvent::Quit:
        // Qt would press the close button of every window, and a modal one ignores that.
        if (&receiver == qGuiApp)
            End();
        return &receiver == qGuiApp;
    default: return false;
    }
}

// The manager's next question or order is left unread while there is work to lose and a box keeps us from asking about
// it: the answer must be given at once, and the box can't be closed from within.
bool LoggingOut::KeepWaiting(QObject& notifier) {
    constexpr int pauseMs = 100;
    // Qt has no public name for the line to the manager.
    if (!notifier.parent() || !notifier.parent()->inherits("QSmSocketReceiver"))
        return false;
    auto& line = static_cast<QSocketNotifier&>(notifier);
    char next;
    if (recv(static_cast<int>(line.socket()), &next, 1, MSG_PEEK | MSG_DONTWAIT) == 0) {
        // The manager has gone. Qt hears of it this once, or it would do so without end.
        line.setEnabled(false);
        return false;
    }
    if (application.CanAskUser() || !application.HasUnsavedWork())
        return false;
    line.setEnabled(false);
    QTimer::singleShot(pauseMs, &line, [&line] { line.setEnabled(true); });
    return true;
}

void LoggingOut::End() {
    if (!hasAgreed) {
        application.RequestQuit();
        return;
    }
    application.OnQuit();
    application.Quit(true);
}
}
