/*
 * Checks ZIP archives against the zip and unzip commands in both directions, and against archives
 * that are damaged or contradict themselves. For the latter, the tests write a small archive,
 * change bytes at offsets that follow from the ZIP layout, and open it again: a local header takes
 * 30 bytes and the name, a record in the directory at the end 46 and the name, the end record 22.
 * An archive that can't be understood must be refused or left untouched, so many checks compare
 * the whole file afterwards.
 */
#include "Storage/SafeSave.h"
#include "StorageFixture.h"
#include <cstdlib>

namespace PLOQ {
class ZipStorageTest : public StorageFixture {
protected:
    // In the test's folder; whether the command succeeded.
    bool Run(const std::string& command) const {
        // The parentheses send the output of all parts of a command to one file, which lies in the
        // test's folder and is overwritten by the next Run.
        return std::system(("cd '" + native.string() + "' && (" + command + ") >output 2>&1").c_str()) == 0;
    }
    // Other tools find the archive and everything in it whole.
    testing::AssertionResult IsWhole(const std::string& archive) const {
        // unzip -t unpacks everything and compares the checksums, zipinfo goes through the
        // records.
        if (Run("unzip -t " + archive) && Run("zipinfo " + archive))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << ReadNative("output");
    }
};

TEST_F(ZipStorageTest, ReadsWhatTheZipCommandWrites) {
    // One half shrinks to almost nothing and the other not at all, so both kinds of data pass
    // through the inflating code.
    const std::string text = std::string(100000, 'x') + Noise(100000);
    std::filesystem::create_directories(native / "tree/Häuschen");
    WriteNative("tree/large", text);
    WriteNative("tree/Häuschen/empty", "");
    WriteNative("tree/Häuschen/gate", "gate");
    std::filesystem::permissions(native / "tree/Häuschen/gate", std::filesystem::perms(0555));
    const struct {
        const char *name, *command;
    } cases[] = {
        {"deflated", "zip -r a.zip tree"},
        {"stored", "zip -0r a.zip tree"},
        {"written in one go, with the sizes behind the contents", "zip -r - tree | cat > a.zip"},
        {"with a comment", "zip -r a.zip tree && (echo PK; echo house) | zip -z a.zip"},
        {"without folders of their own", "zip -rD a.zip tree"},
    };
    // The cases differ in where the reader finds things: a pipe can't be rewound to fill in the
    // sizes, a comment with "PK" in it lies behind the end record, and without entries for folders
    // these follow only from the names of the files.
    for (const auto& c : cases) {
        ASSERT_TRUE(Run(c.command)) << ReadNative("output");
        const RefPointer<Directory> archive = folder->OpenDirectory("a.zip");
        ASSERT_TRUE(archive) << c.name;
        EXPECT_TRUE(ReadText(*archive, "tree/large") == text) << c.name;
        EXPECT_EQ(ReadText(*archive, u"tree/Häuschen/empty"), "") << c.name;
        EXPECT_EQ(ReadText(*archive, u"tree/häuschen/GATE"), "gate") << c.name;
        EXPECT_EQ(List(*archive, "tree/*"), "Häuschen/ large ") << c.name;
        StorageAttributes attributes;
        EXPECT_TRUE(archive->GetAttributesAt(u"tree/Häuschen/gate", attributes));
        EXPECT_EQ(attributes, (StorageAttributes{.readable = true, .executable = true})) << c.name;
        // The gate is read-only in the archive as well, so replacing it takes the Override.
        EXPECT_TRUE(folder->Copy("tree", archive, "tree", IfExists::Replace, ReadOnly::Override)) << c.name;
        // And changes it without harm to the rest.
        EXPECT_TRUE(archive->Delete(u"tree/Häuschen/empty") && WriteText(*archive, "tree/large", "small")) << c.name;
        EXPECT_TRUE(IsWhole("a.zip")) << c.name;
        // zip would add to an archive that is already there instead of writing a new one.
        std::filesystem::remove(native / "a.zip");
    }
    // The file "output" exists from the Runs before. Its removal leaves an archive without any
    // entry.
    ASSERT_TRUE(Run("zip a.zip output && zip -d a.zip output"));
    ASSERT_TRUE(folder->OpenDirectory("a"));
    EXPECT_TRUE(folder->OpenDirectory("a")->IsEmpty());
}

TEST_F(ZipStorageTest, WritesWhatOthersRead) {
    const std::string noise = Noise(1000), words(1000, 'x');
    WriteNative("house.qbf", "");
    EXPECT_TRUE(folder->OpenDirectory("house.qbf")->IsEmpty());
    EXPECT_EQ(ReadNative("house.qbf"), "") << "changed by a mere look";
    ASSERT_TRUE(WriteText(*folder, "house.qbf/a.xml", ""));
    // A local header of 30 + 5 bytes for the name, a record of 46 + 5 and the end record; the file
    // itself is empty.
    EXPECT_EQ(ReadNative("house.qbf").size(), 35u + 51u + 22u);
    ASSERT_TRUE(WriteText(*folder, "house.qbf/a.xml", words) && WriteText(*folder, u"house.qbf/Häuschen/b", noise));
    EXPECT_TRUE(IsWhole("house.qbf"));
    EXPECT_TRUE(Run("LC_ALL=C.UTF-8 unzip house.qbf"));
    EXPECT_EQ(ReadNative("a.xml"), words);
    EXPECT_TRUE(ReadNative("Häuschen/b") == noise);
    // The noise alone takes 1000 bytes, so another 1000 for the words would not fit.
    EXPECT_LT(ReadNative("house.qbf").size(), 1500u) << "the words are not deflated";
}

TEST_F(ZipStorageTest, TouchesNothingWhereTheArchiveLies) {
    // Both files hold the same text, so that their checksums agree when the record of a is pointed
    // at b.
    ASSERT_TRUE(WriteText(*MakeArchive("whole.zip"), "a", "aaaa") && WriteText(*folder, "whole/b", "aaaa"));
    const std::string whole = ReadNative("whole.zip");
    // a: local header at 0, record at 70; b: 35 and 117.
    const struct {
        const char* name;
        std::vector<std::pair<std::size_t, char>> changes;
        const char* reads;
    } cases[] = {
        {"a is said to reach into b", {{18, 6}, {22, 6}, {70 + 20, 6}, {70 + 24, 6}}, "(none)"},
        {"both lie at one place", {{70 + 42, 35}}, "aaaa"},
        {"stored in fewer bytes than it has", {{22, 5}, {70 + 24, 5}}, "(none)"},
        {"four bytes that become gigabytes", {{8, 8}, {25, 127}, {70 + 10, 8}, {70 + 27, 127}}, "(none)"},
        {"encrypted", {{6, 1}, {70 + 8, 1}}, "(none)"},
        {"packed in an unknown way", {{8, 12}, {70 + 10, 12}}, "(none)"},
        {"the header says something else", {{14, 0}}, "(none)"},
        {"beyond the end", {{70 + 45, 1}}, "(none)"},
    };
    // In the first case a would end at 31 + 6 = 37, but b begins at 35. In the fourth, 127 as the
    // highest byte of the size claims 127 * 2^24 + 4 bytes, about 2 GB. The last puts the header
    // at 2^24 and more, in a file of 186 bytes. Where the header says something else, only the
    // local checksum changes, and the record contradicts it.
    for (const auto& c : cases) {
        std::string bytes = whole;
        for (const auto& [place, value] : c.changes)
            bytes[place] = value;
        WriteNative("liar.zip", bytes);
        EXPECT_EQ(ReadText(*folder, "liar/a"), c.reads) << c.name;
        const RefPointer<File> file = folder->OpenFile("liar/a", FileAccess::Writing);
        // Opening and writing may still succeed, since the contents can wait in memory; by the
        // Flush at the latest it has to fail. The second case can be read, but a write would hit b
        // as well.
        EXPECT_FALSE(file && file->Write(5, "other") && file->Flush()) << c.name;
        EXPECT_TRUE(ReadNative("liar.zip") == bytes) << c.name;
    }
}

TEST_F(ZipStorageTest, SeesTheFirstOfEqualNames) {
    // The tilde keeps the names apart while the archive is written. Turned into an H, in the local
    // header and in the record, it gives a second name that differs only in case.
    ASSERT_TRUE(WriteText(*MakeArchive("a.zip"), "house", "first") && WriteText(*folder, "a/~ouse", "second"));
    std::string bytes = ReadNative("a.zip");
    std::replace(bytes.begin(), bytes.end(), '~', 'H');
    WriteNative("a.zip", bytes);
    EXPECT_EQ(List(*folder, "a/*"), "house ");
    EXPECT_EQ(ReadText(*folder, "a/HOUSE"), "first");
    // The longer text doesn't fit where "first" was, so it has to go elsewhere without running
    // over the second file.
    EXPECT_TRUE(WriteText(*folder, "a/house", "a longer text") && folder->Delete("a/house"));
    EXPECT_EQ(ReadText(*folder, "a/house"), "second") << "the other one came to no harm";
}

TEST_F(ZipStorageTest, WritesBackWhenTheLastOneCloses) {
    ASSERT_TRUE(WriteText(*MakeArchive("a.zip"), "a", "text"));
    // Each of the two has to allow the other's access, or the second could not be opened.
    FileAccess beside{.read = true, .shareRead = true, .shareWrite = true};
    RefPointer<File> reader = folder->OpenFile("a/a", beside);
    beside.write = true;
    ASSERT_TRUE(folder->OpenFile("a/a", beside)->Write(5, "other"));
    char text[6] = {};
    EXPECT_TRUE(reader->Read(5, text));
    EXPECT_STREQ(text, "other");
    // The writer was gone before, but the reader still held the file, so this is the last one to
    // close.
    reader = nullptr;
    EXPECT_EQ(ReadText(*folder, "a/a"), "other");
}

TEST_F(ZipStorageTest, ReadsNothingThatIsDamaged) {
    const std::string noise = Noise(1000), words = "house " + std::string(1000, 'x');
    ASSERT_TRUE(WriteText(*MakeArchive("a.zip"), "a", noise) && WriteText(*folder, "a/b", words));
    const std::string whole = ReadNative("a.zip");
    // The noise can't be compressed and is stored as it is, so b begins after 31 + 1000 bytes.
    const std::size_t b = 31 + noise.size(), records = whole.find("PK\1\2"), secondRecord = records + 47;
    std::string bytes = whole;
    bytes[500] ^= 1;
    // The damaged data still unpacks, to a text of the same length, so only the checksum gives it
    // away.
    bytes[b + 31 + 2] ^= 4; // becomes another letter
    WriteNative("a.zip", bytes);
    EXPECT_EQ(ReadText(*folder, "a/a") + ReadText(*folder, "a/b"), "(none)(none)");
    EXPECT_FALSE(folder->OpenFile("a/a", FileAccess::Writing) || folder->OpenFile("a/b", FileAccess::Writing));
    {
        // In pieces, it shows with the last one.
        const RefPointer<File> file = folder->OpenFile("a/a", FileAccess::Reading);
        char piece[600];
        // The damage is at 500 - 31 = 469, within this piece, but the checksum can only be
        // compared after the last byte.
        EXPECT_TRUE(file->Read(600, piece));
        EXPECT_FALSE(file->Read(400, piece));
    }
    // Some tools leave the checksum out.
    for (const std::size_t place : {std::size_t(14), b + 14, records + 16, secondRecord + 16})
        bytes.replace(place, 4, 4, '\0');
    WriteNative("a.zip", bytes);
    EXPECT_EQ(ReadText(*folder, "a/a").size(), noise.size());
    EXPECT_EQ(ReadText(*folder, "a/b").size(), words.size());

    // Nobody could tell what else was in there.
    bytes = whole;
    bytes[secondRecord] = 'p';
    WriteNative("a.zip", bytes);
    EXPECT_FALSE(folder->OpenDirectory("a"));
}

TEST_F(ZipStorageTest, WritesToAFileThatWasDeflatedToNothing) {
    // These two bytes are a complete deflate stream for an empty text. They are stored as they are
    // and then declared deflated, with a size of 0.
    ASSERT_TRUE(WriteText(*MakeArchive("a.zip"), "a", std::string("\3\0", 2)));
    std::string bytes = ReadNative("a.zip");
    // The method is at 8 in the local header and at 10 in the record, which begins at 30 + 1 + 2 =
    // 33. Checksum and size follow it at the same distances in both.
    for (const int method : {8, 33 + 10}) {
        bytes[method] = ZipFileHeader::Deflated;
        bytes.replace(method + 6, 4, 4, '\0'); // the checksum
        bytes[method + 14] = 0;                // the size
    }
    WriteNative("a.zip", bytes);
    EXPECT_EQ(ReadText(*folder, "a/a"), "");
    EXPECT_TRUE(WriteText(*folder, "a/a", "text"));
    EXPECT_EQ(ReadText(*folder, "a/a"), "text");
}

// An archive whose only record is there so many times, each with another number for the first three letters of its
// name.
static std::string Repeat(const std::string& archive, int count) {
    // Counts on an end record without a comment.
    const std::size_t end = archive.size() - 22, start = archive.find("PK\1\2");
    std::string records;
    for (int i = 0; i < count; ++i) {
        std::string record = archive.substr(start, end - start);
        // The lowest digit comes first: 65 gives "110". With 64 characters from '0' to 'o', three
        // digits suffice for 262,144 records.
        for (int digit = 0, rest = i; digit < 3; ++digit, rest /= 64)
            record[46 + digit] = static_cast<char>('0' + rest % 64);
        records += record;
    }
    std::string many = archive.substr(0, start) + records + archive.substr(end);
    // The length of the records, at 12 of the 22 bytes in the end record, lowest byte first. The
    // number of records stays as it was, as does their start.
    for (int i = 0; i < 4; ++i)
        many[many.size() - 10 + i] = static_cast<char>(records.size() >> 8 * i);
    return many;
}

TEST_F(ZipStorageTest, RefusesMoreThanItCanCount) {
    ASSERT_TRUE(WriteText(*MakeArchive("a.zip"), "~~~", "text"));
    // The end record counts entries in 16 bits, so 65,535 is the most it can say: such an archive
    // can be read, but takes no further file.
    const std::string one = ReadNative("a.zip"), full = Repeat(one, 65535);
    WriteNative("a.zip", full);
    const RefPointer<Directory> archive = folder->OpenDirectory("a");
    ASSERT_TRUE(archive);
    EXPECT_EQ(ReadText(*archive, "000"), "text");
    EXPECT_FALSE(WriteText(*archive, "new", "text"));
    EXPECT_TRUE(ReadNative("a.zip") == full);
    WriteNative("b.zip", Repeat(one, 65536));
    EXPECT_FALSE(folder->OpenDirectory("b"));

    // All these folders would have to be made, although the archive has entries for none of them.
    String deep("~~~/");
    // Each name needs 251 folders above its file, and the changed letters at the front give the
    // records different ones, so 400 records ask for more than 65,535 folders.
    for (int i = 0; i < 250; ++i)
        deep += "a/";
    ASSERT_TRUE(WriteText(*MakeArchive("c.zip"), deep + "x", ""));
    WriteNative("c.zip", Repeat(ReadNative("c.zip"), 400));
    EXPECT_FALSE(folder->OpenDirectory("c"));
}
}
