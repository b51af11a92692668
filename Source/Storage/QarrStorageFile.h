/*
 * Joins a tree entry, for attributes and times, with a chunk, for the bytes, behind the File
 * interface. The counted volume is held as long as this object lives; the entry and the chunk are
 * plain references that must stay valid just as long.
 */
#pragma once
#include "Storage/QarrStorageVolume.h"

namespace PLOQ {
// An open file in a QAR archive. It reads and writes in place.
class QarrStorageFile : public File {
public:
    QarrStorageFile(Directory* parent, const FileAccess& mode, const RefPointer<QarrStorageVolume>& volume,
                    MonolithTreeEntry& entry, QarrChunk& data);
    ~QarrStorageFile() override;
    void OnFinalRelease() override;

    StorageAttributes GetAttributes() const override;
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override { return entry.times; }
    bool SetTimes(const FileTimes& times) override;

protected:
    std::uint64_t DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) override;
    std::uint64_t DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) override;
    // Asks the chunk, not entry.size, which TakeSize only brings up to date afterwards.
    std::uint64_t DoGetSize() const override { return data.GetPayloadSize(); }
    bool DoSetSize(std::uint64_t size) override;
    bool DoFlush() override { return volume->Commit(); }

private:
    void TakeSize();

    const RefPointer<QarrStorageVolume> volume;
    MonolithTreeEntry& entry;
    QarrChunk& data;
};
}
