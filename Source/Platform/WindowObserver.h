#pragma once
#include "Foundation/Notifier.h"
#include "Platform/WindowInput.h"

namespace PLOQ {
class Window;

// Hears of everything that happens to one window, from Observe to StopObserving.
class WindowObserver : public WindowInput, public Observer<Window, WindowObserver> {
public:
    void Observe(Window* window);
    void StopObserving();

    // Asked before a key runs a command of the menu; false keeps the key for the observers.
    virtual bool AllowMenuShortcut(Key, int /*modifiers*/) { return true; }
};
}
