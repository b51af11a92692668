/*
 * Runs the whole application on the main thread, and drives it from a second thread with real
 * mouse and key events sent by xdotool. Each look at the program goes to the main thread as an
 * errand, and the second thread waits for it. Input is mostly followed by such a wait, so that the
 * next step meets a program that has seen the last one. A failed command or a wait that takes too
 * long ends the use by an exception, and the program is told to quit.
 */
#include "Support/Shell/Person.h"
#include "App/Shell/ShellApplication.h"
#include "App/Shell/UserInterface.h"
#include "Foundation/Exceptions.h"
#include "Foundation/RunInMainThreadObserver.h"
#include "Foundation/SystemUpdater.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaScriptManager.h"
#include "Storage/RootDirectory.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include "Support/TemporaryFolder.h"
#include "UI/ControlManager.h"
#include "UI/TextInputControl.h"
#include <QApplication>
#include <QLineEdit>
#include <QScreen>
#include <gtest/gtest.h>
#include <thread>

namespace PLOQ {
namespace {
constexpr std::chrono::minutes Patience(1);

class Errand : public RunInMainThreadObserver {
public:
    // Keeps a reference, so the function must live until Run has returned.
    explicit Errand(const std::function<void()>& newWork) : work(newWork) {}
    void Update() override {
        work();
        RunInMainThreadObserver::Update();
    }

private:
    const std::function<void()>& work;
};

// Thrown after the failure has been recorded, to leave the use from any depth. Live catches it.
struct GivenUp {};

void RunXdotool(const std::string& arguments) {
    // The arguments pass through a shell, so callers must quote what it would interpret.
    if (std::system(("xdotool " + arguments).c_str()) != 0) {
        ADD_FAILURE() << "xdotool " << arguments;
        throw GivenUp();
    }
}

Vector2 GetCenter(const Control& control) {
    return control.ToRootPoint({control.GetSize().x / 2, control.GetSize().y / 2});
}

bool CanBeClicked(Control& control) {
    const Control* hit = control.GetManager().ControlAt(GetCenter(control));
    // A hit on a descendant counts, such as a label inside a button. A hit on anything else means
    // that the centre is covered.
    return control.IsEffectivelyEnabled() && hit && (hit == &control || hit->IsDescendantOf(control));
}

// Depth first, and a parent before its children. A hidden control rules out all that is below it.
Control* FindBelow(Control& control, const std::function<bool(Control&)>& test) {
    if (!control.IsEffectivelyVisible())
        return nullptr;
    if (test(control))
        return &control;
    for (Control* child : control.GetChildren())
        if (Control* found = FindBelow(*child, test))
            return found;
    return nullptr;
}
}

bool Person::Use(const std::function<void(Person&)>& use) {
    const TemporaryFolder folder;
    // Set before the storage and the program start, so that what these read from the environment
    // already leads to the temporary folder.
    for (const char* variable : {"HOME", "XDG_DATA_HOME", "XDG_CONFIG_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR"})
        setenv(variable, folder.GetPath().c_str(), true);
    if (!RegisterStorageFactories())
        return false;
    SetStandardDirectory(StandardDirectoryKind::Resource, OpenNativeDirectory(GetBuildFolder()));

    BasicArray<String> arguments{"QMZ"};
    ShellApplication application(arguments);
    if (!application.Start({}))
        return false;
    // Joined at the end of the scope, after requests are refused; otherwise the join could wait
    // for a thread that itself waits for the stopped main loop. Being declared last, it ends
    // before the application and the folder it uses are destroyed.
    const std::jthread life([&] { Person(application, folder.GetPath()).Live(use); });
    const bool isContent = application.Run();
    // This ends the person's waiting.
    SystemUpdater::RefuseRequests();
    return isContent;
}

void Person::Live(const std::function<void(Person&)>& use) {
    bool hasFinished = false;
    try {
        // The inner handler looks at the program too, and that can be cancelled in turn. Only an
        // outer try catches what a handler throws.
        try {
            use(*this);
            hasFinished = true;
            // Waits for the program to end by itself, which cancels this wait. If it still runs
            // when the patience is over, the test fails like any other wait.
            WaitFor([] { return false; });
        } catch (const GivenUp&) {
            Look([&] {
                const char* const file = BUILD_FOLDER "/Tests/Screen.png";
                QGuiApplication::primaryScreen()->grabWindow(0).save(file);
                ADD_FAILURE() << "See " << file;
                program.Quit(false);
            });
        }
    } catch (const CancelledException&) {
        EXPECT_TRUE(hasFinished) << "The program has ended too early.";
    }
}

void Person::Look(const std::function<void()>& look) const {
    RefPointer<Errand>(new Errand(look))->Run();
}

void Person::WaitFor(const std::function<bool()>& condition, Place place) const {
    // Each question waits for a tick of the program.
    for (const auto end = std::chrono::steady_clock::now() + Patience; !Ask(condition);)
        if (std::chrono::steady_clock::now() > end) {
            ADD_FAILURE_AT(place.file_name(), place.line()) << "What is waited for here doesn't happen.";
            throw GivenUp();
        }
}

void Person::PointAt(const Vector2& point, Place place) const {
    // Whole pixels, because the wait below compares exactly: (10.4, 7.6) is sent and awaited as
    // (10, 8).
    const int x = std::lround(point.x), y = std::lround(point.y);
    const NativeHandle window = Ask([&] { return program.GetWindow().GetNativeHandle(); });
    RunXdotool("mousemove --window " + std::to_string(window) + " " + std::to_string(x) + " " + std::to_string(y));
    WaitFor([&] { return GetControls().GetMousePosition() == Vector2(x, y); }, place);
}

void Person::Click(Place place) const {
    // Press and release are separate commands with a wait between them. In a single quick click
    // the button could be up again before a tick sees it down.
    RunXdotool("mousedown 1");
    WaitFor([&] { return GetControls().IsButtonDown(LeftButton); }, place);
    RunXdotool("mouseup 1");
    WaitFor([&] { return !GetControls().IsButtonDown(LeftButton); }, place);
}

void Person::Click(const std::function<Control*()>& find, Place place) const {
    Vector2 center;
    WaitFor(
        [&] {
            // Looked up afresh at each tick, since the control may appear late or be replaced. The
            // centre is taken in the same tick as the test, and the pointer isn't kept beyond it.
            Control* control = find();
            center = control ? GetCenter(*control) : Vector2();
            return control && CanBeClicked(*control);
        },
        place);
    PointAt(center, place);
    Click(place);
}

void Person::Click(const char* path, Place place) const {
    Click([&] { return Find(path); }, place);
}

void Person::Press(const std::string& keys) const {
    RunXdotool("key " + keys);
}

void Person::Type(const char* path, const std::string& text, Place place) const {
    Click(path, place);
    // Keys go to whatever has the focus, so typing must not begin before a line edit has it.
    WaitFor([] { return qobject_cast<QLineEdit*>(QGuiApplication::focusObject()) != nullptr; }, place);
    Press("ctrl+a Delete");
    const auto holds = [&](const String& wanted) {
        return ObjectCast<TextInputControl>(*Find(path)).GetText() == wanted;
    };
    // Without this wait, typing the text that the field already held could seem finished before
    // the old text was deleted.
    WaitFor([&] { return holds(""); }, place);
    // The quotes keep blanks together in the shell, so the text itself must have no single quote.
    // The two dashes let it begin with a dash.
    RunXdotool("type -- '" + text + "'");
    WaitFor([&] { return holds(text.c_str()); }, place);
}

UserInterface& Person::GetFace() const {
    return program.GetUserInterface();
}

ControlManager& Person::GetControls() const {
    return GetFace().GetControls();
}

String Person::GetTitle() const {
    return program.GetWindow().GetDescription().title;
}

LuaObject Person::Lookup(const String& path) const {
    return GetFace().GetScripts().GetLuaState().GetGlobals().Lookup(path);
}

Control* Person::Find(const String& path) const {
    return ObjectOf<Control>(Lookup("QMZ.screen." + path)).Get();
}

Control* Person::Find(const std::function<bool(Control&)>& test) const {
    return FindBelow(GetControls().GetMainRoot(), test);
}
}
