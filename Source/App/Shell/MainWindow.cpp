/*
 * Opens the program's window at its remembered size and turns its closing into a request to quit.
 * Open fits the stored size into the room on the desktop, OnResized follows the size while the
 * window is neither maximised nor full screen, and RememberSize stores it. A close is always
 * refused at first; only the window's destruction ends the application.
 */
#include "App/Shell/MainWindow.h"
#include "Foundation/ValueText.h"
#include "Platform/Application.h"
#include "Platform/Desktop.h"
#include "Settings/Preferences.h"

namespace PLOQ {
static constexpr int SamplesPerPixel = 4;
static const char* const SizePreference = "WindowSize";
static const char* const MaximizedPreference = "WindowMaximized";

MainWindow::MainWindow(unsigned compatibilityLevel) : OpenGLWindow(compatibilityLevel, SamplesPerPixel) {}

bool MainWindow::Open() {
    if (!Desktop::Connect())
        return false;
    const Rect room = Desktop::GetRoomForWindows();
    const auto fit = [&](const Vector2& size) {
        return Vector2(Min(size.x, room.Width()), Min(size.y, room.Height()));
    };
    WindowDescription wanted;
    wanted.title = Application::Get()->GetName();
    wanted.position = {room.x0, room.y0};
    wanted.minimumSize = fit({1024, 700});
    wanted.size = fit({1280, 800});
    // A stored 800 by 600 is raised to the minimum of 1024 by 700. In a room of 1000 by 650 the
    // minimum has already been cut to that, so the result still fits.
    if (Vector2 last; Preferences::Instance()->GetVector2(SizePreference, last))
        wanted.size = fit({Max(last.x, wanted.minimumSize.x), Max(last.y, wanted.minimumSize.y)});
    wanted.icon = 1;
    wanted.hidden = true;
    // Set here because a window that starts maximised may never report a size of its own, and
    // RememberSize would have none to store.
    ownSize = wanted.size;
    if (!SetDescription(wanted))
        return false;
    if (Preferences::Instance()->GetBoolOr(MaximizedPreference, false))
        Maximize();
    return true;
}

void MainWindow::RememberSize() const {
    Preferences::Instance()->SetString(SizePreference, ToText(ownSize));
    Preferences::Instance()->SetBool(MaximizedPreference, IsMaximized());
}

void MainWindow::OnResized(const Vector2& windowSize, const Vector2& clientSize) {
    // The desktop may tell the new size before it tells that the window is maximised.
    const Rect room = Desktop::GetRoomForWindows();
    const bool fillsRoom = windowSize.x >= room.Width() && windowSize.y >= room.Height();
    if (!fillsRoom && !IsMaximized() && !GetDescription().fullScreen)
        ownSize = windowSize;
    OpenGLWindow::OnResized(windowSize, clientSize);
}

bool MainWindow::OnCloseQuery() {
    // The window stays until the program has let go of what is drawn in it.
    if (OpenGLWindow::OnCloseQuery())
        Application::Get()->RequestQuit();
    return false;
}

void MainWindow::OnDestroyed() {
    OpenGLWindow::OnDestroyed();
    Application::Get()->Quit(true);
}
}
