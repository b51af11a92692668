#pragma once
#include "Platform/Window.h"
#include "UI/EditingKeys.h"
#include "UI/RenderControl.h"
#include "UI/WebPage.h"

namespace PLOQ {
class WebBrowserControl;

//     observer->SetSubject(browser);
class WebBrowserControlObserver : public Observer<WebBrowserControl, WebBrowserControlObserver> {
public:
    // False forbids it. Links to commands ("QMZCommand:...") come here too, but only from the program's own pages; they
    // may open dialogs. For any other address the engine waits for the answer, and no loop may run.
    virtual bool OnBeforeNavigate(const String& url) = 0;
    virtual void OnNavigateError() {}
};

// Shows a web page as a picture, so that other controls may lie above it and it fades like them.
//
//     RefPointer<WebBrowserControl> browser(new WebBrowserControl(manager));
//     if (!browser->CreateBrowserWindow()) ...
//     browser->Create({.parent = panel, .rectangle = {0, 0, 600, 400}});
//     browser->LoadURL("http://example.org/");
class WebBrowserControl : public RenderControl, public Notifier<WebBrowserControlObserver>, private WebPageObserver {
public:
    explicit WebBrowserControl(ControlManager& controlManager);
    ~WebBrowserControl() override;

    // False when the engine isn't installed. The control then only keeps its address, and says that it can't show it.
    bool CreateBrowserWindow();

    // Goes to an address that begins with "http:" or "file:". Anything else, "https:" too, is the native name of a file
    // whose text is shown as a page.
    void LoadURL(const String& url);
    // What was last given here or to LoadURL, wherever the user has gone since.
    const String& GetCurrentURL() const { return currentURL; }
    void SetCurrentURL(const String& url) { currentURL = url; }
    void Refresh();
    // False when there is nowhere to go.
    bool GoBack();
    bool GoForward();

    // Once there are filters, an address must begin like one of them, in any letter case. End a host's name with "/",
    // or longer names get through.
    void AddURLFilter(const String& prefix) { filters.PushBack(prefix); }
    // Asks the filters, then the observers until one refuses.
    bool IsURLAllowed(const String& url);

    bool HitTest(const Vector2&) override { return true; }
    void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
    void Shown() override;
    void Hidden() override;
    void MouseEntered(const Vector2& point) override;
    void MouseLeft(const Vector2& point) override;
    void MouseMoved(const Vector2& point) override;
    void MousePressed(const Vector2& point, int button) override;
    void MouseReleased(const Vector2& point, int button) override;
    void MouseWheel(int axis, float delta) override;
    void KeyboardFocusGained(FocusReason reason, Control* previous, int modifiers) override;
    void KeyboardFocusLost(Control* next) override;
    void KeyPressed(Key key, int modifiers, bool repeated) override;
    void KeyReleased(Key key, int modifiers) override;
    void Char(char16_t character, int modifiers, bool repeated) override;
    void Draw(ControlDrawContext& context) override;
    void OnFinalRelease() override;

    // The observers of both its subjects join here.
    using Control::AddObserver;
    using Control::RemoveObserver;
    using Notifier<WebBrowserControlObserver>::AddObserver;
    using Notifier<WebBrowserControlObserver>::RemoveObserver;

private:
    // Asks the page for its cursor while the mouse is over it.
    class CursorFollower : public UpdateObserver {
    public:
        explicit CursorFollower(WebBrowserControl& owner) : browser(owner) {}
        void Update() override;

    private:
        WebBrowserControl& browser;
    };

    bool CanNavigate(const std::u16string& url) override;
    void CommandChosen(const std::u16string& link, const std::u16string& pageURL) override;
    void LoadFailed() override;
    void PictureChanged() override;

    bool IsListening() const { return page && IsEffectivelyEnabled(); }
    void LoadFile(const String& nativeName);
    void SayUnavailable();
    void PlacePage();
    void TakePicture();

    std::unique_ptr<WebPage> page; // null without the engine
    String currentURL;
    BasicArray<String> filters;
    BasicArray<RefPointer<Texture>> strips; // of the picture, from the top; only those that change are sent again
    Vector2 pictureSize;
    bool isPictureOld = false;
    CursorFollower cursorFollower{*this};
    EditingKeyKeeper keyKeeper;
};
}
