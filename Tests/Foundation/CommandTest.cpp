/*
 * Checks that a command tells its observers of changes and not of repeated settings.
 */
#include "Foundation/Command.h"
#include <gtest/gtest.h>

using namespace PLOQ;

namespace {
class Button : public CommandObserver {
public:
    explicit Button(Command* command, bool newLeaves = false) : leaves(newLeaves) { SetSubject(command); }
    void OnEnableChanged(bool enabled) override {
        log += enabled ? "enabled " : "disabled ";
        if (leaves)
            Detach();
    }
    void OnToggledChanged(bool toggled) override { log += toggled ? "on " : "off "; }
    std::string log;

private:
    bool leaves;
};
}

TEST(Command, TellsOnlyOfChanges) {
    Command command(true, Toggleable::Yes);
    // The first observer detaches within its own callback, while the command is still telling its
    // observers, and the second must miss nothing by that. UpdateEnable then puts the command back
    // to enabled.
    Button leaving(&command, true), staying(&command);
    command.SetEnable(false);
    command.SetEnable(false);
    command.UpdateEnable();
    command.SetToggled(true);
    command.SetToggled(true);
    EXPECT_EQ(leaving.log, "disabled ");
    EXPECT_EQ(staying.log, "disabled enabled on ");
}
