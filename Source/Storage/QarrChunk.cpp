/*
 * Reads and edits the tree of sized chunks that makes up an archive, directly in its file. Offsets
 * are relative to the parent's payload, and GetPayloadStart adds them up to a place in the file.
 * Changes of size go through Splice, which moves the bytes behind, corrects the offsets in memory
 * and rewrites the sizes up to the file header. Splice leaves added bytes undefined, so its
 * callers fill them.
 */
#include "Storage/QarrChunk.h"
#include "Storage/Stream.h"
#include <limits>

namespace PLOQ {
static constexpr std::uint32_t Magic = 0x51415252; // "QARR"
static constexpr std::uint16_t FormatVersion = 1, TypeGroup = 1;
static constexpr std::uint32_t IsDataFlag = 1;

// Decides both the flag in the header and whether GetChildren looks for chunks in the payload.
static bool IsContainer(QarrChunk::Type type) {
    return type == QarrChunk::Type::File || type == QarrChunk::Type::Root || type == QarrChunk::Type::DirectoryContent;
}

void QarrChunk::WriteHeader(Type type, std::uint64_t payloadSize, unsigned char* header) {
    Stream stream(header, HeaderSize, Stream::BigEndian);
    stream.WriteUInt16(TypeGroup).WriteUInt16(static_cast<std::uint16_t>(type));
    // The stored size includes the header: a payload of 100 bytes gives 120.
    stream.WriteUInt64(HeaderSize + payloadSize);
    stream.WriteUInt32(IsContainer(type) ? 0 : IsDataFlag);
    stream.WriteUInt32(0);
}

void QarrChunk::WriteFileHeader(std::uint64_t fileSize, unsigned char* header) {
    Stream stream(header, FileHeaderSize, Stream::BigEndian);
    stream.WriteUInt32(Magic);
    stream.WriteUInt64(fileSize);
    stream.WriteUInt16(FormatVersion);
    stream.WriteUInt32(0);
}

std::unique_ptr<QarrChunk> QarrChunk::Open(File& file) {
    unsigned char header[FileHeaderSize];
    Stream stream(header, FileHeaderSize, Stream::BigEndian);
    std::uint32_t magic;
    std::uint64_t size;
    std::uint16_t version;
    if (!file.ReadAt(0, FileHeaderSize, header))
        return nullptr;
    stream.ReadUInt32(magic);
    stream.ReadUInt64(size);
    stream.ReadUInt16(version);
    if (magic != Magic || size != file.GetSize() || version != FormatVersion)
        return nullptr;
    // The size equals the file's, and a whole header could be read from it, so the subtraction
    // can't go below 0.
    return std::unique_ptr<QarrChunk>(new QarrChunk(file, nullptr, Type::File, 0, size - FileHeaderSize));
}

// Follows the parents up to the file, whose payload starts at 18. Root at offset 0 then has its
// payload at 18 + 0 + 20 = 38, and the first child of Root at 58. Since nothing absolute is
// stored, moving a chunk leaves the offsets of its descendants valid.
std::uint64_t QarrChunk::GetPayloadStart() const {
    return parent ? parent->GetPayloadStart() + offset + HeaderSize : FileHeaderSize;
}

const std::vector<std::unique_ptr<QarrChunk>>& QarrChunk::GetChildren() {
    if (!isRead && IsContainer(type))
        ReadChildren();
    // Set even when reading stopped early, so a list cut short stays as it is and isn't read
    // twice.
    isRead = true;
    return children;
}

// Up to the first one that can't be right.
void QarrChunk::ReadChildren() {
    const std::uint64_t start = GetPayloadStart();
    // Never wraps, as each accepted size fits into what is left. In a payload of 70, chunks of 30
    // and 40 leave 40 and then 0, which ends the loop.
    for (std::uint64_t childOffset = 0; payloadSize - childOffset >= HeaderSize;) {
        unsigned char header[HeaderSize];
        Stream stream(header, HeaderSize, Stream::BigEndian);
        std::uint16_t group, childType;
        std::uint64_t size;
        if (!file.ReadAt(start + childOffset, HeaderSize, header))
            return;
        stream.ReadUInt16(group);
        stream.ReadUInt16(childType);
        stream.ReadUInt64(size);
        // A size below 20 might not advance at all, and one beyond the rest would reach out of
        // this payload.
        if (size < HeaderSize || size > payloadSize - childOffset)
            return;
        // Foreign chunks are kept as Unknown instead of being skipped, so that the places of the
        // others in the list still count them.
        const bool isKnown = group == TypeGroup && childType != 0 && childType < static_cast<unsigned>(Type::Unknown);
        children.emplace_back(
            new QarrChunk(file, this, isKnown ? Type(childType) : Type::Unknown, childOffset, size - HeaderSize));
        childOffset += size;
    }
}

QarrChunk* QarrChunk::FindChild(Type childType) {
    for (const std::unique_ptr<QarrChunk>& child : GetChildren())
        if (child->type == childType)
            return child.get();
    return nullptr;
}

QarrChunk* QarrChunk::AddChild(Type childType, std::uint64_t childPayloadSize) {
    // Behind something unreadable it would never be found again.
    const std::uint64_t end =
        GetChildren().empty() ? 0 : children.back()->offset + HeaderSize + children.back()->payloadSize;
    // The limit is tested before the 20 bytes of the header are added, so that the sum can't wrap.
    if (end != payloadSize || childPayloadSize > std::numeric_limits<std::uint64_t>::max() - HeaderSize ||
        !Splice(end, 0, HeaderSize + childPayloadSize))
        return nullptr;
    unsigned char header[HeaderSize];
    WriteHeader(childType, childPayloadSize, header);
    if (!file.WriteAt(GetPayloadStart() + end, HeaderSize, header) || !Clear(end + HeaderSize, childPayloadSize))
        return nullptr;
    // Joins the list only after Splice, which would otherwise move it by its own size, as it lies
    // right at the splice.
    children.emplace_back(new QarrChunk(file, this, childType, end, childPayloadSize));
    return children.back().get();
}

// The index must be valid. The removed chunk stays alive until its bytes are cut out; afterwards
// pointers to it and its children are invalid.
bool QarrChunk::RemoveChild(std::size_t index) {
    const std::unique_ptr<QarrChunk> removed = std::move(children[index]);
    children.erase(children.begin() + static_cast<std::ptrdiff_t>(index));
    return Splice(removed->offset, HeaderSize + removed->payloadSize, 0);
}

// Compares without adding `from` and `count`, whose sum could wrap.
bool QarrChunk::ReadData(std::uint64_t from, std::uint64_t count, void* buffer) const {
    return from <= payloadSize && count <= payloadSize - from && file.ReadAt(GetPayloadStart() + from, count, buffer);
}

// Enlarges the payload by what reaches beyond it: 30 bytes at 90 in a payload of 100 add 20.
bool QarrChunk::WriteData(std::uint64_t to, std::uint64_t count, const void* bytes) {
    if (to + count > payloadSize && !Splice(payloadSize, 0, to + count - payloadSize))
        return false;
    return file.WriteAt(GetPayloadStart() + to, count, bytes);
}

bool QarrChunk::SetDataSize(std::uint64_t size) {
    if (size <= payloadSize)
        return Splice(size, payloadSize - size, 0);
    const std::uint64_t oldSize = payloadSize;
    return Splice(oldSize, 0, size - oldSize) && Clear(oldSize, size - oldSize);
}

// Takes bytes out of the payload and makes room for others, whose contents are then left to the caller.
bool QarrChunk::Splice(std::uint64_t from, std::uint64_t removed, std::uint64_t added) {
    // `behind` counts everything up to the end of the file, including the chunks of other parents.
    const std::uint64_t fileSize = file.GetSize(), end = GetPayloadStart() + from + removed, behind = fileSize - end;
    if (added > std::numeric_limits<std::int64_t>::max() - fileSize)
        return false;
    // Cutting 30 bytes at position 500 of a file of 1000 moves the 470 bytes from 530 down to 500
    // and leaves 970.
    const std::uint64_t newFileSize = fileSize - removed + added;
    // Growing first, so that nothing is touched on a full disk.
    if ((newFileSize > fileSize && !file.SetSize(newFileSize)) || !file.MoveRange(end, end - removed + added, behind) ||
        !file.SetSize(newFileSize))
        return false;
    // Children of this chunk are compared with the splice; the loop below compares siblings with
    // the chunk that contains it.
    for (const std::unique_ptr<QarrChunk>& child : children)
        if (child->offset >= from + removed)
            child->offset += added - removed;
    for (QarrChunk* chunk = this; chunk; chunk = chunk->parent) {
        // When shrinking, the unsigned difference wraps, and adding it wraps back: 0 - 30 takes 30
        // away.
        chunk->payloadSize += added - removed;
        // The header lies before the spliced bytes, so its place is still right although the sizes
        // are changing.
        if (!chunk->WriteSize())
            return false;
        if (chunk->parent)
            for (const std::unique_ptr<QarrChunk>& sibling : chunk->parent->children)
                if (sibling->offset > chunk->offset)
                    sibling->offset += added - removed;
    }
    return true;
}

bool QarrChunk::Clear(std::uint64_t from, std::uint64_t count) {
    // Writes blocks of 64 KiB: 150,000 bytes go as 65,536 twice and 18,928. With a count of 0 the
    // block is empty, but the loop doesn't run.
    const std::vector<unsigned char> zeros(std::min<std::uint64_t>(count, 0x10000));
    for (std::uint64_t done = 0; done < count; done += zeros.size())
        if (!file.WriteAt(GetPayloadStart() + from + done, std::min<std::uint64_t>(zeros.size(), count - done),
                          zeros.data()))
            return false;
    return true;
}

bool QarrChunk::WriteSize() const {
    unsigned char size[8];
    const std::uint64_t headerSize = parent ? HeaderSize : FileHeaderSize;
    Stream(size, sizeof size, Stream::BigEndian).WriteUInt64(headerSize + payloadSize);
    // The size stands at byte 4 in both kinds of header. For a payload at 58 it is written at 58 -
    // 20 + 4 = 42, for the file at 4.
    return file.WriteAt(GetPayloadStart() - headerSize + 4, sizeof size, size);
}
}
