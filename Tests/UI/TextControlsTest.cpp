/*
 * Checks text input in two layers, and a control that collects lines of output. The first group
 * sends simulated keys to the field and looks at filtering, numbers, line breaks and pasting. The
 * second runs xdotool, so that real desktop input travels through Qt to a QLineEdit that stands in
 * the field's place while the field has the focus. There the program must tick for input to
 * arrive: a test sends it, ticks until the effect shows, then compares. Input sent without ticking
 * piles up, which puts its order to the test against focus changes and menus.
 */
#include "Foundation/SystemUpdater.h"
#include "Platform/OpenGLWindow.h"
#include "Platform/QtWindow.h"
#include "Program/FunctionCommand.h"
#include "Support/UI/ControlTest.h"
#include "UI/RenderControl.h"
#include "UI/TextInputControl.h"
#include "UI/TextOutputControl.h"
#include <QApplication>
#include <QClipboard>
#include <QLineEdit>
#include <QScreen>
#include <QWindow>
#include <future>

using namespace PLOQ;
using Kind = TextInputControl::Kind;

class TextInputControlTest : public ControlTest {
protected:
    struct Listener : TextInputControlObserver {
        void OnTextEntered(TextInputControl& sender) override {
            entered.push_back(sender.GetText());
            afterEnter();
        }
        void OnTextChanged(TextInputControl&) override { ++changed; }
        std::vector<String> entered;
        // Runs inside the notification, so a test can change the field while Enter is still being
        // handled.
        std::function<void()> afterEnter = [] {};
        int changed = 0;
    };

    TextInputControlTest() {
        field->SetFont(program.GetFont(FontUse::Label));
        field->SetHeightInLines(1);
        listener.AddSubject(field.Get());
    }

    const RefPointer<TextInputControl> field = Make<TextInputControl>({.rectangle = {100, 100, 300, 100}});
    Listener listener;
};

TEST_F(TextInputControlTest, TakesOnlyWhatItsKindAllows) {
    const struct {
        Kind kind;
        const char *typed, *text;
    } cases[] = {
        {Kind::Int, "--1-2.a3", "-123"},
        {Kind::UInt, "-1,2", "12"},
        {Kind::Real, "-1,2.5,", "-1,25"},
        {Kind::FreeText, "-a b.,", "-a b.,"},
    };
    Click(*field);
    // The cases share one field and rely on SetMode leaving it empty. The counter is reset after
    // that call, so it counts only typed characters that were accepted: of "--1-2.a3" an Int keeps
    // four, because a minus may stand only in front and the point and the letter are refused.
    for (const auto& c : cases) {
        field->SetMode(c.kind);
        listener.changed = 0;
        Type(c.typed);
        EXPECT_EQ(field->GetText(), c.text);
        EXPECT_EQ(listener.changed, static_cast<int>(std::strlen(c.text))) << c.typed;
    }
    field->SetMode(Kind::UInt);
    field->SetText("12345");
    // The caret goes between 4 and 5, then the selection takes in the 4. The refused x must not
    // delete it, so that the 9 can replace it.
    PressKey(Key::Left);
    PressKey(Key::Left, ShiftModifier);
    Type("x9");
    EXPECT_EQ(field->GetText(), "12395") << "a refusal keeps the selection";
    field->SetText("many");
    EXPECT_EQ(field->GetText(), "many") << "the program may write anything";
}

TEST_F(TextInputControlTest, WritesAndReadsNumbers) {
    field->SetReal(2.5f);
    EXPECT_EQ(field->GetText(), "2.500");
    field->SetDecimals(2);
    // Rounded to two decimals this is zero, which must be written without a minus.
    field->SetReal(-0.001f);
    EXPECT_EQ(field->GetText(), "0.00");
    // A comma is read as a decimal separator just like a point, and a lone minus counts as 0.
    field->SetText("-1,25");
    EXPECT_EQ(field->GetReal(), -1.25f);
    field->SetText("-");
    EXPECT_EQ(field->GetReal(), 0);
}

TEST_F(TextInputControlTest, EnterConfirmsOneLineAndBreaksSeveral) {
    const auto lines = Make<TextInputControl>({.rectangle = {100, 200, 300, 260}},
                                              TextFieldSettings{.isMultiline = true, .maxLength = 4});
    listener.AddSubject(lines.Get());
    // A keyboard sends Return both as a key and as the character \r, so both are sent here and
    // must have one effect between them. The single line reports "ab" and takes no character for
    // it. The other field gets one line break, which counts towards its four characters, so the d
    // no longer fits.
    for (TextInputControl* typedIn : {field.Get(), lines.Get()}) {
        Click(*typedIn);
        Type("ab");
        PressKey(Key::Return);
        Type("\rcd");
    }
    EXPECT_EQ(field->GetText(), "abcd");
    EXPECT_EQ(lines->GetText(), "ab\nc");
    EXPECT_EQ(listener.entered, std::vector<String>{"ab"});
}

TEST_F(TextInputControlTest, APasteIsMadeToFit) {
    // The brackets take two of the eight places and leave six for the paste. A character outside
    // the 16-bit range needs two of them: after "12345" only one is left, so it is dropped whole.
    const auto small = Make<TextInputControl>({.rectangle = {100, 200, 300, 220}}, TextFieldSettings{.maxLength = 8});
    const struct {
        const char* name;
        QString pasted;
        String text; // with a "!" for the letter before the caret
    } cases[] = {
        {"too long", "123456789", "(12345!)"},
        {"no half of a character", "12345\U0001F9F1", "(1234!)"},
        {"several lines", "1\r\n2\n3", "(1 2 !)"},
    };
    Click(*small);
    for (const auto& c : cases) {
        small->SetText("()");
        QGuiApplication::clipboard()->setText(c.pasted);
        // Puts the caret between the brackets. After the paste, Backspace and "!" show that the
        // caret stands right behind what was put in, not at the end of the text.
        PressKey(Key::Left);
        PressKey(Key::V, CtrlModifier);
        PressKey(Key::Backspace);
        Type("!");
        EXPECT_EQ(small->GetText(), c.text) << c.name;
    }
}

// With the desktop's own mouse and keyboard, which go to the native field.
class NativeFieldTest : public TextInputControlTest {
protected:
    // Sets up a menu whose shortcuts are also editing keys. A command that runs although the field
    // should have had the key leaves its name in the commands string.
    NativeFieldTest() {
        const RefPointer<Menu> file(new Menu), bar(new Menu);
        const auto add = [&](const char* name, Key key, int modifiers) {
            file->items.PushBack(
                new MenuItem(name, new FunctionCommand([=, this] { commands += name; }), key, modifiers));
        };
        add("Save;", Key::S, CtrlModifier);
        add("Delete;", Key::Delete, 0);
        for (const Key key : {Key::A, Key::X, Key::C, Key::V, Key::Z})
            add("Edit;", key, CtrlModifier);
        bar->items.PushBack(new MenuItem("File", file.Get()));
        window.SetMenuBar(bar);
        window.TakeKeyboardFocus();
        // An ASSERT cannot be used in a constructor, because it returns from the function. The
        // focus belongs to the frame, the parent of the window that is drawn into.
        EXPECT_TRUE(program.TickUntil([&] { return QGuiApplication::focusWindow() == surface.parent(); }));
    }
    ~NativeFieldTest() override {
        Do("mousemove 1270 1000");
        // The menu's commands write to a member of this fixture, so the window has to let go of
        // them before that member is destroyed.
        window.SetMenuBar(nullptr);
    }

    // Runs on a thread of its own, so that the program can tick meanwhile. The arguments are
    // copied, as the caller's string may be gone before the thread reads it.
    static std::future<int> Begin(const std::string& arguments) {
        return std::async(std::launch::async, [=] { return std::system(("xdotool " + arguments).c_str()); });
    }
    // Returns when xdotool has ended, which does not mean that the program has handled the input
    // yet. That is why callers go on ticking until they see the effect.
    void Do(const std::string& arguments) {
        const std::future<int> person = Begin(arguments);
        EXPECT_TRUE(
            program.TickUntil([&] { return person.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
    }
    // While the program is busy: it finds all of it at once.
    static void DoMeanwhile(const std::string& arguments) { EXPECT_EQ(Begin(arguments).get(), 0); }
    // Turns a place in the drawn surface into one on the desktop. A negative y lies above the
    // surface, where the menu bar is.
    std::string To(int x, int y) const {
        const QPoint place = surface.mapToGlobal(QPoint(x, y));
        return "mousemove " + std::to_string(place.x()) + " " + std::to_string(place.y());
    }
    static bool HasNativeFocus() { return qobject_cast<QLineEdit*>(QApplication::focusWidget()) != nullptr; }
    // The field as the screen shows it.
    QImage GrabField() const {
        const Vector2 corner = field->GetRootPosition();
        const QPoint place = surface.mapToGlobal(QPointF(corner.x, corner.y).toPoint());
        // Window 0 stands for the whole screen, so this gets whatever is visible there, including
        // the native field and its caret.
        return surface.screen()->grabWindow(0, place.x(), place.y(), field->GetSize().x, field->GetSize().y).toImage();
    }
    // Finds the smallest rectangle around all pixels darker than a grey of 150. It is null if
    // there are none.
    static QRect FindInk(const QImage& picture) {
        QRect bounds;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (qGray(picture.pixel(x, y)) < 150)
                    bounds |= QRect(x, y, 1, 1);
        return bounds;
    }
    // On failure it tells what the field holds instead, which a bare TickUntil would not.
    testing::AssertionResult Becomes(const String& text) {
        if (program.TickUntil([&] { return field->GetText() == text; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it is " << field->GetText().ToUTF8().Data();
    }
    void ClickIntoField() {
        // Near the right end of the field, so with a short text the caret lands behind it. The
        // wait includes the release of the button, which arrives after the focus has changed.
        Do(To(290, 105) + " click 1");
        ASSERT_TRUE(program.TickUntil([&] { return HasNativeFocus() && !manager.IsButtonDown(LeftButton); }));
    }

    QWindow& surface = *FindQtSurface(&window);
    std::string commands; // of the menu, as they have run
};

TEST_F(NativeFieldTest, IsEditedAsEverywhereOnTheDesktop) {
    ClickIntoField();
    Do("type 'red brick'");
    ASSERT_TRUE(Becomes("red brick"));
    // Cuts "brick", with the space before it left behind, and puts it in at the start. Undoing the
    // paste leaves "red " with the caret in front, where the accented letter is expected next.
    Do("key ctrl+shift+Left ctrl+x Home ctrl+v");
    ASSERT_TRUE(Becomes("brickred "));
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "brick");
    Do("key ctrl+z");
    ASSERT_TRUE(Becomes("red "));
    // The accent key of a German keyboard, then O.
    ASSERT_EQ(std::system("setxkbmap de"), 0);
    // Numbers are key codes, so the keyboard layout decides what they mean. The first key alone
    // writes nothing; the two together make one letter.
    Do("key 21 32");
    // Not an ASSERT: the layout holds for the whole display and must be set back even if this
    // fails.
    EXPECT_TRUE(Becomes(u"\u00f3red "));
    ASSERT_EQ(std::system("setxkbmap us"), 0);
    Do("key Return");
    ASSERT_TRUE(program.TickUntil([&] { return listener.entered.size() == 1; }));

    // The press that brings the field begins a selection, too.
    field->SetKeyboardFocus(false);
    ASSERT_FALSE(HasNativeFocus());
    Do(To(250, 105) + " mousedown 1");
    ASSERT_TRUE(program.TickUntil([&] { return HasNativeFocus(); }));
    // The release is left of the field, so the drag selects everything before the press and the x
    // replaces the whole text.
    Do(To(90, 105) + " mouseup 1");
    ASSERT_TRUE(program.TickUntil([&] { return !manager.IsButtonDown(LeftButton); }));
    Do("type x");
    EXPECT_TRUE(Becomes("x"));
}

TEST_F(NativeFieldTest, TheClickThatBringsItDoesWhatAnyOtherDoes) {
    const struct {
        const char* name;
        std::string clicks;
        Kind kind;
        const char *before, *after; // "60" is typed
    } cases[] = {
        {"two select a word", "click --repeat 2 --delay 60 1", Kind::FreeText, "50 mm", "60 mm"},
        {"and a number whole", "click --repeat 2 --delay 60 1", Kind::Real, "35.00", "60"},
        {"three the line", "click --repeat 3 --delay 60 1", Kind::FreeText, "50 mm", "60"},
        {"the middle button puts in what was selected elsewhere", "click 2", Kind::FreeText, "50 mm", "over 6050 mm"},
    };
    for (const bool isBusy : {false, true})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.name + std::string(isBusy ? ", while the program is busy" : ""));
            // Without this the field would still have the focus from the case before, and the
            // click would not be the one that brings the native field.
            field->SetKeyboardFocus(false);
            field->SetMode(c.kind);
            field->SetText(c.before);
            // This is the X11 selection, which the middle button pastes, and not the clipboard of
            // Ctrl+V. It goes in at the click, near the left edge, and "60" follows it.
            QGuiApplication::clipboard()->setText("over ", QClipboard::Selection);
            // Long enough after the last click.
            Do(To(102, 105) + " sleep 0.5");
            isBusy ? DoMeanwhile(c.clicks) : Do(c.clicks);
            // The focus comes with the first click. The others may still be waiting, and typing
            // before they are handled would miss the selection they make.
            ASSERT_TRUE(program.TickUntil([&] { return HasNativeFocus() && !window.IsInputWaiting(); }));
            Do("type 60");
            EXPECT_TRUE(Becomes(c.after));
        }
    field->SetKeyboardFocus(false);
    Do("click 3");
    ASSERT_TRUE(program.TickUntil([&] { return QApplication::activePopupWidget() != nullptr; }));
    Do("key Escape");
    ASSERT_TRUE(program.TickUntil([&] { return !QApplication::activePopupWidget() && HasNativeFocus(); }));
    // The popup menu may get the release of the button, yet the manager must not go on believing
    // that it is held down.
    EXPECT_FALSE(manager.IsButtonDown(RightButton));
}

TEST_F(NativeFieldTest, HandsOnShortcutsAndMakesWayForWhatComesAbove) {
    struct Keys : ControlManagerObserver {
        void OnManagerKeyPressed(Key key, int, bool) override { pressed.push_back(key); }
        void OnManagerKeyReleased(Key key, int) override { released.push_back(key); }
        void OnManagerChar(char16_t character, int, bool) override { written += character; }
        std::vector<Key> pressed, released;
        std::u16string written;
    };
    ClickIntoField();
    for (const bool isBusy : {false, true}) {
        SCOPED_TRACE(isBusy);
        Keys keys;
        keys.SetSubject(&manager);
        const std::string typed = "key a ctrl+s d Left Escape";
        isBusy ? DoMeanwhile(typed) : Do(typed);
        // Escape is the last key sent and is passed on, so its release marks the end of the whole
        // input.
        ASSERT_TRUE(program.TickUntil([&] { return !keys.released.empty() && keys.released.back() == Key::Escape; }));
        // The letters and Left stay in the field; the shortcut and Escape go on to the manager.
        // Ctrl+S and Escape also arrive as the control characters 0x13 and 0x1B.
        EXPECT_EQ(keys.pressed, (std::vector{Key::Control, Key::S, Key::Escape}));
        EXPECT_EQ(keys.released, (std::vector{Key::Control, Key::S, Key::Escape}));
        EXPECT_EQ(keys.written, u"\x13\x1B");
    }
    // Left puts the caret between a and d after the first round, so the second round writes its
    // own two letters there.
    EXPECT_EQ(field->GetText(), "aadd");
    EXPECT_EQ(commands, "Save;Save;");

    // It overlaps the field's right end. A native widget would cover it, so the field has to give
    // up the focus, after which typed characters reach the manager.
    const auto popUp = Make({.rectangle = {280, 110, 400, 200}, .isHitWithoutMask = true});
    ASSERT_TRUE(program.TickUntil([&] { return !HasNativeFocus(); }));
    EXPECT_FALSE(field->HasKeyboardFocus());
    Keys keys;
    keys.SetSubject(&manager);
    Do("key b");
    EXPECT_TRUE(program.TickUntil([&] { return keys.written == u"b"; }));
}

TEST_F(NativeFieldTest, MenusOpenAndTheKeyboardComesBack) {
    const struct {
        const char* name;
        std::string opening;
        std::vector<std::string> closingKeys;
        const char* commands;
    } cases[] = {
        {"a click, and a command", To(15, -10) + " click 1", {"s"}, "Save;"},
        {"Alt with a letter", "key alt+f", {"Escape", "Escape"}, ""},
        {"Alt alone", "key alt Down", {"Escape", "Escape"}, ""},
    };
    ClickIntoField();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        commands.clear();
        // Shift+Left selects the last letter of "rea". The d typed after the menu has closed gives
        // "red" only if both the focus and that selection have come back.
        field->SetText("rea");
        // A menu opens at once, ahead of whatever waits in the window's queue.
        DoMeanwhile("key shift+Left " + c.opening);
        ASSERT_TRUE(program.TickUntil([&] { return QApplication::activePopupWidget() && !manager.GetFocusControl(); }));
        // One by one: until a menu has closed, all keys are its own.
        for (const std::string& key : c.closingKeys) {
            Do("key " + key);
            ASSERT_TRUE(program.TickUntil([&] {
                return !QApplication::activePopupWidget() && QGuiApplication::focusWindow() == surface.parent();
            }));
        }
        ASSERT_TRUE(program.TickUntil(HasNativeFocus));
        EXPECT_EQ(commands, c.commands);
        Do("type d");
        ASSERT_TRUE(Becomes("red"));
    }
    // Neither of these takes the keyboard from it.
    Do(To(600, -10) + " click 1 key Tab s");
    // The click hits the bar beside its only menu, and Tab adds no character, so just the s is
    // new.
    ASSERT_TRUE(Becomes("reds"));
    EXPECT_TRUE(HasNativeFocus());
}

TEST_F(NativeFieldTest, ItsCaretBlinks) {
    ClickIntoField();
    // The field is empty, so any ink in it is the caret: one pixel wide and more than 8 high.
    // Seeing it, missing it and seeing it again proves the blinking.
    for (const bool isSeen : {true, false, true})
        ASSERT_TRUE(program.TickUntil([&] {
            const QRect ink = FindInk(GrabField());
            return isSeen ? ink.width() == 1 && ink.height() > 8 : ink.isNull();
        }));
}

TEST_F(NativeFieldTest, KeysKeepTheirOrderWhenTheProgramIsBehind) {
    const auto view = Make({.rectangle = {100, 300, 300, 400},
                            .behaviour = TakesMouseInput,
                            .isHitWithoutMask = true,
                            .takesFocus = true});
    const std::string intoField = To(290, 105) + " click 1 ", intoView = To(200, 350) + " click 1 ";
    // Empties the field on Enter. Keys already waiting behind it must go into the emptied field,
    // so "1 Return 2 Return 3" on "old" reports "old1" and "2" and leaves "3".
    listener.afterEnter = [&] { field->SetText({}); };
    // Each begins with the focus where the one before has left it.
    const struct {
        const char* name;
        std::string input;
        const char *text, *commands;
    } cases[] = {
        {"into the field", intoField + "key ctrl+a ctrl+c ctrl+x ctrl+z ctrl+a Delete ctrl+v s", "olds", ""},
        {"out and in again", intoView + intoField + "key ctrl+a Delete a", "a", ""},
        {"after Enter", "key 1 Return 2 Return 3", "3", ""},
        {"out of the field", intoView + "key Delete b", "old", "Delete;"},
    };
    for (const auto& c : cases) {
        field->SetText("old");
        commands.clear();
        // Ctrl+S comes last and works wherever the focus is, so its command shows that all input
        // before it has been handled.
        DoMeanwhile(c.input + " ctrl+s");
        ASSERT_TRUE(program.TickUntil([&] { return commands.ends_with("Save;"); })) << c.name;
        EXPECT_EQ(field->GetText(), c.text) << c.name;
        EXPECT_EQ(commands, c.commands + std::string("Save;")) << c.name;
    }
    EXPECT_EQ(listener.entered, (std::vector<String>{"old1", "2"}));

    commands.clear();
    // The click opens the menu while Ctrl+A and Delete are still waiting. They were meant for the
    // field, so Delete must not run the menu's command of that key.
    DoMeanwhile(intoField + "key ctrl+a Delete " + To(15, -10) + " click 1");
    ASSERT_TRUE(program.TickUntil([&] { return QApplication::activePopupWidget() && !window.IsInputWaiting(); }));
    EXPECT_EQ(commands, "") << "a menu that overtakes them";
}

TEST_F(NativeFieldTest, ShowsWhatWasTypedBeforeItCameIntoSight) {
    field->SetPosition({-300, 100});
    field->SetKeyboardFocus(true);
    Do("type tile");
    ASSERT_TRUE(Becomes("tile"));
    // The field is 200 wide and was wholly left of the window. It comes in bit by bit, with a tick
    // at each place, so the native field goes through being partly cut off.
    for (const float x : {-190.f, -100.f, -10.f, 100.f}) {
        field->SetPosition({x, 100});
        program.Tick();
    }
    // Without a blinking caret, which would paint it anew.
    const int usualMs = QApplication::cursorFlashTime();
    QApplication::setCursorFlashTime(0);
    const QRect drawn = FindInk(ReadPicture({100, 100, 300, 100 + field->GetSize().y}));
    // The left edges must agree exactly, the right ones to within 3 pixels. A failure must not end
    // the test here, since the flash time holds for the whole application and is set back below.
    EXPECT_TRUE(program.TickUntil([&] {
        const QRect shown = FindInk(GrabField());
        return shown.left() == drawn.left() && std::abs(shown.right() - drawn.right()) <= 3;
    }));
    QApplication::setCursorFlashTime(usualMs);
}

TEST_F(NativeFieldTest, GoesOnAfterAVisitToAnotherWindow) {
    ClickIntoField();
    Do("type ac");
    // Leaves the caret between b and c. The x typed after the other window had the focus shows
    // that it is still there.
    Do("key Left key b");
    ASSERT_TRUE(Becomes("abc"));
    const RefPointer<Window> other(new Window);
    ASSERT_TRUE(
        other->SetDescription({.title = "Other", .position = {1100, 50}, .size = {100, 100}, .minimumSize = {}}));
    ASSERT_TRUE(program.TickUntil([&] { return !field->HasKeyboardFocus(); }));
    window.TakeKeyboardFocus();
    ASSERT_TRUE(program.TickUntil([&] { return HasNativeFocus(); }));
    Do("type x");
    EXPECT_TRUE(Becomes("abxc"));
}

TEST_F(NativeFieldTest, OutlastsTheFrameAroundIt) {
    struct : NativeTextField::Owner {
        bool AcceptsText(const String&) const override { return true; }
        void OnFieldEdited() override {}
    } owner;
    const RefPointer<Window> other(new Window);
    // Declared after the owner and the window it refers to, so it is destroyed before them. The
    // window gets its frame only in the loop below.
    NativeTextField native(owner, *other, {});
    for (const char16_t letter : {u'a', u'b'}) {
        ASSERT_TRUE(other->SetDescription({.title = "Other", .position = {}, .size = {100, 100}, .minimumSize = {}}));
        native.Show();
        native.Type(letter);
        other->Destroy();
        // Qt puts off such deletions until its event loop runs. Carrying them out now makes sure
        // that the old widget is really gone before the next round, and before the text is read at
        // the end.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
    EXPECT_EQ(native.GetText(), "ab");
}

TEST_F(NativeFieldTest, LooksTheSameWithAndWithoutTheFocus) {
    ClickIntoField();
    const QWidget& native = *QApplication::focusWidget();
    const QRect place(100, 100, 200, static_cast<int>(field->GetSize().y));
    EXPECT_EQ(QRect(surface.mapFromGlobal(native.mapToGlobal(QPoint())), native.size()), place);
    // The second text is Hebrew, which runs from right to left, so the alignment is compared as
    // well.
    for (const String text : {u"Yellow brick 2 x 4", u"\u05dc\u05d1\u05e0\u05d4 2!"}) {
        field->SetText(text);
        const QImage drawn = ReadPicture().copy(place);
        // Between two blinks of the caret.
        EXPECT_TRUE(program.TickUntil([&] {
            const QImage shown = GrabField();
            // Compares the extent of the text and one pixel of the background in the top right
            // corner, not each pixel of the letters. While the caret is visible it can widen the
            // ink, hence the repeated tries.
            return FindInk(shown) == FindInk(drawn) && shown.pixel(199, 0) == drawn.pixel(199, 0);
        })) << text.ToUTF8().Data();
    }
}

TEST_F(NativeFieldTest, WorksInAModalLoop) {
    struct Waiter : ModalUpdateReciever, UpdateObserver {
        void Update() override { begin(); }
        void ModalUpdate() override { meanwhile(); }
        std::function<void()> begin, meanwhile;
    } waiter;
    std::future<int> person;
    int ticks = 0;
    // Runs inside the program's main loop. RunModal returns only after EndModal, and then Quit
    // lets Run return to the test.
    waiter.begin = [&] {
        field->SetKeyboardFocus(true);
        program.RunModal(&window, &waiter);
        program.Quit(true);
    };
    waiter.meanwhile = [&] {
        // Typing starts once, when the native field has the focus; a valid future means that it
        // has begun. The limit of 3000 ticks keeps a failure from hanging, and the comparison at
        // the end then reports it.
        if (HasNativeFocus() && !person.valid())
            person = Begin("type ok");
        if (field->GetText() == "ok" || ++ticks == 3000)
            program.EndModal();
    };
    // Comes after both functions are set, because calling an empty std::function throws.
    waiter.SetSubject(MainUpdater::Instance().Get());
    EXPECT_TRUE(program.Run());
    SystemUpdater::AcceptRequests(); // for the tests that follow
    waiter.Detach();
    EXPECT_EQ(field->GetText(), "ok");
}

class TextOutputControlTest : public ControlTest {};

TEST_F(TextOutputControlTest, ForgetsItsOldestLinesAlsoWhileHidden) {
    const auto output = Make<TextOutputControl>({.isVisible = false});
    output->SetFont(program.GetFont(FontUse::Label));
    output->AddLine("");
    // An empty text adds no control.
    EXPECT_EQ(output->GetNumberOfControls(), 0u);
    for (int i = 0; i < 200; ++i)
        output->AddLine(i == 199 ? "the last line" : "a line");
    output->SetVisible(true);
    const auto& last = static_cast<RenderControl&>(*output->GetControls().Back());
    EXPECT_EQ(last.GetText(), "the last line");
    EXPECT_EQ(last.GetRect().CornerX1Y1(), output->GetSize());
    // As many lines stay as fit into a height of 2000. If a line were 16 high, 125 of the 200
    // would be left.
    EXPECT_EQ(output->GetNumberOfControls(), static_cast<unsigned>(2000 / last.GetSize().y));

    output->AddLine("long" + String(200, u'\n') + "line");
    // This one entry has 201 lines and pushes out all the others. It stays itself, however high it
    // is.
    EXPECT_EQ(output->GetNumberOfControls(), 1u);
    output->AddLine(String(1'000'000, u'x')); // it would take half a minute
    EXPECT_LT(static_cast<RenderControl&>(*output->GetControls().Back()).GetText().Length(), 30'000u);
}
