/*
 * Checks where the standard folders lie when the environment leads to a temporary home. The test
 * sets the variables, writes a user-dirs.dirs file and compares each kind with its expected path,
 * and then with whether that path exists.
 */
#include "Foundation/StandardFolders.h"
#include "Foundation/TextConversion.h"
#include "Support/IsNear.h"
#include "Support/TemporaryFolder.h"
#include <fstream>

using namespace PLOQ;

TEST(StandardFolders, FollowTheEnvironment) {
    const TemporaryFolder folder;
    const std::string home = folder.GetPath();
    const Environment homeValue("HOME", home), config("XDG_CONFIG_HOME", home + "/config"),
        data("XDG_DATA_HOME", home + "/data"), temp("TMPDIR", home + "/");
    std::filesystem::create_directory(home + "/config");
    // The relative entry is ignored, so Video falls back to Videos under the home, just as
    // Pictures does without an entry. The slash at the end of the music folder is dropped.
    std::ofstream(home + "/config/user-dirs.dirs") << "# made by the desktop\n"
                                                      "XDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\n"
                                                      "XDG_MUSIC_DIR=\"/srv/music/\"\n"
                                                      "XDG_VIDEOS_DIR=\"relative\"\n";
    const struct {
        StandardDirectoryKind kind;
        std::string folder;
        bool isCreated;
    } cases[] = {
        {StandardDirectoryKind::App, std::filesystem::read_symlink("/proc/self/exe").parent_path(), true},
        {StandardDirectoryKind::Resource, std::filesystem::read_symlink("/proc/self/exe").parent_path(), true},
        {StandardDirectoryKind::Temp, home, true},
        {StandardDirectoryKind::AppData, home + "/data", true},
        {StandardDirectoryKind::Documents, home + "/Dokumente", true},
        {StandardDirectoryKind::Music, "/srv/music", false},
        {StandardDirectoryKind::Video, home + "/Videos", false},
        {StandardDirectoryKind::Pictures, home + "/Pictures", false},
        {StandardDirectoryKind::Favorites, "", false},
        {StandardDirectoryKind::Assets, "", false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(GetStandardFolder(c.kind), FromUTF8(c.folder.c_str()));
        // Asked after the lookup, because nothing else here makes data and Dokumente. An empty
        // path, for kinds without a folder, does not exist either.
        EXPECT_EQ(std::filesystem::exists(c.folder), c.isCreated) << c.folder;
    }
    // A relative value counts as unset and gives the default under the home.
    const Environment relative("XDG_DATA_HOME", "here");
    EXPECT_EQ(GetStandardFolder(StandardDirectoryKind::AppData), (home + "/.local/share").c_str());
}
