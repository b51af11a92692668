#include "Platform/EndSignals.h"
#include "Platform/EventGuard.h"
#include <cerrno>
#include <sys/eventfd.h>
#include <unistd.h>

namespace PLOQ {
// A signal arrives on any thread, between any two instructions: all that is allowed there is to count it here.
static int arrivals = -1;

static void NoteArrival(int) {
    const int before = errno;
    [[maybe_unused]] const int result = eventfd_write(arrivals, 1);
    errno = before;
}

EndSignals::EndSignals(std::function<bool()> answer) : answerSignal(std::move(answer)) {
    arrivals = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (arrivals < 0)
        return;
    notifier = std::make_unique<QSocketNotifier>(arrivals, QSocketNotifier::Read);
    QObject::connect(notifier.get(), &QSocketNotifier::activated, notifier.get(), [this] { TryToAnswer(); });
    nextTry.setSingleShot(true);
    nextTry.callOnTimeout([this] { TryToAnswer(); });
    for (std::size_t i = 0; i < std::size(numbers); ++i)
        sigaction(numbers[i], nullptr, &previous[i]);
    CatchNext();
}

void EndSignals::CatchNext() {
    struct sigaction action = {};
    action.sa_handler = NoteArrival;
    action.sa_flags = static_cast<int>(SA_RESETHAND) | SA_RESTART;
    for (std::size_t i = 0; i < std::size(numbers); ++i)
        // Whoever started the program, for example with nohup, may want it to stay.
        if (previous[i].sa_handler != SIG_IGN)
            sigaction(numbers[i], &action, nullptr);
}

void EndSignals::TryToAnswer() {
    constexpr int pauseMs = 100;
    // One answer is for all signals that have come until it is given.
    notifier->setEnabled(false);
    bool isAnswered = true;
    GuardEvent([&] { isAnswered = answerSignal(); });
    if (!isAnswered) {
        nextTry.start(pauseMs);
        return;
    }
    eventfd_t count;
    eventfd_read(arrivals, &count);
    CatchNext();
    notifier->setEnabled(true);
}

EndSignals::~EndSignals() {
    if (!notifier)
        return;
    for (std::size_t i = 0; i < std::size(numbers); ++i)
        sigaction(numbers[i], &previous[i], nullptr);
    notifier.reset();
    close(std::exchange(arrivals, -1));
}
}
