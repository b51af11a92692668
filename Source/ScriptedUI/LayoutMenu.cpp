/*
 * Builds a menu by walking a layout element and, through Fill, the elements it contains or refers
 * to. Items with children become submenus by way of Build, while shared items and granted access
 * elements add their entries to the menu at hand. Commands are looked up in the script table that
 * access scripts are evaluated with too.
 */
#include "ScriptedUI/LayoutMenu.h"
#include "ScriptedUI/LuaCommand.h"
#include "Scripting/LayoutStore.h"
#include "Scripting/LuaState.h"
#include "Settings/LocalizedString.h"
#include "UI/KeyNameTable.h"

namespace PLOQ {
namespace {
struct Shortcut {
    Key key = Key::None;
    int modifiers = 0;
};

class MenuBuilder {
public:
    MenuBuilder(const LayoutStore& layouts, const LuaObject& table) : store(layouts), environment(table) {}
    RefPointer<Menu> Build(const LayoutElement& element);

private:
    void Fill(Menu& menu, const LayoutElement& element);
    RefPointer<MenuItem> BuildItem(const LayoutElement& element);

    const LayoutStore& store;
    const LuaObject& environment;
    // The elements that Fill is working on, outermost first, compared by address. One that turns
    // up again inside itself would never end; side by side it may be used any number of times,
    // since Fill takes it off when done.
    BasicArray<const LayoutElement*> beingFilled;
};
}

// Modifiers add up, and of several other keys the last one counts. A comma followed by a blank may
// leave an empty name, which passes without a warning.
static Shortcut ReadShortcut(const LayoutElement& element) {
    String text = element.ReadText("key").value_or("");
    text.ReplaceAll(",", " ");
    BasicArray<String> names;
    text.Split(' ', names);
    Shortcut shortcut;
    for (const String& name : names)
        switch (const Key key = KeyNameTable::GetCode(name)) {
        case Key::Control: shortcut.modifiers |= CtrlModifier; break;
        case Key::Shift: shortcut.modifiers |= ShiftModifier; break;
        case Key::Alt: shortcut.modifiers |= AltModifier; break;
        case Key::None:
            if (!name.IsEmpty())
                element.Warn("there is no key \"" + name + "\"");
            break;
        default: shortcut.key = key;
        }
    return shortcut;
}

static RefPointer<Command> ReadCommand(const LayoutElement& element, const char* attribute,
                                       const LuaObject& environment) {
    const String path = element.ReadText(attribute).value_or("");
    const RefPointer<Command> command = CommandOf(environment.Lookup(path));
    // A missing or empty attribute is no mistake; a path that leads to no command is.
    if (!command && !path.IsEmpty())
        element.WarnOfValue(attribute);
    return command;
}

RefPointer<MenuItem> MenuBuilder::BuildItem(const LayoutElement& element) {
    std::optional<String> text = element.ReadText("text");
    // The plain text wins where both are given.
    if (const std::optional<String> key = element.ReadText("locText"); key && !text)
        text = LocalizedString(*key);
    if (!text)
        return new MenuItem;
    // An item with a submenu gets no command and no shortcut.
    if (!element.children.IsEmpty())
        return new MenuItem(*text, Build(element).Get());

    const RefPointer<Command> command = ReadCommand(element, "command", environment);
    const RefPointer<Command> keyCommand = ReadCommand(element, "keyCommand", environment);
    const Shortcut shortcut = ReadShortcut(element);
    // A shortcut needs a command and a key besides the modifiers. Without either, the item keeps
    // its command, if any, and keyCommand is dropped.
    if (!command || shortcut.key == Key::None)
        return new MenuItem(*text, command.Get());
    return new MenuItem(*text, command.Get(), shortcut.key, shortcut.modifiers, keyCommand.Get());
}

static bool IsGranted(const LayoutElement& access, const LuaObject& environment) {
    const std::optional<String> script = access.ReadText("script");
    const AString code = script ? AString(access.GetLine() - 1, '\n') + script->ToUTF8() : access.GetCode();
    const LuaObject chunk = environment.GetState()->LoadBuffer(code, access.GetFileName().ToUTF8());
    // Code that doesn't compile yields no function and so grants nothing.
    return chunk.IsFunction() && LuaCall(chunk).Evaluate(environment).IsTrue();
}

void MenuBuilder::Fill(Menu& menu, const LayoutElement& element) {
    if (beingFilled.Contains(&element))
        return element.Warn("it is used inside itself");
    beingFilled.PushBack(&element);
    for (const RefPointer<LayoutElement>& child : element.children)
        if (child->name == "MenuItem") {
            // Comes before the warning about unread attributes, because BuildItem is what reads
            // them.
            menu.items.PushBack(BuildItem(*child));
            child->WarnOfUnread();
        } else if (child->name == "Items")
            for (const RefPointer<LayoutElement>& shared : store.FindInherited(*child))
                Fill(menu, *shared);
        else if (child->name != "Access")
            child->Warn("it is no part of a menu");
        else if (IsGranted(*child, environment))
            Fill(menu, *child);
    beingFilled.PopBack();
}

RefPointer<Menu> MenuBuilder::Build(const LayoutElement& element) {
    const RefPointer<Menu> menu(new Menu);
    Fill(*menu, element);
    return menu;
}

RefPointer<Menu> BuildMenuFromLayout(const LayoutElement& element, const LayoutStore& store,
                                     const LuaObject& environment) {
    return MenuBuilder(store, environment).Build(element);
}
}
