/*
 * Checks how a key event of Qt becomes a Key, and how a menu item becomes the text of its label.
 * Both tests walk through a table of cases. The one for labels first writes a small file of
 * localized strings and makes it the current language, so that the words for the modifiers are
 * known.
 */
#include "Platform/KeyMap.h"
#include "Platform/NativeMenuBar.h"
#include "Platform/Platform.h"
#include "Settings/TextLocale.h"
#include "Storage/StorageFixture.h"

using namespace PLOQ;

TEST(KeyMap, GoesByTheMeaningOfAKey) {
    constexpr unsigned xOffset = 8; // between a key's place and its number in X
    // A Latin letter goes by its meaning: Z at place 21 is Z. The Russian letter at place 30 has
    // no Latin meaning and goes by its place, as A. A comma where M was must not turn into M. On
    // the keypad the modifier decides: 5 is Numpad5 there, and plus elsewhere is no key at all.
    const struct {
        const char* name;
        int native;
        Qt::KeyboardModifiers modifiers;
        unsigned place;
        Key key;
    } cases[] = {
        {"a letter", Qt::Key_Z, Qt::NoModifier, 21, Key::Z}, // where Y was
        {"a digit", Qt::Key_0, Qt::NoModifier, 11, Key::Digit0},
        {"its sign with Shift", Qt::Key_Exclam, Qt::ShiftModifier, 2, Key::Digit1},
        {"a Russian letter", 0x0424, Qt::NoModifier, 30, Key::A},
        {"a comma where M was", Qt::Key_Comma, Qt::NoModifier, 50, Key::None},
        {"a semicolon", Qt::Key_Semicolon, Qt::NoModifier, 39, Key::None},
        {"Caps Lock", Qt::Key_CapsLock, Qt::NoModifier, 58, Key::None},
        {"Enter on the keypad", Qt::Key_Enter, Qt::KeypadModifier, 96, Key::Return},
        {"5 on the keypad", Qt::Key_5, Qt::KeypadModifier, 76, Key::Numpad5},
        {"the same without Num Lock", Qt::Key_Clear, Qt::KeypadModifier, 76, Key::None},
        {"8 on it without Num Lock", Qt::Key_Up, Qt::KeypadModifier, 72, Key::Up},
        {"plus on the keypad", Qt::Key_Plus, Qt::KeypadModifier, 78, Key::NumpadPlus},
        {"plus elsewhere", Qt::Key_Plus, Qt::NoModifier, 13, Key::None},
        {"Tab with Shift", Qt::Key_Backtab, Qt::ShiftModifier, 15, Key::Tab},
        {"F12", Qt::Key_F12, Qt::NoModifier, 88, Key::F12},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MapKey(QKeyEvent(QEvent::KeyPress, c.native, c.modifiers, c.place + xOffset, 0, 0)), c.key) << c.name;
}

class MenuLabelTest : public StorageFixture {
protected:
    MenuLabelTest() {
        using namespace std::string_literals;
        std::filesystem::create_directory(native / "en");
        // The suffix s keeps the zeros that separate the strings; as a plain C string the text
        // would end after the 2.
        WriteNative("en/localizedStrings.loc", "2\0MENUCTRL+\0Ctrl+\0MENUSHIFT+\0Shift+\0MENUDELETE\0Del\0\0\0\0"s);
        Platform::Get().SetStandardDirectory(StandardDirectoryKind::Assets, folder);
        TextLocale::Instance()->SetLanguage("en");
    }
    // The setting outlives the fixture, so it is taken back for the tests that follow.
    ~MenuLabelTest() override { Platform::Get().SetStandardDirectory(StandardDirectoryKind::Assets, nullptr); }
};

TEST_F(MenuLabelTest, NamesTheShortcutAndMarksALetter) {
    Command* const none = nullptr;
    const RefPointer<Menu> popUp(new Menu);
    // The letter of the shortcut is marked where the name has it, as the k of "Skip". F5 and
    // Delete mark none. A menu without a shortcut has its first letter marked, and a key without a
    // name, like 51, leaves the bare label.
    const struct {
        const char* label;
        MenuItem item;
    } cases[] = {
        {"&Save   (Ctrl+S)", {"Save", none, Key::S, CtrlModifier}},
        {"S&kip   (Ctrl+Shift+K)", {"Skip", none, Key::K, CtrlModifier | ShiftModifier}},
        {"Open   (F5)", {"Open", none, Key::F5, 0}},
        {"Lose   (Del)", {"Lose", none, Key::Delete, 0}},
        {"Bigger   (Num +)", {"Bigger", none, Key::NumpadPlus, 0}},
        {"Plain", {"Plain", none}},
        {"Odd", {"Odd", none, static_cast<Key>(51), 0}},
        {"&File", {"File", popUp.Get()}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MakeMenuLabel(c.item), c.label);
}
