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
//     instance.DeliverTo(*mainWindow);
//     ...
//     instance.StandDown();
//
// The first instance listens only to processes of the same user. Where the system has no private folder for the two to
// meet in, every instance is a first one.
class SingleInstance {
public:
    SingleInstance();
    SingleInstance(const SingleInstance&) = delete;
    SingleInstance& operator=(const SingleInstance&) = delete;
    ~SingleInstance();

    bool IsFirst() const { return isFirst; }
    // For the second instance. A relative path counts from the current directory. With an empty one the first instance
    // only asks for the user's attention.
    [[nodiscard]] bool SendFile(const String& nativePath) const;
    // For the first instance: what others send, also before this call, is opened through Window::OpenFileOnRequest.
    void DeliverTo(Window& window);
    // Before the window goes: from now on, whoever starts the program starts a first instance.
    void StandDown();

private:
    struct Delivery;

    void Listen();

    bool isFirst = true;
    int lockFile = -1;
    int listener = -1;
    std::unique_ptr<Delivery> delivery;
};
}
