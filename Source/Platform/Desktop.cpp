#include "Platform/Desktop.h"
#include "Platform/KeyboardExtension.h"
#include <QApplication>
#include <QScreen>
#include <clocale>
#include <cstdio>
#include <memory>
#include <xcb/xcb.h>

namespace PLOQ {
using DisplayConnection = std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)>;

static void ChooseSettings() {
    // Wayland tells nobody where the mouse is. The other two are for tests without a display.
    const QByteArray platform = qgetenv("QT_QPA_PLATFORM");
    if (!platform.startsWith("xcb") && !platform.startsWith("offscreen") && !platform.startsWith("minimal"))
        qputenv("QT_QPA_PLATFORM", "xcb");
    // Only this sound backend plays MP3.
    if (!qEnvironmentVariableIsSet("QT_MEDIA_BACKEND"))
        qputenv("QT_MEDIA_BACKEND", "ffmpeg");
    // One unit is one pixel, also on a desktop that tells its programs to scale.
    qputenv("QT_ENABLE_HIGHDPI_SCALING", "0");
    qunsetenv("QT_SCREEN_SCALE_FACTORS");
    qunsetenv("QT_SCALE_FACTOR");
    // Other windows inside ours must not turn everything around them into native windows too.
    QCoreApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
}

bool Desktop::Connect() {
    static const bool isConnected = [] {
        ChooseSettings();
        // Qt ends the process when it can't reach its display, so ask first. And keep the line until Qt has its own: a
        // bare X server starts anew when its last client leaves, and whoever comes just then gets no OpenGL.
        const bool usesX = qEnvironmentVariable("QT_QPA_PLATFORM").startsWith("xcb");
        const DisplayConnection display(usesX ? xcb_connect(nullptr, nullptr) : nullptr, &xcb_disconnect);
        if (usesX && xcb_connection_has_error(display.get())) {
            std::fputs("There is no display to open a window on. Is DISPLAY set?\n", stderr);
            return false;
        }
        // Qt keeps both references, and both must outlive it.
        static int count = 1;
        static char name[] = "QMZ";
        static char* arguments[] = {name, nullptr};
        new QApplication(count, arguments);
        QApplication::setQuitOnLastWindowClosed(false);
        KeyboardExtension::RepeatWithoutReleases();
        // Qt has just taken the user's locale, with its decimal commas.
        std::setlocale(LC_NUMERIC, "C");
        return true;
    }();
    return isConnected && IsConnected();
}

bool Desktop::IsConnected() {
    return qApp != nullptr;
}

Rect Desktop::GetRoomForWindows() {
    const QRect room = QGuiApplication::primaryScreen()->availableGeometry();
    return {Vector2(room.x(), room.y()), Vector2(room.width(), room.height())};
}

void Desktop::Disconnect() {
    if (!IsConnected())
        return;
    // Left to the end of the process, Qt would delete them after the data of the thread that they need.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    delete qApp;
}
}
