/*
 * Checks that a SafeSave replaces a file in one step: what is written through GetFile or
 * GetArchive stays out of sight until the Commit, and without a successful Commit the old contents
 * remain. SaveFile does it all in one call and can pass on the system's reason for a failure. The
 * tests make saves fail through a file size limit, permissions, files that are still open and
 * kills. Then they compare the contents, and in places the list of names, where a leftover
 * temporary file would show.
 */
#include "Storage/SafeSave.h"
#include "StorageFixture.h"
#include <csignal>
#include <grp.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>

namespace PLOQ {
class SafeSaveTest : public StorageFixture {};

TEST_F(SafeSaveTest, ReplacesAtTheCommit) {
    WriteNative("house", "a long old text");
    std::filesystem::permissions(native / "house", std::filesystem::perms(0640));
    std::filesystem::create_symlink(native / "house", native / "link");
    {
        // Goes out of scope without a Commit, which discards what was written.
        SafeSave dropped(Path("house", folder));
        EXPECT_TRUE(dropped.GetFile()->Write(3, "new"));
    }
    EXPECT_EQ(ReadNative("house"), "a long old text");
    // Through the link, its target gets the new text and keeps the mode 0640. A new file simply
    // renamed to "link" would take the place of the link instead.
    SafeSave save(Path("link", folder));
    EXPECT_TRUE(save.GetFile()->Write(3, "new"));
    EXPECT_EQ(ReadNative("house"), "a long old text");
    EXPECT_TRUE(save.Commit());
    EXPECT_TRUE(save.GetProblem().IsEmpty());
    EXPECT_EQ(ReadNative("house"), "new");
    EXPECT_TRUE(std::filesystem::is_symlink(native / "link"));
    EXPECT_EQ(std::filesystem::status(native / "house").permissions(), std::filesystem::perms(0640));

    // Folders that the path names are made on the way.
    EXPECT_TRUE(SaveFile(Path("new/folder/house", folder), 3, "new"));
    EXPECT_EQ(ReadNative("new/folder/house"), "new");
    EXPECT_EQ(List(*folder, "*"), "house link new/ ");
}

TEST_F(SafeSaveTest, MakesTheFileThatALinkLeadsTo) {
    std::filesystem::create_directory(native / "disk");
    std::filesystem::create_symlink("disk/next", native / "first");
    // A relative target counts from the folder of its link, so this one means disk/later and not a
    // file beside "first".
    std::filesystem::create_symlink("later", native / "disk/next");
    EXPECT_TRUE(SaveFile(Path("first", folder), 3, "new"));
    EXPECT_EQ(ReadNative("disk/later"), "new");
    EXPECT_TRUE(std::filesystem::is_symlink(native / "first") && std::filesystem::is_symlink(native / "disk/next"));

    std::filesystem::create_symlink("circle", native / "circle");
    // Here a folder is missing behind a link. Unlike the folders in a path itself, it is not made.
    std::filesystem::create_symlink("no disk/house", native / "lost");
    String problem;
    EXPECT_FALSE(SaveFile(Path("circle", folder), 3, "new", &problem));
    EXPECT_EQ(problem, "Too many levels of symbolic links");
    EXPECT_FALSE(SaveFile(Path("lost", folder), 3, "new", &problem));
    EXPECT_EQ(problem, "No such file or directory");
}

TEST_F(SafeSaveTest, LeavesTheOldFileAndSaysWhy) {
    const std::string old = Noise(50000), text = Noise(200000, 2);
    String problem;
    WriteNative("house", old);
    {
        FullDisk full(100000);
        EXPECT_FALSE(SaveFile(Path("house", folder), text.size(), text.data(), &problem));
        EXPECT_EQ(problem, "File too large");
        // Also when the saver doesn't look at what its writes say.
        SafeSave careless(Path("house", folder));
        std::ignore = careless.GetFile()->Write(text.size(), text.data());
        // These four bytes lie within the limit even though the write before went beyond it, so
        // the Commit has to remember any failed write and not just look at the last one.
        std::ignore = careless.GetFile()->WriteAt(0, 4, "text");
        EXPECT_FALSE(careless.Commit());
    }
    // For a rename, POSIX asks only for write access to the folder, so the mode of the file itself
    // has to be respected separately.
    std::filesystem::permissions(native / "house", std::filesystem::perms(0444));
    EXPECT_FALSE(SaveFile(Path("house", folder), 3, "new", &problem));
    EXPECT_EQ(problem, "Permission denied");
    std::filesystem::permissions(native / "house", std::filesystem::perms(0644));
    {
        // A save would leave this writer with a file that no longer has the name, and its later
        // writes would be lost.
        const RefPointer<File> writer = folder->OpenFile("house", FileAccess::Writing);
        EXPECT_FALSE(SaveFile(Path("house", folder), 3, "new", &problem));
        EXPECT_EQ(problem, "Device or resource busy");
    }
    EXPECT_FALSE(SaveFile(Path("house/gate", folder), 3, "new", &problem));
    EXPECT_FALSE(SaveFile(Path(), 3, "new", &problem));
    EXPECT_EQ(problem, "No such file or directory");
    EXPECT_TRUE(ReadNative("house") == old);
    EXPECT_EQ(List(*folder, "*"), "house ");
}

TEST_F(SafeSaveTest, ReplacesOnlyTheFileOfExactlyThatName) {
    WriteNative("House", "old");
    EXPECT_EQ(ReadText(*folder, "house"), "old");
    // Reading falls back on a name in another letter case, but saving must not, or it would
    // overwrite a different file.
    EXPECT_TRUE(SaveFile(Path("house", folder), 3, "new"));
    EXPECT_EQ(ReadText(*folder, "House"), "old");
    EXPECT_EQ(ReadText(*folder, "house"), "new");
}

TEST_F(SafeSaveTest, RespectsOtherUsersInASharedFolder) {
    if (geteuid() != 0)
        GTEST_SKIP() << "only the administrator can play several users";
    constexpr unsigned owner = 4001, guest = 4002, team = 4003;
    // The guest may create files here, so a refusal can only come from the mode of the file that
    // is to be replaced.
    chmod(native.c_str(), 0777);
    for (const auto& [name, mode] : {std::pair("private", 0644), std::pair("shared", 0660)}) {
        WriteNative(name, "old");
        ASSERT_EQ(chown((native / name).c_str(), owner, team), 0);
        chmod((native / name).c_str(), mode);
    }
    const auto saveAsGuest = [&] {
        // The order matters: after setuid the process is no longer the administrator and may not
        // change its groups.
        if (setgroups(1, &team) != 0 || setgid(guest) != 0 || setuid(guest) != 0)
            return false;
        String problem;
        return !SaveFile(Path("private", folder), 3, "new", &problem) && problem == "Permission denied" &&
               SaveFile(Path("shared", folder), 3, "new");
    };
    // The statement runs in a child process, so the change of user, which can't be taken back,
    // doesn't reach this one.
    EXPECT_EXIT(_exit(saveAsGuest() ? 0 : 1), testing::ExitedWithCode(0), "");
    EXPECT_EQ(ReadNative("private"), "old");
    EXPECT_EQ(ReadNative("shared"), "new");
    struct stat shared;
    ASSERT_EQ(stat((native / "shared").c_str(), &shared), 0);
    // A file that the guest creates would normally get the guest's own group, so the save has to
    // hand it back to the team.
    EXPECT_EQ(shared.st_gid, team);
}

TEST_F(SafeSaveTest, WritesAWholeArchive) {
    const std::string picture = Noise(200000);
    const auto save = [&](const char* model) {
        SafeSave saved(Path("house.qbf", folder));
        Directory* archive = saved.GetArchive();
        // Before the Commit, the name still leads to the previous archive, or at the first save to
        // none, which reads as "(none)".
        return archive && WriteText(*archive, "model", model) && WriteText(*archive, "picture", picture) &&
               ReadText(*folder, "house.qbf/model") != model && saved.Commit();
    };
    EXPECT_TRUE(save("first"));
    const RefPointer<Directory> old = folder->OpenDirectory("house.qbf");
    EXPECT_TRUE(save("second"));
    EXPECT_EQ(ReadText(*old, "model"), "first") << "whoever is in the old one keeps it";
    EXPECT_EQ(ReadText(*folder, "house.qbf/model"), "second");
    EXPECT_EQ(List(*folder, "house.qbf/*"), "model picture ");
    {
        FullDisk full(100000);
        EXPECT_FALSE(save("third"));
        // The picture is only written when it is let go, which can tell nobody; the Commit knows.
        SafeSave careless(Path("house.qbf", folder));
        WriteText(*careless.GetArchive(), "picture", picture);
        EXPECT_FALSE(careless.Commit());
        EXPECT_EQ(careless.GetProblem(), "File too large");
    }
    EXPECT_EQ(ReadText(*folder, "house.qbf/model"), "second");

    {
        SafeSave early(Path("house.qbf", folder));
        // Files in the archive have to be let go before the Commit. This one is held until the end
        // of the block, so the Commit must fail rather than save an archive without it.
        const RefPointer<File> model = early.GetArchive()->OpenFile("model", FileAccess::Writing, IfMissing::Create);
        EXPECT_TRUE(model->Write(6, "fourth"));
        EXPECT_FALSE(early.Commit()) << "without the model, which is still open";
    }
    EXPECT_EQ(ReadText(*folder, "house.qbf/model"), "second");

    SafeSave empty(Path("empty.qbf", folder));
    EXPECT_TRUE(empty.GetArchive() && empty.Commit());
    // A ZIP archive without entries is just its end record of 22 bytes.
    EXPECT_EQ(ReadNative("empty.qbf").size(), 22u);
}

TEST_F(SafeSaveTest, SurvivesBeingKilled) {
    // The two differ in length and in content, so a mixture or a cut-off file equals neither.
    const std::string versions[] = {Noise(300000, 1), Noise(400000, 2)};
    WriteNative("house", versions[0]);
    for (int i = 0; i < 20; ++i) {
        const pid_t saver = fork();
        if (saver == 0)
            for (unsigned turn = 0;; ++turn)
                std::ignore = SaveFile(Path("house", folder), versions[turn % 2].size(), versions[turn % 2].data());
        // From 1 ms to 6.7 ms, so that the kills hit different moments of a save. SIGKILL can't be
        // caught, so the saver gets no chance to clean up.
        std::this_thread::sleep_for(std::chrono::microseconds(1000 + 300 * i));
        kill(saver, SIGKILL);
        // Only when the saver is gone can nothing change the file any more before it is read.
        waitpid(saver, nullptr, 0);
        const std::string found = ReadNative("house");
        ASSERT_TRUE(found == versions[0] || found == versions[1]) << "after " << i << " kills";
    }
}
}
