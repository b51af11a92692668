#include "Foundation/SystemUpdater.h"
#include "Platform/OpenGLWindow.h"
#include "Platform/QtWindow.h"
#include "Support/UI/ControlTest.h"
#include "UI/RenderControl.h"
#include "UI/TextInputControl.h"
#include "UI/TextOutputControl.h"
#include <QApplication>
#include <QClipboard>
#include <QScreen>
#include <QWindow>
#include <future>

using namespace PLOQ;
using Kind = TextInputControl::Kind;

class TextInputControlTest : public ControlTest {
protected:
    struct Listener : TextInputControlObserver {
        void OnTextEntered(TextInputControl&) override { ++entered; }
        void OnTextChanged(TextInputControl&) override { ++changed; }
        int entered = 0, changed = 0;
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
    for (const auto& c : cases) {
        field->SetMode(c.kind);
        listener.changed = 0;
        Type(c.typed);
        EXPECT_EQ(field->GetText(), c.text);
        EXPECT_EQ(listener.changed, static_cast<int>(std::strlen(c.text))) << c.typed;
    }
    field->SetMode(Kind::UInt);
    field->SetText("12345");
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
    field->SetReal(-0.001f);
    EXPECT_EQ(field->GetText(), "0.00");
    field->SetText("-1,25");
    EXPECT_EQ(field->GetReal(), -1.25f);
    field->SetText("-");
    EXPECT_EQ(field->GetReal(), 0);
}

TEST_F(TextInputControlTest, EnterConfirmsOneLineAndBreaksSeveral) {
    const auto lines = Make<TextInputControl>({.rectangle = {100, 200, 300, 260}},
                                              TextFieldSettings{.isMultiline = true, .maxLength = 4});
    listener.AddSubject(lines.Get());
    for (TextInputControl* typedIn : {field.Get(), lines.Get()}) {
        Click(*typedIn);
        Type("ab");
        PressKey(Key::Return);
        Type("\rcd");
    }
    EXPECT_EQ(field->GetText(), "abcd");
    EXPECT_EQ(lines->GetText(), "ab\nc");
    EXPECT_EQ(listener.entered, 1);
}

// With the desktop's own mouse and keyboard, which go to the native field.
class NativeFieldTest : public TextInputControlTest {
protected:
    NativeFieldTest() {
        window.TakeKeyboardFocus();
        EXPECT_TRUE(program.TickUntil([&] { return QGuiApplication::focusWindow() == surface.parent(); }));
    }
    ~NativeFieldTest() override { Do("mousemove 1270 1000"); }

    static std::future<int> Begin(const std::string& arguments) {
        return std::async(std::launch::async, [=] { return std::system(("xdotool " + arguments).c_str()); });
    }
    void Do(const std::string& arguments) {
        const std::future<int> person = Begin(arguments);
        EXPECT_TRUE(
            program.TickUntil([&] { return person.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
    }
    std::string To(int x, int y) const {
        const QPoint place = surface.mapToGlobal(QPoint(x, y));
        return "mousemove " + std::to_string(place.x()) + " " + std::to_string(place.y());
    }
    bool HasNativeFocus() const {
        return QGuiApplication::focusWindow() && QGuiApplication::focusWindow()->parent() == &surface;
    }
    testing::AssertionResult Becomes(const String& text) {
        if (program.TickUntil([&] { return field->GetText() == text; }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "it is " << field->GetText().ToUTF8().Data();
    }
    void ClickIntoField() {
        Do(To(290, 105) + " click 1");
        ASSERT_TRUE(program.TickUntil([&] { return HasNativeFocus() && !manager.IsButtonDown(LeftButton); }));
    }

    QWindow& surface = *FindQtSurface(&window);
};

TEST_F(NativeFieldTest, IsEditedAsEverywhereOnTheDesktop) {
    ClickIntoField();
    Do("type 'red brick'");
    ASSERT_TRUE(Becomes("red brick"));
    Do("key ctrl+shift+Left ctrl+x Home ctrl+v");
    ASSERT_TRUE(Becomes("brickred "));
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "brick");
    Do("key ctrl+z");
    ASSERT_TRUE(Becomes("red "));
    // The accent key of a German keyboard, then O.
    ASSERT_EQ(std::system("setxkbmap de"), 0);
    Do("key 21 32");
    EXPECT_TRUE(Becomes(u"\u00f3red "));
    ASSERT_EQ(std::system("setxkbmap us"), 0);
    Do("key Return");
    ASSERT_TRUE(program.TickUntil([&] { return listener.entered == 1; }));

    // The press that brings the field begins a selection, too.
    field->SetKeyboardFocus(false);
    ASSERT_TRUE(program.TickUntil([&] { return QGuiApplication::focusWindow() == surface.parent(); }));
    Do(To(250, 105) + " mousedown 1");
    ASSERT_TRUE(program.TickUntil([&] { return HasNativeFocus(); }));
    Do(To(90, 105) + " mouseup 1");
    ASSERT_TRUE(program.TickUntil([&] { return !manager.IsButtonDown(LeftButton); }));
    Do("type x");
    EXPECT_TRUE(Becomes("x"));
}

TEST_F(NativeFieldTest, HandsOnShortcutsAndMakesWayForWhatComesAbove) {
    struct Keys : ControlManagerObserver {
        void OnManagerKeyPressed(Key key, int, bool) override { told.push_back(key); }
        std::vector<Key> told;
    } keys;
    ClickIntoField();
    keys.SetSubject(&manager);
    Do("key a BackSpace ctrl+s Escape");
    ASSERT_TRUE(program.TickUntil([&] { return keys.told.size() >= 2; }));
    EXPECT_EQ(keys.told, (std::vector{Key::S, Key::Escape}));

    const auto popUp = Make({.rectangle = {280, 110, 400, 200}, .isHitWithoutMask = true});
    ASSERT_TRUE(program.TickUntil([&] { return QGuiApplication::focusWindow() == surface.parent(); }));
    EXPECT_FALSE(field->HasKeyboardFocus());
    Do("key b");
    EXPECT_TRUE(program.TickUntil([&] { return keys.told.back() == Key::B; }));
}

TEST_F(NativeFieldTest, GoesOnAfterAVisitToAnotherWindow) {
    ClickIntoField();
    Do("type ac");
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

TEST_F(NativeFieldTest, LooksTheSameWithAndWithoutTheFocus) {
    field->SetText("Yellow brick 2 x 4");
    // Up to where the caret blinks.
    const QRect part(100, 100, 105, static_cast<int>(field->GetSize().y));
    const QImage drawn = ReadPicture().copy(part);
    ClickIntoField();
    const QWindow& native = *QGuiApplication::focusWindow();
    EXPECT_EQ(native.geometry(), QRect(100, 100, 200, part.height()));
    const auto findInk = [](const QImage& picture) {
        QRect bounds;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                if (qGray(picture.pixel(x, y)) < 150)
                    bounds |= QRect(x, y, 1, 1);
        return bounds;
    };
    EXPECT_TRUE(program.TickUntil([&] {
        const QImage shown = native.screen()->grabWindow(native.winId()).toImage().copy(QRect({}, part.size()));
        return findInk(shown) == findInk(drawn) && shown.pixel(104, 0) == drawn.pixel(104, 0);
    }));
}

TEST_F(NativeFieldTest, WorksInAModalLoop) {
    struct Waiter : ModalUpdateReciever, UpdateObserver {
        void Update() override { begin(); }
        void ModalUpdate() override { meanwhile(); }
        std::function<void()> begin, meanwhile;
    } waiter;
    std::future<int> person;
    int ticks = 0;
    waiter.begin = [&] {
        field->SetKeyboardFocus(true);
        program.RunModal(&window, &waiter);
        program.Quit(true);
    };
    waiter.meanwhile = [&] {
        if (HasNativeFocus() && !person.valid())
            person = Begin("type ok");
        if (field->GetText() == "ok" || ++ticks == 3000)
            program.EndModal();
    };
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
    EXPECT_EQ(output->GetNumberOfControls(), 0u);
    for (int i = 0; i < 200; ++i)
        output->AddLine(i == 199 ? "the last line" : "a line");
    output->SetVisible(true);
    const auto& last = static_cast<RenderControl&>(*output->GetControls().Back());
    EXPECT_EQ(last.GetText(), "the last line");
    EXPECT_EQ(last.GetRect().CornerX1Y1(), output->GetSize());
    EXPECT_EQ(output->GetNumberOfControls(), static_cast<unsigned>(2000 / last.GetSize().y));

    output->AddLine("long" + String(200, u'\n') + "line");
    EXPECT_EQ(output->GetNumberOfControls(), 1u);
}
