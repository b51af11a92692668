#include "Storage/ZipStorageVolume.h"
#include "Storage/Archive.h"
#include "Storage/EntryNames.h"
#include "Storage/Stream.h"
#include <limits>

namespace PLOQ {
static constexpr unsigned EndRecordSize = 22, LocalHeaderSize = 30;
static constexpr std::uint32_t EndSignature = 0x06054B50, LocalSignature = 0x04034B50;
static constexpr unsigned MostEntries = 0xFFFF;
static constexpr std::uint64_t LargestArchive = std::numeric_limits<std::uint32_t>::max();

// Goes through the central directory piece by piece, so that memory is only taken for what really are records.
class RecordReader {
public:
    RecordReader(File& archive, std::uint32_t start, std::uint32_t size)
        : archive(archive), next(start), unread(size) {}

    // Null behind the last one.
    RefPointer<ZipFileHeader> Read() {
        constexpr std::uint32_t longestRecord = ZipFileHeader::RecordSize + 3 * 0xFFFF;
        if (piece.size() - position < longestRecord && unread != 0 && !ReadPiece())
            return nullptr;
        const RefPointer<ZipFileHeader> header = ZipFileHeader::Read(piece.data() + position, piece.size() - position);
        if (header)
            position += header->GetRecord().size();
        return header;
    }
    // What is left then. False when that is more than a piece, or can't be read.
    bool TakeRest(std::vector<unsigned char>& rest) const {
        rest.assign(piece.begin() + static_cast<std::ptrdiff_t>(position), piece.end());
        return unread == 0;
    }

private:
    bool ReadPiece() {
        piece.erase(piece.begin(), piece.begin() + static_cast<std::ptrdiff_t>(position));
        position = 0;
        const std::size_t known = piece.size();
        const std::uint32_t added = std::min<std::uint32_t>(unread, 0x100000);
        piece.resize(known + added);
        if (!archive.ReadAt(next, added, piece.data() + known))
            return false;
        next += added;
        unread -= added;
        return true;
    }

    File& archive;
    std::uint64_t next;
    std::uint32_t unread;
    std::vector<unsigned char> piece;
    std::size_t position = 0; // in the piece
};

bool ZipStorageVolume::ReadCentralDirectory() {
    const std::uint64_t archiveSize = archive->GetSize();
    if (archiveSize == 0) {
        tail.resize(EndRecordSize);
        Stream(tail.data(), EndRecordSize, Stream::LittleEndian).WriteUInt32(EndSignature);
        return true;
    }
    std::uint32_t size;
    if (archiveSize > LargestArchive || !FindEndOfCentralDirectory(size))
        return false;
    RecordReader records(*archive, centralOffset, size);
    while (const RefPointer<ZipFileHeader> header = records.Read()) {
        if (headers.Size() == MostEntries || !AddToTree(header))
            return false;
        header->attributes.deletable &= IsWritable();
        headers.PushBack(header);
    }
    // Others may have put something of their own behind the records, but nothing large.
    std::vector<unsigned char> rest;
    if (!records.TakeRest(rest))
        return false;
    endRecord = rest.size();
    tail.insert(tail.begin(), rest.begin(), rest.end());
    // With fewer records than were counted, one of them is damaged and hides the rest.
    const unsigned counted = tail[endRecord + 10] | tail[endRecord + 11] << 8;
    return endRecord == 0 || headers.Size() >= counted;
}

// Searches from the end, because a comment may follow the record. Sets `centralOffset`, and `tail` to all from the
// record on.
bool ZipStorageVolume::FindEndOfCentralDirectory(std::uint32_t& directorySize) {
    constexpr std::uint64_t longestComment = 0xFFFF;
    const std::uint64_t archiveSize = archive->GetSize();
    const std::uint64_t start = archiveSize - std::min(archiveSize, EndRecordSize + longestComment);
    std::vector<unsigned char> end(archiveSize - start);
    if (!archive->ReadAt(start, end.size(), end.data()))
        return false;
    for (std::size_t position = end.size(); position-- > 0;) {
        Stream stream(end.data() + position, static_cast<std::uint32_t>(end.size() - position), Stream::LittleEndian);
        std::uint32_t signature;
        if (stream.size < EndRecordSize || (stream.ReadUInt32(signature), signature != EndSignature))
            continue;
        std::uint16_t disk, directoryDisk, diskRecords, records;
        stream.ReadUInt16(disk);
        stream.ReadUInt16(directoryDisk);
        stream.ReadUInt16(diskRecords);
        stream.ReadUInt16(records);
        stream.ReadUInt32(directorySize);
        stream.ReadUInt32(centralOffset);
        // The signature may also be a part of the comment; then this doesn't fit.
        if (disk == 0 && directoryDisk == 0 && diskRecords == records &&
            std::uint64_t(centralOffset) + directorySize == start + position) {
            tail.assign(end.begin() + static_cast<std::ptrdiff_t>(position), end.end());
            return true;
        }
    }
    return false;
}

// Entries whose names would lead elsewhere are left out, but stay in the archive. So does the second one of a name.
bool ZipStorageVolume::AddToTree(const RefPointer<ZipFileHeader>& header) {
    BasicArray<String> names;
    header->GetPath().Split('/', names);
    if (names.Contains(String()))
        return false;
    if (names.IsEmpty() || names.Size() > DeepestArchiveFolder || !std::all_of(names.begin(), names.end(), IsEntryName))
        return true;
    ZipTreeNode* node = root.Get();
    for (unsigned i = 0; i + 1 < names.Size(); ++i) {
        RefPointer<ZipTreeNode>& folder = node->children[names[i]];
        if (!folder) {
            // More of them than could have entries are nothing that a real archive needs.
            if (++impliedFolders > MostEntries)
                return false;
            folder = new ZipTreeNode;
        }
        node = folder.Get();
    }
    RefPointer<ZipTreeNode>& place = node->children[names.Back()];
    if (!place)
        place = new ZipTreeNode(header);
    else if (!place->header && header->attributes.directory)
        place->header = header;
    return true;
}

RefPointer<ZipFileHeader> ZipStorageVolume::AddEntry(const String& path) {
    const RefPointer<ZipFileHeader> header(new ZipFileHeader(path));
    const AString name = header->GetRawPath();
    // A name that is too long doesn't fit into its record.
    if (!Note(headers.Size() < MostEntries && name == path.ToUTF8()))
        return nullptr;
    header->localLength = LocalHeaderSize + name.Length();
    header->localOffset = centralOffset;
    headers.PushBack(header);
    if (!Note(Reserve(std::uint64_t(centralOffset) + header->localLength))) {
        headers.PopBack();
        return nullptr;
    }
    // The directory first: until the rest is written, only the new entry is unreadable.
    centralOffset += header->localLength;
    std::vector<unsigned char> local(header->localLength);
    Stream stream(local.data(), header->localLength, Stream::LittleEndian);
    constexpr std::uint16_t version = 20;
    stream.WriteUInt32(LocalSignature);
    stream.WriteUInt16(version).WriteUInt16(header->data.flags);
    stream.position = 26;
    stream.WriteUInt16(static_cast<std::uint16_t>(name.Length()));
    stream.position = LocalHeaderSize;
    stream.WriteBytes(name.Data(), name.Length());
    return Note(WriteCentralDirectory() && archive->WriteAt(header->localOffset, local.size(), local.data())) ? header
                                                                                                              : nullptr;
}

bool ZipStorageVolume::RemoveEntry(ZipFileHeader& header) {
    ReadLocalHeader(header);
    const std::uint32_t span = GetEntrySpan(header);
    if (span == 0)
        return false;
    const auto place = std::find(headers.begin(), headers.end(), &header);
    const RefPointer<ZipFileHeader> removed = *place;
    headers.Erase(place);
    return Note(ChangeLength(removed->localOffset, span, 0));
}

// Sets the header's `localLength`, to 0 when there is none at its place.
ZipFileHeader::Data ZipStorageVolume::ReadLocalHeader(ZipFileHeader& header) {
    unsigned char bytes[LocalHeaderSize] = {};
    Stream stream(bytes, LocalHeaderSize, Stream::LittleEndian);
    std::uint32_t signature;
    std::uint16_t nameLength, extraLength;
    ZipFileHeader::Data data;
    const bool isRead = archive->ReadAt(header.localOffset, LocalHeaderSize, bytes);
    stream.ReadUInt32(signature);
    stream.position = 6;
    stream.ReadUInt16(data.flags);
    stream.ReadUInt16(data.method);
    stream.position = 14;
    stream.ReadUInt32(data.checksum);
    stream.ReadUInt32(data.compressedSize);
    stream.ReadUInt32(data.size);
    stream.ReadUInt16(nameLength);
    stream.ReadUInt16(extraLength);
    header.localLength = isRead && signature == LocalSignature ? LocalHeaderSize + nameLength + extraLength : 0;
    return data;
}

// All that belongs to the entry, up to the next one. 0 when it would reach into that, or both begin at the same place:
// then nothing here can be changed without harm.
std::uint32_t ZipStorageVolume::GetEntrySpan(const ZipFileHeader& header) const {
    std::uint32_t end = centralOffset;
    for (const RefPointer<ZipFileHeader>& other : headers) {
        if (other->localOffset == header.localOffset && other != &header)
            return 0;
        if (other->localOffset > header.localOffset)
            end = std::min(end, other->localOffset);
    }
    const std::uint64_t needed = std::uint64_t(header.localLength) + header.data.compressedSize;
    return header.localLength != 0 && header.localOffset + needed <= end ? end - header.localOffset : 0;
}

bool ZipStorageVolume::FindData(ZipFileHeader& header) {
    const ZipFileHeader::Data &data = header.data, local = ReadLocalHeader(header);
    // Who writes an archive in one go doesn't know the sizes yet at this place, or says so with all bits set.
    const auto agree = [&](std::uint32_t here, std::uint32_t there) {
        return here == there || here == 0xFFFFFFFF || (here == 0 && (data.flags & ZipFileHeader::SizesFollowData));
    };
    const bool isStored = data.method == ZipFileHeader::Stored;
    // No deflated byte gives more than 1032. The rest is for tiny files.
    const std::uint64_t largestSize =
        isStored ? data.compressedSize : 1032 * std::uint64_t(data.compressedSize) + 0x10000;
    return header.localLength != 0 && local.flags == data.flags && !(data.flags & ZipFileHeader::Encrypted) &&
           local.method == data.method && (isStored || data.method == ZipFileHeader::Deflated) &&
           agree(local.checksum, data.checksum) && agree(local.compressedSize, data.compressedSize) &&
           agree(local.size, data.size) && data.size <= largestSize &&
           (!isStored || data.size == data.compressedSize) &&
           std::uint64_t(header.localOffset) + header.localLength + data.compressedSize <= centralOffset;
}

bool ZipStorageVolume::ReadData(const ZipFileHeader& header, std::uint64_t from, std::uint64_t count, void* buffer) {
    return archive->ReadAt(header.localOffset + header.localLength + from, count, buffer);
}

bool ZipStorageVolume::WriteData(ZipFileHeader& header, const ZipFileHeader::Data& data, const void* bytes) {
    const std::uint32_t span = GetEntrySpan(header), start = header.localOffset + header.localLength;
    if (span == 0)
        return Note(false);
    const ZipFileHeader::Data old = std::exchange(header.data, data);
    if (!ChangeLength(start, span - header.localLength, data.compressedSize)) {
        header.data = old;
        return Note(false);
    }
    // Beside flags and method, and beside checksum and sizes, stands what doesn't change.
    unsigned char local[16];
    Stream stream(local, sizeof local, Stream::LittleEndian);
    stream.WriteUInt16(data.flags).WriteUInt16(data.method);
    stream.WriteUInt32(data.checksum);
    stream.WriteUInt32(data.compressedSize);
    stream.WriteUInt32(data.size);
    return Note(archive->WriteAt(header.localOffset + 6, 4, local) &&
                archive->WriteAt(header.localOffset + 14, 12, local + 4) &&
                archive->WriteAt(start, data.compressedSize, bytes));
}

// Of a stretch before the central directory, with all that follows it. What was in there is lost.
bool ZipStorageVolume::ChangeLength(std::uint32_t start, std::uint32_t oldLength, std::uint32_t newLength) {
    const std::uint32_t end = start + oldLength, behind = centralOffset - end;
    const std::uint64_t newCentralOffset = std::uint64_t(start) + newLength + behind;
    if (!Reserve(newCentralOffset))
        return false;
    for (const RefPointer<ZipFileHeader>& header : headers)
        if (header->localOffset >= end)
            header->localOffset += newLength - oldLength;
    centralOffset = static_cast<std::uint32_t>(newCentralOffset);
    // Each in the order that leaves a readable directory on disk as long as possible.
    return newLength > oldLength ? WriteCentralDirectory() && archive->MoveRange(end, start + newLength, behind)
                                 : archive->MoveRange(end, start + newLength, behind) && WriteCentralDirectory();
}

// Makes the archive large enough for its directory to lie there. Nothing else has changed when that fails.
bool ZipStorageVolume::Reserve(std::uint64_t newCentralOffset) {
    std::uint64_t size = newCentralOffset + tail.size();
    for (const RefPointer<ZipFileHeader>& header : headers)
        size += header->GetRecord().size();
    return size <= LargestArchive && (size <= archive->GetSize() || archive->SetSize(size));
}

bool ZipStorageVolume::WriteCentralDirectory() {
    std::vector<unsigned char> directory;
    for (const RefPointer<ZipFileHeader>& header : headers)
        directory.insert(directory.end(), header->GetRecord().begin(), header->GetRecord().end());
    const std::uint32_t size = static_cast<std::uint32_t>(directory.size() + endRecord);
    const std::uint16_t count = static_cast<std::uint16_t>(headers.Size());
    Stream stream(tail.data() + endRecord, EndRecordSize, Stream::LittleEndian);
    stream.position = 8;
    stream.WriteUInt16(count).WriteUInt16(count);
    stream.WriteUInt32(size);
    stream.WriteUInt32(centralOffset);
    directory.insert(directory.end(), tail.begin(), tail.end());
    return archive->WriteAt(centralOffset, directory.size(), directory.data()) &&
           archive->SetSize(centralOffset + directory.size());
}

bool ZipStorageVolume::Finish() {
    // What somebody still holds changed would be missing.
    for (const RefPointer<ZipFileHeader>& header : headers)
        if (header->isChanged)
            return false;
    return !hasFailed && (archive->GetSize() != 0 || WriteCentralDirectory());
}

bool ZipStorageVolume::Note(bool success) {
    hasFailed |= !success;
    return success;
}
}
