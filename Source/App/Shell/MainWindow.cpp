#include "App/Shell/MainWindow.h"
#include "Foundation/ValueText.h"
#include "Platform/Application.h"
#include "Settings/Preferences.h"

namespace PLOQ {
static constexpr int SamplesPerPixel = 4;
static const char* const SizePreference = "WindowSize";

MainWindow::MainWindow(unsigned compatibilityLevel) : OpenGLWindow(compatibilityLevel, SamplesPerPixel) {}

bool MainWindow::Open() {
    constexpr float largest = 16384;
    WindowDescription wanted;
    wanted.title = Application::Get()->GetName();
    wanted.minimumSize = {1024, 700};
    wanted.size = {1280, 800};
    if (Vector2 last; Preferences::Instance()->GetVector2(SizePreference, last))
        wanted.size = {std::clamp(last.x, wanted.minimumSize.x, largest),
                       std::clamp(last.y, wanted.minimumSize.y, largest)};
    wanted.icon = 1;
    wanted.hidden = true;
    return SetDescription(wanted);
}

void MainWindow::RememberSize() const {
    Preferences::Instance()->SetString(SizePreference, ToText(GetDescription().size));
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
