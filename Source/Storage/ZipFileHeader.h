#pragma once
#include "Foundation/Object.h"
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"
#include "Storage/ByteBlock.h"
#include "Storage/OpenCounts.h"
#include "Storage/StorageAttributes.h"
#include <vector>

namespace PLOQ {
// What the central directory of a zip archive says of one entry. All numbers are little-endian:
//
//     0 signature "PK\1\2"     10 method          28 length of the name      38 external attributes
//     4 made by                12 time, date      30 ... of the extra field  42 place of the local header
//     6 version needed         16 CRC-32          32 ... of the comment      46 name, extra field, comment
//     8 flags                  20 compressed size 34 disk
//                              24 size            36 internal attributes
class ZipFileHeader : public Object {
public:
    static constexpr unsigned RecordSize = 46;
    enum Flag : std::uint16_t { Encrypted = 1, SizesFollowData = 8, NameIsUTF8 = 0x800 };
    enum Method : std::uint16_t { Stored = 0, Deflated = 8 };

    // What changes when the contents do.
    struct Data {
        std::uint16_t flags = 0;
        std::uint16_t method = Stored;
        std::uint32_t checksum = 0;
        std::uint32_t compressedSize = 0;
        std::uint32_t size = 0;
    };

    // A new entry. The path's names are separated by "/"; that of a folder ends with one.
    explicit ZipFileHeader(const String& path);
    // From `available` bytes of the directory. Null when they don't begin with a whole record.
    static RefPointer<ZipFileHeader> Read(const unsigned char* bytes, std::size_t available);

    // As it stands in the directory. What we don't know of is kept.
    const std::vector<unsigned char>& GetRecord();
    // False for those that would make a folder of a file, or the other way round.
    bool SetAttributes(const StorageAttributes& changed);
    String GetPath() const;
    AString GetRawPath() const;
    std::uint32_t GetSize() const { return isLoaded ? contents.GetSize() : data.size; }

    Data data;
    std::uint32_t localOffset = 0; // where the local header lies in the archive
    std::uint32_t localLength = 0; // how long that is, with name and extra field; 0 until it has been read
    StorageAttributes attributes;
    FileTimes times; // only as long as the archive is open

    // While files of the entry are open, they share these.
    OpenCounts openCounts;
    ByteBlock contents;
    bool isLoaded = false; // else it is read from the archive
    bool isChanged = false;

private:
    ZipFileHeader() = default;
    void ReadAttributes();

    std::vector<unsigned char> record;
};
}
