/*
 * Provides a window with menus, a recorder that turns what the window reports into one line of
 * text, and a way to operate it like a person. A test calls Open first, since the constructor only
 * prepares the description and the menus. Type then runs xdotool on another thread while this one
 * keeps handling events and updating the window, and returns what was noted meanwhile. Taking the
 * text also empties it, so each answer covers just its own step.
 */
#pragma once
#include "Platform/OpenGLWindow.h"
#include <QCoreApplication>
#include <future>
#include <gtest/gtest.h>
#include <sstream>

namespace PLOQ {
// Writes down what a window tells: "down 10,20 0; up 10,20 0".
class Recorder : public WindowObserver {
public:
    // What was told since the last call.
    std::string Take() { return std::exchange(text, std::string()); }

    void MouseMoved(const Vector2& position) override { Note("move ", At(position)); }
    void MouseButtonDown(const Vector2& position, int button) override { Note("down ", At(position), " ", button); }
    void MouseButtonUp(const Vector2& position, int button) override { Note("up ", At(position), " ", button); }
    void MouseDoubleClick(const Vector2& position, int button) override { Note("double ", At(position), " ", button); }
    void MouseWheel(int axis, float delta) override { Note("wheel ", axis, " ", delta); }
    // Key and modifiers are written as numbers: key 30 without modifiers gives "key 30+0", and a
    // repeated press with modifier 2 gives "key 30+2 again".
    void KeyDown(Key key, int modifiers, bool repeated) override {
        Note("key ", static_cast<int>(key), "+", modifiers, repeated ? " again" : "");
    }
    void KeyUp(Key key, int modifiers) override { Note("release ", static_cast<int>(key), "+", modifiers); }
    void Char(char16_t character, int, bool) override { Note("char ", static_cast<int>(character)); }
    void WindowEnabled(bool enabled) override { Note("enabled ", enabled); }
    void WindowKeyboardFocus(bool active, int, NativeHandle other) override {
        Note("focus ", active, other ? " inside" : "");
    }
    bool QueryClose() override {
        Note("close?");
        return allowsClosing;
    }
    bool WindowCreated() override {
        Note("created");
        return allowsCreation;
    }
    void WindowDestroyed() override { Note("destroyed"); }
    void WindowEnterMenuLoop() override { Note("menu opened"); }
    void WindowExitMenuLoop() override { Note("menu closed"); }
    bool AllowMenuShortcut(Key, int) override { return allowsShortcuts; }

    // The answers to the window's questions. A test sets one to false to refuse.
    bool allowsClosing = true, allowsCreation = true, allowsShortcuts = true;

private:
    // Gives a position its own output form, with a word for the place that stands for a lost
    // mouse. It keeps only a reference, which is enough because it doesn't outlive the call of
    // Note.
    struct At {
        At(const Vector2& place) : position(place) {}
        friend std::ostream& operator<<(std::ostream& out, const At& at) {
            return at.position == LostMousePosition ? out << "lost" : out << at.position.x << ',' << at.position.y;
        }
        const Vector2& position;
    };
    // Puts "; " before each entry but the first, so two notes read "down 10,20 0; up 10,20 0".
    template <class... Parts> void Note(const Parts&... parts) {
        std::ostringstream out;
        out << (text.empty() ? "" : "; ");
        (out << ... << parts);
        text += out.str();
    }

    std::string text;
};

class CountingCommand : public Command {
public:
    using Command::Command;
    void Do() override { ++count; }
    int count = 0;
};

// A window of 640 x 480 at 100, 50 with the menus File (Save, Ctrl+S) and Edit (Undo), and somebody who watches it.
class WindowFixture : public testing::Test {
protected:
    WindowFixture() {
        // Observing starts before the window is opened, so the recorder is also asked whether it
        // may be created.
        recorder->Observe(window.Get());
        description.title = "Bricks";
        description.position = {100, 50};
        description.size = {640, 480};
        RefPointer<Menu> file(new Menu), edit(new Menu), bar(new Menu);
        file->items.PushBack(new MenuItem("Save", save.Get(), Key::S, CtrlModifier));
        edit->items.PushBack(new MenuItem("Undo", undo.Get()));
        bar->items.PushBack(new MenuItem("File", file.Get()));
        bar->items.PushBack(new MenuItem("Edit", edit.Get()));
        window->SetMenuBar(bar);
    }
    ~WindowFixture() override { window->Destroy(); }

    void Open() {
        ASSERT_TRUE(window->SetDescription(description));
        // Gives the system time to show the window. What is told during the opening is then thrown
        // away, so that a test starts with an empty record.
        Type("sleep 0.1");
        recorder->Take();
    }

    // Lets the program run while a person does something, given as the arguments of xdotool.
    std::string Type(const std::string& arguments) {
        // The added pause lets the last input reach the window before xdotool ends.
        const std::string command = "xdotool " + arguments + " sleep 0.1";
        // std::system blocks until xdotool is done, and the input would remain unhandled
        // meanwhile. The window itself is touched only by the calling thread.
        const auto person = std::async(std::launch::async, [&] { return std::system(command.c_str()); });
        while (person.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready)
            Tick();
        // Input may have arrived between the last round and the end of xdotool.
        Tick();
        return recorder->Take();
    }
    // The order matters: Qt's events are handled first, and the update then passes on the input
    // that was queued by them. The other way round it would wait for the next tick.
    virtual void Tick() {
        QCoreApplication::processEvents();
        window->Update();
    }

    RefPointer<OpenGLWindow> window{new OpenGLWindow(0)};
    RefPointer<Recorder> recorder{new Recorder};
    RefPointer<CountingCommand> save{new CountingCommand}, undo{new CountingCommand};
    WindowDescription description;
};
}
