#pragma once
#include "Foundation/String.h"
#include "Foundation/Vector2.h"
#include <filesystem>
#include <functional>
#include <optional>
#include <source_location>

namespace PLOQ {
class Control;
class ControlManager;
class LuaObject;
class ShellApplication;
class UserInterface;

// Somebody in front of the whole program, who moves the display's own mouse and presses its keys. The program runs its
// loop on the main thread; the person has another, and may look at the program only within Ask and WaitFor.
//
//     EXPECT_TRUE(Person::Use([](Person& person) {
//         person.Click("editMode.tools.undo");
//         person.WaitFor([&] { return person.GetFace().GetSceneControl().IsSceneEmpty(); });
//         person.Press("ctrl+q");
//     }));
//
// Whatever waits gives up after a minute: the test fails there and ends, and leaves a picture of the screen.
class Person {
public:
    using Place = std::source_location;

    // Starts the program in an empty home; once in a process. True when it ends after `use`, and is content.
    static bool Use(const std::function<void(Person&)>& use);

    void Look(const std::function<void()>& look) const;
    template <class Question> auto Ask(Question question) const {
        std::optional<decltype(question())> answer;
        Look([&] { answer.emplace(question()); });
        return std::move(*answer);
    }
    void WaitFor(const std::function<bool()>& condition, Place place = Place::current()) const;

    // The program has seen each of these when it returns. Points are the window's.
    void PointAt(const Vector2& point, Place place = Place::current()) const;
    void Click(Place place = Place::current()) const;
    // Both wait until the control is there, enabled, and not covered. The path counts from QMZ.screen.
    void Click(const std::function<Control*()>& find, Place place = Place::current()) const;
    void Click(const char* path, Place place = Place::current()) const;
    // As xdotool names keys: "ctrl+s", or several, "Up Up". Wait for what they do.
    void Press(const std::string& keys) const;
    // Clicks into a text field, and replaces what it holds.
    void Type(const char* path, const std::string& text, Place place = Place::current()) const;

    const std::filesystem::path& GetHome() const { return home; }
    // Within Ask and WaitFor.
    UserInterface& GetFace() const;
    ControlManager& GetControls() const;
    String GetTitle() const;
    // From the scripts' globals.
    LuaObject Lookup(const String& path) const;
    Control* Find(const String& path) const;
    // The first one in sight that passes the test.
    Control* Find(const std::function<bool(Control&)>& test) const;

private:
    Person(ShellApplication& used, std::filesystem::path homeFolder) : program(used), home(std::move(homeFolder)) {}

    void Live(const std::function<void(Person&)>& use);

    ShellApplication& program;
    const std::filesystem::path home;
};
}
