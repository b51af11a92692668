/*
 * Shows one folder of the archive's tree as a Directory, by joining a tree entry, which holds the
 * name, attributes and times, with the chunk that holds the folder's content. Attributes are asked
 * of the volume, which masks them when the archive can't be written; times and emptiness come
 * straight from the entry. The factory's Create is the way in from outside:
 * RootDirectory::OpenArchive calls it for a name and goes on to the next format when it gets no
 * Directory.
 */
#pragma once
#include "Foundation/ObjectFactory.h"
#include "Storage/Directory.h"
#include "Storage/QarrStorageVolume.h"

namespace PLOQ {
// A QAR archive, or a folder inside one.
class QarrStorageDirectory : public Directory {
public:
    QarrStorageDirectory(Directory* parent, const String& name, const RefPointer<QarrStorageVolume>& volume,
                         MonolithTreeDirectory& entry, QarrChunk& content)
        : Directory(parent, name), volume(volume), entry(entry), content(content) {}

    StorageAttributes GetAttributes() const override { return volume->GetAttributes(entry); }
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override { return entry.times; }
    bool SetTimes(const FileTimes& times) override;

    // True for the folders inside an archive as well, not just for its top.
    bool IsArchive() const override { return true; }
    bool IsEmpty() const override { return entry.GetEntries().empty(); }
    Directory* OpenChildDirectory(const String& child) override;
    bool CreateChildDirectory(const String& child) override;
    File* OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                        std::optional<std::uint64_t> newSize) override;
    bool DeleteChild(const String& child, ReadOnly readOnly) override;
    bool GetChildInfo(const String& child, Descriptor& info) override;
    bool SetChildInfo(const String& child, const StorageAttributes* attributes, const FileTimes* times) override;
    bool FindChildren(const String& pattern, BasicSet<Descriptor>& found) override;

private:
    unsigned GetDepth() const;
    Descriptor Describe(const MonolithTreeEntry& described) const;
    MonolithTreeEntry* FindEntry(const String& child) const;
    QarrChunk* FindChunk(int place, QarrChunk::Type type) const;
    bool AddEntry(std::unique_ptr<MonolithTreeEntry> added, std::uint64_t size);

    // Counted, while the two below are plain references: they keep nothing alive and must not
    // outlive what they refer to.
    const RefPointer<QarrStorageVolume> volume;
    MonolithTreeDirectory& entry;
    QarrChunk& content;
};

class QarrStorageFactory : public SpecificObjectFactory {
public:
    Object* Create(ObjectFactoryArgs& args) override;
};
}
