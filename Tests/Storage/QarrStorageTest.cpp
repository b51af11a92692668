/*
 * Checks the QAR format byte by byte, both through PackQar, which turns a folder into an archive,
 * and through the directories that open an archive as a folder. The tests for reading take the 189
 * bytes of GetSmallArchive, change them at fixed offsets, write them to the native folder and open
 * the result by its name without the extension. The offsets follow from the layout: 18 bytes of
 * file header, then entries with headers of 20 bytes, and the contents of the tree from 127 on.
 * Whoever changes the sample has to move them along.
 */
#include "Storage/PackQar.h"
#include "StorageFixture.h"

namespace PLOQ {
class QarrStorageTest : public StorageFixture {
protected:
    std::string Pack(const String& from, String* problem = nullptr) {
        const RefPointer<File> file = folder->OpenFile("packed.qar", FileAccess::Writing, IfMissing::Create, 0);
        // The file is still open while it is read back, so PackQar must have written everything by
        // the time it returns.
        return PackQar(folder->OpenDirectory(from).Get(), *file, problem) ? ReadNative("packed.qar") : "(none)";
    }
    static std::string FromHex(const std::string& text) {
        std::string bytes;
        int digits = 0, value = 0;
        for (const char digit : text)
            if (std::isxdigit(digit)) {
                // Two digits make a byte, whatever stands between them: 5, then 1 gives 5 * 16 + 1
                // = 0x51, the Q. Letters have to be lower case, as only 'a' to 'f' come out as 10
                // to 15.
                value = value * 16 + (std::isdigit(digit) ? digit - '0' : digit - 'a' + 10);
                if (++digits % 2 == 0)
                    bytes += static_cast<char>(std::exchange(value, 0));
            }
        return bytes;
    }
    // An archive with the file "a" that holds "xyz".
    static std::string GetSmallArchive() {
        // Each size includes its header of 20 bytes: 0x17 = 20 + 3 for a, 0x2b = 20 + 0x17 for the
        // contents around it, 0x52 = 20 + 62 for the tree. The root has 0xab = 0xbd - 18.
        return FromHex("51415252 00000000000000bd 0001 00000000"      // file: "QARR", size, version
                       "0001 0001 00000000000000ab 00000000 00000000" // root
                       "0001 0002 000000000000001a 00000001 00000000" //   archive header
                       "0001 00000000"                                //     version, flags
                       "0001 0003 000000000000002b 00000000 00000000" //   contents
                       "0001 0004 0000000000000017 00000001 00000000" //     of a
                       "78797a"                                       //
                       "0001 0005 0000000000000052 00000001 00000000" //   tree
                       "0001 00000000 0000 0000000000000014 00000001" //     the top: attributes, name, size, 1 entry
                       "0002 00000007 00610000 0000000000000017"      //     a
                       "0000000000000000 0000000000000000 0000000000000000"); //   its times
    }
};

TEST_F(QarrStorageTest, KeepsTheFormat) {
    std::filesystem::create_directories(native / "tree");
    const std::string empty = Pack("tree");
    // The 189 bytes of the small archive, less 23 for the contents of a and 42 for its entry in
    // the tree.
    EXPECT_EQ(empty.size(), 124u);
    WriteNative("tree/a", "xyz");
    // The expected times are zero although the file on disk has real ones: packing must not depend
    // on when the file was written.
    EXPECT_EQ(Pack("tree"), GetSmallArchive());
    // The other way: made empty, then filled.
    ASSERT_TRUE(MakeArchive("made.qar"));
    EXPECT_EQ(ReadNative("made.qar"), empty);
    ASSERT_TRUE(WriteText(*folder, "made/a", "xyz"));
    EXPECT_EQ(ReadNative("made.qar"), GetSmallArchive());
}

TEST_F(QarrStorageTest, ReadsALittleEndianTreeAndKeepsIt) {
    std::string bytes = GetSmallArchive();
    const std::size_t flags = 18 + 20 + 20 + 2, tree = bytes.size() - 62;
    // The last byte of the flags. It makes only the tree little-endian; the headers before it stay
    // as they are.
    bytes[flags + 3] = 1;
    std::size_t at = tree;
    // The widths of the fields: 20 bytes for the top and 42 for a, together the 62 up to the end.
    // The name is turned in units of two bytes, the letter and the zero behind it.
    for (const int size : {2, 4, 2, 8, 4, 2, 4, 2, 2, 8, 8, 8, 8}) {
        std::reverse(bytes.begin() + at, bytes.begin() + at + size);
        at += size;
    }
    WriteNative("little.qar", bytes);
    EXPECT_EQ(ReadText(*folder, "little/a"), "xyz");
    EXPECT_TRUE(WriteText(*folder, "little/a", "xyz"));
    EXPECT_TRUE(ReadNative("little.qar") == bytes);
    EXPECT_TRUE(WriteText(*folder, "little/b", "other"));
    EXPECT_EQ(ReadText(*folder, "little/a") + ReadText(*folder, "little/b"), "xyzother");
}

TEST_F(QarrStorageTest, OpensWhateverSizeAFolderClaims) {
    std::string bytes = GetSmallArchive();
    bytes[bytes.size() - 62 + 8 + 5] = 1; // the top: 65,556 bytes
    WriteNative("shrunk.qar", bytes);
    EXPECT_EQ(ReadText(*folder, "shrunk/a"), "xyz");
}

TEST_F(QarrStorageTest, RefusesWhatCanNotBe) {
    const struct {
        const char* name;
        std::size_t place;
        char value;
    } cases[] = {
        {"another magic", 0, 'q'},
        {"a size that is off by one", 11, char(0xBE)},
        {"a later version", 13, 2},
        {"an archive header that is too long", 18 + 20 + 11, 0x1B},
        {"a later archive version", 18 + 20 + 20 + 1, 2},
        {"a tree that begins with a file", 127 + 1, 2},
        {"an entry smaller than its header", 127 + 35, 0x13},
        {"an entry larger than the archive", 127 + 32, 1},
        {"more entries than there are", 127 + 19, 2},
    };
    WriteNative("whole.qar", GetSmallArchive());
    // The untouched archive opens, so a refusal below comes from the one byte that was changed.
    EXPECT_TRUE(folder->OpenDirectory("whole"));
    for (const auto& c : cases) {
        std::string bytes = GetSmallArchive();
        bytes[c.place] = c.value;
        WriteNative("damaged.qar", bytes);
        EXPECT_FALSE(folder->OpenDirectory("damaged")) << c.name;
    }
}

// Every level costs an archive 20 bytes, but would cost us a call.
TEST_F(QarrStorageTest, RefusesEndlessFolders) {
    std::string bytes = GetSmallArchive();
    // Starts behind the type of a folder and ends with the type of the next one, so that copies
    // can be strung together after the first 0001.
    const std::string folderRecord = FromHex("00000000 0000 0000000000000014 00000001 0001");
    std::string tree = FromHex("0001");
    for (int i = 0; i < 100000; ++i)
        tree += folderRecord;
    const RefPointer<File> file = folder->OpenFile("deep.qar", FileAccess::Writing, IfMissing::Create);
    const auto writeSize = [&](std::size_t at, std::size_t size) {
        for (int i = 0; i < 8; ++i)
            bytes[at + 7 - i] = static_cast<char>(size >> 8 * i);
    };
    bytes.replace(127, std::string::npos, tree);
    // The sizes of the file, the root and the tree are made to fit, or the archive could be
    // refused for them instead of its depth.
    writeSize(4, bytes.size());
    writeSize(18 + 4, bytes.size() - 18);
    writeSize(107 + 4, bytes.size() - 107);
    ASSERT_TRUE(file->Write(bytes.size(), bytes.data()));
    EXPECT_FALSE(folder->OpenDirectory("deep"));
}

TEST_F(QarrStorageTest, SaysWhatCanNotBePacked) {
    std::filesystem::create_directories(native / "tree/b");
    WriteNative("tree/b/house", "");
    const RefPointer<File> alone = folder->OpenFile("tree/b/house", FileAccess::Alone);
    String problem;
    EXPECT_EQ(Pack("tree", &problem), "(none)");
    EXPECT_EQ(problem, folder->GetPath() + "/tree/b/house");
    WriteNative("tree/b/House", "");
    EXPECT_EQ(Pack("tree", &problem), "(none)");
    // Now two names differ only in letter case. The folder is named, although house is still held
    // open, so the clash has to be noticed before that file is the problem.
    EXPECT_EQ(problem, folder->GetPath() + "/tree/b/");
}
}
