/*
 * Runs the same tests on zip and QAR archives, which are opened like folders through the file that
 * contains them. One group changes archives and compares them with a map of expected contents, or
 * with the bytes of the file on disk. Another group forges or damages those bytes natively and
 * checks that opening, listing, copying and writing stay within the archive. Archives are shared
 * while somebody holds them, so a test has to let go of one before it can be read afresh or
 * deleted.
 */
#include "Storage/SafeSave.h"
#include "StorageFixture.h"
#include <map>

namespace PLOQ {
// What zip and QAR archives have in common, beside what all folders have.
class ArchiveTest : public StorageFixture, public testing::WithParamInterface<const char*> {
protected:
    // Must be declared before fileName, which is built from it: members are initialized in the
    // order of their declaration.
    const std::string extension = std::string(".") + GetParam();
    const String fileName = ("db" + extension).c_str();

    // All files with their contents, by path.
    static void Collect(Directory& from, const std::string& path, std::map<std::string, std::string>& files) {
        BasicSet<Descriptor> entries;
        from.Find("*", entries);
        for (const Descriptor& entry : entries) {
            // Paths are put together from the names as listed. Folders get no entry of their own,
            // so an empty folder leaves no trace in the map, and a folder that cannot be opened is
            // passed over.
            const std::string entryPath = path + entry.name.ToUTF8().Data();
            if (!entry.attributes.directory)
                files[entryPath] = ReadText(from, entry.name);
            else if (const RefPointer<Directory> child = from.OpenDirectory(entry.name))
                Collect(*child, entryPath + "/", files);
        }
    }
    // An archive that did not open gives an empty map instead of a crash, which the tests with
    // damaged files rely on.
    static std::map<std::string, std::string> Collect(const RefPointer<Directory>& from) {
        std::map<std::string, std::string> files;
        if (from)
            Collect(*from, "", files);
        return files;
    }
};
INSTANTIATE_TEST_SUITE_P(, ArchiveTest, testing::Values("zip", "qar"), [](const auto& info) { return info.param; });

TEST_P(ArchiveTest, KeepsEveryByteThroughManyChanges) {
    // The fixed seed repeats the same changes in every run, so the step printed with a failure can
    // be reached again.
    std::minstd_rand random(7);
    // The lowest bits of such a simple generator are its weakest, hence the shift. The largest
    // value is included: upTo(2) gives 0, 1 or 2.
    const auto upTo = [&](unsigned largest) { return static_cast<unsigned>(random() >> 8) % (largest + 1); };
    std::map<std::string, std::string> expected;
    RefPointer<Directory> archive = MakeArchive(fileName);
    for (int step = 0; step < 600; ++step) {
        // There are only 3 * 3 * 5 = 45 paths for 600 steps, so files are overwritten, cut and
        // deleted again and again.
        const std::string path = std::string(1, "abc"[upTo(2)]) + "/" + "xyz"[upTo(2)] + "/" + std::to_string(upTo(4));
        const String entry(path.c_str());
        // This creates an empty entry if the path is new. The branches that write no file must
        // therefore erase it again, or an empty file would be expected. After that the reference
        // is dead and may not be used.
        std::string& text = expected[path];
        // Noise hardly packs while a run of one letter packs very well, so the stored size jumps
        // up and down between changes.
        const std::string added = upTo(1) ? Noise(upTo(3000), step) : std::string(upTo(3000), 'x');
        switch (upTo(4)) {
        case 0:
        case 1: {
            text = added;
            ASSERT_TRUE(WriteText(*archive, entry, text)) << step;
            break;
        }
        case 2: { // in the middle and beyond, then cut or filled up
            const RefPointer<File> file = archive->OpenFile(entry, FileAccess::Writing, IfMissing::Create);
            // A place beyond the end would be refused, so it is at most the present size. With 10
            // bytes, place 8 and 5 added bytes the file grows to 13, and a size of 20 then appends
            // 7 zeros. The string below goes through the same steps.
            const unsigned place = upTo(static_cast<unsigned>(text.size())), size = upTo(5000);
            ASSERT_TRUE(file && file->WriteAt(place, added.size(), added.data()) && file->SetSize(size)) << step;
            text.replace(place, added.size(), added).resize(size);
            break;
        }
        case 3:
            EXPECT_EQ(archive->Delete(entry), archive->FileExists(entry)) << step;
            expected.erase(path);
            break;
        case 4:
            if (upTo(5) == 0) {
                // The first three characters are the folder, such as "a/x". It may be missing, so
                // the result says nothing. All expected files below it go too, and with them the
                // entry just created for this path.
                std::ignore = archive->Delete(entry.Substring(0, 3));
                std::erase_if(expected, [&](const auto& file) { return file.first.substr(0, 3) == path.substr(0, 3); });
            } else if (!archive->FileExists(entry)) {
                expected.erase(path);
            }
            break;
        }
        // True for steps 19, 39 and so on up to 599, so the last changes are checked as well. The
        // archive is released first, because opening it while it is held would return the same
        // object and not what is on the disk.
        if (step % 20 == 19) {
            archive = nullptr;
            archive = folder->OpenDirectory(fileName);
            ASSERT_TRUE(Collect(archive) == expected) << step;
        }
    }
}

TEST_P(ArchiveTest, IsFoundUnderBothItsNames) {
    // The archive is let go at the end of this statement, so the next line has to open it from the
    // file.
    ASSERT_TRUE(WriteText(*MakeArchive(fileName), "a", "text"));
    const RefPointer<Directory> archive = folder->OpenDirectory(("DB" + extension).c_str());
    ASSERT_TRUE(archive);
    EXPECT_EQ(folder->OpenDirectory(fileName).Get(), archive.Get());
    EXPECT_EQ(folder->OpenDirectory("Db").Get(), archive.Get());
    EXPECT_TRUE(folder->FileExists(fileName) && folder->Exists(fileName + "/a") && !folder->Delete(fileName));
    // While it is open, the archive is listed under both names, each time as a folder. In the copy
    // below nobody has opened it yet, and it is listed once, as a plain file.
    EXPECT_EQ(List(*folder, "*"), "db/ " + std::string(fileName.ToUTF8().Data()) + "/ ");

    // Copied as the file that it is, although somebody is inside.
    EXPECT_TRUE(folder->GetParent()->Copy(folder->GetName() + "/*", folder->GetParent(), folder->GetName() + "x"));
    const RefPointer<Directory> copy = folder->GetParent()->OpenDirectory(folder->GetName() + "x");
    EXPECT_EQ(List(*copy, "*"), std::string(fileName.ToUTF8().Data()) + " ");
    EXPECT_EQ(ReadText(*copy, "db/a"), "text");
    // The native call below removes only an empty folder, so the file has to go first.
    EXPECT_TRUE(copy->DeleteChild(fileName, ReadOnly::Keep));
    std::filesystem::remove(native.string() + "x");
}

TEST_P(ArchiveTest, LeavesAFolderOfItsNameAlone) {
    ASSERT_TRUE(WriteText(*MakeArchive(fileName), "a", "archive"));
    // Without the extension the name now means the real folder, whatever its case. The archive can
    // still be reached by its full file name.
    ASSERT_TRUE(folder->CreateChildDirectory("DB") && WriteText(*folder, "DB/a", "folder"));
    const RefPointer<Directory> archive = folder->OpenDirectory(fileName);
    EXPECT_EQ(ReadText(*folder, "DB/a") + ReadText(*archive, "a"), "folderarchive");
}

TEST_P(ArchiveTest, MakesNoFolderThatCouldNotBeFoundAgain) {
    ASSERT_TRUE(WriteText(*MakeArchive(fileName), "a", "text"));
    String deep = fileName;
    for (int i = 0; i < 300; ++i)
        deep += "/b";
    // Both ways of creating such a depth are tried, since the second runs only if the first has
    // failed as expected. The archive must remain usable afterwards.
    EXPECT_FALSE(folder->OpenDirectory(deep, IfMissing::Create) || WriteText(*folder, deep + "/c", "text"));
    EXPECT_EQ(ReadText(*folder, fileName + "/a"), "text");
}

TEST_P(ArchiveTest, KeepsTheOldFileOnAFullDisk) {
    const std::string old = Noise(50000), text = Noise(200000, 2);
    ASSERT_TRUE(WriteText(*MakeArchive(fileName), "a", old) && WriteText(*folder, "db/b", "text"));
    WriteNative("new", text);
    const std::string whole = ReadNative(fileName.ToUTF8().Data());
    // Holds until the end of the test, so everything that needs room is written above. The limit
    // lies between the 50000 bytes of old noise and the 200000 of new noise.
    FullDisk full(100000);
    String problem;
    EXPECT_FALSE(SaveFile(Path("db/a", folder), text.size(), text.data(), &problem));
    EXPECT_EQ(problem, "File too large");
    EXPECT_FALSE(folder->Copy("new", folder, "db/a", IfExists::Replace));
    // Comparing the whole file also catches remains of a failed attempt that the archive itself
    // would not show.
    EXPECT_TRUE(ReadNative(fileName.ToUTF8().Data()) == whole);
}

TEST_P(ArchiveTest, LiesInOtherArchives) {
    RefPointer<Directory> inner = MakeArchive(fileName);
    ASSERT_TRUE(WriteText(*inner, "a/b", "text"));
    inner = nullptr;
    // The outer archive is a zip for both parameters, so a zip and a QAR are each tried inside
    // one.
    ASSERT_TRUE(WriteText(*MakeArchive("outer.zip"), "c", "") && folder->Copy(fileName, folder, "outer/d/" + fileName));
    EXPECT_EQ(ReadText(*folder, "outer/d/db/a/b"), "text");
    EXPECT_TRUE(WriteText(*folder, "outer/d/db/a/b", "other"));
    // Reads through the full file names what was written through the short ones, so the change
    // must have passed through both archives.
    EXPECT_EQ(ReadText(*folder, "outer.zip/d/" + fileName + "/a/b"), "other");
}

TEST_P(ArchiveTest, OnlyReadsWhatIsProtected) {
    ASSERT_TRUE(WriteText(*MakeArchive(fileName), "a/b", "text"));
    std::filesystem::permissions(native / fileName.ToUTF8().Data(), std::filesystem::perms(0444));
    const RefPointer<Directory> archive = folder->OpenDirectory("db");
    ASSERT_TRUE(archive);
    EXPECT_EQ(ReadText(*archive, "a/b"), "text");
    // Changing, adding, deleting and creating a folder are tried in turn, and each has to fail for
    // the next to run.
    EXPECT_FALSE(WriteText(*archive, "a/b", "other") || WriteText(*archive, "c", "") || archive->Delete("a") ||
                 archive->OpenDirectory("d", IfMissing::Create));
    StorageAttributes attributes;
    EXPECT_TRUE(archive->GetAttributesAt("a/b", attributes) && !attributes.deletable);
    // What is taken out can be changed.
    EXPECT_TRUE(folder->Copy("db/a", folder, "copy") && WriteText(*folder, "copy/b", "other"));
}

TEST_P(ArchiveTest, HidesNamesThatLeadElsewhere) {
    // Written under harmless names of the same length, which are then overwritten.
    const struct {
        const char *harmless, *harmful;
    } cases[] = {{"~~", ".."}, {"~", "."}, {"~~~~~~~", "../evil"}, {"~~~~", "a\\.."}};
    for (const auto& c : cases) {
        // QAR keeps names in units of two bytes with the high byte first, so "~" is searched for
        // as a zero and a tilde. In a zip the plain bytes are found.
        const auto encode = [&](std::string name) {
            if (extension == ".qar") {
                std::string wide;
                for (char unit : name)
                    wide += {'\0', unit};
                return wide;
            }
            return name;
        };
        ASSERT_TRUE(WriteText(*MakeArchive(fileName), c.harmless, "text") && WriteText(*folder, "db/good", "good"));
        std::string bytes = ReadNative(fileName.ToUTF8().Data());
        const std::string from = encode(c.harmless), to = encode(c.harmful);
        // Each occurrence is replaced, because a zip repeats the name in front of the file and in
        // its directory. Equal lengths keep the sizes and offsets around it valid.
        for (std::size_t at = 0; (at = bytes.find(from, at)) != std::string::npos; at += from.size())
            bytes.replace(at, from.size(), to);
        WriteNative(fileName.ToUTF8().Data(), bytes);
        EXPECT_EQ(List(*folder, "db/*"), "good ");
        // A copy is where a name like ".." could lead out of its target, so only the harmless
        // neighbour may arrive there.
        EXPECT_TRUE(folder->Copy("db", folder, "out")) << c.harmful;
        EXPECT_EQ(List(*folder, "out/*"), "good ") << c.harmful;
        EXPECT_TRUE(WriteText(*folder, "db/new", "new") && ReadText(*folder, "db/good") == "good") << c.harmful;
        // Clears the folder for the next pair of names, which begins with a new archive.
        EXPECT_TRUE(folder->Delete("out") && folder->Delete(fileName)) << c.harmful;
    }
}

// A file with a hole takes no room on the disk, and must take none in memory.
TEST_P(ArchiveTest, RefusesAHugeDirectoryOfNothing) {
    // Writes a value in the byte order asked for: 1000 is 0x3E8, so four bytes with the lowest
    // first are E8 03 00 00.
    const auto number = [](std::uint64_t value, int size, bool isBig) {
        std::string bytes;
        for (int i = 0; i < size; ++i)
            bytes += static_cast<char>(value >> 8 * (isBig ? size - 1 - i : i));
        return bytes;
    };
    ASSERT_TRUE(MakeArchive(fileName));
    // The small hole has to be accepted. This shows that the large one is refused for its size and
    // not because the forged file is malformed.
    for (const std::uint32_t hole : {1000u, 1000000000u}) {
        // For a zip a new end record claims a directory as large as the hole. For QAR three sizes
        // are raised so that each reaches the new end of the file: with a hole of 1000, the one of
        // the header at 18 becomes the old size plus 982.
        std::string start = ReadNative(fileName.ToUTF8().Data()), end;
        if (extension == ".zip")
            end = "PK\5\6" + number(0, 8, false) + number(hole, 4, false) + number(0, 6, false);
        else
            // The file, the root and the tree, which is the last chunk, all end behind the hole.
            for (const std::size_t header : {0, 18, 84})
                start.replace(header + 4, 8, number(start.size() + hole - header, 8, true));
        WriteNative("hole", start);
        // Growing the file makes the hole without writing its bytes. The end is appended only
        // afterwards, so that it lies behind the hole.
        std::filesystem::resize_file(native / "hole", start.size() + hole);
        std::ofstream(native / "hole", std::ios::binary | std::ios::app) << end;
        EXPECT_EQ(folder->OpenDirectory("hole") != nullptr, hole == 1000) << hole;
    }
}

// Whatever is done to a damaged archive, it ends soon, within the archive, and without more memory than its size
// explains. Worth most with the address sanitizer.
TEST_P(ArchiveTest, SurvivesAnyDamage) {
    const std::string text(300, 'x');
    // A well packed file, a short one of noise and an empty one, in and beside a folder, give the
    // damage different structures to hit.
    ASSERT_TRUE(WriteText(*MakeArchive(fileName), "a/b", text) && WriteText(*folder, "db/a/c", Noise(20)) &&
                WriteText(*folder, "db/d", ""));
    const std::string whole = ReadNative(fileName.ToUTF8().Data());
    const RefPointer<Directory> memory = RootDirectory::Get()->OpenDirectory("memory/damage", IfMissing::Create);
    // A failed assertion leaves only this function, so the loops below still go on with the next
    // damage.
    const auto examine = [&](const std::string& damaged) {
        ASSERT_TRUE(WriteText(*memory, fileName, damaged));
        for (const auto& [path, contents] : Collect(memory->OpenDirectory(fileName)))
            EXPECT_LT(contents.size(), 0x10000 + 1032 * whole.size());
        // The results of these changes don't matter, since a damaged archive may refuse them. What
        // counts is that the calls return. The archive is released at the end of this block, or
        // the deletion below would fail.
        if (const RefPointer<Directory> archive = memory->OpenDirectory(fileName)) {
            WriteText(*archive, "a/b", "other");
            WriteText(*archive, "a/e", text);
            std::ignore = archive->Delete("a/c");
            std::ignore = archive->Delete("a", ReadOnly::Override);
            Collect(archive);
        }
        ASSERT_TRUE(memory->Delete(fileName));
        // Anything left here would have been written outside the archive.
        ASSERT_TRUE(memory->IsEmpty());
    };
    // Cuts the file at every length, beginning with nothing at all.
    for (std::size_t length = 0; length < whole.size(); ++length)
        examine(whole.substr(0, length));
    for (std::size_t place = 0; place < whole.size(); ++place)
        for (const int change : {0x01, 0x80, 0xFF}) {
            std::string damaged = whole;
            // A change that is not zero always alters the byte: 0x14 becomes 0x15, 0x94 or 0xEB.
            damaged[place] = static_cast<char>(damaged[place] ^ change);
            examine(damaged);
        }
    std::minstd_rand random(1);
    for (int i = 0; i < 2000; ++i) {
        std::string damaged = whole;
        // Up to four bytes change together, which reaches states that a single change cannot.
        // Fewer change if a place is hit twice or already has the value.
        for (int count = 0; count < 4; ++count)
            damaged[(random() >> 8) % whole.size()] = static_cast<char>("\0\x01\x14\x7F\xFF"[(random() >> 8) % 5]);
        examine(damaged);
    }
    EXPECT_EQ(List(*folder, "*"), std::string(fileName.ToUTF8().Data()) + " ");
}
}
