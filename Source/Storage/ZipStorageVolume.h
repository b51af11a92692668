#pragma once
#include "Foundation/Containers.h"
#include "Foundation/RefPointer.h"
#include "Storage/File.h"
#include "Storage/ZipFileHeader.h"

namespace PLOQ {
// One name in a zip archive, with those below it. Folders that only exist because something lies in them have no
// header.
struct ZipTreeNode : Object {
    explicit ZipTreeNode(const RefPointer<ZipFileHeader>& header = {}) : header(header) {}
    bool IsDirectory() const { return !header || header->attributes.directory; }

    RefPointer<ZipFileHeader> header;
    BasicMap<String, RefPointer<ZipTreeNode>, StringCaseInsensitiveLess<String>> children;
};

// An open zip archive: one disk, not encrypted, not more than 4 GB. It is changed where it lies:
//
//     local header, contents     of each entry
//     ...
//     central directory          what the archive really holds, and where
//     end record                 where the central directory is
//
// A change moves what lies behind it. Whoever has much to lose writes a new archive with SafeSave.
class ZipStorageVolume : public Object {
public:
    explicit ZipStorageVolume(const RefPointer<File>& archive) : archive(archive), root(new ZipTreeNode) {}

    // First of all. False when the file is no zip archive. An empty file is an empty one, and stays as it is until
    // something is added.
    [[nodiscard]] bool ReadCentralDirectory();
    const RefPointer<ZipTreeNode>& GetRoot() const { return root; }
    bool IsWritable() const { return archive->GetMode().write; }

    // A new, empty entry; see ZipFileHeader for the path. Null when the archive is full, or the disk.
    RefPointer<ZipFileHeader> AddEntry(const String& path);
    [[nodiscard]] bool RemoveEntry(ZipFileHeader& header);

    // Finds the contents of an entry, which may be read from then on. False when the archive contradicts itself there.
    [[nodiscard]] bool FindData(ZipFileHeader& header);
    [[nodiscard]] bool ReadData(const ZipFileHeader& header, std::uint64_t from, std::uint64_t count, void* buffer);
    // Replaces the contents with `data.compressedSize` bytes.
    [[nodiscard]] bool WriteData(ZipFileHeader& header, const ZipFileHeader::Data& data, const void* bytes);

    // Makes a whole archive of a file that nothing was added to. False when any change has failed so far.
    [[nodiscard]] bool Finish();
    // Remembers a failure for Finish.
    bool Note(bool success);

private:
    bool FindEndOfCentralDirectory(std::uint32_t& directorySize);
    bool AddToTree(const RefPointer<ZipFileHeader>& header);
    ZipFileHeader::Data ReadLocalHeader(ZipFileHeader& header);
    std::uint32_t GetEntrySpan(const ZipFileHeader& header) const;
    bool ChangeLength(std::uint32_t start, std::uint32_t oldLength, std::uint32_t newLength);
    bool Reserve(std::uint64_t newCentralOffset);
    bool WriteCentralDirectory();

    const RefPointer<File> archive;
    const RefPointer<ZipTreeNode> root;
    BasicArray<RefPointer<ZipFileHeader>> headers; // in the order of the central directory
    std::uint32_t centralOffset = 0;
    std::vector<unsigned char> tail; // what follows the last record, with the end record
    std::size_t endRecord = 0;       // where in the tail that is
    unsigned impliedFolders = 0;     // those without an entry
    bool hasFailed = false;
};
}
