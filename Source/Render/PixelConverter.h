#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/Color.h"
#include "Render/PixelFormatCode.h"
#include <cstdint>

namespace PLOQ {
// The one place where pixels change their format. It takes rows from top to bottom, because reducing colours to 16 bits
// hands the errors on from row to row.
//
//     PixelConverter converter(PixelFormats::RGB, nullptr, PixelFormats::BGRA);
//     if (converter.IsPossible())
//         for (unsigned y = 0; y < height; ++y)
//             converter.ConvertRow(from + y * fromPitch, to + y * toPitch, width);
class PixelConverter {
public:
    // `sourcePalette` has as many colours as a source of indices can name; for others it is null. Pixels of the colour
    // `key` become transparent; alpha is not compared.
    PixelConverter(PixelFormatCode sourceFormat, const Color* sourcePalette, PixelFormatCode targetFormat,
                   const Color* key = nullptr);

    // False where there is no way: from two-bit indices, and from colours to indices.
    bool IsPossible() const { return convert != nullptr; }
    void ConvertRow(const std::uint8_t* from, std::uint8_t* to, unsigned width);

private:
    // Where a format keeps one of red, green, blue and alpha; no bits where it has none.
    struct Channel {
        unsigned shift = 0, bits = 0;
    };
    struct Layout {
        PixelFormatCode format = 0;
        Channel channels[4];
        unsigned bytes = 0;
        bool hasAlpha = false;
    };
    // Eight bits each.
    struct Pixel {
        unsigned values[4];
    };
    using ConvertFunction = void (PixelConverter::*)(const std::uint8_t* from, std::uint8_t* to, unsigned width);

    static Layout DescribeFormat(PixelFormatCode format);
    static std::uint32_t Pack(const Layout& layout, const Pixel& pixel);
    ConvertFunction ChooseFunction() const;
    void BuildPaletteTable(const Color* sourcePalette);
    std::uint32_t ConvertPixel(std::uint32_t pixel) const;

    void CopyRow(const std::uint8_t* from, std::uint8_t* to, unsigned width);
    void CopyKeyedRow(const std::uint8_t* from, std::uint8_t* to, unsigned width);
    void WidenIndices(const std::uint8_t* from, std::uint8_t* to, unsigned width);
    void LookUpColours(const std::uint8_t* from, std::uint8_t* to, unsigned width);
    void DitherRow(const std::uint8_t* from, std::uint8_t* to, unsigned width);
    template <unsigned SourceBytes, unsigned TargetBytes>
    void ConvertColours(const std::uint8_t* from, std::uint8_t* to, unsigned width);
    template <unsigned SourceBytes, unsigned TargetBytes>
    void MoveBytes(const std::uint8_t* from, std::uint8_t* to, unsigned width);

    Layout source, target;
    // The pixel values that are transparent, with the bits that count; none when `keyMask` is 0.
    std::uint32_t keyValue = 0, keyMask = 0;
    // For sources of indices: the target's pixel of each.
    std::uint32_t paletteTable[256];
    // Of the row above, for red, green and blue; with one entry more at either end.
    struct Errors {
        int values[3] = {};
    };
    BasicArray<Errors> carried;
    bool isLeftwards = false;
    ConvertFunction convert = nullptr;
};
}
