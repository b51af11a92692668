#pragma once
#include "Foundation/Containers.h"
#include "Storage/Descriptor.h"
#include "Storage/File.h"
#include <optional>

namespace PLOQ {
// A folder: on disk, in memory, or an archive that is entered like one.
//
// Paths are relative to the folder, with "/" between names; ".." leads up. A name is looked up as it is written first,
// then without regard to letter case. Naming something inside an archive is enough to get there:
//
//     RefPointer<File> file = folder->OpenFile("db.qar/Materials.xml", FileAccess::Reading);
//
// Failures are told by the result alone: null or false.
class Directory : public DirectoryElement {
public:
    // What the object factory needs to enter an archive as a folder; see OpenArgs.h.
    struct OpenArgs;

    // The empty path is the folder itself. While a folder is held, everybody who asks for it gets the same object.
    RefPointer<Directory> OpenDirectory(const String& path, IfMissing ifMissing = IfMissing::Fail);
    // Whether there is a folder or an archive; `found` receives it.
    bool OpenExistingDirectory(const String& path, RefPointer<Directory>* found = nullptr);
    // With a `newSize`, for which the mode must allow writing, the file is cut or filled up with zeros.
    RefPointer<File> OpenFile(const String& path, const FileAccess& mode, IfMissing ifMissing = IfMissing::Fail,
                              std::optional<std::uint64_t> newSize = {});
    // The folder in which the path ends, whether or not there is something of that name; `child` becomes the last name.
    // Null also for paths that end with ".." or "//".
    RefPointer<Directory> OpenParent(const String& path, String& child, IfMissing ifMissing = IfMissing::Fail);

    // A file, a folder or an archive.
    bool Exists(const String& path);
    bool FileExists(const String& path);
    bool GetAttributesAt(const String& path, StorageAttributes& attributes);
    [[nodiscard]] bool SetAttributesAt(const String& path, const StorageAttributes& attributes);
    // Adds what matches the last name of the path: "Models/*.qbf". An archive that somebody has entered is listed as a
    // folder.
    void Find(const String& patternPath, BasicSet<Descriptor>& found);

    // Deletes a file, or a folder with everything in it. Not while somebody holds it.
    [[nodiscard]] bool Delete(const String& path, ReadOnly readOnly = ReadOnly::Keep);
    // Copies a file or a folder; the last name of `targetPath` is the copy's own, an empty path keeps the old one. The
    // last name "*" stands for everything in the folder. What was copied before a failure stays.
    [[nodiscard]] bool Copy(const String& path, const RefPointer<Directory>& target, const String& targetPath,
                            IfExists ifExists = IfExists::Fail, ReadOnly readOnly = ReadOnly::Keep);

    // Visits the files of this folder in the order of their names, but no folders:
    //
    //     for (folder->BeginFiles(); !folder->AtEndOfFiles(); folder->NextFile())
    //         if (MatchWildcard(folder->GetCurrentFileName(), "*.xml"))
    //             Load(folder->OpenCurrentFile(FileAccess::Reading));
    //     folder->EndFiles();
    //
    // The storage lock is held from the beginning to the end: both on one thread, and nothing slow in between.
    void BeginFiles();
    bool AtEndOfFiles() const { return visited == visitedFiles.Size(); }
    const String& GetCurrentFileName() const { return visitedFiles[visited]; }
    RefPointer<File> OpenCurrentFile(const FileAccess& mode, std::optional<std::uint64_t> newSize = {});
    void NextFile() { ++visited; }
    void EndFiles();

    // Makes the folder known to its parent under one more name while it is held. False when the name is taken.
    bool AddAlias(const String& alias);
    // Leaves the folder to those who hold it: whoever asks for its name from now on gets a new one.
    void Detach();

    // What follows is what a protocol implements, for direct children; others call the functions above. The storage
    // lock is held, except that deleting, moving and copying, which can take long, take it by themselves. New objects
    // have no reference yet.
    StorageAttributes GetAttributes() const override { return {.directory = true, .readable = true}; }
    virtual bool IsArchive() const { return false; }
    virtual bool IsEmpty() const { return true; }
    // Null when there is no such folder.
    virtual Directory* OpenChildDirectory(const String&) { return nullptr; }
    virtual bool CreateChildDirectory(const String&) { return false; }
    virtual File* OpenChildFile(const String&, const FileAccess&, IfMissing, std::optional<std::uint64_t>) {
        return nullptr;
    }
    // A file that will take the place of `child`, and the moment when it does. Where a protocol can't write beside the
    // old file, the new one is held in memory until then.
    virtual File* OpenReplacement(const String& child, std::uint64_t size, ReadOnly readOnly);
    virtual bool PutInPlace(File& replacement, const String& child);
    virtual bool DeleteChild(const String&, ReadOnly) { return false; }
    virtual bool RenameChild(const String& child, const String& newName);
    virtual bool MoveChild(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                           ReadOnly readOnly);
    virtual bool CopyChild(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                           ReadOnly readOnly);
    // With the name as it is really written. False when there is no such child.
    virtual bool GetChildInfo(const String& /*child*/, Descriptor& /*info*/) { return false; }
    // What is null stays as it is.
    virtual bool SetChildInfo(const String& /*child*/, const StorageAttributes*, const FileTimes*) { return false; }
    // False when something is missing in the listing: a folder can't be read, or it holds names that differ in letter
    // case alone. Who copies must know, because what is copied may be deleted next.
    virtual bool FindChildren(const String& /*pattern*/, BasicSet<Descriptor>& /*found*/) { return true; }

    // The same piece by piece.
    bool GetChildAttributes(const String& child, StorageAttributes& attributes);
    bool SetChildAttributes(const String& child, const StorageAttributes& attributes);
    bool GetChildTimes(const String& child, FileTimes& times);
    bool SetChildTimes(const String& child, const FileTimes& times);
    // False for a folder.
    bool ChildFileExists(const String& child);

    void OnFinalRelease() override { Detach(); }

protected:
    Directory(Directory* parent, const String& name);

    // The folder of this name that somebody holds, or null.
    Directory* FindHeld(const String& child);
    // Whether an entry has exactly this name, where several may differ in letter case alone.
    virtual bool HasEntryNamed(const String&) { return false; }

private:
    RefPointer<Directory> Enter(const String& child);
    RefPointer<Directory> Walk(const BasicArray<String>& names, IfMissing ifMissing);
    bool LiesIn(const Directory& folder, const String& folderChild, String child) const;
    bool CopyChildren(Directory& target, IfExists ifExists, ReadOnly readOnly);
    bool CopyFile(const String& child, Directory& target, const String& targetName, IfExists ifExists,
                  ReadOnly readOnly);

    // The folders below that somebody holds, by name and alias. They take themselves out when they go.
    BasicMap<String, Directory*> children;
    BasicArray<String> aliases;
    BasicArray<String> visitedFiles;
    unsigned visited = 0;
};
}
