#pragma once
#include "Platform/OpenGLWindow.h"

namespace PLOQ {
// The program's window. Closing it asks the application whether it may quit, and the program ends with it.
class MainWindow : public OpenGLWindow {
public:
    explicit MainWindow(unsigned compatibilityLevel);

    // Hidden, with the size that it had last time, as far as the screen has room. False when the desktop refuses.
    [[nodiscard]] bool Open();
    void RememberSize() const;

protected:
    bool OnCloseQuery() override;
    void OnDestroyed() override;
};
}
