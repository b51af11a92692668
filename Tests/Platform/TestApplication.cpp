/*
 * Creates the application object of the test program at its first use and removes it together with
 * its temporary user folder. Get makes it on demand; End is called by the test framework after the
 * last test, or earlier by a process that leaves before.
 */
#include "TestApplication.h"
#include <filesystem>
#include <gtest/gtest.h>

namespace PLOQ {
static TestApplication* application = nullptr;
// mkdtemp replaces the X's in this array, so it must be writable, and afterwards it holds the name
// of the folder that End removes.
static char userFolder[] = "/tmp/qmz-user-XXXXXX";

// Runs while the arguments of the base class are evaluated, so the variable is set before the
// constructor of Application begins. The array is static because a reference to it is handed out.
static BasicArray<String>& PrepareArguments() {
    setenv("XDG_DATA_HOME", mkdtemp(userFolder), 1);
    static BasicArray<String> arguments = {"/usr/bin/QMZ"};
    return arguments;
}

TestApplication::TestApplication() : Application("Bricks", PrepareArguments(), {}) {}

TestApplication& TestApplication::Get() {
    if (!application)
        application = new TestApplication;
    return *application;
}

void TestApplication::End() {
    // There may be no object, if no test asked for one or End was called before.
    if (!application)
        return;
    delete std::exchange(application, nullptr);
    std::filesystem::remove_all(userFolder);
}

namespace {
struct EndOfTests : testing::Environment {
    void TearDown() override { TestApplication::End(); }
};
}
// The framework takes over the environment and deletes it.
[[maybe_unused]] static testing::Environment* const endOfTests = testing::AddGlobalTestEnvironment(new EndOfTests);
}
