/*
 * Turns one entry of a zip archive's central directory into fields and back, and keeps the raw
 * record beside them. A header starts from a path, which lays out a fresh record, or from archive
 * bytes through Read, which checks the lengths before it copies the name and what follows. Callers
 * change data and localOffset directly; GetRecord writes them into the record, so its bytes are
 * current only after that call.
 */
#include "Storage/ZipFileHeader.h"
#include "Storage/EntryNames.h"
#include "Storage/Stream.h"

namespace PLOQ {
static constexpr std::uint32_t Signature = 0x02014B50;

ZipFileHeader::ZipFileHeader(const String& path)
    : attributes{.directory = path.EndsWithChar('/'), .readable = true, .writable = true, .deletable = true} {
    const AString name = path.ToUTF8();
    record.resize(RecordSize + name.Length());
    Stream stream(record.data(), static_cast<std::uint32_t>(record.size()), Stream::LittleEndian);
    std::uint16_t version = 20;
    // UTF-8 is longer than the path as soon as one character isn't ASCII: "é.txt" has 5 characters
    // but 6 bytes.
    if (name.Length() != path.Length()) {
        // Plain ASCII is the same in all encodings that others may take it for. Of the rest, unzip believes that it is
        // UTF-8 only when it comes from Unix; then there must be access rights too.
        data.flags = NameIsUTF8;
        // Gives 0x0314: the 3 in the high byte is what ReadAttributes takes for Unix, and 20 stays
        // in the low byte.
        version |= 3 << 8;
        stream.position = 38;
        stream.WriteUInt32((attributes.directory ? 040755u : 0100644u) << 16);
        stream.position = 0;
    }
    stream.WriteUInt32(Signature);
    stream.WriteUInt16(version).WriteUInt16(20);
    stream.position = 28;
    stream.WriteUInt16(static_cast<std::uint16_t>(name.Length()));
    stream.position = RecordSize;
    stream.WriteBytes(name.Data(), name.Length());
}

RefPointer<ZipFileHeader> ZipFileHeader::Read(const unsigned char* bytes, std::size_t available) {
    RefPointer<ZipFileHeader> header(new ZipFileHeader);
    header->record.assign(bytes, bytes + std::min<std::size_t>(available, RecordSize));
    Stream stream(header->record.data(), RecordSize, Stream::LittleEndian);
    std::uint32_t signature, size = RecordSize;
    // The length is tested first, so the signature is never read from a record that was cut short.
    if (available < RecordSize || (stream.ReadUInt32(signature), signature != Signature))
        return nullptr;
    Data& data = header->data;
    stream.position = 8;
    stream.ReadUInt16(data.flags);
    stream.ReadUInt16(data.method);
    stream.position = 16;
    stream.ReadUInt32(data.checksum);
    stream.ReadUInt32(data.compressedSize);
    stream.ReadUInt32(data.size);
    // Name, extra field and comment: with them the size is at most 46 + 3 * 65535 = 196651, so the
    // sum can't overflow.
    for (int i = 0; i < 3; ++i) {
        std::uint16_t length;
        stream.ReadUInt16(length);
        size += length;
    }
    if (size > available)
        return nullptr;
    // Has to come before the record is assigned anew, which may move the bytes that the stream
    // points to.
    stream.position = 42;
    stream.ReadUInt32(header->localOffset);
    header->record.assign(bytes, bytes + size);
    header->ReadAttributes();
    return header;
}

void ZipFileHeader::ReadAttributes() {
    Stream stream(record.data(), RecordSize, Stream::LittleEndian);
    std::uint16_t madeBy;
    std::uint32_t external;
    stream.position = 4;
    stream.ReadUInt16(madeBy);
    stream.position = 38;
    stream.ReadUInt32(external);
    const unsigned unixMode = external >> 16;
    switch (madeBy >> 8) {
    case 0: // MS-DOS
        attributes = {.readable = true, .writable = !(external & 1), .hidden = bool(external & 2)};
        break;
    case 3: // Unix
    case 19:
        attributes = {
            .readable = bool(unixMode & 0400), .writable = bool(unixMode & 0200), .executable = bool(unixMode & 0100)};
        break;
    default: attributes = {.readable = true, .writable = true};
    }
    // Each case above replaces the whole structure, so these two come last. A folder is known by
    // its name alone, whatever the external attributes say.
    attributes.deletable = attributes.writable;
    attributes.directory = GetRawPath().EndsWithChar('/');
}

bool ZipFileHeader::SetAttributes(const StorageAttributes& changed) {
    if (changed.directory != attributes.directory)
        return false;
    attributes = changed;
    return true;
}

const std::vector<unsigned char>& ZipFileHeader::GetRecord() {
    Stream stream(record.data(), RecordSize, Stream::LittleEndian);
    stream.position = 8;
    stream.WriteUInt16(data.flags).WriteUInt16(data.method);
    stream.position = 16;
    stream.WriteUInt32(data.checksum);
    stream.WriteUInt32(data.compressedSize);
    stream.WriteUInt32(data.size);
    stream.position = 42;
    stream.WriteUInt32(localOffset);
    return record;
}

AString ZipFileHeader::GetRawPath() const {
    // Low byte first: 5 and 1 make 5 + 256 = 261.
    const unsigned length = record[28] | record[29] << 8;
    return AString(reinterpret_cast<const char*>(record.data()) + RecordSize, length);
}

String ZipFileHeader::GetPath() const {
    // Few tools set the flag. Valid UTF-8 is hardly ever meant as something else.
    String path;
    DecodeName(GetRawPath(), path);
    return path;
}
}
