#pragma once
#include "UI/WebPage.h"
#include <QEvent>
#include <QImage>
#include <QWebEngineView>

class QWebEngineLoadingInfo;

namespace PLOQ {
// The page as Qt WebEngine shows it, in a widget that only believes to be on the screen. What mouse and keyboard do is
// given to that widget directly: on the way through the application, its event filters would take it for something that
// happens to a window of the program.
class EnginePage final : public QObject, public WebPage {
public:
    explicit EnginePage(WebPageObserver& told);
    ~EnginePage() override;

    void LoadURL(const std::u16string& url) override;
    void LoadText(const std::u16string& html, const std::u16string& baseURL) override;
    void Refresh() override { view->reload(); }
    void Stop() override { view->stop(); }
    bool GoBack() override;
    bool GoForward() override;
    std::u16string GetURL() const override;

    void SetPlace(int screenX, int screenY, int width, int height) override;
    void SetShown(bool isShown) override { view->setVisible(isShown); }
    WebPicture GetPicture() override;
    WebCursor GetCursor() const override;

    void MouseMoved(int x, int y) override { SendMouse(QEvent::MouseMove, x, y, Qt::NoButton); }
    void MouseLeft() override;
    void MouseButtonDown(int x, int y, int button) override;
    void MouseButtonUp(int x, int y, int button) override;
    void MouseWheel(int x, int y, float delta) override;
    void SetFocus(bool hasFocus) override;
    void KeyDown(int key, int modifiers, bool isRepeated) override;
    void KeyUp(int key, int modifiers) override;
    void Char(char16_t character, int modifiers, bool isRepeated) override;

private:
    class Page;

    bool eventFilter(QObject* watched, QEvent* event) override;
    void HandleLoad(const QWebEngineLoadingInfo& info);
    void TellPicture();
    // Out of the event loop, unless the page has gone by then.
    template <class Work> void DoLater(const Work& work) {
        QMetaObject::invokeMethod(this, work, Qt::QueuedConnection);
    }
    void Send(QEvent& event);
    void SendMouse(QEvent::Type type, int x, int y, Qt::MouseButton button);
    void SendKey(QEvent::Type type, int key, int modifiers, const QString& text, bool isRepeated);
    void CommitHalf(char16_t half);

    WebPageObserver& observer;
    std::unique_ptr<QWebEngineView> view;
    Page* page; // belongs to the view
    QImage picture, nextPicture;
    bool isPictureOld = false, isTakingPicture = false;
    bool isCanvasNew = true; // and the page has not painted on it
    bool isFocused = false;
    Qt::MouseButtons heldButtons;
    char16_t firstHalf = 0; // of a character that takes two units
};
}
