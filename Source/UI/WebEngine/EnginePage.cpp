#include "UI/WebEngine/EnginePage.h"
#include "Platform/Key.h"
#include <QChildEvent>
#include <QDeadlineTimer>
#include <QLoggingCategory>
#include <QMouseEvent>
#include <QQuickItem>
#include <QQuickWidget>
#include <QQuickWindow>
#include <QTimer>
#include <QWebEngineHistory>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <cstring>
#include <unistd.h>

namespace PLOQ {
// On its way through the engine a link loses the letter case of its scheme and some of its escapes. So a chosen command
// travels escaped as a whole, under a scheme of its own.
static const char CommandScheme[] = "qmzcommand", EscapedScheme[] = "qmzcommand-text";
static const char EscapeCommands[] = R"(
    addEventListener('click', event => {
        const link = event.composedPath().find(part => part.matches && part.matches('a[href], area[href]'));
        const text = link ? link.getAttribute('href').trim() : '';
        if (event.defaultPrevented || !/^qmzcommand:/i.test(text))
            return;
        event.preventDefault();
        location.href = 'qmzcommand-text:' + encodeURIComponent(text);
    });)";

static QUrl ToUrl(const std::u16string& text) {
    return QUrl(QString::fromStdU16String(text));
}
static std::u16string ToText(const QUrl& url) {
    return url.toString(QUrl::FullyEncoded).toStdU16String();
}

static void StartEngine() {
    // The processor paints alone. So the engine makes no OpenGL context that could get in the way of the window's.
    QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    // It would trace the format of that context, which there isn't, and crash.
    QLoggingCategory::setFilterRules("qt.webenginecontext.info=false");
    // With its sandbox the engine refuses to work for root, and ends the program.
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
}

class EnginePage::Page final : public QWebEnginePage {
public:
    explicit Page(EnginePage& told) : QWebEnginePage(told.view.get()), owner(&told) {
        QWebEngineScript script;
        script.setSourceCode(EscapeCommands);
        script.setInjectionPoint(QWebEngineScript::DocumentCreation);
        script.setWorldId(QWebEngineScript::ApplicationWorld);
        scripts().insert(script);
        settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
        // Links that this policy forbids are not even asked about.
        settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::AllowAllUnknownUrlSchemes);
    }

    bool IsAsking() const { return questions > 0; }
    void ForgetOwner() { owner = nullptr; }

private:
    bool acceptNavigationRequest(const QUrl& url, NavigationType, bool isMainFrame) override {
        if (!owner)
            return false;
        const QString scheme = url.scheme();
        // What the page itself makes, and a given text, which comes as "data".
        if (scheme == "data" || scheme == "about" || scheme == "blob")
            return true;
        if (scheme == "http" || scheme == "https" || scheme == "file") {
            ++questions;
            const bool isAllowed = owner->observer.CanNavigate(ToText(url));
            --questions;
            return isAllowed;
        }
        if (isMainFrame && scheme == EscapedScheme)
            TellCommand(QUrl::fromPercentEncoding(url.toEncoded().mid(sizeof EscapedScheme)).toStdU16String());
        if (isMainFrame && scheme == CommandScheme) // from a script of the page
            TellCommand(ToText(url));
        // Whatever else were allowed, the desktop would be asked to open it.
        return false;
    }

    void TellCommand(const std::u16string& link) {
        // Not the view's address: that is the next page's already while the one before still runs its scripts.
        const std::u16string source = ToText(history()->currentItem().url());
        owner->DoLater([told = &owner->observer, link, source] { told->CommandChosen(link, source); });
    }

    EnginePage* owner; // null when it has gone
    int questions = 0;
};

EnginePage::EnginePage(WebPageObserver& told)
    : observer(told), view(std::make_unique<QWebEngineView>()), page(new Page(*this)) {
    view->setAttribute(Qt::WA_DontShowOnScreen);
    view->setContextMenuPolicy(Qt::NoContextMenu);
    view->installEventFilter(this);
    view->setPage(page);
    connect(page, &QWebEnginePage::loadingChanged, this, &EnginePage::HandleLoad);
    connect(page, &QWebEnginePage::renderProcessTerminated, this,
            [this] { DoLater([this] { observer.LoadFailed(); }); });
    // What would open in a window of its own comes into this one.
    connect(page, &QWebEnginePage::newWindowRequested, this, [this](const QWebEngineNewWindowRequest& request) {
        if (request.isUserInitiated())
            DoLater([this, url = request.requestedUrl()] { view->load(url); });
    });
}

EnginePage::~EnginePage() {
    page->ForgetOwner();
    view->removeEventFilter(this);
    // Not under the feet of the engine while it waits for an answer.
    if (page->IsAsking())
        view.release()->deleteLater();
}

void EnginePage::LoadURL(const std::u16string& url) {
    view->load(ToUrl(url));
}

void EnginePage::LoadText(const std::u16string& html, const std::u16string& baseURL) {
    view->setHtml(QString::fromStdU16String(html), ToUrl(baseURL));
}

bool EnginePage::GoBack() {
    const bool isPossible = view->history()->canGoBack();
    view->back();
    return isPossible;
}

bool EnginePage::GoForward() {
    const bool isPossible = view->history()->canGoForward();
    view->forward();
    return isPossible;
}

std::u16string EnginePage::GetURL() const {
    return ToText(view->url());
}

void EnginePage::HandleLoad(const QWebEngineLoadingInfo& info) {
    if (info.status() == QWebEngineLoadingInfo::LoadFailedStatus)
        DoLater([this] { observer.LoadFailed(); });
    if (info.status() != QWebEngineLoadingInfo::LoadSucceededStatus)
        return;
    DoLater([this] { observer.LoadFinished(); });
    // What hasn't painted by then is a blank page.
    QTimer::singleShot(100, this, [this] {
        if (std::exchange(isCanvasNew, false))
            TellPicture();
    });
}

void EnginePage::SetPlace(int screenX, int screenY, int width, int height) {
    view->setGeometry(screenX, screenY, width, height);
    // Qt moves no native window that isn't on the screen, but lists drop down where it is.
    if (QWindow* native = view->windowHandle())
        native->setGeometry(view->geometry());
}

// The engine paints on a child of the view, its focus proxy. A page from elsewhere brings a new one.
bool EnginePage::eventFilter(QObject* watched, QEvent* event) {
    if (watched == view.get() && event->type() == QEvent::ChildAdded) {
        static_cast<QChildEvent*>(event)->child()->installEventFilter(this);
        isCanvasNew = true;
        DoLater([this] { SetFocus(isFocused); });
    } else if (event->type() == QEvent::Paint && watched == view->focusProxy() && !isTakingPicture) {
        TellPicture();
    }
    return false;
}

void EnginePage::TellPicture() {
    if (!std::exchange(isPictureOld, true))
        DoLater([this] { observer.PictureChanged(); });
}

static bool IsBlank(const QImage& image) {
    const auto size = static_cast<std::size_t>(image.sizeInBytes());
    return size <= 4 || std::memcmp(image.constBits(), image.constBits() + 4, size - 4) == 0;
}

WebPicture EnginePage::GetPicture() {
    if (QWidget* canvas = view->focusProxy(); canvas && std::exchange(isPictureOld, false)) {
        if (nextPicture.size() != canvas->size())
            nextPicture = QImage(canvas->size(), QImage::Format_RGB32);
        isTakingPicture = true;
        canvas->render(&nextPicture, {}, {}, {});
        isTakingPicture = false;
        // The last page stays until the new one has painted. Otherwise there would be a flash of white.
        isCanvasNew = isCanvasNew && IsBlank(nextPicture);
        if (!isCanvasNew)
            picture.swap(nextPicture);
    }
    return {picture.constBits(), picture.width(), picture.height()};
}

WebCursor EnginePage::GetCursor() const {
    const auto* canvas = static_cast<const QQuickWidget*>(view->focusProxy());
    if (!canvas || canvas->rootObject()->childItems().isEmpty())
        return WebCursor::Arrow;
    switch (canvas->rootObject()->childItems().first()->cursor().shape()) {
    case Qt::PointingHandCursor: return WebCursor::Hand;
    case Qt::IBeamCursor: return WebCursor::Text;
    case Qt::WaitCursor:
    case Qt::BusyCursor: return WebCursor::Busy;
    default: return WebCursor::Arrow;
    }
}

void EnginePage::Send(QEvent& event) {
    if (QObject* canvas = view->focusProxy())
        canvas->event(&event);
}

void EnginePage::SendMouse(QEvent::Type type, int x, int y, Qt::MouseButton button) {
    heldButtons.setFlag(button, type == QEvent::MouseButtonPress);
    const QPointF place(x, y);
    QMouseEvent event(type, place, view->mapToGlobal(place), button, heldButtons, Qt::NoModifier);
    event.setTimestamp(static_cast<quint64>(QDeadlineTimer::current().deadline())); // tells a double click
    Send(event);
}

static Qt::MouseButton ToQtButton(int button) {
    return button == 0 ? Qt::LeftButton : button == 1 ? Qt::RightButton : Qt::MiddleButton;
}

void EnginePage::MouseButtonDown(int x, int y, int button) {
    SendMouse(QEvent::MouseButtonPress, x, y, ToQtButton(button));
}

void EnginePage::MouseButtonUp(int x, int y, int button) {
    SendMouse(QEvent::MouseButtonRelease, x, y, ToQtButton(button));
}

void EnginePage::MouseLeft() {
    QEvent event(QEvent::Leave);
    Send(event);
}

void EnginePage::MouseWheel(int x, int y, float delta) {
    const QPointF place(x, y);
    QWheelEvent event(place, view->mapToGlobal(place), {}, QPoint(0, qRound(delta * 120)), heldButtons, Qt::NoModifier,
                      Qt::NoScrollPhase, false);
    Send(event);
}

void EnginePage::SetFocus(bool hasFocus) {
    isFocused = hasFocus;
    QFocusEvent event(hasFocus ? QEvent::FocusIn : QEvent::FocusOut, Qt::OtherFocusReason);
    Send(event);
}

void EnginePage::SendKey(QEvent::Type type, int key, int modifiers, const QString& text, bool isRepeated) {
    Qt::KeyboardModifiers held;
    held.setFlag(Qt::ControlModifier, modifiers & CtrlModifier);
    held.setFlag(Qt::ShiftModifier, modifiers & ShiftModifier);
    held.setFlag(Qt::AltModifier, modifiers & AltModifier);
    QKeyEvent event(type, key, held, text, isRepeated);
    Send(event);
}

// Which character such a key writes, only Char tells.
static bool IsWriting(int key, int modifiers) {
    return key < Qt::Key_Escape && !(modifiers & (CtrlModifier | AltModifier));
}

void EnginePage::KeyDown(int key, int modifiers, bool isRepeated) {
    if (IsWriting(key, modifiers))
        return;
    // Here the engine notices the keys that edit, such as Ctrl+C.
    SendKey(QEvent::ShortcutOverride, key, modifiers, {}, isRepeated);
    SendKey(QEvent::KeyPress, key, modifiers, {}, isRepeated);
}

void EnginePage::KeyUp(int key, int modifiers) {
    if (!IsWriting(key, modifiers))
        SendKey(QEvent::KeyRelease, key, modifiers, {}, false);
}

void EnginePage::Char(char16_t character, int modifiers, bool isRepeated) {
    if (character < ' ' || character == 127 || modifiers & (CtrlModifier | AltModifier))
        return;
    if (QChar::isSurrogate(character)) {
        CommitHalf(character);
        return;
    }
    const int key = character < 128 ? QChar::toUpper(character) : 0;
    const QString text(QChar{character});
    SendKey(QEvent::KeyPress, key, modifiers, text, isRepeated);
    SendKey(QEvent::KeyRelease, key, modifiers, text, false);
}

// The engine's keys carry only one unit. What takes two, such as an emoji, comes as from an input method.
void EnginePage::CommitHalf(char16_t half) {
    if (QChar::isHighSurrogate(half)) {
        firstHalf = half;
        return;
    }
    QInputMethodEvent event;
    event.setCommitString(QString(QChar{firstHalf}) + QChar{half});
    Send(event);
}
}

extern "C" PLOQ::WebPage* MakeWebPage(PLOQ::WebPageObserver& observer) {
    [[maybe_unused]] static const bool isStarted = (PLOQ::StartEngine(), true);
    return new PLOQ::EnginePage(observer);
}
