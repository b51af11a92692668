/*
 * Reads and writes one entry of a zip archive, with the contents, flags and counts of openings
 * kept in the header that all openings of the entry share. Prepare has to succeed before anything
 * is read or written, as it locates the data and, for writing, loads it. Reads come from memory
 * once the entry is loaded, otherwise from the archive. Writes change only the memory, until
 * Commit packs it and hands it to the volume.
 */
#include "Storage/ZipStorageFile.h"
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
    // The contents stay as long as another opening uses them. If the last Commit failed, its
    // changes end here, but the volume has noted the failure for Finish.
    header->openCounts.Leave(GetMode());
    if (header->openCounts.IsOpen())
        return;
    header->contents = ByteBlock();
    header->isLoaded = header->isChanged = false;
}

void ZipStorageFile::OnFinalRelease() {
    // The last opening may be one for reading and still has to write what another one changed.
    if (header->openCounts.IsOpenOnce())
        Commit();
}

bool ZipStorageFile::SetAttributes(const StorageAttributes& attributes) {
    return header->SetAttributes(attributes);
}

bool ZipStorageFile::SetTimes(const FileTimes& times) {
    header->times = times;
    return true;
}

bool ZipStorageFile::Prepare() {
    // Loaded contents may be newer than the archive, so they are taken as they are. Writing needs
    // them complete in memory, because DoWriteAt and DoSetSize work on nothing else; reading can
    // wait.
    return header->isLoaded || (volume->FindData(*header) && (!GetMode().write || Load()));
}

bool ZipStorageFile::Load() {
    // An empty file counts as loaded without any reading, as it has no data to unpack.
    header->isLoaded =
        header->data.size == 0 || (header->contents.Allocate(header->data.size) && ReadAll(header->contents.Data()));
    return header->isLoaded;
}

bool ZipStorageFile::ReadAll(void* buffer) {
    return header->data.method == ZipFileHeader::Stored ? ReadStored(0, header->data.size, buffer) : Inflate(buffer);
}

// Straight from the archive. Whoever reads all of it, in pieces or at once, gets no damaged file.
bool ZipStorageFile::ReadStored(std::uint64_t from, std::uint64_t count, void* buffer) {
    if (!volume->ReadData(*header, from, count, buffer))
        return false;
    if (from == 0) {
        readChecksum = Crc32();
        readSize = 0;
    }
    // Only an unbroken run from the start can be checked. With 100 bytes, reads of 0 to 60 and 60
    // to 100 are summed up and compared at the end; one that starts at 80 after the first 60
    // passes unchecked.
    if (from != readSize)
        return true;
    readChecksum.Add(buffer, count);
    readSize += count;
    return readSize < header->data.size || IsWhole(readChecksum);
}

bool ZipStorageFile::IsWhole(const Crc32& checksum) const {
    // 0 was written by tools that don't know the checksum.
    return header->data.checksum == 0 || checksum.Get() == header->data.checksum;
}

bool ZipStorageFile::Inflate(void* buffer) {
    z_stream stream{};
    stream.next_out = static_cast<unsigned char*>(buffer);
    // Keeps a damaged stream from writing past the buffer, which must hold the full size.
    stream.avail_out = header->data.size;
    // A negative window size means raw deflate data, without the zlib header and trailer that zip
    // archives don't have.
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK)
        return false;
    // In pieces that stay in the processor's cache.
    std::vector<unsigned char> piece(std::min<std::uint32_t>(header->data.compressedSize, 0x10000));
    Crc32 checksum;
    int result = Z_OK;
    for (std::uint32_t done = 0; result == Z_OK && done < header->data.compressedSize;) {
        stream.next_in = piece.data();
        stream.avail_in = std::min(static_cast<unsigned>(piece.size()), header->data.compressedSize - done);
        if (!volume->ReadData(*header, done, stream.avail_in, piece.data()))
            break;
        // Counted before the call, because inflate lowers `avail_in`. An entry of 150000 bytes is
        // read as 65536, 65536 and 18928.
        done += stream.avail_in;
        const unsigned char* const start = stream.next_out;
        result = inflate(&stream, Z_NO_FLUSH);
        checksum.Add(start, static_cast<std::size_t>(stream.next_out - start));
    }
    inflateEnd(&stream);
    // The stream must have ended, filled the buffer exactly and match the checksum. A failed read
    // leaves `result` at Z_OK, so it fails here too.
    return result == Z_STREAM_END && stream.avail_out == 0 && IsWhole(checksum);
}

std::uint64_t ZipStorageFile::DoReadAt(std::uint64_t from, std::uint64_t count, void* buffer) {
    if (!header->isLoaded) {
        if (header->data.method == ZipFileHeader::Stored)
            return ReadStored(from, count, buffer) ? count : 0;
        // Mostly everything is read at once, and needs no place of its own in memory.
        if (count == header->data.size)
            return ReadAll(buffer) ? count : 0;
        // A deflated stream can't be entered in the middle, so for a part all of it is unpacked,
        // and kept for later reads until the last opening closes.
        if (!Load())
            return 0;
    }
    // Relies on a range that lies within the contents.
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
    // One call is enough, as all input and all room are there. If 1000 bytes would need 1005, the
    // room runs out, the result isn't Z_STREAM_END, and the caller stores them unpacked.
    const int result = deflate(&stream, Z_FINISH);
    deflateEnd(&stream);
    return result == Z_STREAM_END && compressed.SetSize(stream.total_out);
}

bool ZipStorageFile::Commit() {
    if (!header->isChanged)
        return true;
    Crc32 checksum;
    checksum.Add(header->contents.Data(), header->contents.GetSize());
    // A copy, so that the header keeps describing the old data until WriteData has made room for
    // the new.
    ZipFileHeader::Data data = header->data;
    // The sizes are known now and go into the local header itself.
    data.flags &= ~ZipFileHeader::SizesFollowData;
    data.checksum = checksum.Get();
    data.size = header->contents.GetSize();
    ByteBlock compressed;
    // Even an empty deflated stream takes some bytes, so an empty file is stored.
    const bool isDeflated = data.size != 0 && Deflate(header->contents, compressed);
    const ByteBlock& written = isDeflated ? compressed : header->contents;
    data.method = isDeflated ? ZipFileHeader::Deflated : ZipFileHeader::Stored;
    data.compressedSize = written.GetSize();
    if (!volume->WriteData(*header, data, written.Data()))
        return false;
    // Only after success: until then a later Flush tries again, and Finish refuses the archive.
    header->isChanged = false;
    return true;
}
}
