/*
 * Shows a local page within the program and returns to the mode before when a command, a link or
 * Escape asks for it. Enter makes the browser window at its first call and loads the page at every
 * call.
 */
#include "App/Modes/BrowserMode.h"
#include "App/Modes/ModeSwitch.h"
#include "Program/FunctionCommand.h"

namespace PLOQ {
BrowserMode::BrowserMode(const Workspace& shared, ModeSwitch& modeSwitch)
    : Mode(shared, "browserMode", "BrowserModeMenu"), modes(modeSwitch) {}

bool BrowserMode::Create() {
    page = new WebBrowserControl(workspace.controls);
    page->AddURLFilter("file:");
    page->AddURLFilter("QMZCommand:");
    SetSubject(page.Get());
    AddSubject(page.Get());
    Publish("page", *page);
    Publish("close", new FunctionCommand([this] { modes.GoBack(); }));
    return page->Create({.behaviour = TakesMouseInput | TakesKeyboardFocus});
}

void BrowserMode::Enter() {
    // The handler also marks that the window has been made, so this happens once.
    if (!errorHandler) {
        page->CreateBrowserWindow(); // without an engine the page says so itself
        errorHandler = new QMZWebBrowserErrorHandler(*page);
    }
    page->LoadURL(GetLocalPageURL("FirstSteps.html"));
    page->SetKeyboardFocus(true);
}

// True lets the page load. A command link is dealt with here and gets false, even when the command
// is unknown.
bool BrowserMode::OnBeforeNavigate(const String& url) {
    String command;
    BasicMap<String, String> arguments;
    if (!ParseCommandURL(url, command, arguments))
        return true;
    // Going back is right only while this mode is the present one; otherwise it would end another
    // mode.
    if (command.EqualsNoCase("close") && modes.GetMode() == this)
        modes.GoBack();
    return false;
}

void BrowserMode::OnKeyPressed(Control&, Key key, int, bool) {
    if (key == Key::Escape && modes.GetMode() == this)
        modes.GoBack();
}

void BrowserMode::OnFinalRelease() {
    // Both observer bases have this method, so the single override must serve each of them.
    ControlObserver::OnFinalRelease();
    WebBrowserControlObserver::OnFinalRelease();
}
}
