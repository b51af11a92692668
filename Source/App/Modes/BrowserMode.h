#pragma once
#include "App/Modes/Mode.h"
#include "App/Panels/LocalPages.h"

namespace PLOQ {
class ModeSwitch;

// The page that tells the first steps. Closing it, by its command, by Escape or by a link "QMZCommand:close", leads
// back to the mode before. It shows local pages only.
class BrowserMode : public Mode, private WebBrowserControlObserver, private ControlObserver {
public:
    BrowserMode(const Workspace& shared, ModeSwitch& modeSwitch);

    bool Create() override;
    void Enter() override;
    void Leave() override {}
    void OnFinalRelease() override;

private:
    bool OnBeforeNavigate(const String& url) override;
    void OnKeyPressed(Control& sender, Key key, int modifiers, bool repeated) override;

    ModeSwitch& modes;
    RefPointer<WebBrowserControl> page;
    RefPointer<QMZWebBrowserErrorHandler> errorHandler; // null until the page is first shown, which loads its engine
};
}
