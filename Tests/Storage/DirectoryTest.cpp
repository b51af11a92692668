/*
 * Holds disk, memory, zip and QAR to one contract for files and folders, by running each
 * EveryProtocol test on a tree of every kind. The other tests cover the wildcard matcher, paths,
 * the root with its protocols, and Stream, which reads and writes within a fixed block. Nearly
 * everything starts from a Directory that opens files and further folders. Who still holds such an
 * object decides what can be opened, deleted or moved, so the tests release their pointers at
 * chosen moments.
 */
#include "Storage/SafeSave.h"
#include "Storage/Stream.h"
#include "Storage/WrapArgs.h"
#include "StorageFixture.h"
#include <thread>

namespace PLOQ {
TEST(MatchWildcard, TiesTheEndsAndFindsTheRest) {
    // The parts before the first and after the last star may not share characters: "ab*ba" needs
    // at least four, so it fits "abba" but not "aba". The parts between must follow in order, and
    // a question mark stands only for itself.
    const struct {
        const char *name, *pattern;
        bool matches;
    } cases[] = {
        {"Model.XML", "*.xml", true},
        {"a", "", false},
        {"", "", true},
        {"", "*", true},
        {"abc", "a*", true},
        {"abc", "?bc", false},
        {"a.xml.xml", "*.xml", true},
        {"aba", "ab*ba", false},
        {"abba", "ab*ba", true},
        {"one two three", "*t*t*e", true},
        {"one two three", "*three*two*", false},
        {"house.qbf", "house", false},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MatchWildcard(c.name, c.pattern), c.matches) << c.name << " and " << c.pattern;
}

// The same is expected of every place where files can lie.
class EveryProtocol : public StorageFixture, public testing::WithParamInterface<const char*> {
protected:
    // The disk tree and both archives lie in the folder of the fixture, whereas the memory tree
    // hangs below the root, outside that folder.
    EveryProtocol() {
        const std::string kind = GetParam();
        if (kind == "disk")
            tree = folder->OpenDirectory("tree", IfMissing::Create);
        else if (kind == "memory")
            tree = RootDirectory::Get()->OpenDirectory("memory/tree", IfMissing::Create);
        else
            tree = MakeArchive(("tree." + kind).c_str());
    }
    ~EveryProtocol() override {
        // A folder that is held cannot be deleted, so this pointer goes first. The memory tree
        // would otherwise still be there for the next test. For the other kinds there is nothing
        // to delete, hence the ignored result.
        tree = nullptr;
        if (const RefPointer<Directory> memory = RootDirectory::Get()->OpenDirectory("memory"))
            std::ignore = memory->Delete("tree");
    }

    RefPointer<Directory> tree;
};
INSTANTIATE_TEST_SUITE_P(, EveryProtocol, testing::Values("disk", "memory", "zip", "qar"),
                         [](const auto& info) { return info.param; });

TEST_P(EveryProtocol, ReadsAndWritesAtAPosition) {
    // The folder "house" doesn't exist yet and is created on the way.
    const RefPointer<File> file = tree->OpenFile("house/notes.txt", FileAccess::Writing, IfMissing::Create);
    ASSERT_TRUE(file);
    std::uint64_t done = 0;
    char text[16] = {};
    EXPECT_TRUE(file->Write(10, "0123456789", &done));
    EXPECT_EQ(done, 10u);
    // The end itself is a valid position, and nothing beyond it is. The failed call leaves the
    // position where it was.
    EXPECT_TRUE(file->Seek(10));
    EXPECT_FALSE(file->Seek(11));
    EXPECT_EQ(file->GetPosition(), 10u);
    EXPECT_TRUE(file->Read(0, text));
    // Only 3 of the 5 bytes exist: the call fails, but delivers them and counts them. Reading at a
    // place doesn't move the position, which is still 10 below.
    EXPECT_FALSE(file->ReadAt(7, 5, text, &done));
    EXPECT_EQ(std::string(text, done), "789");
    EXPECT_FALSE(file->ReadAt(11, 1, text, &done));
    EXPECT_EQ(done, 0u);
    EXPECT_EQ(file->GetPosition(), 10u);

    // Cut and grown again: what comes back is empty.
    EXPECT_TRUE(file->SetSize(4));
    EXPECT_EQ(file->GetPosition(), 4u);
    EXPECT_TRUE(file->SetSize(8));
    EXPECT_TRUE(file->ReadAt(0, 8, text));
    // The old "4567" must not come back. The length is given because the text contains zeros.
    EXPECT_EQ(std::string(text, 8), std::string("0123\0\0\0\0", 8));
    EXPECT_TRUE(file->Flush());

    // The file has 8 bytes, so a write at 9 would leave a gap and is refused. The failure is
    // remembered until the next Flush, which reports it.
    EXPECT_FALSE(file->WriteAt(9, 1, "x"));
    EXPECT_FALSE(file->Flush()) << "forgets the write that failed";
}

TEST_P(EveryProtocol, MovesARangeOverItself) {
    // Ten bytes more than are moved, so that the range fits at both places.
    const std::string text = Noise(300010);
    for (const auto& [source, target] : {std::pair(0, 10), std::pair(10, 0)}) {
        // Written anew for each direction, since the first move has changed the file. Moving to
        // the back destroys bytes that are still to be read if it starts at the front, and moving
        // to the front does so if it starts at the end.
        ASSERT_TRUE(WriteText(*tree, "file", text));
        const RefPointer<File> file = tree->OpenFile("file", FileAccess::Writing);
        EXPECT_TRUE(file->MoveRange(source, target, 300000));
        std::string moved(300000, '\0');
        EXPECT_TRUE(file->ReadAt(target, moved.size(), moved.data()));
        EXPECT_TRUE(moved == text.substr(source, 300000));
    }
}

TEST_P(EveryProtocol, FollowsPaths) {
    ASSERT_TRUE(WriteText(*tree, "Castle/Tower/gate.xml", "gate"));
    const RefPointer<Directory> tower = tree->OpenDirectory("castle/TOWER");
    ASSERT_TRUE(tower);
    // Folders are found whatever the case, but keep the spelling with which they were created.
    EXPECT_EQ(tower->GetName(), "Tower");
    // A step up cancels the name before it without looking it up, as "nothing" doesn't exist.
    // While tower is held, every spelling of its path leads to the same object.
    EXPECT_EQ(tree->OpenDirectory("Castle/./nothing/../Tower").Get(), tower.Get());
    EXPECT_EQ(tower->OpenDirectory("../../Castle/Tower").Get(), tower.Get());
    EXPECT_EQ(tower->OpenDirectory("").Get(), tower.Get());
    EXPECT_EQ(tower->GetPath(), tree->GetPath() + "/Castle/Tower");
    EXPECT_EQ(ReadText(*tree, "CASTLE/tower/Gate.XML"), "gate");
    EXPECT_EQ(tree->OpenFile("CASTLE/tower/Gate.XML", FileAccess::Reading)->GetName(), "gate.xml");
    EXPECT_TRUE(tower->FileExists("gate.xml") && tower->Exists("gate.xml") && tree->Exists("Castle/Tower"));
    EXPECT_FALSE(tree->FileExists("Castle/Tower") || tree->Exists("Castle/Wall") || tree->OpenDirectory("Castle/Wall"));
    EXPECT_FALSE(tree->OpenFile("Castle/Tower", FileAccess::Reading));
    // A file is in the way, and creating a folder must not replace it.
    EXPECT_FALSE(tree->OpenDirectory("Castle/Tower/gate.xml", IfMissing::Create));
    EXPECT_FALSE(RootDirectory::Get()->OpenDirectory("../x", IfMissing::Create));
    EXPECT_FALSE(tree->OpenFile("Castle//", FileAccess::Writing, IfMissing::Create)) << "a file without a name";
}

TEST_P(EveryProtocol, ListsAndVisits) {
    for (const char* name : {"b.xml", "C.xml", "a.txt", "D/e.xml"})
        ASSERT_TRUE(WriteText(*tree, name, name));
    // Files and folders are sorted together without regard to case, so "C.xml" comes after "b.xml"
    // and before "D/".
    EXPECT_EQ(List(*tree, "*"), "a.txt b.xml C.xml D/ ");
    EXPECT_EQ(List(*tree, "*.XML"), "b.xml C.xml ");
    EXPECT_EQ(List(*tree, "D/*"), "e.xml ");
    std::string visited;
    // The directory itself remembers how far the visit has come, so it is begun and ended by
    // calls. Only files are visited, and the folder D is left out.
    for (tree->BeginFiles(); !tree->AtEndOfFiles(); tree->NextFile())
        if (const RefPointer<File> file = tree->OpenCurrentFile(FileAccess::Reading))
            visited += file->GetName().ToUTF8().Data() + std::string(" ");
    tree->EndFiles();
    EXPECT_EQ(visited, "a.txt b.xml C.xml ");
}

TEST_P(EveryProtocol, KeepsOpeningsApart) {
    ASSERT_TRUE(WriteText(*tree, "file", "text"));
    // An opening has to suit the earlier one in both directions. The first of these two only reads
    // but shares with nobody, so a reader who is already there stops it. The second puts up with
    // writers and gets in after one, unlike an ordinary reader.
    const FileAccess readOnlyAlone{.read = true}, besideWriters{.read = true, .shareRead = true, .shareWrite = true};
    const struct {
        const char* name;
        FileAccess first, second;
        bool allowed;
    } cases[] = {
        {"two readers", FileAccess::Reading, FileAccess::Reading, true},
        {"a writer after a reader", FileAccess::Reading, FileAccess::Writing, false},
        {"a reader after a writer", FileAccess::Writing, FileAccess::Reading, false},
        {"a reader that doesn't mind", FileAccess::Writing, besideWriters, true},
        {"anybody after one alone", FileAccess::Alone, besideWriters, false},
        {"one alone after a reader", FileAccess::Reading, readOnlyAlone, false},
    };
    for (const auto& c : cases) {
        const RefPointer<File> first = tree->OpenFile("file", c.first);
        ASSERT_TRUE(first) << c.name;
        // Spelled differently on purpose, since the conflict is about the file and not the name. A
        // successful second opening ends with this statement, so below only the first one prevents
        // the deletion.
        EXPECT_EQ(tree->OpenFile("FILE", c.second) != nullptr, c.allowed) << c.name;
        EXPECT_FALSE(tree->Delete("file")) << c.name;
    }
    EXPECT_TRUE(tree->Delete("file"));
}

TEST_P(EveryProtocol, DeletesWhatNobodyHolds) {
    ASSERT_TRUE(WriteText(*tree, "a/b/file", "text"));
    RefPointer<Directory> held = tree->OpenDirectory("a/b");
    // Holding a folder protects it and the folders above it. The failed attempts must not have
    // removed the file inside either.
    EXPECT_FALSE(tree->Delete("a") || tree->Delete("a/b"));
    EXPECT_EQ(ReadText(*tree, "a/b/file"), "text");
    held = nullptr;
    EXPECT_TRUE(tree->Delete("a"));
    EXPECT_FALSE(tree->Exists("a") || tree->Delete("a"));
}

TEST_P(EveryProtocol, ProtectsReadOnlyFiles) {
    ASSERT_TRUE(WriteText(*tree, "a/file", "old") && WriteText(*tree, "new", "new"));
    StorageAttributes attributes;
    ASSERT_TRUE(tree->GetAttributesAt("a/file", attributes) && attributes.writable);
    // Being a folder cannot be switched on for a file. Whether the call reports success is left
    // open, only the result is checked.
    attributes.directory = true;
    std::ignore = tree->SetAttributesAt("a/file", attributes);
    ASSERT_TRUE(tree->GetAttributesAt("a/file", attributes) && !attributes.directory);
    attributes.writable = attributes.deletable = false;
    ASSERT_TRUE(tree->SetAttributesAt("a/file", attributes));
    EXPECT_FALSE(tree->OpenFile("a/file", FileAccess::Writing));
    // The folder around a protected file cannot be deleted either.
    EXPECT_FALSE(tree->Delete("a/file") || tree->Delete("a"));
    EXPECT_FALSE(tree->Copy("new", tree, "a/file", IfExists::Replace));
    EXPECT_EQ(ReadText(*tree, "a/file"), "old");
    EXPECT_TRUE(tree->Copy("new", tree, "a/file", IfExists::Replace, ReadOnly::Override));
    EXPECT_EQ(ReadText(*tree, "a/file"), "new");
    // Protects the file once more after the forced copy, so that the forced deletion below has
    // something to overcome.
    EXPECT_TRUE(tree->SetAttributesAt("a/file", attributes));
    EXPECT_TRUE(tree->Delete("a", ReadOnly::Override));
}

TEST_P(EveryProtocol, CopiesToAndFro) {
    const std::string large = Noise(3500000);
    ASSERT_TRUE(WriteText(*tree, "a/large", large) && WriteText(*tree, "a/b/small", "") &&
                WriteText(*tree, "other", "other"));
    // The first round copies within the tree, the second to the folder on disk and back, which for
    // three of the four kinds crosses from one protocol to another.
    for (const RefPointer<Directory>& target : {tree, folder}) {
        EXPECT_TRUE(tree->Copy("a", target, "x/copy"));
        EXPECT_TRUE(ReadText(*target, "x/copy/large") == large);
        EXPECT_EQ(ReadText(*target, "x/copy/b/small"), "");
        EXPECT_TRUE(target->Copy("x/copy", tree, "back"));
        // With the star the contents are copied into the target. Without it, as above, the folder
        // itself is copied and takes the new name.
        EXPECT_TRUE(target->Copy("x/copy/*", tree, "back/all"));
        EXPECT_EQ(List(*tree, "back/all/*"), "b/ large ");
        // The second round copies to "back" again, where nothing may exist yet.
        EXPECT_TRUE(tree->Delete("back"));
    }
    // Copying onto itself counts as done and must not empty the files, which is checked below
    // after the refused copies.
    EXPECT_TRUE(tree->Copy("a", tree, "a")) << "onto itself";
    EXPECT_FALSE(tree->Copy("a", tree, "a/b/c")) << "into itself";
    EXPECT_FALSE(tree->Copy("a/*", tree, "a/b")) << "into itself";
    EXPECT_FALSE(tree->Copy("other", tree, "a/large")) << "over something";
    EXPECT_TRUE(ReadText(*tree, "a/large") == large);
    EXPECT_TRUE(tree->Copy("other", tree, "a/large", IfExists::Replace));
    EXPECT_EQ(ReadText(*tree, "a/large"), "other");
}

TEST_P(EveryProtocol, MovesAndRenames) {
    ASSERT_TRUE(WriteText(*tree, "a/file", "text") && WriteText(*tree, "b/file", "other"));
    const RefPointer<Directory> a = tree->OpenDirectory("a"), b = tree->OpenDirectory("b");
    EXPECT_FALSE(a->MoveChild("file", *b, "file", IfExists::Fail, ReadOnly::Keep));
    // Would cut the folder off from the tree, as it would then lie inside itself.
    EXPECT_FALSE(tree->MoveChild("a", *a, "c", IfExists::Fail, ReadOnly::Keep)) << "into itself";
    EXPECT_EQ(List(*a, "*"), "file ");
    EXPECT_EQ(ReadText(*a, "file") + ReadText(*b, "file"), "textother");
    EXPECT_TRUE(a->MoveChild("file", *b, "file", IfExists::Replace, ReadOnly::Keep));
    EXPECT_TRUE(a->IsEmpty());
    // Renaming the file works while its folder is held.
    EXPECT_TRUE(b->RenameChild("file", "house"));
    EXPECT_EQ(List(*b, "*"), "house ");
    EXPECT_EQ(ReadText(*b, "house"), "text");
}

TEST_P(EveryProtocol, SavesAllOrNothing) {
    ASSERT_TRUE(WriteText(*tree, "house", "a long old text"));
    for (const char* name : {"house", "new"}) {
        // Dropped without being finished, at the end of each turn. The existing file keeps its old
        // text, the new one never appears, and the listing below shows that no temporary file
        // stays behind.
        SafeSave dropped(Path(name, tree));
        EXPECT_TRUE(dropped.GetFile() && dropped.GetFile()->Write(3, "new"));
    }
    EXPECT_EQ(ReadText(*tree, "house"), "a long old text");
    EXPECT_EQ(List(*tree, "*"), "house ");
    // Three bytes replace a longer text, so no tail of the old one may remain.
    EXPECT_TRUE(SaveFile(Path("house", tree), 3, "new") && SaveFile(Path("new", tree), 3, "new"));
    EXPECT_EQ(ReadText(*tree, "house") + ReadText(*tree, "new"), "newnew");
}

class PathTest : public StorageFixture {};

TEST_F(PathTest, LeadsToOneNameInAFolder) {
    ASSERT_TRUE(WriteText(*folder, "a/b/file", "text"));
    const RefPointer<Directory> a = folder->OpenDirectory("a");
    const String top = folder->GetPath();
    // A path is a folder and one name in it, which need not exist. From "b" in a, "./../c" stays,
    // goes up to a and ends at "c" there. With "no/file" the folder is missing, so the result is
    // null and the path must be as before.
    const struct {
        const char *text, *appended, *result;
    } cases[] = {
        {"", "b/file", "/a/b/file"}, {"b", "new", "/a/b/new"},  {"x", "..", "/a"}, {"x", "../..", ""}, {"", "", "/a"},
        {"b", "./../c", "/a/c"},     {"b", "no/file", nullptr},
    };
    for (const auto& c : cases) {
        Path path(c.text, a);
        EXPECT_EQ(path.Append(c.appended), c.result != nullptr) << c.appended;
        EXPECT_EQ(path.GetFullPath(), c.result ? top + c.result : a->GetPath() + "/" + c.text) << c.appended;
    }
    Path path;
    EXPECT_TRUE(path.IsEmpty());
    EXPECT_FALSE(path.Append("nowhere/x") || path.Exists() || path.OpenFile(FileAccess::Reading));
    // An empty path takes a full one, counted from the root. The folders are opened on the way,
    // which leaves only the last name as text.
    ASSERT_TRUE(path.Append(top + "/a/b/file") && path.FileExists());
    EXPECT_EQ(path.GetText(), "file");
    EXPECT_TRUE(path.ToParent());
    EXPECT_EQ(path.GetFullPath(), top + "/a/b");
}

class RootDirectoryTest : public StorageFixture {};

TEST_F(RootDirectoryTest, ListsTheProtocols) {
    EXPECT_EQ(List(*RootDirectory::Get(), "*"), "file/ memory/ network/ ");
}

TEST_F(RootDirectoryTest, WrapsBytesInMemory) {
    const char bytes[] = "house";
    // Makes a read-only file out of the bytes by way of the object factory, and gives null if that
    // fails. Each call wraps the same address again.
    const auto wrap = [&] {
        File::WrapArgs args(bytes, 5);
        return RefPointer<File>(ObjectCast<File>(ObjectFactory::Instance()->Create(typeid(File), args)));
    };
    RefPointer<File> file = wrap();
    ASSERT_TRUE(file);
    char text[6] = {};
    EXPECT_TRUE(file->Read(5, text) && !file->Write(1, "x") && !file->SetSize(1));
    EXPECT_STREQ(text, "house");
    // The same bytes can be wrapped only once at a time. As soon as the file is let go it
    // disappears from the memory folder, and wrapping works again.
    EXPECT_FALSE(wrap()) << "a second time";
    file = nullptr;
    EXPECT_TRUE(RootDirectory::Get()->OpenDirectory("memory")->IsEmpty());
    EXPECT_TRUE(wrap());
}

// Worth most with the thread sanitizer.
TEST_F(RootDirectoryTest, ServesSeveralThreads) {
    ASSERT_TRUE(WriteText(*folder, "a/b/file", "text") && WriteText(*MakeArchive("db.qar"), "a/file", "text"));
    std::vector<std::thread> threads;
    // The number is captured by value, because the loop goes on counting while the threads run. It
    // gives each thread a copy of its own name, so none deletes what another is using.
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([this, i] {
            const String copy = ("copy" + std::to_string(i)).c_str();
            for (int turn = 0; turn < 50; ++turn) {
                EXPECT_EQ(ReadText(*folder, "db/a/file") + ReadText(*folder, "a/b/file"), "texttext");
                EXPECT_TRUE(folder->Copy("a", folder, copy) && folder->Delete(copy));
                // Wraps the bytes of the thread's own string object. Its address differs from
                // thread to thread, so no two of them wrap the same bytes.
                File::WrapArgs args(&copy, sizeof copy);
                EXPECT_TRUE(RefPointer<Object>(ObjectFactory::Instance()->Create(typeid(File), args)));
            }
        });
    // Joined before the listing, which expects every copy to be gone, and before the vector ends,
    // as destroying a running thread ends the program.
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(List(*folder, "*"), "a/ db.qar ");
}

TEST(Stream, KeepsToItsBlock) {
    unsigned char block[7] = {};
    // Both streams share the block but count their own positions, so one can read what the other
    // wrote in the opposite byte order.
    Stream big(block, sizeof block, Stream::BigEndian), little(block, sizeof block, Stream::LittleEndian);
    big.WriteUInt16(0x0102).WriteUInt16(0x0304);
    // Four of the seven bytes are used, and the remaining three are too few. Nothing is written
    // and the position stays.
    EXPECT_EQ(big.WriteUInt32(5), 0);
    std::uint16_t two;
    std::uint32_t four;
    EXPECT_EQ(little.ReadUInt32(four), 4);
    EXPECT_EQ(four, 0x04030201u);
    // The same shortage when reading gives 0 and clears the value. The position stays at 4, so the
    // two bytes asked for next are still there.
    EXPECT_EQ(little.ReadUInt32(four), 0);
    EXPECT_EQ(four, 0u);
    EXPECT_EQ(little.ReadUInt16(two), 2);

    String text;
    big.position = little.position = 0;
    // Six letters and a closing zero take 14 bytes. Only three whole letters fit into seven, and
    // reading them back gives 8, the closing zero again included.
    EXPECT_EQ(big.WriteString16(u"Häuser"), 14u) << "the size that it would need";
    big.position = 0;
    EXPECT_EQ(big.ReadString16(text), 8u);
    EXPECT_EQ(text, u"Häu");
}
}
