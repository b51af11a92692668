#include "Storage/ZipStorageFile.h"
#include "Foundation/Crc32.h"
#include "Storage/Directory.h"
#include <cstring>
#include <vector>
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

bool ZipStorageFile::Prepare() {
    return header->isLoaded || (volume->FindData(*header) && (!GetMode().write || Load()));
}

bool ZipStorageFile::Load() {
    header->isLoaded = header->contents.Allocate(header->data.size) && ReadAll(header->contents.Data());
    return header->isLoaded;
}

bool ZipStorageFile::ReadAll(void* buffer) {
    return header->data.method == ZipFileHeader::Stored ? volume->ReadData(*header, 0, header->data.size, buffer)
                                                        : Inflate(buffer);
}

// Without a look at the checksum: there are archives about whose tools didn't care.
bool ZipStorageFile::Inflate(void* buffer) {
    z_stream stream{};
    stream.next_out = static_cast<unsigned char*>(buffer);
    stream.avail_out = header->data.size;
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK)
        return false;
    // In pieces that stay in the processor's cache.
    std::vector<unsigned char> piece(std::min<std::uint32_t>(header->data.compressedSize, 0x40000));
    int result = Z_OK;
    for (std::uint32_t done = 0; result == Z_OK && done < header->data.compressedSize;) {
        stream.next_in = piece.data();
        stream.avail_in = std::min(static_cast<unsigned>(piece.size()), header->data.compressedSize - done);
        if (!volume->ReadData(*header, done, stream.avail_in, piece.data()))
            break;
        done += stream.avail_in;
        result = inflate(&stream, Z_NO_FLUSH);
    }
    inflateEnd(&stream);
    return result == Z_STREAM_END && stream.avail_out == 0;
}

std::uint64_t ZipStorageFile::DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) {
    if (!header->isLoaded) {
        if (header->data.method == ZipFileHeader::Stored)
            return volume->ReadData(*header, from, count, buffer) ? count : 0;
        // Mostly everything is read at once, and needs no place of its own in memory.
        if (count == header->data.size)
            return ReadAll(buffer) ? count : 0;
        if (!Load())
            return 0;
    }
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
