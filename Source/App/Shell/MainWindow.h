#pragma once
#include "Platform/OpenGLWindow.h"

namespace PLOQ {
// The program's window. Closing it asks the application whether it may quit, and the program ends with it.
class MainWindow : public OpenGLWindow {
public:
    explicit MainWindow(unsigned compatibilityLevel);

    // Hidden, with the size that it had last time, as far as the screen has room, and maximised if it was. False when
    // the desktop refuses.
    [[nodiscard]] bool Open();
    void RememberSize() const;

protected:
    void OnResized(const Vector2& windowSize, const Vector2& clientSize) override;
    bool OnCloseQuery() override;
    void OnDestroyed() override;

private:
    // While it is neither maximised nor on the full screen.
    Vector2 ownSize;
};
}
