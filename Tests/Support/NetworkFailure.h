#pragma once
#include "Foundation/Thread.h"
#include <atomic>
#include <cerrno>
#include <fcntl.h>
#include <string_view>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace PLOQ {
// While it lives, what lies in a folder "Silent" gives no answer, and in "Broken" only errors. For one file of a test
// program: it takes the place of the system's calls, for all libraries of the process.
class NetworkFailure {
public:
    NetworkFailure() {
        questionsOfMainThread = 0;
        isDown = true;
    }
    NetworkFailure(const NetworkFailure&) = delete;
    NetworkFailure& operator=(const NetworkFailure&) = delete;
    ~NetworkFailure() {
        isDown = false;
        isDown.notify_all();
    }

    // Each would have held up the program. They get an error, so that the test goes on.
    unsigned CountQuestionsOfMainThread() const { return questionsOfMainThread; }

    static bool Hits(const char* path) {
        const std::string_view name(path);
        const bool isSilent = name.find("/Silent") != name.npos;
        if (!isDown || (!isSilent && name.find("/Broken") == name.npos))
            return false;
        if (Thread::IsMain())
            ++questionsOfMainThread;
        else if (isSilent)
            isDown.wait(true);
        errno = EHOSTDOWN;
        return true;
    }

private:
    static inline std::atomic<bool> isDown;
    static inline std::atomic<unsigned> questionsOfMainThread;
};
}

extern "C" int stat(const char* path, struct stat* info) noexcept {
    return PLOQ::NetworkFailure::Hits(path) ? -1 : fstatat(AT_FDCWD, path, info, 0);
}
extern "C" int statx(int folder, const char* path, int flags, unsigned mask, struct statx* info) noexcept {
    return PLOQ::NetworkFailure::Hits(path) ? -1
                                            : static_cast<int>(syscall(SYS_statx, folder, path, flags, mask, info));
}
