#include "Storage/ZipStorageFile.h"
#include "Foundation/Crc32.h"
#include "Storage/Directory.h"
#include <cstring>
#include <zlib.h>

namespace PLOQ {
ZipStorageFile::ZipStorageFile(Directory* parent, const String& name, const FileAccess& mode,
                               const RefPointer<ZipStorageVolume>& volume, const RefPointer<ZipFileHeader>& header)
    : File(parent, name, mode), volume(volume), header(header) {
    header->openCounts.Enter(mode);
}

ZipStorageFile::~ZipStorageFile() {
    header->openCounts.Leave(GetMode());
    if (header->openCounts.IsOpen())
        return;
    header->contents = ByteBlock();
    header->isLoaded = header->isChanged = false;
}

void ZipStorageFile::OnFinalRelease() {
    if (header->openCounts.IsOpenOnce())
        Commit();
}

bool ZipStorageFile::SetAttributes(const StorageAttributes& attributes) {
    header->attributes = attributes;
    return true;
}

bool ZipStorageFile::SetTimes(const FileTimes& times) {
    header->times = times;
    return true;
}

bool ZipStorageFile::Load() {
    if (header->isLoaded)
        return true;
    if (!volume->FindData(*header))
        return false;
    const bool isStored = header->data.method == ZipFileHeader::Stored;
    if (isStored && !GetMode().write)
        return true;
    header->isLoaded =
        header->contents.Allocate(header->data.size) &&
        (isStored ? volume->ReadData(*header, 0, header->data.size, header->contents.Data()) : Inflate());
    return header->isLoaded;
}

// Without a look at the checksum: there are archives about whose tools didn't care.
bool ZipStorageFile::Inflate() {
    ByteBlock compressed;
    if (!compressed.Allocate(header->data.compressedSize) ||
        !volume->ReadData(*header, 0, compressed.GetSize(), compressed.Data()))
        return false;
    z_stream stream{};
    stream.next_in = compressed.Data();
    stream.avail_in = compressed.GetSize();
    stream.next_out = header->contents.Data();
    stream.avail_out = header->contents.GetSize();
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK)
        return false;
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    return result == Z_STREAM_END && stream.avail_out == 0;
}

std::uint64_t ZipStorageFile::DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) {
    if (!header->isLoaded)
        return volume->ReadData(*header, from, count, buffer) ? count : 0;
    std::memcpy(buffer, header->contents.Data() + from, count);
    return count;
}

std::uint64_t ZipStorageFile::DoWriteAt(std::uint64_t to, std::uint64_t count, const void* bytes) {
    if (!header->contents.Write(to, count, bytes))
        return 0;
    header->isChanged = true;
    return count;
}

bool ZipStorageFile::DoSetSize(std::uint64_t size) {
    if (!header->contents.SetSize(size))
        return false;
    header->isChanged = true;
    return true;
}

// False when the result would be larger than the contents, or memory is short.
static bool Deflate(const ByteBlock& contents, ByteBlock& compressed) {
    z_stream stream{};
    constexpr int mostMemory = 9;
    if (!compressed.Allocate(contents.GetSize()) ||
        deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, -MAX_WBITS, mostMemory, Z_DEFAULT_STRATEGY) != Z_OK)
        return false;
    stream.next_in = contents.Data();
    stream.avail_in = contents.GetSize();
    stream.next_out = compressed.Data();
    stream.avail_out = compressed.GetSize();
    const int result = deflate(&stream, Z_FINISH);
    deflateEnd(&stream);
    return result == Z_STREAM_END && compressed.SetSize(stream.total_out);
}

bool ZipStorageFile::Commit() {
    if (!header->isChanged)
        return true;
    Crc32 checksum;
    checksum.Add(header->contents.Data(), header->contents.GetSize());
    ZipFileHeader::Data data = header->data;
    data.flags &= ~ZipFileHeader::SizesFollowData;
    data.checksum = checksum.Get();
    data.size = header->contents.GetSize();
    ByteBlock compressed;
    const bool isDeflated = data.size != 0 && Deflate(header->contents, compressed);
    const ByteBlock& written = isDeflated ? compressed : header->contents;
    data.method = isDeflated ? ZipFileHeader::Deflated : ZipFileHeader::Stored;
    data.compressedSize = written.GetSize();
    if (!volume->WriteData(*header, data, written.Data()))
        return false;
    header->isChanged = false;
    return true;
}
}
