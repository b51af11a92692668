#include "Platform/NativeWindow.h"
#include "Platform/EventGuard.h"
#include "Platform/KeyMap.h"
#include "Platform/NativeCursor.h"
#include "Platform/NativeKeyboard.h"
#include "Platform/NativeMenuBar.h"
#include "Platform/QtText.h"
#include "Platform/WindowIcon.h"
#include <QApplication>
#include <QIcon>
#include <QKeyEvent>
#include <QScreen>
#include <QWindow>
#include <memory>
#include <xcb/xcb.h>

namespace PLOQ {
static Vector2 ToVector(const QSize& size) {
    return {static_cast<float>(size.width()), static_cast<float>(size.height())};
}
static Vector2 ToVector(const QPoint& point) {
    return {static_cast<float>(point.x()), static_cast<float>(point.y())};
}
static QPoint ToPoint(const Vector2& position) {
    return {static_cast<int>(position.x), static_cast<int>(position.y)};
}
static QSize ToSize(const Vector2& size) {
    return {static_cast<int>(size.x), static_cast<int>(size.y)};
}

// The screen fills what nobody has painted yet, or it would stay black until the program gets round to it.
static void SetBackground(WId window, const QColor& colour) {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11)
        return;
    const std::uint32_t pixel = colour.rgba();
    xcb_change_window_attributes(x11->connection(), static_cast<xcb_window_t>(window), XCB_CW_BACK_PIXEL, &pixel);
}

// The one that manages windows has asked the server to send it what programs want of theirs.
static bool HasWindowManager() {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11)
        return true;
    xcb_connection_t* connection = x11->connection();
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    const std::unique_ptr<xcb_get_window_attributes_reply_t, decltype(&std::free)> reply(
        xcb_get_window_attributes_reply(connection, xcb_get_window_attributes(connection, root), nullptr), &std::free);
    return reply && (reply->all_event_masks & XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT);
}

class NativeWindow::Surface final : public QWindow {
public:
    explicit Surface(NativeWindow& frame) : QWindow(frame.windowHandle()), native(frame) {
        setSurfaceType(QSurface::OpenGLSurface);
        setFlag(Qt::WindowDoesNotAcceptFocus);
    }

private:
    bool event(QEvent* event) override {
        if (event->type() == QEvent::PlatformSurface && handle())
            SetBackground(winId(), native.palette().color(QPalette::Window));
        bool isDone = false;
        native.Handle([&](PLOQ::Window& told) { isDone = native.HandleSurfaceEvent(*event, told); });
        return isDone || QWindow::event(event);
    }

    NativeWindow& native;
};

template <class Work> void NativeWindow::Handle(const Work& work) {
    if (!window)
        return;
    // Whoever is told may let go of the window.
    const RefPointer<Window> kept(window);
    ++runningHandlers;
    GuardEvent([&] { work(*kept); });
    if (--runningHandlers == 0)
        DropWhatHasGone();
}

// A handler may open a dialog, whose loop would end objects that are only marked for later under the handler's feet.
void NativeWindow::DropWhatHasGone() {
    for (NativeMenuBar* old : oldMenuBars)
        old->deleteLater();
    oldMenuBars.Clear();
    if (!window)
        deleteLater();
}

NativeWindow::NativeWindow(Window& told) : surface(MakeSurface(told.GetDescription())), mouse(told, *surface) {
    setFocusPolicy(Qt::StrongFocus);
    setAttribute(Qt::WA_InputMethodEnabled);
    window = &told;
    NativeKeyboard::Get(); // listens from now on, so that it hears the first key too
    MakeMenuBar(nullptr);
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this,
            [this](const QWindow* focused) { Handle([&](Window& told) { HandleFocus(focused, told); }); });
    const auto tellDisplay = [this] { Handle([](Window& told) { told.DisplayChanged(); }); };
    connect(qGuiApp, &QGuiApplication::primaryScreenChanged, this, tellDisplay);
    connect(screen(), &QScreen::geometryChanged, this, tellDisplay);
}

QWindow* NativeWindow::MakeSurface(const WindowDescription& description) {
    // The position is that of the frame. Qt only believes this of a widget that has no native window yet.
    move(ToPoint(description.position));
    resize(ToSize(description.size));
    SetBackground(winId(), palette().color(QPalette::Window));
    return new Surface(*this);
}

void NativeWindow::Retire(std::unique_ptr<NativeWindow> native) {
    native->window = nullptr;
    native->hide();
    // From here on it keeps itself.
    NativeWindow* retired = native.release();
    if (retired->runningHandlers == 0)
        retired->DropWhatHasGone();
}

Vector2 NativeWindow::GetClientSize() const {
    return ToVector(surface->size());
}

Vector2 NativeWindow::GetScreenSize() {
    return ToVector(QGuiApplication::primaryScreen()->size());
}

int NativeWindow::GetScreenDepth() {
    return QGuiApplication::primaryScreen()->depth();
}

void NativeWindow::Apply(const WindowDescription& description) {
    SetTitle(description.title);
    if (const String icon = FindWindowIcon(description.icon); !icon.IsEmpty())
        setWindowIcon(QIcon(ToQt(icon)));

    // The full screen has no frame anyway, and the window manager brings back the one from before.
    if (!description.fullScreen)
        ChooseFrame(description);
    else if (!windowHandle()->windowStates().testFlag(Qt::WindowFullScreen))
        frameBeforeFullScreen = GetFrame();
    // Not through the widget, which forgets this state whenever it is given a size.
    windowHandle()->setWindowStates(
        windowHandle()->windowStates().setFlag(Qt::WindowFullScreen, description.fullScreen));
    Fit(description);
}

void NativeWindow::ChooseFrame(const WindowDescription& description) {
    Qt::WindowFlags flags = Qt::Window;
    if (!description.framed)
        flags |= Qt::FramelessWindowHint;
    else if (!description.resizable)
        flags |= Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
    // Through the widget this would make another native window, and end the one that is drawn on.
    overrideWindowFlags(flags);
    windowHandle()->setFlags(flags);
}

// After the full screen the frame comes back a moment later than the window, and no event tells of it.
QMargins NativeWindow::GetFrame() const {
    const QMargins frame = windowHandle()->frameMargins();
    return frame.isNull() && !windowFlags().testFlag(Qt::FramelessWindowHint) ? frameBeforeFullScreen : frame;
}

void NativeWindow::Fit(const WindowDescription& description) {
    // The system tells how wide the frame is only once it is on the screen. Until then it counts as none.
    const QMargins margins = description.framed ? GetFrame() : QMargins();
    waitingForFrame = description.framed && margins.isNull() ? std::optional(description) : std::nullopt;
    hasBeenMaximized = false;
    // A window manager fills the screen by itself. Asked for a size or place as well, it would end the full screen. But
    // it may refuse that to a window whose size is fixed.
    if (description.fullScreen && !windowFlags().testFlag(Qt::CustomizeWindowHint) && HasWindowManager())
        return;

    const QRect inside = QRect(ToPoint(description.position), ToSize(description.size)) - margins;
    const QSize insideSize = inside.size().expandedTo({1, 1});
    const bool isFixed = description.framed && !description.resizable;
    setMinimumSize(isFixed ? insideSize : ToSize(description.minimumSize).shrunkBy(margins).expandedTo({0, 0}));
    setMaximumSize(isFixed ? insideSize : QSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX));
    if (!waitingForFrame) {
        setGeometry({inside.topLeft(), insideSize});
    } else {
        // Only what changes: until the window is shown, every call makes Qt take the position for that without a frame.
        if (insideSize != size())
            resize(insideSize);
        if (inside.topLeft() != pos())
            move(inside.topLeft());
    }
    LayOut();
}

void NativeWindow::FitOnceFramed() {
    if (!waitingForFrame || windowHandle()->frameMargins().isNull())
        return;
    // A maximised window has a narrower frame. The one that stays is there when the desktop has brought back the size
    // that the window asked for, and that may be later than the news that it is no longer maximised.
    hasBeenMaximized = hasBeenMaximized || IsMaximized();
    if (!hasBeenMaximized || (!IsMaximized() && size() == ToSize(waitingForFrame->size)))
        Fit(*std::exchange(waitingForFrame, std::nullopt));
}

void NativeWindow::SetTitle(const String& title) {
    // Qt would take a single "[*]" for the place of a mark.
    setWindowTitle(ToQt(title).replace("[*]", "[*][*]"));
}

// Window managers keep programs from pushing themselves forward. This is only called when the user has asked for the
// window, if need be in a second instance, so it asks in the way in which a task bar does.
static void ActivateLikeTaskBar(WId window) {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11)
        return;
    xcb_connection_t* connection = x11->connection();
    static const char name[] = "_NET_ACTIVE_WINDOW";
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> atom(
        xcb_intern_atom_reply(connection, xcb_intern_atom(connection, false, sizeof name - 1, name), nullptr),
        &std::free);
    if (!atom)
        return;
    constexpr std::uint32_t fromTaskBar = 2;
    const xcb_client_message_event_t message{.response_type = XCB_CLIENT_MESSAGE,
                                             .format = 32,
                                             .sequence = 0,
                                             .window = static_cast<xcb_window_t>(window),
                                             .type = atom->atom,
                                             .data = {.data32 = {fromTaskBar}}};
    xcb_send_event(connection, false, xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&message));
}

void NativeWindow::BringToFront() {
    Restore();
    raise();
    activateWindow();
    ActivateLikeTaskBar(winId());
}

void NativeWindow::Restore() {
    if (isMinimized())
        setWindowState(windowState() & ~Qt::WindowMinimized);
}

// Not through the widget, as with the full screen.
void NativeWindow::Maximize() {
    // The smallest size still counts the frame in, and would keep the window larger than a small screen. It comes back,
    // without the frame, when the window is fitted after it has been maximised.
    if (waitingForFrame)
        setMinimumSize(0, 0);
    windowHandle()->setWindowStates(windowHandle()->windowStates() | Qt::WindowMaximized);
}

bool NativeWindow::IsMaximized() const {
    return windowHandle()->windowStates().testFlag(Qt::WindowMaximized);
}

void NativeWindow::ShowCursor(const WindowCursor* cursor, bool isVisible) {
    if (!isVisible)
        surface->setCursor(Qt::BlankCursor);
    else if (cursor)
        surface->setCursor(cursor->GetNative().cursor);
    else
        surface->unsetCursor();
}

void NativeWindow::SetMenuBar(const Menu* model, bool isEnabled) {
    Handle([&](Window& told) {
        NativeMenuBar* old = menuBar;
        // Where this fails, the old one stays.
        MakeMenuBar(model);
        oldMenuBars.PushBack(old);
        SetMenusEnabled(isEnabled);
        old->EndChoosing();
        old->hide();
        TellGeometry(told);
    });
}

void NativeWindow::MakeMenuBar(const Menu* model) {
    menuBar = new NativeMenuBar(*this, model);
    menuBar->show();
    LayOut();
}

void NativeWindow::SetMenusEnabled(bool enabled) {
    if (!enabled)
        menuBar->EndChoosing();
    menuBar->setEnabled(enabled);
}

bool NativeWindow::IsInMenuLoop() const {
    return menuBar->IsInMenuLoop();
}

void NativeWindow::ReleaseMouse() {
    Handle([this](Window&) { mouse.ReleaseButtons(); });
}

void NativeWindow::TellMenuLoop(bool isOpen) {
    Handle([&](Window& told) { isOpen ? told.WindowEnterMenuLoop() : told.WindowExitMenuLoop(); });
}

// By value: the command may lead to other menus, and then nothing else keeps it.
void NativeWindow::Run(ObjectRefPointer<Command> command) {
    Handle([&](Window& told) {
        if (command)
            command->Do();
        told.Invalidate();
    });
}

void NativeWindow::LayOut() {
    const int menuHeight = menuBar->heightForWidth(width());
    menuBar->setGeometry(0, 0, width(), menuHeight);
    surface->setGeometry(0, menuHeight, width(), std::max(height() - menuHeight, 1));
}

void NativeWindow::TellGeometry(Window& told) {
    if (isMinimized())
        return;
    // On the full screen Qt may still count the frame that the window had before.
    const QRect whole = told.GetDescription().fullScreen ? geometry() : geometry() + GetFrame();
    const Vector2 position = ToVector(whole.topLeft()), outer = ToVector(whole.size());
    if (const Vector2 client = GetClientSize(); !(outer == toldSize && client == toldClientSize)) {
        toldSize = outer;
        toldClientSize = client;
        told.WindowResized(outer, client);
    }
    if (!(position == toldPosition)) {
        toldPosition = position;
        mouse.SurfaceMoved();
        told.WindowMoved(position);
    }
}

bool NativeWindow::event(QEvent* event) {
    bool isDone = false;
    Handle([&](Window& told) { isDone = HandleEvent(*event, told); });
    return isDone || QWidget::event(event);
}

// True when Qt has nothing more to do.
bool NativeWindow::HandleEvent(QEvent& event, Window& told) {
    switch (event.type()) {
    case QEvent::KeyPress:
        // The menu bar hands on what it has no use for.
        if (menuBar->hasFocus())
            return true;
        // Now, or a key that follows close on the end of a menu might be delivered while nobody has the focus.
        menuBar->LeaveMenuLoopUnlessOpen();
        [[fallthrough]];
    case QEvent::KeyRelease: NativeKeyboard::Get().HandleKey(static_cast<QKeyEvent&>(event), told); return true;
    case QEvent::InputMethod: NativeKeyboard::HandleText(static_cast<QInputMethodEvent&>(event), told); return true;
    case QEvent::Close:
        event.ignore();
        // Not from here: while this event is being handled, Qt answers a second one by ending the native window.
        if (!told.IsModal() && !std::exchange(isAskingToClose, true))
            QMetaObject::invokeMethod(this, &NativeWindow::AskToClose, Qt::QueuedConnection);
        return true;
    case QEvent::Resize: LayOut(); [[fallthrough]];
    case QEvent::WindowStateChange:
    case QEvent::Move:
    case QEvent::Paint:
        FitOnceFramed();
        TellGeometry(told);
        return false;
    case QEvent::Show:
    case QEvent::Hide:
        // The spontaneous ones come from minimising.
        if (!event.spontaneous())
            told.WindowShown(event.type() == QEvent::Show);
        return false;
    default: return false;
    }
}

void NativeWindow::AskToClose() {
    Handle([](Window& told) {
        if (told.QueryClose())
            told.Destroy();
    });
    isAskingToClose = false;
}

void NativeWindow::TakeKeyboardForClick(Window& told) {
    // The surface is no widget, so Qt would leave the keyboard in the menu bar.
    menuBar->EndChoosing();
    if (HasInside(QGuiApplication::focusWindow()))
        return;
    activateWindow();
    // The news that the keyboard is here may come after the click that brings it, and would forget the click.
    HandleFocus(windowHandle(), told);
}

bool NativeWindow::HandleSurfaceEvent(QEvent& event, Window& told) {
    if (event.type() == QEvent::MouseButtonPress)
        TakeKeyboardForClick(told);
    if (event.isSinglePointEvent() && event.type() != QEvent::Enter)
        NativeKeyboard::Get().CatchUp(told, MapModifiers(static_cast<QInputEvent&>(event).modifiers()));
    if ((event.type() == QEvent::Expose && surface->isExposed()) || event.type() == QEvent::UpdateRequest)
        told.WindowPaint(Rect(GetClientSize()));
    return mouse.HandleEvent(event);
}

bool NativeWindow::HasInside(const QWindow* other) const {
    return other && (other == windowHandle() || windowHandle()->isAncestorOf(other, QWindow::ExcludeTransients));
}

void NativeWindow::HandleFocus(const QWindow* focused, Window& told) {
    // An open menu only borrows the keyboard.
    if (focused && focused->type() == Qt::Popup)
        return;
    const bool isOurs = focused && (focused == windowHandle() || focused == surface);
    const NativeHandle field = !isOurs && HasInside(focused) ? focused->winId() : 0;
    const NativeHandle formerField = std::exchange(focusedField, field);
    if (std::exchange(isFocused, isOurs) == isOurs && field == formerField)
        return;
    if (isOurs) {
        // Qt gives the keyboard to whoever had it last. A menu bar would keep it for good.
        if (!QApplication::activePopupWidget())
            menuBar->EndChoosing();
        told.WindowKeyboardFocus(true, NativeKeyboard::GetModifiers(), formerField);
        NativeKeyboard::Get().CatchUp(told, NativeKeyboard::GetModifiers());
        return;
    }
    told.WindowKeyboardFocus(false, 0, field);
    // Afterwards, since losing the focus empties the queue: a tool that drags must hear of the release.
    if (!field)
        mouse.ReleaseButtons();
}
}
