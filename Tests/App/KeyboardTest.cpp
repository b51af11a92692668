/*
 * Checks in the running program that each key reaches the control it is meant for: the search
 * field, a menu, the help page or the view with the model. Both helpers act through Person and
 * then wait for a visible effect, since keys are handled some time after they are pressed. They
 * follow one another in a single run, and the second relies on the first having given the keyboard
 * back to the view.
 */
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Model/Scene.h"
#include "Platform/Dialogs.h"
#include "Scripting/BindableLuaObject.h"
#include "Support/Shell/Person.h"
#include "Support/UI/RealPages.h"
#include "UI/ControlManager.h"
#include "UI/TextInputControl.h"
#include "UI/WebBrowserControl.h"
#include <QApplication>
#include <QScreen>
#include <gtest/gtest.h>

namespace PLOQ {
static const char* const SearchField = "editMode.body.palette.search.field";

static bool HasViewTheKeyboard(const Person& person) {
    return person.GetFace().GetSceneControl().HasKeyboardFocus();
}

static void SearchWhileTheProgramIsBusy(Person& person) {
    const auto countBricks = [&] { return person.GetFace().GetSceneControl().GetScene().GetBricks().Size(); };
    const auto waitForSearch = [&](const char* text) {
        person.WaitFor([&] { return ObjectCast<TextInputControl>(*person.Find(SearchField)).GetText() == text; });
    };
    // If Delete or a letter went to the view and not to the field, the model could change. The
    // count is compared once the keys have been handled.
    const unsigned brickCount = person.Ask(countBricks);
    // Within Look the program stands still.
    person.Look([&] { person.Press("ctrl+f ctrl+a Delete d o o r"); });
    waitForSearch("door");
    // There is no ctrl+a this time, so ending with "pin" shows that the old text is replaced and
    // not added to.
    person.Look([&] { person.Press("Return ctrl+f p i n"); });
    waitForSearch("pin");
    EXPECT_EQ(person.Ask(countBricks), brickCount);

    person.Press("alt+f");
    person.WaitFor([] { return QApplication::activePopupWidget() != nullptr; });
    person.Press("Escape");
    person.WaitFor([] { return !QApplication::activePopupWidget(); });
    // Typed without ctrl+f: once the menu is closed, the field must have the keyboard again with
    // its text unselected, so that "pin" becomes "pins".
    person.Press("s");
    waitForSearch("pins");
    // The palette slides away, and the field with it.
    person.Press("F9");
    person.WaitFor([&] { return HasViewTheKeyboard(person); });
}

static void ReadTheHelp(Person& person) {
    // Looked up afresh at each use, and for the main thread like the functions that call it.
    const auto findPage = [&] { return ObjectOf<Control>(person.Lookup("QMZ.controls.browserMode.page")); };
    // Where the thumb of the page's scroll bar is before it has scrolled.
    const auto isThumbAtTop = [&] {
        // A point 7 from the right edge and 40 below the top of the page. It is read from the
        // screen itself, and a grey below 210 is the thumb, which is darker than its track.
        const Vector2 place = findPage()->ToRootPoint({findPage()->GetSize().x - 7, 40});
        const NativeHandle window = person.GetControls().GetWindow().GetNativeHandle();
        return qGray(
                   QGuiApplication::primaryScreen()->grabWindow(window, place.x, place.y, 1, 1).toImage().pixel(0, 0)) <
               210;
    };
    person.Press("F1");
    person.WaitFor([&] { return findPage()->HasKeyboardFocus(); });
    // Without an engine nothing is drawn that could scroll, so just the keyboard is checked.
    if (RealPages::HasEngine()) {
        person.WaitFor(isThumbAtTop);
        person.Press("Next");
        person.WaitFor([&] { return !isThumbAtTop(); });
    }
    person.PointAt({20, 300});
    person.Click();
    const std::string file = person.GetHome() / "Mine.qbf";
    person.Look([&] {
        Dialogs::SetAnswerer([file](const DialogRequest&) { return DialogReply{.nativePath = file.c_str()}; });
    });
    // The shortcut has to work although the help page is open.
    person.Press("ctrl+s");
    person.WaitFor([&] { return person.GetTitle() == "Mine.qbf - PLOQ Zentrix"; });
    person.Press("ctrl+w");
    person.WaitFor([&] { return HasViewTheKeyboard(person); });
}

TEST(Keyboard, GoesWhereItIsMeant) {
    EXPECT_TRUE(Person::Use([](Person& person) {
        // The view must have the keyboard before the first key, as the test is about where it goes
        // from there.
        person.WaitFor([&] { return person.GetTitle() == "House.qbf - PLOQ Zentrix" && HasViewTheKeyboard(person); });
        SearchWhileTheProgramIsBusy(person);
        ReadTheHelp(person);
        person.Press("ctrl+q");
    }));
}
}
