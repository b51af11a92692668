/*
 * Reads and writes go straight to the file's data chunk, while attributes and times change only
 * the tree entry in memory, through the volume. A changed size is copied into the entry and marks
 * the tree as changed, and the final release commits the tree.
 */
#include "Storage/QarrStorageFile.h"
#include "Storage/Directory.h"

namespace PLOQ {
QarrStorageFile::QarrStorageFile(Directory* parent, const FileAccess& mode, const RefPointer<QarrStorageVolume>& volume,
                                 MonolithTreeEntry& entry, QarrChunk& data)
    : File(parent, entry.name, mode), volume(volume), entry(entry), data(data) {
    entry.openCounts.Enter(mode);
}

QarrStorageFile::~QarrStorageFile() {
    // Needs the same mode that Enter got, so that the counts balance.
    entry.openCounts.Leave(GetMode());
}

void QarrStorageFile::OnFinalRelease() {
    std::ignore = volume->Commit();
}

StorageAttributes QarrStorageFile::GetAttributes() const {
    return volume->GetAttributes(entry);
}

bool QarrStorageFile::SetAttributes(const StorageAttributes& attributes) {
    return volume->SetAttributes(entry, attributes);
}

bool QarrStorageFile::SetTimes(const FileTimes& times) {
    return volume->SetTimes(entry, times);
}

std::uint64_t QarrStorageFile::DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) {
    return data.ReadData(from, count, buffer) ? count : 0;
}

std::uint64_t QarrStorageFile::DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) {
    const bool isWritten = data.WriteData(to, count, bytes);
    // Also after a failed write, since the chunk's size may have changed before it failed.
    TakeSize();
    return isWritten ? count : 0;
}

bool QarrStorageFile::DoSetSize(std::uint64_t size) {
    const bool isSet = data.SetDataSize(size);
    TakeSize();
    return isSet;
}

void QarrStorageFile::TakeSize() {
    if (entry.size == data.GetPayloadSize())
        return;
    entry.size = data.GetPayloadSize();
    volume->MarkChanged();
}
}
