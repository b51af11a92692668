/*
 * Turns Qt's mouse events into calls of the window, and asks the X server directly where the
 * pointer is. Presses and releases keep a mask of held buttons, from which ReleaseButtons ends
 * whatever is still held. A move is only noted in mayHaveMoved; the position itself comes from
 * TakeSample, which clears that flag when it succeeds.
 */
#include "Platform/NativeMouse.h"
#include "Platform/HumanInput.h"
#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWindow>
#include <memory>
#include <xcb/xcb.h>

namespace PLOQ {
static int MapButton(Qt::MouseButton button) {
    switch (button) {
    case Qt::LeftButton: return LeftButton;
    case Qt::RightButton: return RightButton;
    case Qt::MiddleButton: return MiddleButton;
    default: return -1;
    }
}

static Vector2 MapPosition(const QPointF& position) {
    return {static_cast<float>(position.x()), static_cast<float>(position.y())};
}

bool NativeMouse::HandleEvent(const QEvent& event) {
    mayHaveMoved = true;
    switch (event.type()) {
    case QEvent::MouseButtonPress: HandlePress(static_cast<const QMouseEvent&>(event)); return true;
    case QEvent::MouseButtonRelease: HandleRelease(static_cast<const QMouseEvent&>(event)); return true;
    case QEvent::Wheel: HandleWheel(static_cast<const QWheelEvent&>(event)); return true;
    // Comes in addition to the second press.
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove: return true;
    default: return false;
    }
}

void NativeMouse::HandlePress(const QMouseEvent& event) {
    const int button = MapButton(event.button());
    // Must come before the shift below, which a negative button would make undefined.
    if (button < 0)
        return;
    heldButtons |= 1u << button;
    const QStyleHints& hints = *QGuiApplication::styleHints();
    const QPoint place = event.globalPosition().toPoint();
    // With an interval of 400 ms and a distance of 5, a press of the same button 399 ms later, 3
    // to the right and 2 down, still counts; one after 400 ms doesn't. The place is taken on the
    // screen, so a window that moves in between doesn't matter.
    const bool isSecond =
        button == lastPress.button &&
        event.timestamp() - lastPress.time < static_cast<unsigned long long>(hints.mouseDoubleClickInterval()) &&
        (place - lastPress.place).manhattanLength() <= hints.mouseDoubleClickDistance();
    // A third press begins a new pair.
    lastPress = {isSecond ? -1 : button, event.timestamp(), place};
    if (isSecond)
        window.MouseDoubleClick(MapPosition(event.position()), button);
    else
        window.MouseButtonDown(MapPosition(event.position()), button);
}

void NativeMouse::HandleRelease(const QMouseEvent& event) {
    const int button = MapButton(event.button());
    if (button < 0)
        return;
    heldButtons &= ~(1u << button);
    window.MouseButtonUp(MapPosition(event.position()), button);
}

void NativeMouse::HandleWheel(const QWheelEvent& event) {
    // While Alt is held, Qt swaps the axes. Scrolling sideways means nothing to us.
    const QPoint angle = event.angleDelta();
    // Qt counts 120 for one notch of a common wheel, so that gives 1, and a finer step of 30 gives
    // 0.25.
    if (const int turned = event.modifiers() & Qt::AltModifier ? angle.x() : angle.y())
        window.MouseWheel(0, static_cast<float>(turned) / 120);
}

// Makes up a release for each button in the mask, at a position that stands for none. With nothing
// held, the window hears nothing.
void NativeMouse::ReleaseButtons() {
    for (const int button : {LeftButton, RightButton, MiddleButton})
        if (heldButtons & 1u << button)
            window.MouseButtonUp(LostMousePosition, button);
    heldButtons = 0;
}

using PointerReply = std::unique_ptr<xcb_query_pointer_reply_t, decltype(&std::free)>;

// Waits for the server's answer. The result is null when the query fails, and otherwise frees
// itself.
static PointerReply QueryPointer(xcb_connection_t* connection, xcb_window_t window) {
    return {xcb_query_pointer_reply(connection, xcb_query_pointer(connection, window), nullptr), &std::free};
}

// From the whole screen inwards.
static xcb_window_t FindInnermostWindow(xcb_connection_t* connection) {
    xcb_window_t innermost = 0;
    for (xcb_window_t next = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root; next;) {
        innermost = next;
        // The reply names the direct child under the pointer, or 0 when there is none, so each
        // round goes one level deeper. A failed query ends the search at the window reached so
        // far.
        const PointerReply reply = QueryPointer(connection, innermost);
        next = reply ? reply->child : 0;
    }
    return innermost;
}

bool NativeMouse::TakeSample(Sample& sample) {
    const auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11)
        return false;
    const auto target = static_cast<xcb_window_t>(surface.winId());
    // The position comes last. If the mouse leaves in between, that first place outside still counts as inside, so it
    // is told, and the next sample finds the mouse outside.
    sample.isOverSurface = FindInnermostWindow(x11->connection()) == target;
    const PointerReply pointer = QueryPointer(x11->connection(), target);
    // On another screen the server gives no position relative to this window. The sample's
    // position and mayHaveMoved then stay as they were, though isOverSurface is already written.
    if (!pointer || !pointer->same_screen)
        return false;
    sample.position = {static_cast<float>(pointer->win_x), static_cast<float>(pointer->win_y)};
    mayHaveMoved = false;
    return true;
}
}
