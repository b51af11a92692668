#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include <QDeadlineTimer>
#include <QObject>

class QSessionManager;

namespace PLOQ {
class Application;

// While it exists, the desktop's session manager doesn't end the session over unsaved work. The manager first asks all
// programs whether it may, and only when all have agreed tells them to end. So the user is asked at the first, as soon
// as that is possible, and the program ends at the second.
class LoggingOut : public QObject {
public:
    explicit LoggingOut(Application& asked);

private:
    void OnAsked(QSessionManager& manager);
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool HandleEvent(QObject& receiver, const QEvent& event);
    bool KeepWaiting(QObject& notifier);
    void End();

    Application& application;
    bool hasAgreed = false;
    QDeadlineTimer endOfAnswer; // until then a press may still belong to it
};
}
