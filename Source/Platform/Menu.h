#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Command.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include "Platform/Key.h"

namespace PLOQ {
class MenuItem;

// A menu bar or one of its pop-ups, as a model: Window::SetMenuBar shows it.
//
//     RefPointer<Menu> file(new Menu), bar(new Menu);
//     file->items.PushBack(new MenuItem("Save", saveCommand, Key::S, CtrlModifier));
//     bar->items.PushBack(new MenuItem("File", file.Get()));
class Menu : public virtual Object {
public:
    BasicArray<RefPointer<MenuItem>> items;
};

class MenuItem : public virtual Object {
public:
    // A separator.
    MenuItem() = default;
    MenuItem(const String& label, Command* chosen) : command(chosen), text(label) {}
    MenuItem(const String& label, Command* chosen, Key shortcut, int shortcutModifiers, Command* typed = nullptr)
        : command(chosen), keyCommand(typed), text(label), key(shortcut),
          modifiers(static_cast<std::uint8_t>(shortcutModifiers)) {}
    MenuItem(const String& label, Menu* popUp) : subMenu(popUp), text(label) {}

    RefPointer<Menu> subMenu;
    // Runs when the item is chosen, and tells whether it is greyed and ticked.
    ObjectRefPointer<Command> command;
    // What the shortcut runs, if not `command`.
    ObjectRefPointer<Command> keyCommand;
    String text;
    Key key = Key::None;
    std::uint8_t modifiers = 0;
};
}
