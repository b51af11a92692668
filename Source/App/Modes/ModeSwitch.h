#pragma once
#include "App/Modes/Mode.h"
#include "Foundation/BasicArray.h"

namespace PLOQ {
class Menu;

// Has all modes, and knows which is the present one.
class ModeSwitch {
public:
    explicit ModeSwitch(const Workspace& shared);
    // Leaves the present mode.
    ~ModeSwitch();

    // Creates the mode. `commandName` is that of the command in QMZ.commands that enters it.
    [[nodiscard]] bool Add(const RefPointer<Mode>& mode, const char* commandName);
    // Builds the menus too.
    [[nodiscard]] bool OnScriptsCreated();

    // Null before the first is entered.
    Mode* GetMode() const { return current; }
    // The one that was added first: where the program begins, and where another model is shown.
    void EnterFirst();
    void Enter(Mode& mode);
    // To the one before this.
    void GoBack();

private:
    struct Entry {
        RefPointer<Mode> mode;
        RefPointer<Command> command;
        RefPointer<Menu> menu;
    };

    const Workspace workspace;
    BasicArray<Entry> entries;
    Mode *current = nullptr, *previous = nullptr;
};
}
