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

EndSignals::EndSignals(std::function<void()> ask) {
    arrivals = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    if (arrivals < 0)
        return;
    notifier = std::make_unique<QSocketNotifier>(arrivals, QSocketNotifier::Read);
    QObject::connect(notifier.get(), &QSocketNotifier::activated, notifier.get(), [ask = std::move(ask)] {
        eventfd_t count;
        eventfd_read(arrivals, &count);
        GuardEvent(ask);
    });
    for (std::size_t i = 0; i < std::size(numbers); ++i) {
        struct sigaction action = {};
        action.sa_handler = NoteArrival;
        action.sa_flags = static_cast<int>(SA_RESETHAND) | SA_RESTART;
        sigaction(numbers[i], nullptr, &previous[i]);
        // Whoever started the program, for example with nohup, may want it to stay.
        if (previous[i].sa_handler != SIG_IGN)
            sigaction(numbers[i], &action, nullptr);
    }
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
