/*
 * Tries the window under a real window manager, openbox, which an environment starts once before
 * the tests. Do sends input and Hears waits for the recorder to report a text; both work on the
 * string told, from which Hears cuts everything up to the end of what it found, so that a test
 * follows the reports in their order. FindFrame gets at the outer window of Qt, and IsAt compares
 * its place with what the window says of itself.
 */
#include "Platform/Dialogs.h"
#include "Platform/Platform.h"
#include "Platform/WindowFixture.h"
#include "Support/TemporaryFolder.h"
#include <QApplication>
#include <QDeadlineTimer>
#include <QProcess>
#include <QTimer>
#include <QWidget>
#include <QWindow>
#include <thread>
#include <xcb/xcb.h>

using namespace PLOQ;

namespace {
// A desktop as people have it: with a window manager, scaled, and asking for Wayland. All of that must be so before the
// process first connects.
class RealDesktop : public testing::Environment {
    void SetUp() override {
        // Has to come before openbox starts, which inherits it: otherwise the settings in
        // somebody's home would decide how frames look.
        setenv("HOME", home.GetPath().c_str(), 1);
        // The startup command runs once openbox is up, so its output is the sign that windows will
        // be managed from now on.
        manager.start("openbox", {"--startup", "echo ready"});
        ASSERT_TRUE(manager.waitForReadyRead()) << "openbox doesn't start";
        setenv("QT_SCREEN_SCALE_FACTORS", "2", 1);
        setenv("QT_SCALE_FACTOR", "1.5", 1);
        setenv("QT_QPA_PLATFORM", "wayland", 1);
    }
    void TearDown() override {
        manager.kill();
        manager.waitForFinished();
    }

    // Members go in reverse order, so the folder outlasts the process that has it as its home.
    const TemporaryFolder home;
    QProcess manager;
};
// Registered while the globals are initialised, thus before any test runs. GoogleTest takes
// ownership and deletes it.
[[maybe_unused]] testing::Environment* const desktop = testing::AddGlobalTestEnvironment(new RealDesktop);
}

class ManagedWindowTest : public WindowFixture {
protected:
    // The window manager places and frames the window in its own time, so the tests begin only
    // when focus, place and frame have arrived. The pointer then rests inside the window, where a
    // plain click hits the view, and the reports up to here are forgotten.
    void SetUp() override {
        ASSERT_TRUE(window->SetDescription(description));
        ASSERT_TRUE(Hears("focus 1"));
        ASSERT_TRUE(WaitFor([&] { return IsAt({100, 50}, {640, 480}) && window->GetFrameSize().x > 0; }));
        Do("mousemove 300 300");
        told.clear();
    }

    // Looks at the condition first and lets the window work between two looks, for 15 seconds at
    // most. The condition may run many times, so it has to bear repeating.
    bool WaitFor(const std::function<bool()>& condition) {
        for (const QDeadlineTimer end(15000); !condition(); std::this_thread::sleep_for(std::chrono::milliseconds(2))) {
            if (end.hasExpired())
                return false;
            Tick();
        }
        return true;
    }
    void Do(const std::string& arguments) { told += Type(arguments) + "; "; }
    // Waits until the window has told this, and forgets all up to there.
    testing::AssertionResult Hears(const std::string& text) {
        // What Do has collected already counts too, so a report that came before the call is found
        // at once.
        const auto isTold = [&] {
            if (const std::string more = recorder->Take(); !more.empty())
                told += more + "; ";
            return told.find(text) != std::string::npos;
        };
        if (!WaitFor(isTold))
            return testing::AssertionFailure() << "it told: " << told;
        // With "key 30+0 again; " in told, hearing "key 30+0" leaves " again; ". Some tests look
        // at such a rest to tell a repetition from a fresh press.
        told.erase(0, told.find(text) + text.size());
        return testing::AssertionSuccess();
    }
    testing::AssertionResult HasKeyboard() {
        Do("key a");
        return Hears("char 97");
    }
    // It has the keyboard.
    RefPointer<Window> OpenAnotherWindow() {
        const RefPointer<Window> other(new Window);
        EXPECT_TRUE(
            other->SetDescription({.title = "Other", .position = {800, 50}, .size = {200, 200}, .minimumSize = {}}));
        EXPECT_TRUE(WaitFor([&] { return QGuiApplication::focusWindow() && !FindFrame()->isActive(); }));
        return other;
    }
    // Where the window is as the server sees it, and as the window itself believes.
    bool IsAt(const Vector2& position, const Vector2& size) {
        // Adds the frame's margins to the inner rectangle, except when the window fills the
        // screen. With margins of 20 above and 1 elsewhere, an inner window of 638 x 459 at 101,70
        // gives 640 x 480 at 100,50. The description has to say the same, or one side has missed a
        // change.
        const QWindow& frame = *FindFrame();
        const QRect outer = QRect(frame.mapToGlobal(QPoint()), frame.size()) +
                            (window->GetDescription().fullScreen ? QMargins() : frame.frameMargins());
        return outer == QRect(position.x, position.y, size.x, size.y) &&
               window->GetDescription().position == position && window->GetDescription().size == size;
    }
    // The native handle belongs to a surface inside the frame, whose parent is wanted. handle() is
    // asked first because winId() would create a native window for one that has none. Without a
    // match the result is null, so the window has to be open for those who use it.
    QWindow* FindFrame() {
        for (QWindow* surface : QGuiApplication::allWindows())
            if (surface->handle() && surface->winId() == window->GetNativeHandle())
                return surface->parent();
        return nullptr;
    }

    std::string told;
};

TEST_F(ManagedWindowTest, OneUnitIsOnePixel) {
    const QMargins frame = FindFrame()->frameMargins();
    // Counted from the lower edge of the frame, 530, because a menu bar may lie between the title
    // and the view. With a margin of 1 below and a view 439 high, the view begins at 90. The click
    // must arrive as 100,162 despite the scale factors set above.
    const int top = 50 + 480 - frame.bottom() - static_cast<int>(window->GetClientSize().y);
    Do("mousemove " + std::to_string(100 + frame.left() + 100) + " " + std::to_string(top + 162) + " click 1");
    EXPECT_TRUE(Hears("down 100,162 0"));
    EXPECT_EQ(FindFrame()->devicePixelRatio(), 1);
}

TEST_F(ManagedWindowTest, TheKeyboardComesBackFromTheMenuBar) {
    const auto openMenu = [&] {
        Do("key alt+f");
        ASSERT_TRUE(WaitFor([] { return QApplication::activePopupWidget() != nullptr; }));
    };
    // Each case enters the menu bar with its key and leaves it in another way. Afterwards the bar
    // must have reported that it closed, and the frame must have the focus again.
    const struct {
        const char *name, *key;
        std::function<void()> then;
    } cases[] = {
        {"a click in the view", "alt", [&] { Do("click 1"); }},
        {"a visit to another window", "alt", [&] { OpenAnotherWindow()->Destroy(); }},
        {"a box", "alt+f",
         [&] {
             QTimer closer;
             // Showing the box blocks, so a timer closes it. It waits until the box is active,
             // since otherwise the focus might not have left the window at all.
             closer.callOnTimeout([] {
                 if (QWidget* box = QApplication::activeModalWidget(); box && box->isActiveWindow())
                     box->close();
             });
             closer.start(10);
             Platform::Get().ShowMessageBox("Bricks are fun.");
         }},
        {"a click beside a menu", "alt",
         [&] {
             openMenu();
             Do("click 1");
         }},
        {"a click beside the next menu", "alt",
         [&] {
             openMenu();
             Do("key Right click 1");
         }},
        {"a choice with the keyboard", "alt",
         [&] {
             openMenu();
             Do("key Return");
         }},
        {"other menus", "alt+f", [&] { window->SetMenuBar(new Menu); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Do(std::string("key ") + c.key);
        ASSERT_TRUE(Hears("menu opened"));
        c.then();
        EXPECT_TRUE(Hears("menu closed"));
        ASSERT_TRUE(WaitFor([&] { return QGuiApplication::focusWindow() == FindFrame(); }));
        Do("key a");
        // Fails if a menu was opened again after the last closing. A text that isn't there gives
        // npos, and adding 1 makes that 0, so finding neither passes as 0 <= 0.
        EXPECT_LE(told.rfind("menu opened") + 1, told.rfind("menu closed") + 1) << told;
        EXPECT_TRUE(Hears("char 97"));
    }
}

TEST_F(ManagedWindowTest, ClosingTwiceAsksOnce) {
    struct Question : WindowObserver {
        // Keeps the question open while whileOpen runs, then refuses, so the window has to stay.
        bool QueryClose() override {
            ++count;
            whileOpen();
            return false;
        }
        std::function<void()> whileOpen;
        int count = 0;
    };
    const RefPointer<Question> question(new Question);
    question->Observe(window.Get());
    const NativeHandle surface = window->GetNativeHandle();
    question->whileOpen = [&] {
        // Presses Alt+F4 again from within the first question. HasKeyboard keeps events flowing,
        // so the second request arrives while the first is unanswered; it must neither ask again
        // nor close the window.
        if (question->count == 1) {
            Do("key alt+F4");
            EXPECT_TRUE(HasKeyboard());
        }
    };
    // Not through Do: that would wait for itself.
    ASSERT_EQ(std::system("xdotool key alt+F4"), 0);
    ASSERT_TRUE(WaitFor([&] { return question->count > 0; }));
    EXPECT_EQ(question->count, 1);
    EXPECT_EQ(window->GetNativeHandle(), surface);
    EXPECT_TRUE(FindFrame()->isVisible());

    // With nobody left to refuse, the same key destroys the window.
    question->StopObserving();
    Do("key alt+F4");
    EXPECT_TRUE(Hears("close?; destroyed"));
}

TEST_F(ManagedWindowTest, AMenuEndsADrag) {
    // The window manager holds a click back for a moment, and a key would overtake it.
    Do("mousedown 1");
    ASSERT_TRUE(Hears("down"));
    Do("key alt+f");
    EXPECT_TRUE(Hears("up lost 0"));
    // Leaves neither a held button nor an open menu to the next test.
    Do("mouseup 1 key Escape");
}

TEST_F(ManagedWindowTest, FillsTheScreenAndComesBack) {
    const Vector2 client = window->GetClientSize();
    WindowDescription wanted = window->GetDescription();
    wanted.fullScreen = true;
    ASSERT_TRUE(window->SetDescription(wanted));
    EXPECT_TRUE(WaitFor([&] { return IsAt({0, 0}, {1280, 1024}) && FindFrame()->frameMargins().isNull(); }));
    EXPECT_TRUE(HasKeyboard());
    // Looked at again after a key has made its way through, so that a late move by the window
    // manager would show.
    EXPECT_TRUE(IsAt({0, 0}, {1280, 1024}));

    wanted = window->GetDescription();
    wanted.fullScreen = false;
    // This description comes from the window while it filled the screen, so the frame and the
    // resizing are asked for explicitly.
    wanted.framed = wanted.resizable = true;
    ASSERT_TRUE(window->SetDescription(wanted));
    EXPECT_TRUE(WaitFor([&] { return IsAt({100, 50}, {640, 480}) && window->GetClientSize() == client; }));
    EXPECT_TRUE(HasKeyboard());
    EXPECT_TRUE(IsAt({100, 50}, {640, 480}));
}

TEST_F(ManagedWindowTest, AWindowThatBeginsMaximisedHasASizeOfItsOwn) {
    // SetUp has opened the window already, and this test needs one that is maximised before it
    // first shows.
    window->Destroy();
    WindowDescription hidden = description;
    hidden.hidden = true;
    ASSERT_TRUE(window->SetDescription(hidden));
    window->Maximize();
    window->SetHidden(false);
    ASSERT_TRUE(WaitFor([&] { return window->GetDescription().size.x == 1280; }));
    EXPECT_TRUE(window->IsMaximized());
    FindFrame()->showNormal();
    // Maximised, it had a title but no border.
    const auto hasBorder = [&] { return FindFrame()->frameMargins().bottom() > 0; };
    EXPECT_TRUE(WaitFor([&] { return hasBorder() && IsAt({100, 50}, {640, 480}); }));
    EXPECT_FALSE(window->IsMaximized());
}

TEST_F(ManagedWindowTest, AWindowThatBeginsMaximisedFitsALowScreen) {
    window->Destroy();
    WindowDescription hidden = description;
    hidden.hidden = true;
    // The smallest size is the whole screen. Maximised, the window has to match the screen
    // exactly, title included, and not grow past it by its frame.
    hidden.minimumSize = {1280, 1024};
    ASSERT_TRUE(window->SetDescription(hidden));
    window->Maximize();
    window->SetHidden(false);
    EXPECT_TRUE(WaitFor([&] { return FindFrame()->frameMargins().top() > 0 && IsAt({0, 0}, {1280, 1024}); }));
    FindFrame()->showNormal();
    EXPECT_TRUE(WaitFor([&] { return FindFrame()->minimumSize().width() > 0; })) << "the smallest size comes back";
}

TEST_F(ManagedWindowTest, AHeldKeyRepeatsWithoutBeingReleased) {
    Do("keydown a");
    EXPECT_TRUE(Hears("key 30+0; char 97"));
    // X reports the repetitions of a held key as pairs of release and press. The window has to
    // tell them as "again" and keep the releases to itself until the key is really up; after that
    // a press counts as new.
    for (int repetition = 0; repetition < 10; ++repetition) {
        EXPECT_EQ(told.find("release"), std::string::npos) << told;
        ASSERT_TRUE(Hears("key 30+0 again"));
    }
    Do("keyup a");
    EXPECT_TRUE(Hears("release 30+0"));
    Do("key a");
    EXPECT_TRUE(Hears("key 30+0; char 97"));
}

TEST_F(ManagedWindowTest, AKeyThatIsHeldWhileAnotherWindowClosesOnlyRepeats) {
    for (const bool isBusy : {false, true}) {
        SCOPED_TRACE(isBusy);
        const RefPointer<Window> other = OpenAnotherWindow();
        Do("keydown a");
        // Whatever was told while the other window was opened and had the key goes, so the next
        // "key 30+0" belongs to the time after it closed.
        told.clear();
        other->Destroy();
        // As while a file is read: the key is up again before anybody hears of its repetitions.
        ASSERT_EQ(std::system(isBusy ? "xdotool sleep 1.5 keyup a" : "true"), 0);
        ASSERT_TRUE(Hears("key 30+0"));
        EXPECT_TRUE(told.starts_with(" again")) << told;
        Do("keyup a");
        EXPECT_TRUE(Hears("release 30+0"));
    }
}

TEST_F(ManagedWindowTest, AKeyThatWentDownInAnotherProgramOnlyRepeats) {
    // Minimised, the program is no longer active, so the press goes elsewhere and the first the
    // window hears of the key is a repetition.
    FindFrame()->showMinimized();
    ASSERT_TRUE(WaitFor([] { return QGuiApplication::applicationState() != Qt::ApplicationActive; }));
    Do("keydown a");
    told.clear();
    FindFrame()->showNormal();
    FindFrame()->requestActivate();
    ASSERT_TRUE(Hears("key 30+0"));
    EXPECT_TRUE(told.starts_with(" again")) << told;
    Do("keyup a");
    EXPECT_TRUE(Hears("release 30+0"));
    Do("key a");
    EXPECT_TRUE(Hears("key 30+0; char 97"));
}

// Such a program holds each press back until it knows that the key is none of its own.
TEST_F(ManagedWindowTest, AKeyThatAProgramForShortcutsLetsPassIsNoRepetition) {
    const std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)> shortcuts(xcb_connect(nullptr, nullptr),
                                                                                 &xcb_disconnect);
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(shortcuts.get())).data->root;
    // Place 30 and the 8 that X adds.
    constexpr xcb_keycode_t placeOfA = 38;
    // The synchronous mode for the keyboard freezes it at the press until this client allows
    // events again. The check waits for the server's answer, so the grab is in force before the
    // key is pressed.
    const auto request = xcb_grab_key_checked(shortcuts.get(), false, root, XCB_MOD_MASK_ANY, placeOfA,
                                              XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_SYNC);
    ASSERT_EQ(xcb_request_check(shortcuts.get(), request), nullptr);
    // Waiting for the event blocks, and so it gets a thread of its own. The replay hands the key
    // on to the window as if it hadn't been grabbed, and without the flush the request would stay
    // in the buffer. The event is the caller's to free.
    std::thread letsPass([&] {
        std::free(xcb_wait_for_event(shortcuts.get()));
        xcb_allow_events(shortcuts.get(), XCB_ALLOW_REPLAY_KEYBOARD, XCB_CURRENT_TIME);
        xcb_flush(shortcuts.get());
    });
    Do("key a");
    letsPass.join();
    EXPECT_TRUE(Hears("key 30+0; char 97"));
}

TEST_F(ManagedWindowTest, AHeldKeyLeavesTheNameThatADialogProposes) {
    // The s is still down when the dialog opens. If its repetitions got into the field, they would
    // spoil the proposed "house"; so after a second the key goes up, End and 2 are typed, and
    // "house2" must come out.
    Do("keydown s");
    ASSERT_TRUE(Hears("char 115"));
    std::thread person([] {
        EXPECT_EQ(
            std::system("until xdotool getactivewindow getwindowname 2>&1 | grep -qx 'Save house'; do sleep 0.05; "
                        "done; xdotool sleep 1 keyup s key End type 2; xdotool key Return"),
            0);
    });
    const DialogReply reply = Dialogs::Show({.kind = DialogRequest::Kind::SaveFile,
                                             .title = "Save house",
                                             .initialName = "house",
                                             .filters = {{"Models", "qbf"}}});
    person.join();
    EXPECT_EQ(std::filesystem::path(reply.nativePath.ToUTF8().Data()).filename(), "house2.qbf");
}

TEST_F(ManagedWindowTest, ShortcutsGoByPlaceOnlyInOtherAlphabets) {
    // The places are X's numbers, 8 above those told: 24 is 16, and 37 is the Control key, 29.
    // Greek and Hebrew letters go by place. In the us variant dvp, place 24 bears a semicolon, so
    // no shortcut is told but the character 59. The plain layout has to come last, as later tests
    // type with it.
    const struct {
        const char *layout, *place, *told;
    } cases[] = {
        {"gr", "24", "key 29+1; key 16+1"},
        {"il", "25", "key 29+1; key 17+1"},
        {"us -variant dvp", "24", "key 29+1; char 59"},
        {"us -variant ''", "24", "key 29+1; key 16+1"},
    };
    for (const auto& c : cases) {
        ASSERT_EQ(std::system((std::string("setxkbmap ") + c.layout).c_str()), 0);
        Do(std::string("keydown 37 key ") + c.place + " keyup 37");
        EXPECT_TRUE(Hears(c.told)) << c.layout;
    }
}
