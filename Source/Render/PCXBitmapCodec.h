#pragma once
#include "Render/BitmapCodec.h"

namespace PLOQ {
// PCX of version 5: black and white, 256 colours or full colour, plain or as run lengths.
class PCXBitmapCodec : public BitmapCodec {
public:
    unsigned GetMaxEncodedSize(const TextureSettings& image) const override;

protected:
    bool ReadHeader(Header& read) override;
    bool DecodeImage(const TextureSettings& target, const Color* key) override;
    bool EncodeImage(const TextureSettings& image, const EncodeArgs* args) override;

private:
    unsigned planes = 1, bitsPerPlane = 8, planeBytes = 0;
    bool hasRuns = true;
};
}
