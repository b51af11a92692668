/*
 * Mount opens the chunks, checks the header and reads the whole directory tree into memory; after
 * that, attributes and times are read and changed in that copy. The setters only raise isChanged,
 * and Commit turns the tree back into bytes and writes them to the tree chunk. The header must be
 * read before the tree, because it tells the tree's byte order.
 */
#include "Storage/QarrStorageVolume.h"
#include "Storage/Stream.h"

namespace PLOQ {
bool QarrStorageVolume::Mount() {
    chunks = QarrChunk::Open(*archive);
    QarrChunk* root = chunks ? chunks->FindChild(QarrChunk::Type::Root) : nullptr;
    QarrChunk* header = root ? root->FindChild(QarrChunk::Type::ArchiveHeader) : nullptr;
    if (!header || !ReadArchiveHeader(*header))
        return false;
    topContent = root->FindChild(QarrChunk::Type::DirectoryContent);
    treeChunk = root->FindChild(QarrChunk::Type::DirectoryTree);
    return topContent && treeChunk && ReadTree();
}

bool QarrStorageVolume::ReadArchiveHeader(QarrChunk& header) {
    unsigned char bytes[6];
    // The header is big-endian whatever the tree is: the bytes 00 01 00 00 00 01 give version 1
    // and flags 1, so a little-endian tree.
    Stream stream(bytes, sizeof bytes, Stream::BigEndian);
    std::uint16_t version;
    std::uint32_t flags;
    if (header.GetPayloadSize() != sizeof bytes || !header.ReadData(0, sizeof bytes, bytes))
        return false;
    stream.ReadUInt16(version);
    stream.ReadUInt32(flags);
    isLittleEndian = flags & 1;
    return version == 1;
}

bool QarrStorageVolume::ReadTree() {
    const std::uint64_t size = treeChunk->GetPayloadSize();
    // Checked before the memory is taken and before the size is cut to 32 bits below.
    if (size > MonolithTreeDirectory::LargestTree)
        return false;
    std::vector<unsigned char> bytes(size);
    Stream stream(bytes.data(), static_cast<std::uint32_t>(size),
                  isLittleEndian ? Stream::LittleEndian : Stream::BigEndian);
    return treeChunk->ReadData(0, size, bytes.data()) && top.ReadTree(stream, archive->GetSize());
}

StorageAttributes QarrStorageVolume::GetAttributes(const MonolithTreeEntry& entry) const {
    StorageAttributes attributes = entry.attributes;
    attributes.writable &= IsWritable();
    attributes.deletable &= IsWritable();
    return attributes;
}

bool QarrStorageVolume::SetAttributes(MonolithTreeEntry& entry, const StorageAttributes& attributes) {
    // A file can't become a folder, nor a folder a file.
    if (!IsWritable() || attributes.directory != entry.attributes.directory)
        return false;
    entry.attributes = attributes;
    isChanged = true;
    return true;
}

bool QarrStorageVolume::SetTimes(MonolithTreeEntry& entry, const FileTimes& times) {
    if (!IsWritable())
        return false;
    entry.times = times;
    isChanged = true;
    return true;
}

bool QarrStorageVolume::Commit() {
    if (!isChanged)
        return true;
    const std::uint64_t size = top.GetTreeSize();
    if (size > MonolithTreeDirectory::LargestTree)
        return false;
    std::vector<unsigned char> bytes(size);
    Stream stream(bytes.data(), static_cast<std::uint32_t>(size),
                  isLittleEndian ? Stream::LittleEndian : Stream::BigEndian);
    top.WriteTree(stream);
    // Resized first, then written. If either fails, isChanged stays true and the next Commit tries
    // again.
    isChanged = !treeChunk->SetDataSize(size) || !treeChunk->WriteData(0, size, bytes.data());
    return !isChanged;
}
}
