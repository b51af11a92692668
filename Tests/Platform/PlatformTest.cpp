/*
 * Checks how paths are translated between the system's form and the storage form, where standard
 * directories are found and what is handed to the desktop to be opened. The path cases go through
 * one table in both directions: the storage text expected from the first call is the input of the
 * second. The directory tests change the one Platform object of the process, so their fixture
 * undoes this afterwards. The opening tests put a shell script first in PATH and read the file it
 * writes to learn what was really started.
 */
#include "Platform/Platform.h"
#include "Foundation/TextConversion.h"
#include "Storage/StorageFixture.h"

using namespace PLOQ;
namespace fs = std::filesystem;

TEST(Platform, ConvertsPathsBothWays) {
    // A relative path is completed with the working directory, so the expected texts for "a.qbf"
    // can only be put together at run time.
    const String here = FromUTF8(fs::current_path().c_str());
    const struct {
        const char* name;
        // The way back needn't give the native text again: "/home/" becomes "file/home" and
        // returns as "/home", because surplus slashes are dropped on the way in. A backslash is an
        // ordinary character and stays.
        String native, storage, back;
    } cases[] = {
        {"a file", "/home/me/a.qbf", "file/home/me/a.qbf", "/home/me/a.qbf"},
        {"the top", "/", "file", "/"},
        {"a folder", "/home/", "file/home", "/home"},
        {"doubled slashes", "//home///a", "file/home/a", "/home/a"},
        {"a backslash", "/home/a\\b", "file/home/a\\b", "/home/a\\b"},
        {"accents", u"/home/h\u00e4user", u"file/home/h\u00e4user", u"/home/h\u00e4user"},
        {"relative", "a.qbf", "file" + here + "/a.qbf", here + "/a.qbf"},
        {"nothing", "", "", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Platform::NativeToStoragePath(c.native), c.storage) << c.name;
        EXPECT_EQ(Platform::StorageToNativePath(c.storage), c.back) << c.name;
    }
    // The first part of a storage path is compared as a whole and without regard to case.
    // "FILE/d/x" is therefore converted, while "filed/a" comes back unchanged, as does a path in
    // another storage.
    EXPECT_EQ(Platform::StorageToNativePath("FILE/d/x"), "/d/x");
    for (const char* elsewhere : {"memory/a/b", "filed/a"})
        EXPECT_EQ(Platform::StorageToNativePath(elsewhere), elsewhere);
}

class StandardDirectoryTest : public StorageFixture {
protected:
    // The Platform object outlives the test, so a directory that was set or found here would still
    // be answered in the next one. Clearing both kinds makes it look afresh.
    ~StandardDirectoryTest() override {
        for (const auto kind : {StandardDirectoryKind::Resource, StandardDirectoryKind::Assets})
            platform.SetStandardDirectory(kind, nullptr);
    }

    Platform& platform = Platform::Get();
};

TEST_F(StandardDirectoryTest, LooksAgainForWhatIsMissingAndKeepsWhatItFound) {
    // Assets is sought below the Resource directory, so this decides where the following lookups
    // go.
    platform.SetStandardDirectory(StandardDirectoryKind::Resource, folder);
    // This failure must not be remembered: the same call has to succeed as soon as the folder
    // exists.
    EXPECT_EQ(platform.GetStandardDirectory(StandardDirectoryKind::Assets, true), nullptr);
    fs::create_directory(native / "Assets");
    const RefPointer<Directory> assets = platform.GetStandardDirectory(StandardDirectoryKind::Assets, true);
    ASSERT_TRUE(assets);
    EXPECT_EQ(assets->GetPath(), folder->GetPath() + "/Assets");
    // With the folder gone from the disk, a new search would fail, so the last call can succeed
    // only with what was kept from the one before.
    fs::remove(native / "Assets");
    EXPECT_EQ(platform.GetStandardDirectory(StandardDirectoryKind::Assets, true), assets);
}

TEST_F(StandardDirectoryTest, FindsTheProgramAndRefusesUnknownKinds) {
    // The link leads to the running executable, whose folder is the expected one whether or not
    // the directory is asked for per user.
    const String program = FromUTF8(fs::read_symlink("/proc/self/exe").parent_path().c_str());
    for (const bool perUser : {false, true})
        EXPECT_EQ(platform.GetStandardDirectory(StandardDirectoryKind::App, perUser)->GetPath(), "file" + program);
    for (const int kind : {-1, 10, 1000})
        EXPECT_EQ(platform.GetStandardDirectory(static_cast<StandardDirectoryKind>(kind), true), nullptr) << kind;
    EXPECT_EQ(platform.GetStandardDirectory(StandardDirectoryKind::Favorites, true), nullptr);
}

// A program of that name stands first in the search path and writes down what it is asked to open. Qt remembers where
// it has found it, so it stays there for all tests.
class ShellOpenTest : public StorageFixture {
protected:
    ShellOpenTest() {
        std::ofstream(opener) << "#!/bin/sh\necho \"$@\" > \"$OPENED\"\n";
        // The script needs the right to be executed, or the search through PATH would pass it by.
        fs::permissions(opener, fs::perms::owner_all);
    }

    // Answers the line that the script wrote, "refused" if ShellOpen declined, or an empty text if
    // nothing came in time. The record of the call before is removed first, since it would
    // otherwise be taken for the new one.
    std::string Open(const std::string& target) {
        fs::remove(native / "opened");
        if (!Platform::Get().ShellOpen(target.c_str()))
            return "refused";
        // The script runs in a process of its own, so its record may come later than the return of
        // ShellOpen. 500 rounds of 10000 microseconds allow it five seconds; a file that exists
        // but is still empty counts as not yet written.
        for (int waited = 0; waited < 500 && ReadNative("opened").empty(); ++waited)
            usleep(10000);
        return ReadNative("opened");
    }

    static inline const TemporaryFolder openers;
    const fs::path opener = openers.GetPath() / "xdg-open";
    const Environment path{"PATH", openers.GetPath().string() + ":" + getenv("PATH")};
    const Environment opened{"OPENED", native / "opened"};
};

TEST_F(ShellOpenTest, OpensDocumentsAndAddressesButRunsNothing) {
    const std::string here = native.string() + "/";
    // A shell would break this name at the space and the semicolon. It has to arrive as one
    // address in which the space is %20, no matter whether it was given as a path or as an
    // address.
    WriteNative("my house; ls.html", "");
    WriteNative("starter.desktop", "");
    const struct {
        // The line feed at the end of an expected text comes from echo. For a refused target Open
        // returns before it looks for a record.
        std::string target, opened;
    } cases[] = {
        {here + "my house; ls.html", "file://" + here + "my%20house;%20ls.html\n"},
        {"file://" + here + "my%20house;%20ls.html", "file://" + here + "my%20house;%20ls.html\n"},
        {native.string(), "file://" + native.string() + "\n"},
        {"https://example.org/a?b=$(ls)", "https://example.org/a?b=$(ls)\n"},
        {opener, "refused"},
        {"file://" + opener.string(), "refused"},
        {here + "starter.desktop", "refused"},
        {here + "missing.html", "refused"},
        {"javascript:alert(1)", "refused"},
        {"", "refused"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Open(c.target), c.opened) << c.target;
}
