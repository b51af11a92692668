/*
 * Runs the real application loop and checks how it begins, nests and ends: quitting, exceptions,
 * modal loops, message boxes, signals and input. The tests hang callbacks on two updaters. The
 * main updater rests while a modal loop or a box is open, whereas the system updater goes on, so a
 * callback there can play the person or the system that closes what the main updater opened. Run
 * returns true or false depending on how the loop was ended, and several tests use a false result
 * as an emergency exit.
 */
#include "Foundation/RunInMainThreadObserver.h"
#include "Foundation/SystemUpdater.h"
#include "Foundation/TimeSampler.h"
#include "Platform/Platform.h"
#include "Storage/StorageFixture.h"
#include "Support/TraceListener.h"
#include "TestApplication.h"
#include "WindowFixture.h"
#include <QApplication>
#include <QWidget>
#include <csignal>

using namespace PLOQ;

class ApplicationTest : public WindowFixture {
protected:
    // In the loop of the application, the tick does all of this.
    void Tick() override {}

    TestApplication& application = TestApplication::Get();
    RefPointer<Updater> updater = MainUpdater::Instance(), systemUpdater = SystemUpdater::Instance();
};

TEST_F(ApplicationTest, MeasuresNothingUnlessItIsAskedTo) {
    EXPECT_FALSE(TimeSampler::SamplingEnabled || TimeSampler::ReportingEnabled || IsTraceVerbose());
}

// Has no base class, so a handler for std::exception would not see it.
struct TestException {};

TEST_F(ApplicationTest, RunsUntilItIsAskedToQuitAndAgrees) {
    application.Quit(false); // too early to count
    int updates = 0;
    application.canQuit = false;
    RefPointer<OnUpdate> user(new OnUpdate(updater.Get(), [&] {
        // The request is made at every update, but the application agrees only at the fifth. The
        // first four must have no effect.
        application.canQuit = ++updates == 5;
        application.RequestQuit();
    }));
    EXPECT_TRUE(application.Run());
    EXPECT_EQ(updates, 5);
    EXPECT_FALSE(application.IsRunning());
}

TEST_F(ApplicationTest, AnExceptionEndsItInOrder) {
    Open();
    // Throws from two places: the update of a modal loop and the painting of a window.
    struct Thrower : ModalUpdateReciever, WindowObserver {
        void ModalUpdate() override { throw TestException(); }
        void WindowPaint(const Rect&) override { throw TestException(); }
    };
    RefPointer<Thrower> thrower(new Thrower);
    const struct {
        const char* line;
        std::function<void()> cause;
    } cases[] = {
        {"Caught Update() exception.", [] { throw TestException(); }},
        {"Caught modal Update() exception.", [&] { application.RunModal(window.Get(), thrower.Get()); }},
        {"Caught window message exception.",
         [&] {
             thrower->Observe(window.Get());
             // Asks for a repaint, so the exception comes out of the handling of a window message
             // and not out of this callback.
             window->Invalidate();
         }},
    };
    for (const auto& c : cases) {
        const TraceListener trace;
        // Lives for one round only, so that the cause of an earlier case does not run again in the
        // next.
        RefPointer<OnUpdate> task(new OnUpdate(updater.Get(), c.cause));
        EXPECT_FALSE(application.Run()) << c.line;
        // One line for each exception: one caught in an inner loop must not be reported again by
        // the loops around it.
        EXPECT_EQ(trace.Count("exception."), 1u) << trace.GetText();
        EXPECT_EQ(trace.Count(c.line), 1u) << trace.GetText();
    }
    const TraceListener trace;
    // Otherwise a repaint could throw as well and end the loop before the system update does.
    thrower->StopObserving();
    RefPointer<OnUpdate> task(new OnUpdate(systemUpdater.Get(), [] { throw TestException(); }));
    EXPECT_FALSE(application.Run());
    EXPECT_EQ(trace.Count("Caught system Update() exception."), 1u);
}

// Counts its updates, and does something at the third.
class ThirdTime : public ModalUpdateReciever {
public:
    explicit ThirdTime(std::function<void()> task) : work(std::move(task)) {}
    void ModalUpdate() override {
        // Only at exactly the third update, so the work is done once although the counting goes
        // on.
        if (++count == 3)
            work();
    }
    int count = 0;

private:
    std::function<void()> work;
};

// The outer loop opens the inner one at its third update, and the inner one ends itself at its own
// third. The outer one must then go on counting to six, where the system updater ends it. Only
// after that does the main updater get its second turn, which quits.
TEST_F(ApplicationTest, ModalLoopsNestAndTheOuterOneGoesOn) {
    Open();
    int mainUpdates = 0;
    ThirdTime inner([&] { application.EndModal(); });
    ThirdTime outer([&] {
        application.RunModal(window.Get(), &inner);
        EXPECT_TRUE(application.IsInModalLoop());
    });
    RefPointer<OnUpdate> ender(new OnUpdate(systemUpdater.Get(), [&] {
        if (outer.count == 6)
            application.EndModal();
    }));
    RefPointer<OnUpdate> begin(new OnUpdate(updater.Get(), [&] {
        if (++mainUpdates == 1) {
            application.RunModal(window.Get(), &outer);
            EXPECT_EQ(mainUpdates, 1) << "the main updater rests meanwhile";
            EXPECT_FALSE(application.IsInModalLoop());
        } else {
            application.Quit(true);
        }
    }));
    EXPECT_TRUE(application.Run());
    EXPECT_EQ(inner.count, 3);
    EXPECT_GE(outer.count, 6);
}

TEST_F(ApplicationTest, NoModalLoopIsLeftBehind) {
    Open();
    const struct {
        const char* name;
        std::function<void()> inInnerLoop;
    } cases[] = {
        {"both are ended at once", [&] { application.EndModal(), application.EndModal(); }},
        {"their window goes", [&] { window->Destroy(); }},
    };
    for (const auto& c : cases) {
        ThirdTime inner(c.inInnerLoop);
        ThirdTime outer([&] { application.RunModal(window.Get(), &inner); });
        RefPointer<OnUpdate> begin(new OnUpdate(updater.Get(), [&] {
            application.RunModal(window.Get(), &outer);
            application.Quit(true);
        }));
        int ticks = 0;
        RefPointer<OnUpdate> giveUp(new OnUpdate(systemUpdater.Get(), [&] {
            // If a loop were left behind, Quit(true) would never be reached. This makes Run return
            // false, so the test fails instead of hanging.
            if (++ticks == 100)
                application.Quit(false);
        }));
        EXPECT_TRUE(application.Run()) << c.name;
    }
    // The last case destroyed the window.
    Open();
    application.RunModal(window.Get(), nullptr); // too late: returns at once
}

TEST_F(ApplicationTest, AJobThatOpensABoxRunsOnce) {
    struct Ask : RunInMainThreadObserver {
        void Update() override {
            // Should the job be run a second time, it only counts and does not open another box.
            if (++count == 1)
                Platform::Get().ShowMessageBox("A brick is missing.");
            RunInMainThreadObserver::Update();
        }
        int count = 0;
    };
    const RefPointer<Ask> job(new Ask);
    std::future<void> worker;
    int ticksBehindBox = 0;
    // Acts in three stages: it starts the worker, closes the box once it has been open for five
    // ticks, and quits when the worker is done. Those five ticks are the chance for the waiting
    // job to be wrongly run again.
    RefPointer<OnUpdate> person(new OnUpdate(systemUpdater.Get(), [&] {
        if (!worker.valid())
            worker = std::async(std::launch::async, [&] { job->Run(); });
        else if (worker.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            application.Quit(true);
        else if (QApplication::activeModalWidget() && ++ticksBehindBox == 5)
            QApplication::activeModalWidget()->close();
    }));
    EXPECT_TRUE(application.Run());
    EXPECT_EQ(job->count, 1);
}

TEST_F(ApplicationTest, QuittingEndsEveryLoop) {
    Open();
    // A quit from the innermost loop has to unwind both modal loops and the main one, and its
    // false has to arrive as the result of Run.
    ThirdTime inner([&] { application.Quit(false); });
    ThirdTime outer([&] { application.RunModal(window.Get(), &inner); });
    RefPointer<OnUpdate> begin(new OnUpdate(updater.Get(), [&] { application.RunModal(window.Get(), &outer); }));
    EXPECT_FALSE(application.Run());
    EXPECT_FALSE(application.IsInModalLoop());
}

TEST_F(ApplicationTest, EndsInOrderWhenTheSystemAsksEvenBehindABox) {
    bool isAsked = false, isDone = false;
    RefPointer<OnUpdate> begin(new OnUpdate(updater.Get(), [&] {
        Platform::Get().ShowMessageBox("Bricks are fun.");
        isDone = true;
    }));
    RefPointer<OnUpdate> shutdown(new OnUpdate(systemUpdater.Get(), [&] {
        // The signal is raised once and only while the box is open. Nobody closes the box, so the
        // shutdown has to do it, and the code after the box must still run.
        if (QApplication::activeModalWidget() && !std::exchange(isAsked, true))
            std::raise(SIGTERM);
    }));
    EXPECT_TRUE(application.Run());
    EXPECT_TRUE(isDone);
}

TEST_F(ApplicationTest, TheDesktopEndsItInSpiteOfAModalWindow) {
    Open();
    window->SetModal(true);
    int updates = 0;
    RefPointer<OnUpdate> desktop(new OnUpdate(systemUpdater.Get(), [&] {
        if (++updates == 1)
            QCoreApplication::quit(); // does what an order of the session manager does
        else if (updates == 100)
            application.Quit(false);
    }));
    EXPECT_TRUE(application.Run());
}

TEST_F(ApplicationTest, TheTickGoesOnBehindABoxThatAnUpdateOpened) {
    int updates = 0, systemUpdates = 0;
    RefPointer<OnUpdate> begin(new OnUpdate(updater.Get(), [&] {
        ++updates;
        // The box is closed and not confirmed, so the answer is false. Meanwhile the main updater
        // must not call this function again, which would open a second box.
        EXPECT_FALSE(Platform::Get().ShowConfirmBox("Sure", "Really?"));
        application.Quit(true);
    }));
    RefPointer<OnUpdate> person(new OnUpdate(systemUpdater.Get(), [&] {
        if (++systemUpdates == 10)
            QApplication::activeModalWidget()->close();
    }));
    EXPECT_TRUE(application.Run());
    EXPECT_EQ(updates, 1);
}

TEST_F(ApplicationTest, AModalLoopKeepsInputFromOtherWindowsButNotFromBoxes) {
    Open();
    RefPointer<Window> modal(new Window);
    WindowDescription beside = description;
    beside.position = {800, 50};
    ASSERT_TRUE(modal->SetDescription(beside));
    RefPointer<Recorder> modalRecorder(new Recorder);
    modalRecorder->Observe(modal.Get());

    std::future<int> person;
    bool isBoxClosed = false;
    const auto click = [&](const char* doing) {
        // Runs beside the main thread, which has to keep handling input. Assigning a new future
        // waits for the task of the old one, so the second command starts only after the first has
        // finished.
        person = std::async(std::launch::async, [doing] { return std::system(doing); });
    };
    ThirdTime begin([&] {
        // Waits until the box has the focus before it presses Return; an earlier key press would
        // go to another window.
        click(
            "until xdotool getwindowfocus getwindowname 2>&1 | grep -qx Sure; do sleep 0.05; done; xdotool key Return");
        EXPECT_TRUE(Platform::Get().ShowConfirmBox("Sure", "Really?"));
        isBoxClosed = true;
        // The first click falls on the window behind, the second on the modal one, which begins at
        // x = 800.
        click("xdotool mousemove 200 200 click 1 sleep 0.1 mousemove 900 200 click 1 sleep 0.1");
    });
    RefPointer<OnUpdate> loop(new OnUpdate(updater.Get(), [&] {
        application.RunModal(modal.Get(), &begin);
        application.Quit(true);
    }));
    RefPointer<OnUpdate> ender(new OnUpdate(systemUpdater.Get(), [&] {
        // The flag has to be tested first, because the future is not valid before the first click.
        // Waiting for the command makes sure that both clicks were sent before the loop ends.
        if (isBoxClosed && person.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
            application.EndModal();
    }));
    EXPECT_TRUE(application.Run());
    window->Update();
    EXPECT_EQ(recorder->Take().find("down"), std::string::npos);
    modal->Update();
    const std::string told = modalRecorder->Take();
    EXPECT_NE(told.find("down"), std::string::npos) << told;
}

class UserDataTest : public StorageFixture {};

TEST_F(UserDataTest, LiesInAFolderOfTheProgramsOwn) {
    const RefPointer<Directory> data = TestApplication::Get().GetUserDataDirectory();
    // The folder has to be there, not just have a name. It is expected below XDG_DATA_HOME, so
    // that variable must be set when the test runs.
    ASSERT_TRUE(data);
    EXPECT_EQ(Platform::StorageToNativePath(data->GetPath()),
              String(std::getenv("XDG_DATA_HOME")) + "/PLOQ Company/Bricks");
}
