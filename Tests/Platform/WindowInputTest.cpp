/*
 * Tests what a window reports for input, shortcuts, menus and changes of the keyboard focus. One
 * fixture works the real mouse and keyboard through Type, whose ticks deliver the events. The
 * other calls the window's input methods directly and then has to call Update, since everything
 * but movements is held back until then. Both compare the recorder's text, in which the order
 * counts as well. Some commands remove their own menu or window while they run, to show that the
 * window bears it.
 */
#include "WindowFixture.h"
#include <QEventLoop>
#include <QTimer>

using namespace PLOQ;

// A real person's mouse and keyboard, as far as the system can tell.
class RealInputTest : public WindowFixture {
protected:
    RealInputTest() {
        Open();
        // 50, 50 in the client area, which begins below the menu bar.
        clientTop = 50 + 480 - static_cast<int>(window->GetClientSize().y);
        MoveTo(50, 50);
    }
    // Takes client coordinates and adds the window's left edge, 100, and clientTop. Negative
    // values therefore lie outside the client area: -60 is column 40 of the screen.
    std::string MoveTo(int x, int y) {
        return Type("mousemove " + std::to_string(100 + x) + " " + std::to_string(clientTop + y));
    }

    // The screen row where the client area begins: the lower edge of the window, 530, less the
    // client height. With a height of 455 it would be 75.
    int clientTop;
};

TEST_F(RealInputTest, ArrivesInItsOrder) {
    const struct {
        // xdotool's buttons 1, 3 and 2 are told as 0, 1 and 2, while its 4 and 5 are steps of the
        // wheel. The third of three quick clicks is an ordinary press again, not a second double
        // click. In "key 42+2; key 2+2" the number after the plus is the modifiers; Shift goes up
        // first, so the digit is released with 0.
        const char *name, *doing, *told;
    } cases[] = {
        {"three quick clicks", "click --repeat 3 --delay 40 1",
         "down 50,50 0; up 50,50 0; double 50,50 0; up 50,50 0; down 50,50 0; up 50,50 0"},
        {"the other buttons", "click 3 click 2", "down 50,50 1; up 50,50 1; down 50,50 2; up 50,50 2"},
        {"the wheel", "click 4 click 5", "wheel 0 1; wheel 0 -1"},
        {"the wheel sideways", "click 6 click 7", ""},
        {"a letter", "key a", "key 30+0; char 97; release 30+0"},
        {"a digit with Shift", "key shift+1", "key 42+2; key 2+2; char 33; release 42+0; release 2+0"},
        {"a comma only writes", "key comma", "char 44"},
        {"Delete writes nothing", "key Delete", "key 211+0; release 211+0"},
        {"Return", "key Return", "key 28+0; char 13; release 28+0"},
        {"the wheel with Alt", "keydown alt click 4 keyup alt", "key 56+4; wheel 0 1; menu opened; release 56+0"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Type(c.doing), c.told) << c.name;
}

TEST_F(RealInputTest, TheMouseBelongsToTheWindowWhileAButtonIsHeld) {
    EXPECT_EQ(MoveTo(60, 50), "move 60,50");
    EXPECT_EQ(MoveTo(-60, 50), "move -60,50") << "the last one outside";
    // Without a held button, one position outside is told to show that the mouse has left, and
    // then nothing more.
    EXPECT_EQ(MoveTo(-70, 50), "");
    MoveTo(10, 10);
    EXPECT_EQ(Type("mousedown 1"), "down 10,10 0");
    EXPECT_EQ(MoveTo(-70, 50), "move -70,50");
    // A held button changes that: each movement outside is told, and so is the release.
    EXPECT_EQ(MoveTo(-80, 50), "move -80,50");
    EXPECT_EQ(Type("mouseup 1"), "up -80,50 0");
}

TEST_F(RealInputTest, LosingTheKeyboardLetsGoOfButtonsAndGainingItTellsTheModifiers) {
    Type("mousedown 1");
    // Away from this program, to the screen itself. Qt waits a moment whether another window of ours gets it.
    EXPECT_EQ(Type("search --maxdepth 0 --name '' windowfocus sleep 0.2"), "focus 0; up lost 0");
    Type("mouseup 1 mousemove 1200 1000 keydown ctrl");
    // Ctrl went down while the keyboard was elsewhere, so the window can't know of it yet.
    EXPECT_FALSE(Window::IsKeyDown(Key::Control));
    window->TakeKeyboardFocus();
    // The entry for key 0 carries the modifiers held at this moment, here 1 for Ctrl. The press of
    // Ctrl itself is then made up for as key 29.
    EXPECT_EQ(Type("sleep 0.1"), "focus 1; release 0+1; key 29+1");
    EXPECT_TRUE(Window::IsKeyDown(Key::Control));
    Type("keyup ctrl");
    EXPECT_FALSE(Window::IsKeyDown(Key::Control));

    Type("search --maxdepth 0 --name '' windowfocus sleep 0.2");
    MoveTo(50, 50);
    EXPECT_EQ(Type("click 1 sleep 0.2"), "focus 1; release 0+0; down 50,50 0; up 50,50 0") << "no click gets lost";
}

TEST_F(RealInputTest, AKeyThatWentUpElsewhereIsPressedAnew) {
    Type("keydown a mousemove 1200 1000 search --maxdepth 0 --name '' windowfocus sleep 0.2 keyup a");
    MoveTo(50, 50);
    window->TakeKeyboardFocus();
    EXPECT_EQ(Type("sleep 0.1"), "focus 1; release 0+0");
    // The release of the first press never arrived. If the key still counted as held, this one
    // would be told as a repetition.
    EXPECT_EQ(Type("key a"), "key 30+0; char 97; release 30+0");
}

TEST_F(RealInputTest, TheMouseTellsOfModifiersThatWentElsewhere) {
    Type("search --maxdepth 0 --name '' windowfocus sleep 0.2 mousemove 1200 1000 keydown shift");
    // The window doesn't have the keyboard here, so it can learn of Shift only from the movement.
    // The movement is told as well, which is why the text is searched rather than compared.
    EXPECT_NE(MoveTo(60, 50).find("key 42+2"), std::string::npos);
    EXPECT_TRUE(Window::IsKeyDown(Key::Shift));
    Type("mousemove 1200 1000 keyup shift");
    EXPECT_NE(MoveTo(70, 50).find("release 42+0"), std::string::npos);
    EXPECT_FALSE(Window::IsKeyDown(Key::Shift));
}

TEST_F(RealInputTest, MenusRunWhatIsChosen) {
    // Row -8 lies above the client area, on the menu bar.
    MoveTo(15, -8);
    // From 15,-8 the mouse goes 10 to the right and 16 down, to 25,8, where the first item of the
    // open menu is. That movement is told once the menu has closed.
    EXPECT_EQ(Type("click 1 sleep 0.2 mousemove_relative 10 16 click 1"),
              "menu opened; menu closed; release 0+0; move 25,8");
    EXPECT_EQ(save->count, 1);
    Type("key alt+e");
    // Only the beginning is compared, since the release of Return may follow.
    EXPECT_TRUE(Type("key Return").starts_with("menu closed; release 0+0"));
    EXPECT_EQ(undo->count, 1);

    save->SetEnable(false);
    // Tries the greyed item by its letter in the open menu; Escape closes the menu that is still
    // open.
    for (const char* key : {"key alt+f", "key s", "key Escape"})
        Type(key);
    EXPECT_TRUE(Type("key ctrl+s").starts_with("key 29+1; key 31+1")) << "the window hears of shortcuts too";
    EXPECT_EQ(save->count, 1);
    save->SetEnable(true);
    Type("key ctrl+s");
    EXPECT_EQ(save->count, 2);
}

TEST_F(RealInputTest, GreyedMenusTakeNoKeys) {
    // The menu is left open on purpose, so that the window becomes modal with the keyboard still
    // in the menu.
    Type("key alt+f");
    window->SetModal(true);
    for (const char* keys : {"key alt+f", "key alt+f", "key alt"})
        Type(keys);
    // If the menu bar had kept the keyboard, the letter would go there and not to the window.
    EXPECT_EQ(Type("key a"), "key 30+0; char 97; release 30+0");
    window->SetModal(false);
    Type("sleep 0.1");
    for (const char* keys : {"key alt", "key alt+f"}) {
        // On a busy machine the menu overtakes the key of Alt, which waits for the next tick.
        const std::string told = Type(keys);
        EXPECT_NE(told.find("menu opened"), std::string::npos) << keys << ": " << told;
        Type("key Escape");
    }
}

TEST_F(RealInputTest, ACommandMayTakeItsMenuAndItsWindowAway) {
    // Removes first the menu from which it was started and then the window, and handles events
    // after each step while its own call is still running. isDone is set only if Do gets through
    // to its end.
    struct Leave : Command {
        explicit Leave(Window& left) : window(left) {}
        void Do() override {
            window.SetMenuBar(new Menu);
            WaitInALoop();
            window.Destroy();
            WaitInALoop();
            isDone = true;
        }
        static void WaitInALoop() {
            // An inner event loop handles what the removal has left to do, before control returns
            // to the menu that called. The timer ends it after 50 milliseconds.
            QEventLoop loop;
            QTimer::singleShot(50, &loop, &QEventLoop::quit);
            loop.exec();
        }
        Window& window;
        bool isDone = false;
    };
    // The test holds the command itself, so it can still be asked after its menu has gone.
    RefPointer<Leave> leave(new Leave(*window));
    RefPointer<Menu> file(new Menu), bar(new Menu);
    file->items.PushBack(new MenuItem("Leave", leave.Get()));
    bar->items.PushBack(new MenuItem("File", file.Get()));
    window->SetMenuBar(bar);
    Type("key alt+f");
    Type("key Return");
    EXPECT_TRUE(leave->isDone);
    EXPECT_FALSE(window->Exists());
}

class InjectedInputTest : public WindowFixture {
protected:
    InjectedInputTest() { Open(); }
};

TEST_F(InjectedInputTest, WaitsForTheNextUpdateExceptMovements) {
    window->MouseMoved({10, 20});
    // The same position again is no movement, so it is told once. Movements are told at once,
    // without an update.
    window->MouseMoved({10, 20});
    EXPECT_EQ(recorder->Take(), "move 10,20");
    window->MouseButtonDown({10, 20}, LeftButton);
    window->KeyDown(Key::Q, ShiftModifier, true);
    window->Char('Q', ShiftModifier, true);
    window->MouseWheel(0, -1);
    EXPECT_EQ(recorder->Take(), "");
    window->Update();
    EXPECT_EQ(recorder->Take(), "down 10,20 0; key 16+2 again; char 81; wheel 0 -1");
}

TEST_F(InjectedInputTest, AChangeOfTheFocusForgetsWhatWasTyped) {
    window->KeyDown(Key::Q, 0, false);
    window->WindowKeyboardFocus(true, CtrlModifier, 0);
    window->Update();
    // The waiting press of Q is missing here: a change of focus drops it, though it came before.
    EXPECT_EQ(recorder->Take(), "focus 1; release 0+1");
}

TEST_F(InjectedInputTest, AChangeOfTheFocusForgetsNoEndOfADrag) {
    window->MouseButtonDown({10, 20}, LeftButton);
    window->Update();
    // The press at 10,20 has been told already, so this release must survive the change of focus,
    // or the drag would never end. The press and release after it are both still waiting and are
    // dropped as a pair.
    window->MouseButtonUp({30, 20}, LeftButton);
    window->MouseButtonDown({30, 20}, LeftButton);
    window->MouseButtonUp({30, 20}, LeftButton);
    window->WindowKeyboardFocus(false, 0, 0);
    window->Update();
    EXPECT_EQ(recorder->Take(), "down 10,20 0; focus 0; up 30,20 0");
}

TEST_F(InjectedInputTest, ShortcutsRunTheFirstCommandThatCan) {
    // Only the first is created with false and can't run. It must be passed over, as must the item
    // without a command, until the search reaches the second.
    RefPointer<CountingCommand> first(new CountingCommand(false)), second(new CountingCommand),
        typed(new CountingCommand);
    RefPointer<Menu> bar(new Menu), more(new Menu);
    more->items.PushBack(new MenuItem("First", first.Get(), Key::T, CtrlModifier));
    more->items.PushBack(new MenuItem("None", nullptr, Key::T, CtrlModifier));
    bar->items.PushBack(new MenuItem("More", more.Get()));
    bar->items.PushBack(new MenuItem("Second", second.Get(), Key::T, CtrlModifier));
    // The item has two commands, and its key runs the last one. The count of first stays 0.
    bar->items.PushBack(new MenuItem("Typed", first.Get(), Key::Q, 0, typed.Get()));
    window->SetMenuBar(bar);
    const auto press = [&](Key key, int modifiers) {
        window->KeyDown(key, modifiers, false);
        window->Update();
    };
    press(Key::T, CtrlModifier);
    EXPECT_EQ(second->count, 1);
    // Shift is one modifier too many for Ctrl+T, so the count of second stays at 1.
    press(Key::T, CtrlModifier | ShiftModifier);
    press(Key::Q, 0);
    EXPECT_EQ(typed->count, 1);

    // A shortcut is held back both when the observer forbids it and while the window is modal; the
    // count of typed must not change in either case.
    recorder->allowsShortcuts = false;
    press(Key::Q, 0);
    recorder->allowsShortcuts = true;
    window->SetModal(true);
    press(Key::Q, 0);
    window->SetModal(false);
    EXPECT_EQ(typed->count, 1);
    EXPECT_EQ(first->count, 0);
    EXPECT_EQ(second->count, 1);
}

TEST_F(InjectedInputTest, ACommandMayReplaceTheMenuThatHoldsIt) {
    // Do replaces the menu that holds the command and writes to its own member afterwards. If the
    // command were deleted along with the menu, its destructor would run with isDone still false
    // and report it; the same happens if the key never runs it.
    struct ChangeMode : Command {
        explicit ChangeMode(Window& changed) : window(changed) {}
        void Do() override {
            window.SetMenuBar(new Menu);
            isDone = true;
        }
        ~ChangeMode() override { EXPECT_TRUE(isDone); }
        Window& window;
        bool isDone = false;
    };
    RefPointer<Menu> bar(new Menu);
    bar->items.PushBack(new MenuItem("Mode", new ChangeMode(*window), Key::M, 0));
    window->SetMenuBar(bar);
    // Now the window alone keeps the menu, and through it the command, so replacing the menu gives
    // up the last reference from outside.
    bar = nullptr;
    window->KeyDown(Key::M, 0, false);
    window->Update();
}
