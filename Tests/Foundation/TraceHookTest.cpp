#include "Support/IsNear.h"
#include "Support/TemporaryFolder.h"
#include "Support/TraceListener.h"
#include <fcntl.h>
#include <fstream>
#include <sys/file.h>
#include <thread>
#include <unistd.h>

using namespace PLOQ;

namespace {
class TraceFile : public testing::Test {
protected:
    TraceFile() {
        hook.SetTraceName("Begin.txt");
        hook.SetFlag(TraceHook::ToFile);
        hook.SetFlag(TraceHook::ToDebugger, false);
    }
    ~TraceFile() override {
        hook.SetFlag(TraceHook::ToFile, false);
        hook.SetFlag(TraceHook::ToDebugger);
        hook.SetFlag(TraceHook::Verbose, false);
        hook.SetTraceName("");
    }
    // With # in place of the times.
    std::string Read(const char* name) const {
        std::ifstream file(folder.GetPath() / "PLOQ Company" / name, std::ios::binary);
        std::string text(std::istreambuf_iterator<char>(file), {});
        const std::string start = "Elapsed(";
        for (std::size_t place = 0; (place = text.find(start, place)) != std::string::npos;) {
            place += start.size();
            text.replace(place, text.find_first_not_of("0123456789", place) - place, "#");
        }
        return text;
    }

    TemporaryFolder folder;
    Environment data{"XDG_DATA_HOME", folder.GetPath()};
    TraceHook& hook = TraceHook::Instance();
};
}

TEST_F(TraceFile, HoldsLinesAndTheirContinuations) {
    TraceLine("abc");
    TraceLine("Loading ", true);
    TraceLine("done", false);
    TraceLine(u"\u0142\u00F3");
    TraceVerbose("quiet");
    hook.SetFlag(TraceHook::Verbose);
    TraceVerbose("loud");
    EXPECT_EQ(Read("Begin.txt"),
              "Elapsed(#) abc\r\nElapsed(#) Loading \r\ndoneElapsed(#) B\xF3\r\nElapsed(#) loud\r\n");
}

TEST_F(TraceFile, BeginsAnewUnderAnotherName) {
    const auto ploq = folder.GetPath() / "PLOQ Company";
    std::filesystem::create_directory(ploq);
    std::ofstream(ploq / "Other.txt") << "from the last run";
    TraceLine("one");
    hook.SetTraceName("BEGIN.TXT");
    TraceLine("two");
    hook.SetTraceName("Other.txt");
    TraceLine("three");
    EXPECT_EQ(Read("Begin.txt"), "Elapsed(#) one\r\nElapsed(#) two\r\n");
    EXPECT_EQ(Read("Other.txt"), "Elapsed(#) three\r\n");
}

TEST_F(TraceFile, AppearsAsSoonAsItCan) {
    std::ofstream(folder.GetPath() / "PLOQ Company") << "a file in the way";
    TraceLine("lost");
    std::filesystem::remove(folder.GetPath() / "PLOQ Company");
    TraceLine("written");
    EXPECT_EQ(Read("Begin.txt"), "Elapsed(#) written\r\n");
}

TEST_F(TraceFile, BelongsToTheFirstInstance) {
    std::filesystem::create_directory(folder.GetPath() / "PLOQ Company");
    const std::string name = folder.GetPath() / "PLOQ Company/Begin.txt";
    std::ofstream(name) << "of the first instance";
    const int first = open(name.c_str(), O_RDONLY);
    flock(first, LOCK_EX);
    TraceLine("of the second");
    EXPECT_EQ(Read("Begin.txt"), "of the first instance");
    close(first);
    TraceLine("alone");
    EXPECT_EQ(Read("Begin.txt"), "Elapsed(#) alone\r\n");
}

TEST_F(TraceFile, KeepsEntriesWholeBetweenThreads) {
    std::thread threads[4];
    for (auto& thread : threads)
        thread = std::thread([] {
            for (int i = 0; i < 200; ++i)
                TraceLine("a whole entry");
        });
    for (auto& thread : threads)
        thread.join();
    std::string expected;
    for (int i = 0; i < 800; ++i)
        expected += "Elapsed(#) a whole entry\r\n";
    EXPECT_EQ(Read("Begin.txt"), expected);
}

TEST(TraceHook, KeepsACopyInMemory) {
    const TraceListener trace;
    TraceLine("abc", false);
    EXPECT_EQ(trace.GetText(), "abc\r\n");
    EXPECT_EQ(trace.GetText(), "abc\r\n");
    TraceLine("def", false);
    EXPECT_EQ(trace.GetText(), "abc\r\ndef\r\n");
}
