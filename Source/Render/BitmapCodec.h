#pragma once
#include "Foundation/BasicArray.h"
#include "Foundation/ObjectFactory.h"
#include "Render/DataStream.h"
#include "Render/TextureSettings.h"
#include <optional>

namespace PLOQ {
// Reads and writes images of one file format, in memory. Whoever doesn't know the format asks the object factory:
//
//     BitmapCodec::LoadArgs args(stream);
//     RefPointer<BitmapCodec> codec = ObjectCast<BitmapCodec>(ObjectFactory::Instance()->Create(typeid(BitmapCodec),
//     args)); if (codec) {
//         const BitmapCodec::Header& header = *codec->GetHeader();     // tells what memory to prepare
//         codec->Decode(image);
//     }
//
// To write, attach an empty stream of GetMaxEncodedSize bytes and call Encode; the stream then has the length of the
// file. Nothing here throws, whatever the bytes hold. A codec serves one thread at a time.
class BitmapCodec : public virtual Object {
public:
    struct Header {
        unsigned width = 0, height = 0;
        // Of the pixels as they are stored.
        PixelFormatCode format = 0;
        unsigned encodedSize = 0; // bytes
    };
    struct LoadArgs : ObjectFactoryArgs {
        explicit LoadArgs(const RefPointer<DataStream>& file) : stream(file) {}
        RefPointer<DataStream> stream;
    };
    // Asks for a codec without a stream.
    struct SaveArgs : ObjectFactoryArgs {};
    // How to encode; each format has its own.
    struct EncodeArgs {
        virtual ~EncodeArgs() = default;
    };

    // Makes all formats known to the object factory, before the first image is loaded. False the second time.
    static bool RegisterFactories();

    void SetStream(const RefPointer<DataStream>& newStream);
    const RefPointer<DataStream>& GetStream() const { return stream; }
    // Null when the stream holds something else, or a kind of the format that we don't read.
    const Header* GetHeader();

    // Fills the target, which is at least as large as the image, in the target's own format. Pixels of the colour `key`
    // become transparent. False for damaged images; the target may then be partly filled.
    [[nodiscard]] bool Decode(const TextureSettings& target, const Color* key = nullptr);

    // More than the encoded image ever takes; 0 when it can't be encoded.
    virtual unsigned GetMaxEncodedSize(const TextureSettings& image) const = 0;
    [[nodiscard]] bool Encode(const TextureSettings& image, const EncodeArgs* args = nullptr);

protected:
    // Sides and bytes beyond these are refused: images also come inside other people's models.
    static constexpr unsigned LargestSide = 16384;
    static constexpr std::uint64_t MostBytes = 512u << 20;
    static bool IsReasonable(unsigned width, unsigned height, unsigned bytesPerRow);
    static std::uint64_t RowBytes(unsigned width, unsigned bitsPerPixel) {
        return (std::uint64_t(width) * bitsPerPixel + 7) / 8;
    }

    // The stream has data. Fills `palette` where the format's header has one.
    virtual bool ReadHeader(Header& read) = 0;
    // All preconditions hold; the header has been read.
    virtual bool DecodeImage(const TextureSettings& target, const Color* key) = 0;
    virtual bool EncodeImage(const TextureSettings& image, const EncodeArgs* args) = 0;

    const std::uint8_t* GetData() const { return stream->GetData(); }
    unsigned GetSize() const { return stream->GetSize(); }
    const Header& GetKnownHeader() const { return *header; }
    // Of so many colours, from black to white.
    void UseGreyRamp(unsigned count);

    // Of the image last read.
    BasicArray<Color> palette;

private:
    RefPointer<DataStream> stream;
    std::optional<Header> header;
};

// Offers a codec for every stream that it understands.
template <class Codec> class BitmapCodecFactoryHelper : public SpecificObjectFactory {
public:
    Object* Create(ObjectFactoryArgs& args) override {
        if (dynamic_cast<BitmapCodec::SaveArgs*>(&args))
            return new Codec;
        const auto* load = dynamic_cast<BitmapCodec::LoadArgs*>(&args);
        if (!load)
            return nullptr;
        Codec* codec = new Codec;
        codec->SetStream(load->stream);
        if (codec->GetHeader())
            return codec;
        delete codec;
        return nullptr;
    }
};
}
