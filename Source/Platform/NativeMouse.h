#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include "Foundation/Vector2.h"
#include <QPoint>

class QEvent;
class QMouseEvent;
class QWheelEvent;
class QWindow;

namespace PLOQ {
class HumanInput;

// What the mouse does over one surface, as the calls of its window. Movements are not among them: the window samples
// the place of the mouse at each update.
class NativeMouse {
public:
    NativeMouse(HumanInput& told, QWindow& listenedTo) : window(told), surface(listenedTo) {}

    // True when the event is one of the mouse.
    bool HandleEvent(const QEvent& event);
    // The surface no longer hears of the mouse: lets go of every button that is held.
    void ReleaseButtons();

    // Whether the mouse may be elsewhere on the surface than at the last sample. Asking the screen takes several
    // messages there and back, too much to do it a hundred times a second while nothing moves.
    bool MayHaveMoved() const { return mayHaveMoved; }
    void SurfaceMoved() { mayHaveMoved = true; }

    struct Sample {
        Vector2 position;           // on the surface
        bool isOverSurface = false; // and not over a window that covers it, or lies inside it
    };
    // False when the system doesn't tell.
    bool TakeSample(Sample& sample);
    // A button that went down over the surface is still held, so all that the mouse does belongs to it.
    bool IsHeld() const { return heldButtons != 0; }

private:
    void HandlePress(const QMouseEvent& event);
    void HandleRelease(const QMouseEvent& event);
    void HandleWheel(const QWheelEvent& event);

    HumanInput& window;
    QWindow& surface;
    unsigned heldButtons = 0; // one bit each, by number
    bool mayHaveMoved = true;
    struct {
        int button = -1;
        unsigned long long time = 0;
        QPoint place;
    } lastPress;
};
}
