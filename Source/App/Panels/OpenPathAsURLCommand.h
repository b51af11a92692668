#pragma once
#include "Foundation/Command.h"
#include "Platform/Platform.h"

namespace PLOQ {
// Opens a folder or a document as a double click on the desktop would.
class OpenPathAsURLCommand : public Command {
public:
    explicit OpenPathAsURLCommand(const Path& opened) : path(opened) {}

    // The desktop tells the user itself when it fails.
    void Do() override { (void)Platform::Get().ShellOpenPath(path); }

private:
    const Path path;
};
}
