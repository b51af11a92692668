#pragma once
#include "Storage/FileAccess.h"

namespace PLOQ {
// Who has one file open, and what they let others do meanwhile. Every protocol keeps one for each of its open files.
class OpenCounts {
public:
    bool IsOpen() const { return opened != 0; }
    bool IsOpenOnce() const { return opened == 1; }
    bool IsOpenForWriting() const { return writers != 0; }
    // Whether one more opening suits those before it.
    bool Allows(const FileAccess& mode) const {
        return !(mode.read && denyRead) && !(mode.write && denyWrite) && (mode.shareRead || !readers) &&
               (mode.shareWrite || !writers);
    }
    void Enter(const FileAccess& mode) { Count(mode, 1); }
    void Leave(const FileAccess& mode) { Count(mode, -1); }

private:
    void Count(const FileAccess& mode, int change) {
        opened += change;
        readers += mode.read * change;
        writers += mode.write * change;
        denyRead += !mode.shareRead * change;
        denyWrite += !mode.shareWrite * change;
    }

    int opened = 0, readers = 0, writers = 0, denyRead = 0, denyWrite = 0;
};
}
