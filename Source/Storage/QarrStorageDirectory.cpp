/*
 * Presents one folder of a mounted archive as a Directory, by joining its entry in the tree with
 * the chunk that holds its contents. The two lists are matched by place: the chunk at a place
 * belongs to the entry at the same place, so adding and removing must change both alike. Changes
 * are marked on the shared volume and written by its Commit. The factory at the end opens or
 * creates the archive file, mounts the volume and returns its top folder.
 */
#include "Storage/QarrStorageDirectory.h"
#include "Storage/Archive.h"
#include "Storage/EntryNames.h"
#include "Storage/PackQar.h"
#include "Storage/QarrStorageFile.h"

namespace PLOQ {
bool QarrStorageDirectory::SetAttributes(const StorageAttributes& attributes) {
    return volume->SetAttributes(entry, attributes) && volume->Commit();
}

bool QarrStorageDirectory::SetTimes(const FileTimes& times) {
    return volume->SetTimes(entry, times) && volume->Commit();
}

MonolithTreeEntry* QarrStorageDirectory::FindEntry(const String& child) const {
    const int place = entry.Find(child);
    return place < 0 ? nullptr : entry.GetEntries()[place].get();
}

QarrChunk* QarrStorageDirectory::FindChunk(int place, QarrChunk::Type type) const {
    // More chunks than entries are accepted, since AddEntry puts new ones last and a surplus at
    // the end doesn't shift the others. The type must match too, so a file's entry never leads to
    // a folder's chunk.
    const auto& chunks = content.GetChildren();
    // With fewer of them than entries, nobody knows any more which belongs to whom.
    if (place < 0 || chunks.size() < entry.GetEntries().size() || chunks[place]->GetType() != type)
        return nullptr;
    return chunks[place].get();
}

// Committing is left to the caller: CreateChildDirectory does it at once, OpenChildFile doesn't.
// The name must have been checked before.
bool QarrStorageDirectory::AddEntry(std::unique_ptr<MonolithTreeEntry> added, std::uint64_t size) {
    // Left over where the program ended before the tree was written.
    while (content.GetChildren().size() > entry.GetEntries().size())
        if (!content.RemoveChild(content.GetChildren().size() - 1))
            return false;
    const QarrChunk::Type type =
        added->attributes.directory ? QarrChunk::Type::DirectoryContent : QarrChunk::Type::FileData;
    // After the loop there can't be too many chunks, but there may be too few, and then nothing is
    // added. The chunk comes before the entry, so an interruption leaves a surplus chunk that the
    // loop can remove, not an entry without contents.
    if (content.GetChildren().size() != entry.GetEntries().size() || !content.AddChild(type, size))
        return false;
    added->size = size;
    // AddChild has put the chunk last, so the match by place relies on this entry being last as
    // well.
    entry.Add(std::move(added));
    volume->MarkChanged();
    return true;
}

Directory* QarrStorageDirectory::OpenChildDirectory(const String& child) {
    const int place = entry.Find(child);
    QarrChunk* chunk = FindChunk(place, QarrChunk::Type::DirectoryContent);
    // A place of -1 has already given a null chunk, so it is never used as an index here.
    auto* folder = chunk ? dynamic_cast<MonolithTreeDirectory*>(entry.GetEntries()[place].get()) : nullptr;
    return folder ? new QarrStorageDirectory(this, folder->name, volume, *folder, *chunk) : nullptr;
}

// How many folders of the archive it lies in.
unsigned QarrStorageDirectory::GetDepth() const {
    // The count ends at the border of the volume, so an archive inside another one starts again at
    // 0. The top folder has 0, and "b" in "a/b" has 2.
    const auto* above = dynamic_cast<const QarrStorageDirectory*>(parent.Get());
    return above && above->volume == volume ? above->GetDepth() + 1 : 0;
}

bool QarrStorageDirectory::CreateChildDirectory(const String& child) {
    // With a deeper one, the archive couldn't be opened any more.
    return GetDepth() < DeepestArchiveFolder && volume->IsWritable() && IsEntryName(child) && entry.Find(child) < 0 &&
           AddEntry(std::make_unique<MonolithTreeDirectory>(child), 0) && volume->Commit();
}

File* QarrStorageDirectory::OpenChildFile(const String& child, const FileAccess& mode, IfMissing ifMissing,
                                          std::optional<std::uint64_t> newSize) {
    // A missing file is made only if the caller allows it, the volume is writable and the name is
    // valid. Its chunk gets the wanted size at once, or 0 when none is given.
    if (entry.Find(child) < 0 && (ifMissing == IfMissing::Fail || !volume->IsWritable() || !IsEntryName(child) ||
                                  !AddEntry(std::make_unique<MonolithTreeEntry>(child), newSize.value_or(0))))
        return nullptr;
    QarrChunk* data = FindChunk(entry.Find(child), QarrChunk::Type::FileData);
    // Can't be null: the name was either found above or has just been added.
    MonolithTreeEntry& file = *FindEntry(child);
    if (!data || file.attributes.directory || !file.openCounts.Allows(mode) ||
        (mode.write && !volume->GetAttributes(file).writable))
        return nullptr;
    return File::Resize(new QarrStorageFile(this, mode, volume, file, *data), newSize);
}

// A folder counts as protected when anything below it, at whatever depth, isn't writable. So
// deleting it with ReadOnly::Keep spares the whole folder.
static bool IsProtected(const MonolithTreeEntry& entry) {
    const auto* folder = dynamic_cast<const MonolithTreeDirectory*>(&entry);
    return !entry.attributes.writable ||
           (folder && std::any_of(folder->GetEntries().begin(), folder->GetEntries().end(),
                                  [](const auto& child) { return IsProtected(*child); }));
}

// Fails without a change to the tree when the child is missing, in use or protected. The test for
// a missing place has to come first, as FindEntry would give null for the later ones.
bool QarrStorageDirectory::DeleteChild(const String& child, ReadOnly readOnly) {
    CriticalSectionLock inside(StorageLock());
    const int place = entry.Find(child);
    // Whoever has something open in a folder holds the folder too.
    if (place < 0 || !volume->IsWritable() || FindHeld(child) || FindEntry(child)->openCounts.IsOpen() ||
        (readOnly == ReadOnly::Keep && IsProtected(*FindEntry(child))) ||
        content.GetChildren().size() < entry.GetEntries().size() || !content.RemoveChild(place))
        return false;
    // The chunk is already gone from the same place. Both lists close up together, so the entries
    // behind still match their chunks; had the chunk's removal failed, the entry would have
    // stayed.
    entry.Remove(place);
    volume->MarkChanged();
    return volume->Commit();
}

// Attributes come from the volume rather than straight from the entry, and folders report a size
// of 0.
Descriptor QarrStorageDirectory::Describe(const MonolithTreeEntry& described) const {
    return {described.name, volume->GetAttributes(described), described.times,
            described.attributes.directory ? 0 : described.size};
}

bool QarrStorageDirectory::GetChildInfo(const String& child, Descriptor& info) {
    const MonolithTreeEntry* found = FindEntry(child);
    if (found)
        info = Describe(*found);
    return found;
}

bool QarrStorageDirectory::SetChildInfo(const String& child, const StorageAttributes* attributes,
                                        const FileTimes* times) {
    // A null pointer leaves that part as it is. Both changes share one Commit, which isn't reached
    // if either of them fails.
    MonolithTreeEntry* found = FindEntry(child);
    return found && (!attributes || volume->SetAttributes(*found, *attributes)) &&
           (!times || volume->SetTimes(*found, *times)) && volume->Commit();
}

bool QarrStorageDirectory::FindChildren(const String& pattern, BasicSet<Descriptor>& found) {
    for (const std::unique_ptr<MonolithTreeEntry>& child : entry.GetEntries())
        // Not those whose names can't be used, nor the second one of a name.
        if (MatchWildcard(child->name, pattern) && FindEntry(child->name) == child.get())
            found.insert(Describe(*child));
    return true;
}

Object* QarrStorageFactory::Create(ObjectFactoryArgs& args) {
    ArchiveFile archive;
    // A new file has nothing to mount yet, so an empty archive is packed into it first. Null tells
    // that this factory can't supply the archive.
    if (!archive.Open(args, ".qar") || (archive.isNew && !PackQar(nullptr, *archive.file)))
        return nullptr;
    // The reference releases the volume when mounting fails. GetTop and GetTopContent are asked
    // only after Mount has succeeded.
    const RefPointer<QarrStorageVolume> volume(new QarrStorageVolume(archive.file));
    if (!volume->Mount())
        return nullptr;
    Directory* folder =
        new QarrStorageDirectory(archive.folder.Get(), archive.name, volume, volume->GetTop(), volume->GetTopContent());
    if (!archive.alias.IsEmpty())
        folder->AddAlias(archive.alias);
    return folder;
}
}
