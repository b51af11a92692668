#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include <QSocketNotifier>
#include <csignal>
#include <functional>
#include <memory>

namespace PLOQ {
// While it exists, the signals with which the system and the terminal end a program (SIGTERM, SIGHUP, SIGINT) only call
// `ask`, on the main thread, in whichever loop runs there. The second signal of a kind ends the process at once. One at
// a time.
class EndSignals {
public:
    explicit EndSignals(std::function<void()> ask);
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;
    ~EndSignals();

private:
    static constexpr int numbers[] = {SIGTERM, SIGHUP, SIGINT};

    struct sigaction previous[std::size(numbers)];
    std::unique_ptr<QSocketNotifier> notifier;
};
}
