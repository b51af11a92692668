#pragma once
#include "Render/BitmapCodec.h"

namespace PLOQ {
// BMP: read in every kind that is around, from old 12-byte headers to run lengths and bit fields; written uncompressed.
class BMPBitmapCodec : public BitmapCodec {
public:
    unsigned GetMaxEncodedSize(const TextureSettings& image) const override;

    // Pixels as run lengths, into rows of one byte, or half a byte, a pixel. What the runs leave out is 0.
    static void DecodeRLE8(const std::uint8_t* from, const std::uint8_t* end, unsigned width, unsigned height,
                           std::uint8_t* rows);
    static void DecodeRLE4(const std::uint8_t* from, const std::uint8_t* end, unsigned width, unsigned height,
                           std::uint8_t* rows);

protected:
    bool ReadHeader(Header& read) override;
    bool DecodeImage(const TextureSettings& target, const Color* key) override;
    bool EncodeImage(const TextureSettings& image, const EncodeArgs* args) override;

private:
    enum Compression : std::uint32_t { None, RunLength8, RunLength4, BitFields };
    // What decoding needs of the file's own headers.
    struct FileHeader {
        std::uint32_t pixelOffset = 0;
        std::uint32_t infoSize = 0;
        std::int32_t width = 0;
        std::int32_t height = 0; // negative: the first row is the top one
        std::uint16_t planes = 0, bitCount = 0;
        std::uint32_t compression = None;
        std::uint32_t coloursUsed = 0;
        std::uint32_t masks[4] = {}; // red, green, blue, alpha
    };
    bool ReadFileHeader();
    PixelFormatCode GetStoredFormat() const;
    void ReadPalette();

    FileHeader file;
};
}
