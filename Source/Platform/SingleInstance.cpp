/*
 * Lets processes of one user find each other through a lock file and a datagram socket in a
 * private folder. Whoever gets the lock is first and listens; another sends its path with
 * SendFile. The system queues messages until DeliverTo ties the socket to the event loop, where
 * Delivery passes them to the window. StandDown undoes this in an order that matters, and the
 * destructor calls it too.
 */
#include "Platform/SingleInstance.h"
#include "Foundation/TextConversion.h"
#include "Platform/EventGuard.h"
#include "Platform/Window.h"
#include <QSocketNotifier>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace PLOQ {
// Longer than any path that is accepted.
static constexpr std::size_t LongestMessage = 4096;

static bool IsPrivateFolder(const std::string& folder) {
    // lstat doesn't follow links, so a link to a folder fails. Mode 0700 passes; 0755 leaves 055
    // under the mask and fails.
    struct stat info;
    return !folder.empty() && lstat(folder.c_str(), &info) == 0 && S_ISDIR(info.st_mode) && info.st_uid == geteuid() &&
           (info.st_mode & 077) == 0;
}

// A folder that nobody else can write to, so that nobody else can stand in for one of the instances.
static std::string FindMeetingFolder() {
    if (const char* runtime = std::getenv("XDG_RUNTIME_DIR"); runtime && IsPrivateFolder(runtime))
        return runtime;
    const std::string own = "/tmp/QMZ-" + std::to_string(geteuid());
    // The result isn't needed: the folder may exist already, and the test below decides in both
    // cases.
    mkdir(own.c_str(), 0700);
    return IsPrivateFolder(own) ? own : std::string();
}

static bool MakeAddress(sockaddr_un& address) {
    const std::string path = FindMeetingFolder() + "/QMZ20.socket";
    address = {.sun_family = AF_UNIX, .sun_path = {}};
    // Equal is too long as well, to keep room for the closing zero: of 108 bytes, at most 107 hold
    // the path.
    if (path.size() >= sizeof address.sun_path)
        return false;
    std::memcpy(address.sun_path, path.c_str(), path.size());
    return true;
}

SingleInstance::SingleInstance() {
    const std::string folder = FindMeetingFolder();
    if (folder.empty())
        return;
    // The system lets go of the lock when the process ends, however it ends.
    lockFile = open((folder + "/QMZ20.lock").c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600);
    // isFirst stays true, so the program still starts where no lock can be had.
    if (lockFile < 0)
        return;
    isFirst = flock(lockFile, LOCK_EX | LOCK_NB) == 0;
    if (isFirst)
        Listen();
}

SingleInstance::~SingleInstance() {
    StandDown();
}

void SingleInstance::StandDown() {
    // The notifier watches the listener's descriptor, so it must go before that is closed.
    delivery.reset();
    // Only the listening instance removes the socket, and does so while it still holds the lock;
    // afterwards the name could already belong to a successor.
    if (sockaddr_un address; listener >= 0 && MakeAddress(address))
        unlink(address.sun_path);
    for (int* file : {&listener, &lockFile})
        if (*file >= 0)
            close(std::exchange(*file, -1));
}

void SingleInstance::Listen() {
    sockaddr_un address;
    if (!MakeAddress(address))
        return;
    // Left behind by an instance that crashed.
    unlink(address.sun_path);
    listener = socket(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // The system adds to each message who sent it.
    const int yes = 1;
    if (setsockopt(listener, SOL_SOCKET, SO_PASSCRED, &yes, sizeof yes) != 0 ||
        bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
        close(listener);
        listener = -1;
    }
}

bool SingleInstance::SendFile(const String& nativePath) const {
    sockaddr_un address;
    if (!MakeAddress(address))
        return false;
    std::error_code error;
    std::string message;
    // The first instance may have another current directory, so the path is made absolute here.
    if (!nativePath.IsEmpty())
        message = std::filesystem::absolute(nativePath.ToUTF8().Data(), error).string();
    const int sender = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    bool isSent = false;
    // The first instance may have started only just before, and not listen yet.
    for (int tries = 0; !isSent && !error && tries < 40; ++tries) {
        // With 39 pauses of 50 ms it gives up after about two seconds.
        if (tries > 0)
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        // An empty message sends 0 bytes and counts as sent; only a negative result is a failure.
        // With MSG_DONTWAIT a full queue fails instead of blocking, and is tried again.
        isSent = sendto(sender, message.data(), message.size(), MSG_NOSIGNAL | MSG_DONTWAIT,
                        reinterpret_cast<sockaddr*>(&address), sizeof address) >= 0;
    }
    close(sender);
    return isSent;
}

// The next message of the same user; false when there is none.
static bool Receive(int listener, String& text) {
    for (;;) {
        char bytes[LongestMessage];
        alignas(cmsghdr) char control[CMSG_SPACE(sizeof(ucred))];
        iovec block{bytes, sizeof bytes};
        msghdr message{};
        message.msg_iov = &block;
        message.msg_iovlen = 1;
        message.msg_control = control;
        message.msg_controllen = sizeof control;
        const ssize_t count = recvmsg(listener, &message, 0);
        // The listener doesn't block, so an empty queue ends here. An empty message has count 0
        // and goes on.
        if (count < 0)
            return false;
        const cmsghdr* header = CMSG_FIRSTHDR(&message);
        if (!header || header->cmsg_type != SCM_CREDENTIALS)
            continue;
        ucred sender;
        std::memcpy(&sender, CMSG_DATA(header), sizeof sender);
        if (sender.uid != geteuid())
            continue;
        text = ToWide(bytes, static_cast<unsigned>(strnlen(bytes, static_cast<std::size_t>(count))), CodePageUTF8);
        return true;
    }
}

struct SingleInstance::Delivery {
    Delivery(int listener, Window& receiver) : notifier(listener, QSocketNotifier::Read) {
        QObject::connect(&notifier, &QSocketNotifier::activated, &notifier, [listener, &receiver] {
            // Holds the window until the queue is empty, whatever the requests do to it. Between
            // events nothing here holds it, hence StandDown before it goes.
            const RefPointer<Window> window(&receiver);
            GuardEvent([&] {
                for (String path; Receive(listener, path);)
                    window->OpenFileOnRequest(path);
            });
        });
    }

    QSocketNotifier notifier;
};

void SingleInstance::DeliverTo(Window& window) {
    if (listener >= 0)
        delivery = std::make_unique<Delivery>(listener, window);
}
}
