/*
 * Finds the user's folders from environment variables, the user's list of folders and usual names
 * below the home folder. Find picks the source for each kind, and GetStandardFolder turns its path
 * into a String. Nothing is cached, so a changed variable counts from the next call.
 */
#include "Foundation/StandardFolders.h"
#include "Foundation/TextConversion.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <pwd.h>
#include <string>
#include <unistd.h>

namespace PLOQ {
namespace fs = std::filesystem;

// The folder that a variable names, or the usual one. Relative names would depend on where the program was started.
static fs::path FromEnvironment(const char* variable, const fs::path& usual) {
    const char* value = std::getenv(variable);
    return value && value[0] == '/' ? fs::path(value) : usual;
}

static fs::path Home() {
    // Null when the account has no entry; without HOME the home folder is then empty.
    const passwd* user = getpwuid(getuid());
    return FromEnvironment("HOME", user ? user->pw_dir : "");
}

// The user's list of folders has lines such as: XDG_MUSIC_DIR="$HOME/Music"
static fs::path UserFolder(const std::string& key, const char* usual) {
    const fs::path home = Home();
    // When the list can't be opened the loop ends at once and the usual name stands.
    std::ifstream list(FromEnvironment("XDG_CONFIG_HOME", home / ".config") / "user-dirs.dirs");
    const std::string start = key + "=\"";
    for (std::string line; std::getline(list, line);) {
        // The last quote closes the value. If it is the opening one, `end` is start.size() - 1 and
        // the line is skipped.
        const std::size_t end = line.rfind('"');
        if (!line.starts_with(start) || end < start.size())
            continue;
        const std::string folder = line.substr(start.size(), end - start.size());
        // Joined as strings, because the rest starts with "/" and the path operator would let it
        // replace `home`.
        if (folder.starts_with("$HOME"))
            return home.string() + folder.substr(5);
        if (folder.starts_with("/"))
            return folder;
    }
    return home / usual;
}

static fs::path Created(const fs::path& folder) {
    std::error_code problem;
    // This answers false for a folder that exists already, so is_directory decides.
    fs::create_directories(folder, problem);
    return fs::is_directory(folder, problem) ? folder : fs::path();
}

static fs::path Find(StandardDirectoryKind kind) {
    std::error_code problem;
    switch (kind) {
    case StandardDirectoryKind::App:
    case StandardDirectoryKind::Resource: return fs::read_symlink("/proc/self/exe", problem).parent_path();
    case StandardDirectoryKind::Temp: return FromEnvironment("TMPDIR", "/tmp");
    case StandardDirectoryKind::AppData: return Created(FromEnvironment("XDG_DATA_HOME", Home() / ".local/share"));
    case StandardDirectoryKind::Documents: return Created(UserFolder("XDG_DOCUMENTS_DIR", "Documents"));
    case StandardDirectoryKind::Pictures: return UserFolder("XDG_PICTURES_DIR", "Pictures");
    case StandardDirectoryKind::Music: return UserFolder("XDG_MUSIC_DIR", "Music");
    case StandardDirectoryKind::Video: return UserFolder("XDG_VIDEOS_DIR", "Videos");
    case StandardDirectoryKind::Favorites:
    case StandardDirectoryKind::Assets: break;
    }
    return {};
}

String GetStandardFolder(StandardDirectoryKind kind) {
    String folder = FromUTF8(Find(kind).c_str());
    // "/tmp//" becomes "/tmp", but the root stays "/".
    while (folder.Length() > 1 && folder.EndsWithChar(u'/'))
        folder.Erase(folder.Length() - 1, 1);
    return folder;
}
}
