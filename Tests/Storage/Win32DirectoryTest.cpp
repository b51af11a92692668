/*
 * Checks how folders on disk deal with what the file system beneath allows: names that differ only
 * in letter case, names that are not valid UTF-8, links, pipes, and changes made by others. Each
 * test prepares the native folder with system calls or the standard library, acts through the
 * `folder` of the fixture, and often checks the result natively again. Held pointers matter in
 * several tests, since a directory or file that is open blocks some operations until it is let go.
 */
#include "Storage/PackQar.h"
#include "Storage/StandardDirectories.h"
#include "StorageFixture.h"
#include <sys/stat.h>
#include <unistd.h>

namespace PLOQ {
// What is special about files on disk; the rest is in DirectoryTest.
class Win32DirectoryTest : public StorageFixture {};

TEST_F(Win32DirectoryTest, FindsTheExactNameFirst) {
    WriteNative("house.xml", "small");
    WriteNative("House.xml", "large");
    std::filesystem::create_directories(native / "a");
    std::filesystem::create_directories(native / "A/b");
    EXPECT_EQ(ReadText(*folder, "house.xml") + ReadText(*folder, "House.xml"), "smalllarge");
    const RefPointer<Directory> held = folder->OpenDirectory("a");
    EXPECT_TRUE(held->IsEmpty());
    // The folder a, which is already open, would match "A" without regard to case, but has no b.
    // The exact name has to win over what is at hand.
    EXPECT_TRUE(folder->Exists("A/b")) << "although a is held";
    const RefPointer<Directory> other = folder->OpenDirectory("A");
    EXPECT_EQ(folder->OpenDirectory("A").Get(), other.Get());
    EXPECT_FALSE(folder->Delete("A"));
    // Only one of the two would arrive.
    EXPECT_FALSE(folder->GetParent()->Copy(folder->GetName(), folder->OpenDirectory("a"), "copy"));
}

TEST_F(Win32DirectoryTest, SeesWhatOthersChange) {
    for (int i = 0; i < 50; ++i) {
        const std::string name = "File" + std::to_string(i);
        const String other = ("FILE" + std::to_string(i)).c_str();
        ASSERT_FALSE(folder->Exists(other)) << i;
        // The name was looked up just before, so an answer remembered from then would be wrong
        // now. The other letter case means that a plain look at the exact name isn't enough.
        WriteNative(name, "text");
        ASSERT_TRUE(folder->FileExists(other)) << i;
        std::filesystem::remove(native / name);
    }
}

TEST_F(Win32DirectoryTest, ListsOnlyWhatHasAName) {
    std::filesystem::create_directories(native / "names");
    WriteNative("names/Häuschen", "");
    WriteNative("names/.hidden", "");
    EXPECT_TRUE(folder->Copy("names", folder, "copy"));
    // The byte FF never occurs in UTF-8, but Linux allows it in a name. The list leaves such a
    // file out, while a copy has to fail, as it would silently lack a file.
    WriteNative("names/b\xFF", "");
    EXPECT_EQ(List(*folder, "names/*"), ".hidden Häuschen ");
    EXPECT_FALSE(folder->Copy("names", folder, "incomplete"));
    StorageAttributes attributes;
    EXPECT_TRUE(folder->GetAttributesAt("names/.hidden", attributes) && attributes.hidden);
    EXPECT_TRUE(folder->FileExists(u"names/HÄUSCHEN"));
}

TEST_F(Win32DirectoryTest, OpensNothingButFiles) {
    std::filesystem::create_directories(native / "folder");
    ASSERT_EQ(mkfifo((native / "pipe").c_str(), 0600), 0);
    // Opening a pipe the plain way waits for somebody at its other end, so a mistake here can also
    // show as a test that hangs.
    EXPECT_FALSE(folder->OpenFile("folder", FileAccess::Reading) || folder->OpenFile("pipe", FileAccess::Reading) ||
                 folder->OpenFile("pipe", FileAccess::Writing) || folder->OpenFile("..", FileAccess::Reading));
    EXPECT_FALSE(folder->Delete("folder//")) << "that is a name too few, not the folder";
}

TEST_F(Win32DirectoryTest, DeletesALinkButNotItsTarget) {
    std::filesystem::create_directories(native / "outside");
    WriteNative("outside/file", "text");
    std::filesystem::create_directories(native / "tree");
    std::filesystem::create_directory_symlink(native / "outside", native / "tree/link");
    // The link can be entered like a folder, so a deletion that goes through everything below the
    // tree could empty the folder outside.
    EXPECT_EQ(ReadText(*folder, "tree/link/file"), "text");
    EXPECT_TRUE(folder->Delete("tree", ReadOnly::Override));
    EXPECT_EQ(List(*folder, "*"), "outside/ ");
    EXPECT_EQ(ReadNative("outside/file"), "text");
}

TEST_F(Win32DirectoryTest, NativeNamesLeadUpFromWhereALinkLeads) {
    std::filesystem::create_directories(native / "far/away");
    std::filesystem::create_directory_symlink(native / "far/away", native / "link");
    WriteNative("far/house", "far");
    WriteNative("house", "near");
    // The system follows the link first, so ".." leads from far/away to far. Shortening the text
    // to "house" beforehand would find the near one.
    const Path path = OpenNativePath((native / "link/../house").c_str());
    ASSERT_FALSE(path.IsEmpty());
    EXPECT_EQ(ReadText(*path.GetDirectory(), path.GetText()), "far");
}

TEST_F(Win32DirectoryTest, RenamesWithoutCopying) {
    std::filesystem::create_directories(native / "a/b");
    std::filesystem::create_directories(native / "c");
    WriteNative("a/b/file", "text");
    struct stat before, after;
    ASSERT_EQ(stat((native / "a/b/file").c_str(), &before), 0);
    RefPointer<Directory> held = folder->OpenDirectory("a/b");
    EXPECT_FALSE(folder->RenameChild("a", "x")) << "somebody is in there";
    // The rename works only once nobody holds a folder inside.
    held = nullptr;
    EXPECT_TRUE(folder->MoveChild("a", *folder->OpenDirectory("c"), "A", IfExists::Fail, ReadOnly::Keep));
    ASSERT_EQ(stat((native / "c/A/b/file").c_str(), &after), 0);
    // The same inode shows that the tree was moved as it is; copied files would have new ones.
    EXPECT_EQ(before.st_ino, after.st_ino);
    // Onto itself, under another letter case and through a second name.
    EXPECT_TRUE(folder->RenameChild("c", "C"));
    std::filesystem::create_hard_link(native / "C/A/b/file", native / "link");
    // Both names belong to one file, for which a POSIX rename does nothing and reports success.
    // Emptying the target to copy into it would destroy the source as well.
    EXPECT_TRUE(folder->MoveChild("link", *folder->OpenDirectory("C/A/b"), "file", IfExists::Replace, ReadOnly::Keep));
    EXPECT_EQ(ReadNative("C/A/b/file"), "text");
}

TEST_F(Win32DirectoryTest, CopiesNoFileAsAFolder) {
    WriteNative("file", "text");
    // The file can't be opened a second time, which must not lead Copy to treat it as a folder and
    // leave an empty "copy" behind.
    const RefPointer<File> alone = folder->OpenFile("file", FileAccess::Alone);
    EXPECT_FALSE(folder->Copy("file", folder, "copy"));
    EXPECT_EQ(List(*folder, "*"), "file ");
}

// It could be taken for an empty one, and be deleted after it was copied.
TEST_F(Win32DirectoryTest, CopiesNoFolderThatItCanNotRead) {
    ASSERT_TRUE(WriteText(*folder, "a/file", "text"));
    // This and the folder have to be open before the limit is set, as nothing can be opened after
    // it.
    const RefPointer<File> archive = folder->OpenFile("a.qar", FileAccess::Writing, IfMissing::Create);
    const RefPointer<Directory> a = folder->OpenDirectory("a");
    rlimit old;
    getrlimit(RLIMIT_NOFILE, &old);
    // dup returns the lowest free number. If that is 7, then 0 to 6 are taken, and a limit of 7
    // leaves none to open.
    const int next = dup(0);
    close(next);
    const rlimit noMoreFiles{static_cast<rlim_t>(next), old.rlim_max};
    setrlimit(RLIMIT_NOFILE, &noMoreFiles);
    EXPECT_FALSE(folder->Copy("a", folder, "copy") || PackQar(a.Get(), *archive));
    // Has to be reached even if the check fails, hence no ASSERT above: the limit holds for the
    // whole process.
    setrlimit(RLIMIT_NOFILE, &old);
}

TEST_F(Win32DirectoryTest, KeepsTimesThatAreUnknown) {
    WriteNative("file", "text");
    const RefPointer<File> file = folder->OpenFile("file", FileAccess::Writing);
    const StorageAttributes attributes = file->GetAttributesLocked();
    const FileTimes times = file->GetTimesLocked();
    // In steps of 100 ns since 1601: 12,591,158,400 seconds, less the 11,644,473,600 up to 1970,
    // are the 946,684,800 expected below.
    const std::uint64_t newYear2000 = 125911584000000000;
    EXPECT_GT(times.lastWrite, newYear2000);
    // A time of zero means unknown and leaves the one on disk alone.
    EXPECT_TRUE(file->SetInfoLocked(attributes, {}));
    EXPECT_EQ(file->GetTimesLocked(), times);
    EXPECT_TRUE(file->SetInfoLocked(attributes, {0, 0, newYear2000}));
    struct stat entry;
    ASSERT_EQ(stat((native / "file").c_str(), &entry), 0);
    EXPECT_EQ(entry.st_mtime, 946684800);
    EXPECT_EQ(file->GetTimesLocked().lastWrite, newYear2000);
}
}
