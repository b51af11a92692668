#pragma once
#include "Foundation/Crc32.h"
#include "Storage/ZipStorageVolume.h"

namespace PLOQ {
// An open file in a zip archive. What isn't stored as it is, or may be changed, is held in memory, for all openings of
// the file together; changes are written back by the last one to close, or by Flush.
class ZipStorageFile : public File {
public:
    ZipStorageFile(Directory* parent, const String& name, const FileAccess& mode,
                   const RefPointer<ZipStorageVolume>& volume, const RefPointer<ZipFileHeader>& header);
    ~ZipStorageFile() override;
    void OnFinalRelease() override;

    // Right after the opening. False when the archive is damaged there.
    [[nodiscard]] bool Prepare();

    StorageAttributes GetAttributes() const override { return header->attributes; }
    bool SetAttributes(const StorageAttributes& attributes) override;
    FileTimes GetTimes() const override { return header->times; }
    bool SetTimes(const FileTimes& times) override;

protected:
    std::uint64_t DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) override;
    std::uint64_t DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) override;
    std::uint64_t DoGetSize() const override { return header->GetSize(); }
    bool DoSetSize(std::uint64_t size) override;
    bool DoFlush() override { return Commit(); }

private:
    bool Load();
    bool ReadAll(void* buffer);
    bool ReadStored(std::uint64_t from, std::uint64_t count, void* buffer);
    bool Inflate(void* buffer);
    bool IsWhole(const Crc32& checksum) const;
    bool Commit();

    const RefPointer<ZipStorageVolume> volume;
    const RefPointer<ZipFileHeader> header;
    // Of the stored bytes that were read one after the other, from the first one on.
    Crc32 readChecksum;
    std::uint64_t readSize = 0;
};
}
