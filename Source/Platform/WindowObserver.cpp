/*
 * Ties an observer to one window, and unties it again.
 */
#include "Platform/WindowObserver.h"
#include "Platform/Window.h"

namespace PLOQ {
void WindowObserver::Observe(Window* window) {
    SetSubject(window);
}

void WindowObserver::StopObserving() {
    Detach();
}
}
