#include "UI/BitmapMask.h"
#include "Foundation/ObjectRegistry.h"
#include "Storage/WholeFile.h"

namespace PLOQ {
static std::uint32_t ReadNumber(const AString& bytes, unsigned offset, unsigned length) {
    std::uint32_t number = 0;
    while (length-- > 0)
        number = number << 8 | static_cast<std::uint8_t>(bytes[offset + length]);
    return number;
}

// Lowest bytes first: "BM", at 2 the file's length, at 10 where the runs begin, at 14 the header's length (40), at 18
// and 22 width and height (signed), at 26 planes (1) and bits a pixel (8) in two bytes each, at 30 the compression (1).
RefPointer<BitmapMask> BitmapMask::Load(const Path& path) {
    AString file;
    if (!LoadTextFile(path, file) || file.Length() < 58 || file[0] != 'B' || file[1] != 'M')
        return nullptr;
    const auto read = [&](unsigned offset, unsigned length = 4) { return ReadNumber(file, offset, length); };
    const auto readLength = [&](unsigned offset) { return Abs(static_cast<float>(std::int32_t(read(offset)))); };
    const Vector2 size(readLength(18), readLength(22));
    if (read(2) != file.Length() || read(10) > file.Length() || read(14) != 40 || size.x < 1 || size.y < 1 ||
        read(26, 2) != 1 || read(28, 2) != 8 || read(30) != 1)
        return nullptr;
    const RefPointer<BitmapMask> mask(new BitmapMask);
    mask->size = size;
    mask->runs = file.Substring(read(10));
    return mask;
}

BitmapMask::~BitmapMask() {
    if (factory)
        factory->masks.erase(key);
}

// Pairs of bytes, from the lowest row up: (n, value) is a run; (0, 0) ends a row and (0, 1) the picture; (0, 2) is
// followed by how far to skip right and up; (0, n) by n single values, padded to an even number.
std::uint8_t BitmapMask::SampleRLE8(const Vector2& point) const {
    if (!(point.x >= 0 && point.x < size.x && point.y >= 0 && point.y < size.y))
        return 0;
    const auto x = static_cast<std::int64_t>(point.x), y = static_cast<std::int64_t>(point.y);
    const char* bytes = runs.Data();
    const std::int64_t length = runs.Length();
    const auto byteAt = [&](std::int64_t i) { return static_cast<std::uint8_t>(i < length ? bytes[i] : 0); };
    std::int64_t row = static_cast<std::int64_t>(size.y) - 1, column = 0;
    for (std::int64_t next = 0; next + 2 <= length && (row > y || (row == y && column <= x));) {
        const std::uint8_t count = byteAt(next), value = byteAt(next + 1);
        next += 2;
        if (count > 0) {
            column += count;
            if (row == y && x < column)
                return value;
        } else if (value == 0) {
            --row;
            column = 0;
        } else if (value == 1) {
            break;
        } else if (value == 2) {
            column += byteAt(next);
            row -= byteAt(next + 1);
            next += 2;
        } else {
            if (row == y && x < column + value)
                return byteAt(next + x - column);
            column += value;
            next += value + value % 2;
        }
    }
    return 0;
}

RefPointer<BitmapMaskFactory> BitmapMaskFactory::Instance() {
    return GetRegistered<BitmapMaskFactory>(FourCharacterCode("BMSK"));
}

RefPointer<BitmapMask> BitmapMaskFactory::Get(const Path& path) {
    const String key = path.GetFullPath();
    if (const auto found = masks.find(key); found != masks.end())
        return found->second;
    const RefPointer<BitmapMask> mask = BitmapMask::Load(path);
    if (mask) {
        mask->factory = this;
        mask->key = key;
        masks[key] = mask.Get();
    }
    return mask;
}
}
