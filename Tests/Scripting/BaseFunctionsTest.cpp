/*
 * Registers the base functions in a fresh Lua state for each test and checks what scripts read
 * back: preferences as text, truth value or number, then the version and the clock.
 */
#include "Scripting/BaseFunctions.h"
#include "Foundation/Clock.h"
#include "Foundation/Version.h"
#include "Support/Scripting/TestScripts.h"

using namespace PLOQ;

TEST(BaseFunctions, PreferencesAreStoredAsTextAndReadAsAskedFor) {
    TestScripts scripts;
    RegisterBaseFunctions(scripts.GetState(), {});
    // Each read value lists the text, the truth value and the number. "12px" is read as far as its
    // number goes and gives 12. 1e-9 is written without an exponent and becomes 0. inf is kept as
    // text but is no number, and nil removes the entry.
    const std::pair<const char*, const char*> cases[] = {
        {"true", "yes true nil"}, {"'12px'", "12px true 12"}, {"-2.5", "-2.5 nil -2.5"},
        {"1e-9", "0 false 0"},    {"'inf'", "inf nil nil"},   {"nil", "nil nil nil"},
    };
    for (const auto& [value, read] : cases) {
        scripts.Run(std::string("base.SetPreference('k', ") + value + ")");
        EXPECT_EQ(scripts.Evaluate("base.GetPreference'k', base.GetPreferenceAsBool'k', base.GetPreferenceAsNumber'k'"),
                  read);
    }
    EXPECT_TRUE(scripts.Refuses("base.SetPreference('k', {})", "Cannot set preference values of type table."));
}

TEST(BaseFunctions, TellVersionAndATimeThatWraps) {
    TestScripts scripts;
    RegisterBaseFunctions(scripts.GetState(), {2, 1, 0, 0});
    // The time is cut to 32 bits, so five milliseconds past 2^32 reads as 5.
    StopClockAt((1ull << 32) + 5);
    EXPECT_EQ(scripts.Evaluate("require('base').GetApplicationVersion(), base.MillisecCurrentTime()"), "2.1 5");
    // The stopped clock is shared by the process and would stay stopped for later tests.
    ResumeClock();
}
