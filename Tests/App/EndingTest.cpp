/*
 * Tests how the program ends when a signal or the desktop's session manager asks it to.
 * SessionManager forks a process that plays the manager with the X session library; orders and
 * outcomes cross a socket pair as single bytes. Evening gives the orders, answers the program's
 * question as a user would, and compares the outcomes. The manager must exist before the program
 * starts, which finds it by the SESSION_MANAGER variable.
 */
#include "App/Panels/PreferencesControl.h"
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Platform/Application.h"
#include "Support/Shell/Person.h"
#include "UI/ControlManager.h"
#include "UI/Skin/QMZAlertBox.h"
#include "UI/Skin/QMZButtonControl.h"
#include <QApplication>
#include <csignal>
#include <gtest/gtest.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
// Last, for its macros.
#include <X11/SM/SMlib.h>

namespace PLOQ {
namespace {
// The desktop's session manager for one program, in a process of its own: its library knows no threads. Programs that
// meet the display after it is made are its clients.
class SessionManager {
public:
    // Many managers ask a second time when all programs have agreed, and let nobody talk then.
    enum Order : char { AskToLogOut, AskOnceMore, CancelLogout, TellToEnd };
    // What the program has made of a question.
    enum Outcome : char { NoAnswer, AgreedAtOnce, AgreedAfterTalking, Objected };

    SessionManager() {
        int ends[2];
        // Packets keep their bounds, so that one receive gets one order or one outcome.
        socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends);
        process = fork();
        // The parent keeps the first end and the child the second. Each closes the other's end, or
        // the child would never notice that the parent has closed its own.
        line = ends[process == 0];
        close(ends[process != 0]);
        if (process == 0) {
            Serve();
            // Leaves without the exit handlers that the child has inherited from the test program.
            _exit(0);
        }
        char address[256] = {};
        // Waits until the manager listens. If it can't, the child ends, nothing is received and
        // the variable stays as it was.
        if (recv(line, address, sizeof address - 1, 0) > 0)
            setenv("SESSION_MANAGER", address, true);
    }
    ~SessionManager() {
        // This must come before the wait: the closed line is what makes the child leave its loop.
        close(line);
        waitpid(process, nullptr, 0);
    }

    // If the manager has already ended, the send fails without a SIGPIPE that would end the test.
    void Do(Order order) const { send(line, &order, 1, MSG_NOSIGNAL); }
    // An outcome that arrives after the patience has run out stays in the socket for the next
    // call.
    Outcome WaitForOutcome(int patienceMs = 60000) const {
        Outcome told = NoAnswer;
        if (pollfd waiting{line, POLLIN, 0}; poll(&waiting, 1, patienceMs) > 0)
            recv(line, &told, 1, 0);
        return told;
    }

private:
    static SessionManager& Of(SmPointer self) { return *static_cast<SessionManager*>(self); }

    void Serve() {
        char error[256];
        int count = 0;
        IceListenObj* doors = nullptr;
        const auto trust = [](char*) { return True; };
        if (!SmsInitialize("Test", "1", Welcome, this, trust, sizeof error, error) ||
            !IceListenForConnections(&count, &doors, sizeof error, error))
            return;
        // The library may listen on several transports; only the local one is announced and
        // served.
        const IceListenObj door = *std::find_if(doors, doors + count, [](IceListenObj each) {
            return std::string_view(IceGetListenConnectionString(each)).starts_with("local/");
        });
        IceSetHostBasedAuthProc(door, trust);
        // The library's own handler would exit the process. With this one, a lost connection ends
        // the loop below through the result of IceProcessMessages.
        IceSetIOErrorHandler([](IceConn) {});
        const std::string_view address = IceGetListenConnectionString(door);
        send(line, address.data(), address.size(), 0);
        if (WaitFor(IceGetListenConnectionNumber(door))) {
            IceAcceptStatus status;
            const IceConn connection = IceAcceptConnection(door, &status);
            while (WaitFor(IceConnectionNumber(connection)) &&
                   IceProcessMessages(connection, nullptr, nullptr) == IceProcessMessagesSuccess) {
            }
        }
        IceFreeListenObjs(count, doors);
    }

    // Follows orders meanwhile. False when there is nothing more to do.
    bool WaitFor(int handle) {
        pollfd waiting[] = {{handle, POLLIN, 0}, {line, POLLIN, 0}};
        // What the client has sent goes first: an order waits while the handle has something to
        // read.
        while (poll(waiting, 2, -1) > 0 && !waiting[0].revents) {
            Order order;
            if (recv(line, &order, 1, 0) <= 0)
                return false;
            // The assumption for a new question. It is what gets reported unless the program asks
            // to talk and interact_done replaces it.
            outcome = AgreedAtOnce;
            switch (order) {
            // The third argument announces a logout. The fourth lets the program talk to the user,
            // which AskOnceMore forbids.
            case AskToLogOut: SmsSaveYourself(client, SmSaveBoth, True, SmInteractStyleAny, False); break;
            case AskOnceMore: SmsSaveYourself(client, SmSaveBoth, True, SmInteractStyleNone, False); break;
            case CancelLogout: SmsShutdownCancelled(client); break;
            case TellToEnd: SmsDie(client); return false; // it doesn't wait for anybody
            }
        }
        return true;
    }

    static Status Welcome(SmsConn client, SmPointer self, unsigned long* mask, SmsCallbacks* calls, char**) {
        // Orders need this connection, and it exists only once the client has come.
        Of(self).client = client;
        *mask = ~0ul;
        *calls = {};
        calls->register_client.callback = [](SmsConn asking, SmPointer, char*) {
            return SmsRegisterClientReply(asking, const_cast<char*>("QMZ"));
        };
        // Permission to talk is given at once, as there is no other client to wait for.
        calls->interact_request.callback = [](SmsConn asking, SmPointer, int) { SmsInteract(asking); };
        // Only noted here. The outcome is sent when the program reports that it is done with
        // saving, which ends its answer to the question.
        calls->interact_done = {[](SmsConn, SmPointer manager, Bool objects) {
                                    Of(manager).outcome = objects ? Objected : AgreedAfterTalking;
                                },
                                self};
        calls->save_yourself_done = {
            [](SmsConn, SmPointer manager, Bool) { send(Of(manager).line, &Of(manager).outcome, 1, 0); }, self};
        // These messages need a callback, but nothing in the test depends on them.
        calls->set_properties.callback = [](SmsConn, SmPointer, int, SmProp**) {};
        calls->delete_properties.callback = [](SmsConn, SmPointer, int, char**) {};
        calls->close_connection.callback = [](SmsConn, SmPointer, int, char**) {};
        return True;
    }

    pid_t process = 0;
    int line = -1; // between the two processes
    SmsConn client = nullptr;
    Outcome outcome = NoAnswer;
};

// The sample house with a change, and the ways in which the system asks the program to end.
class Evening {
public:
    Evening(Person& user, const SessionManager& desktop) : person(user), session(desktop) {}

    void LogOutWithoutChanges() {
        person.WaitFor([&] { return person.GetTitle() == "House.qbf - PLOQ Zentrix" && !IsAsked(); });
        // Nothing is modified yet, so the program has no reason to ask. The change made at the end
        // is what the later steps are asked about.
        session.Do(SessionManager::AskToLogOut);
        EXPECT_EQ(session.WaitForOutcome(), SessionManager::AgreedAtOnce);
        session.Do(SessionManager::CancelLogout);
        person.Look([&] { person.GetFace().GetSceneControl().SetModified(true); });
    }

    void CancelTwoSignals() {
        kill(getpid(), SIGTERM);
        Answer("Cancel");
        // The second signal comes while a dialog of the program is open; the question must appear
        // nevertheless.
        person.Look([&] { person.GetFace().GetPreferencesDialog().Show(); });
        kill(getpid(), SIGTERM);
        Answer("Cancel");
        person.Look([&] { person.GetFace().GetPreferencesDialog().Cancel(); });
    }

    // A dialog of the desktop can't be left to ask about the change.
    void LogOutBehindADialog() {
        person.Press("ctrl+o");
        person.WaitFor([&] { return IsAsked(); });
        session.Do(SessionManager::AskToLogOut);
        // Silence is expected here, so the wait is short. The answer to this same order is
        // collected below, after the dialog has gone.
        EXPECT_EQ(session.WaitForOutcome(300), SessionManager::NoAnswer);
        person.Press("Escape");
        Answer("Cancel");
        EXPECT_EQ(session.WaitForOutcome(), SessionManager::Objected);
        session.Do(SessionManager::CancelLogout);
    }

    void CancelALogout() {
        session.Do(SessionManager::AskToLogOut);
        Answer("Cancel");
        EXPECT_EQ(session.WaitForOutcome(), SessionManager::Objected);
        session.Do(SessionManager::CancelLogout);
    }

    // No second question keeps the program from ending, not even after a double click on the answer.
    void GiveTheChangeUp() {
        constexpr int longerThanTheTestMs = 600'000;
        // Ten minutes, so that the extra click below counts as the second of a double click
        // however slowly the test runs.
        person.Look([] { QApplication::setDoubleClickInterval(longerThanTheTestMs); });
        session.Do(SessionManager::AskToLogOut);
        Answer("Don't save");
        person.Click();
        EXPECT_EQ(session.WaitForOutcome(), SessionManager::AgreedAfterTalking);
        // The manager allows no talk this time, so the program must remember that the change was
        // given up.
        session.Do(SessionManager::AskOnceMore);
        EXPECT_EQ(session.WaitForOutcome(), SessionManager::AgreedAtOnce);
        session.Do(SessionManager::TellToEnd);
    }

private:
    // Also true while another dialog is open, which LogOutBehindADialog relies on.
    bool IsAsked() const { return !Application::Get()->CanAskUser(); }

    void Answer(const String& button, Person::Place place = Person::Place::current()) {
        const auto isButton = [&](Control& control) {
            const auto* found = dynamic_cast<QMZButtonControl*>(&control);
            // The text alone isn't enough: the button must belong to the alert box and not to a
            // dialog behind it.
            return found && found->IsDescendantOf(person.GetFace().GetAlertBox()) && found->GetText() == button;
        };
        person.Click([&] { return person.Find(isButton); }, place);
        // Otherwise the next step could take the old question for its own.
        person.WaitFor([&] { return !IsAsked(); }, place);
    }

    Person& person;
    const SessionManager& session;
};
}

TEST(Ending, SignalsAndLoggingOutWaitForTheUsersAnswer) {
    const SessionManager session;
    EXPECT_TRUE(Person::Use([&](Person& person) {
        Evening evening(person, session);
        // This step needs the unmodified house, and its end makes the change for the others.
        // GiveTheChangeUp comes last because it ends the program.
        evening.LogOutWithoutChanges();
        evening.CancelTwoSignals();
        evening.CancelALogout();
        evening.LogOutBehindADialog();
        evening.GiveTheChangeUp();
    }));
}
}
