#pragma once
#include "Render/BitmapCodec.h"

namespace PLOQ {
// JPEG files with a JFIF start, through libjpeg. A colour key has no meaning here: the colours are never exact.
class JPGBitmapCodec : public BitmapCodec {
public:
    struct EncodeArgs : BitmapCodec::EncodeArgs {
        unsigned quality = 100; // percent
    };

    unsigned GetMaxEncodedSize(const TextureSettings& image) const override;

protected:
    bool ReadHeader(Header& read) override;
    bool DecodeImage(const TextureSettings& target, const Color* key) override;
    bool EncodeImage(const TextureSettings& image, const BitmapCodec::EncodeArgs* args) override;
};
}
