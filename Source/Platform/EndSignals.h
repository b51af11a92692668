#pragma once
// Only for .cpp files: headers of ours name no Qt type.
#include <QSocketNotifier>
#include <QTimer>
#include <csignal>
#include <functional>
#include <memory>

namespace PLOQ {
// While it exists, the signals with which the system and the terminal end a program (SIGTERM, SIGHUP, SIGINT) only call
// `answer`, on the main thread, in whichever loop runs there; again and again, until it returns true. Before that, a
// second signal of the same kind ends the process at once. One at a time.
class EndSignals {
public:
    explicit EndSignals(std::function<bool()> answer);
    EndSignals(const EndSignals&) = delete;
    EndSignals& operator=(const EndSignals&) = delete;
    ~EndSignals();

private:
    static constexpr int numbers[] = {SIGTERM, SIGHUP, SIGINT};

    void CatchNext();
    void TryToAnswer();

    const std::function<bool()> answerSignal;
    struct sigaction previous[std::size(numbers)];
    QTimer nextTry;
    std::unique_ptr<QSocketNotifier> notifier;
};
}
