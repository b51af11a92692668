#pragma once
#include "Storage/Path.h"

namespace PLOQ {
class ZipStorageVolume;

// Replaces a file as a whole or not at all. The new one is written beside the old one, brought onto the disk and
// renamed over it by Commit; until then, and whatever goes wrong, the old file stays as it is.
//
//     SafeSave save(path);
//     if (!save.GetFile() || !save.GetFile()->Write(length, bytes) || !save.Commit())
//         TellUser(save.GetProblem());
//
// A file that is a zip archive is written anew through GetArchive. Let go of the files in it before the Commit.
//
//     SafeSave save(path);
//     if (Directory* archive = save.GetArchive())
//         WriteModel(Path("IMAGE100.QBFML", archive));
//     if (!save.Commit())
//         TellUser(save.GetProblem());
//
// Commit notices every write that failed, also those whose result nobody looked at. In memory and inside an archive,
// where nothing can be renamed over another, the new file is held in memory until then; only a program that is killed
// during the Commit can still damage such an archive.
class SafeSave {
public:
    explicit SafeSave(const Path& target);
    SafeSave(const SafeSave&) = delete;
    SafeSave& operator=(const SafeSave&) = delete;
    // Without a Commit, throws the new file away.
    ~SafeSave();

    // The new file, empty and open for reading and writing. Null when it can't be made, and after the Commit.
    File* GetFile() const { return file.Get(); }
    // The new file as an empty zip archive. Null when it can't be made.
    Directory* GetArchive();
    [[nodiscard]] bool Commit();

    // Why it failed, in the system's words: "No space left on device". Empty when nothing has.
    String GetProblem() const;

private:
    bool Fail(int systemError);

    RefPointer<Directory> folder;
    String name;
    RefPointer<File> file;
    RefPointer<ZipStorageVolume> volume; // of the archive, if there is one
    RefPointer<Directory> archive;
    int problem = 0; // of errno's numbers
};

// All of it for a file whose bytes are at hand. `problem` receives what failed.
[[nodiscard]] bool SaveFile(const Path& target, std::uint64_t count, const void* bytes, String* problem = nullptr);
}
