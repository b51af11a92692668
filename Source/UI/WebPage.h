#pragma once
#include <memory>
#include <string>

namespace PLOQ {
// What a web page tells the control that shows it, always on the main thread.
class WebPageObserver {
public:
    virtual ~WebPageObserver() = default;
    // The page, or a frame in it, is about to go to `url`; false forbids it. The engine waits for the answer in the
    // middle of its work: open no box or dialog here. All other calls come out of the event loop and may do anything.
    virtual bool CanNavigate(const std::u16string& /*url*/) { return true; }
    // The user chose a link that names a command, such as "QMZCommand:Open?Name=House". The text is that of the page,
    // letter for letter. Any page can hold one: `pageURL` tells which does. Links in frames never arrive.
    virtual void CommandChosen(const std::u16string& /*link*/, const std::u16string& /*pageURL*/) {}
    virtual void LoadFinished() {}
    // There is no such page, nobody answers, or the process that shows it has died.
    virtual void LoadFailed() {}
    // The page looks different: draw it again.
    virtual void PictureChanged() {}
};

// Rows from the top. A pixel has 4 bytes: blue, green, red, and one without meaning.
struct WebPicture {
    const void* pixels = nullptr; // null before there is one
    int width = 0, height = 0;
};

enum class WebCursor { Arrow, Hand, Text, Busy };

// A web page that is on no screen: it gives its picture and takes what mouse and keyboard do. Positions are pixels from
// its top left corner; buttons and modifiers have the numbers of the program's own MouseButton and ModifierBit.
//
// The engine's library knows nothing else of the program, so only numbers and standard strings pass here.
//
// Main thread only. It may be destroyed at any time, also by its observer.
class WebPage {
public:
    // The first call starts the engine, which takes about 0.15 s. Null when it isn't installed; stderr says so once.
    static std::unique_ptr<WebPage> Create(WebPageObserver& observer);
    virtual ~WebPage() = default;

    virtual void LoadURL(const std::u16string& url) = 0;
    // Shows `html` itself, up to 2 MB. What it names relatively, such as pictures, is looked for beside `baseURL`.
    virtual void LoadText(const std::u16string& html, const std::u16string& baseURL) = 0;
    virtual void Refresh() = 0;
    virtual void Stop() = 0;
    // False when there is nothing to go back or forward to.
    virtual bool GoBack() = 0;
    virtual bool GoForward() = 0;
    // The address of the page that is shown. For a given text, its `baseURL`.
    virtual std::u16string GetURL() const = 0;

    // Where the page seems to be on the screen. The position only matters to lists and boxes that the page opens.
    virtual void SetPlace(int screenX, int screenY, int width, int height) = 0;
    // Until it is shown, and when it is no longer, a page paints nothing.
    virtual void SetShown(bool isShown) = 0;
    // Valid until the next call.
    virtual WebPicture GetPicture() = 0;
    // What the mouse looks like over the page. The answer to a movement comes a little later: ask at every tick.
    virtual WebCursor GetCursor() const = 0;

    virtual void MouseMoved(int x, int y) = 0;
    virtual void MouseLeft() = 0;
    // The second press of a double click comes here, too.
    virtual void MouseButtonDown(int x, int y, int button) = 0;
    virtual void MouseButtonUp(int x, int y, int button) = 0;
    // In notches, positive away from the user.
    virtual void MouseWheel(int x, int y, float delta) = 0;
    virtual void SetFocus(bool hasFocus) = 0;
    // `key` is the number of a Qt::Key. Keys that write may be told here as well, but what counts is their Char.
    virtual void KeyDown(int key, int modifiers, bool isRepeated) = 0;
    virtual void KeyUp(int key, int modifiers) = 0;
    // One UTF-16 unit.
    virtual void Char(char16_t character, int modifiers, bool isRepeated) = 0;
};
}
