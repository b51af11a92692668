#pragma once
#include "Render/BitmapCodec.h"

namespace PLOQ {
// PNG, through libpng. Samples of 16 bits are read as 8; the transparency of palettes is passed over.
class PNGBitmapCodec : public BitmapCodec {
public:
    unsigned GetMaxEncodedSize(const TextureSettings& image) const override;

protected:
    bool ReadHeader(Header& read) override;
    bool DecodeImage(const TextureSettings& target, const Color* key) override;
    bool EncodeImage(const TextureSettings& image, const EncodeArgs* args) override;
};
}
