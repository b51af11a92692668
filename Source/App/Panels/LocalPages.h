#pragma once
#include "Foundation/Containers.h"
#include "Foundation/Updater.h"
#include "UI/WebBrowserControl.h"

// The pages that come with the program, in "HTML/<language>" beside it. One that the user's language lacks is in
// English.
namespace PLOQ {
// "file:///...", with whatever an address can't hold escaped.
String GetLocalPageURL(const String& page);

// Reads a link "QMZCommand:name?key=value&key=value"; nothing in it is decoded. False, with nothing written, for any
// other address.
bool ParseCommandURL(const String& url, String& command, BasicMap<String, String>& arguments);

// Shows "error.html" in place of a page that fails, with the next update.
class QMZWebBrowserErrorHandler : public WebBrowserControlObserver, public UpdateObserver {
public:
    explicit QMZWebBrowserErrorHandler(WebBrowserControl& browser) { WebBrowserControlObserver::SetSubject(&browser); }

    void OnFinalRelease() override;

private:
    bool OnBeforeNavigate(const String& url) override;
    void OnNavigateError() override;
    void Update() override;

    bool isLoadingErrorPage = false;
};
}
