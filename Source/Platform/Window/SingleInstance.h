#pragma once
#include "Foundation/String.h"
#include <memory>

namespace PLOQ {
class Window;

// Keeps the program to one instance per user: a second start hands its file to the first one and ends.
//
//     SingleInstance instance;
//     if (!instance.IsFirst())
//         return instance.SendFile(nativePath) ? 0 : 1;
//     ...
//     instance.DeliverTo(mainWindow.Get());
//
// Only processes of the same user are listened to and talked to.
class SingleInstance {
public:
    SingleInstance();
    ~SingleInstance();

    bool IsFirst() const;
    // For the second instance. A relative path counts from the current directory. An empty one only brings the first
    // instance's window to the front.
    [[nodiscard]] bool SendFile(const String& nativePath);
    // For the first instance: files that others send are opened through this window (Window::OpenFileOnRequest), which
    // must live longer than this object or be taken back with null.
    void DeliverTo(Window* window);

private:
    struct Listener;

    int lockFile = -1;
    std::unique_ptr<Listener> listener;
};
}
