/*
 * Sends pictures through the PNG, BMP, PCX and JPEG codecs and checks that good files are read
 * rightly and bad ones are refused without harm. The usual path is MakeNoise, Encode, then
 * FindCodec, which lets the object factory choose a decoder from the stream, and at last Decode
 * into a second Picture. Other tests build files by hand, take them from an outside program, or
 * cut and spoil encoded ones. A null codec and a failed Decode both count as a refusal.
 */
#include "Foundation/ObjectCast.h"
#include "Render/BMPBitmapCodec.h"
#include "Render/JPGBitmapCodec.h"
#include "Render/PCXBitmapCodec.h"
#include "Render/PNGBitmapCodec.h"
#include "Support/IsNear.h"
#include <cstdio>
#include <fstream>
#include <functional>
#include <random>
#include <sys/resource.h>
#include <vector>

using namespace PLOQ;
using namespace PLOQ::PixelFormats;

// A picture and its memory.
struct Picture {
    // The settings hold bare pointers into the two vectors, so they are valid as long as this
    // Picture lives and its vectors aren't resized. Moving a Picture keeps the buffers, but the
    // settings of a copy would still point into the original. The height is widened first, so that
    // the product can't overflow 32 bits.
    Picture(unsigned width, unsigned height, PixelFormatCode format)
        : bytes(std::size_t(height) * ComputeRowByteCount(width, BitsPerPixel(format))), palette(256) {
        settings.width = width;
        settings.height = height;
        settings.pixelFormat = format;
        settings.pitch = static_cast<int>(ComputeRowByteCount(width, BitsPerPixel(format)));
        settings.pixels = bytes.data();
        settings.palette = palette.data();
    }
    std::vector<std::uint8_t> bytes;
    std::vector<Color> palette;
    TextureSettings settings;
};

// Nothing that repeats, so that no codec can hide a slip.
static Picture MakeNoise(unsigned width, unsigned height, PixelFormatCode format) {
    Picture picture(width, height, format);
    // The fixed seed gives the same bytes in each run, so a failure can be repeated.
    std::minstd_rand random(7);
    for (std::uint8_t& byte : picture.bytes)
        byte = static_cast<std::uint8_t>(random() >> 8);
    // Red equals the index, so that a test can tell from a decoded pixel which entry was used:
    // entry 1 is (1, 254, 7).
    for (unsigned i = 0; i < 256; ++i)
        picture.palette[i] = Color::FromBytes(static_cast<std::uint8_t>(i), static_cast<std::uint8_t>(255 - i), 7);
    return picture;
}

// The empty parentheses set the buffer to zero, and the stream takes it over as its owner.
static RefPointer<DataStream> MakeStream(std::size_t size) {
    return RefPointer<DataStream>(
        new DataStream(new std::uint8_t[size](), static_cast<unsigned>(size), DataStream::Ownership::Owned));
}

// Encodes into a buffer of the largest size the codec may need. The tests that cut files rely on
// GetSize of the returned stream being the true length of the file, not that upper limit.
template <class Codec>
static RefPointer<DataStream> Encode(const Picture& picture, const BitmapCodec::EncodeArgs* args = nullptr) {
    RefPointer<Codec> codec(new Codec);
    codec->SetStream(MakeStream(codec->GetMaxEncodedSize(picture.settings)));
    EXPECT_TRUE(codec->Encode(picture.settings, args));
    return codec->GetStream();
}

static RefPointer<BitmapCodec> FindCodec(const RefPointer<DataStream>& stream) {
    // A static local, so the factories are registered at the first call and not again for later
    // streams.
    static const bool registered = BitmapCodec::RegisterFactories();
    EXPECT_TRUE(registered);
    BitmapCodec::LoadArgs args(stream);
    return RefPointer<BitmapCodec>(
        ObjectCast<BitmapCodec>(ObjectFactory::Instance()->Create(typeid(BitmapCodec), args)));
}

TEST(BitmapCodec, PicturesComeBackAsTheyWent) {
    const struct {
        const char* name;
        PixelFormatCode format;
        std::function<RefPointer<DataStream>(const Picture&)> encode;
    } cases[] = {
        {"png rgb", RGB, [](const Picture& p) { return Encode<PNGBitmapCodec>(p); }},
        {"png rgba", RGBA, [](const Picture& p) { return Encode<PNGBitmapCodec>(p); }},
        {"png bgr", BGR, [](const Picture& p) { return Encode<PNGBitmapCodec>(p); }},
        {"png 256 colours", Index8, [](const Picture& p) { return Encode<PNGBitmapCodec>(p); }},
        {"png 2 colours", Index1, [](const Picture& p) { return Encode<PNGBitmapCodec>(p); }},
        {"bmp rgb", RGB, [](const Picture& p) { return Encode<BMPBitmapCodec>(p); }},
        {"bmp rgba", RGBA, [](const Picture& p) { return Encode<BMPBitmapCodec>(p); }},
        {"bmp 16 colours", Index4, [](const Picture& p) { return Encode<BMPBitmapCodec>(p); }},
        {"pcx rgb", RGB, [](const Picture& p) { return Encode<PCXBitmapCodec>(p); }},
    };
    // The widths are chosen for uneven row ends: 33 pixels of one bit need five bytes with a
    // single bit used in the last, and 7 RGB pixels take 21 bytes, which BMP fills up to 24.
    for (const auto& c : cases)
        for (const unsigned width : {1u, 7u, 33u}) {
            SCOPED_TRACE(testing::Message() << c.name << ", " << width << " wide");
            const Picture picture = MakeNoise(width, 5, c.format);
            const auto codec = FindCodec(c.encode(picture));
            ASSERT_TRUE(codec);
            EXPECT_EQ(codec->GetHeader()->width, width);
            Picture read(width, 5, c.format);
            ASSERT_TRUE(codec->Decode(read.settings));
            if (BitsPerPixel(c.format) >= 8) {
                EXPECT_EQ(read.bytes, picture.bytes);
            }
            if (c.format & PaletteFlag) {
                // Bits behind the last pixel don't matter: compare what is seen.
                Picture seen(width, 5, RGBA);
                // This is the second Decode of the same codec, which must start again from the
                // first row.
                ASSERT_TRUE(codec->Decode(seen.settings));
                EXPECT_EQ(read.palette[1], picture.palette[1]);
                // The first pixel lies in the highest bits. With 4 bits a byte of 0xA7 is shifted
                // by 4 and gives index 10, and the red of entry 10 is 10 as well.
                const std::uint8_t first = picture.bytes[0] >> (8 - BitsPerPixel(c.format));
                EXPECT_EQ(seen.bytes[0], first);
            }
        }
}

TEST(BitmapCodec, JpegKeepsColoursNearly) {
    Picture picture(16, 16, RGB);
    for (unsigned i = 0; i < picture.bytes.size(); i += 3)
        picture.bytes[i] = 200, picture.bytes[i + 1] = 100, picture.bytes[i + 2] = 50;
    JPGBitmapCodec::EncodeArgs args;
    args.quality = 90;
    const auto codec = FindCodec(Encode<JPGBitmapCodec>(picture, &args));
    ASSERT_TRUE(codec);
    // JPEG stores no alpha, so decoding to RGBA must fill in 255. Red 200 and blue 50 lie far
    // enough apart to show exchanged channels despite the tolerance of 4.
    Picture read(16, 16, RGBA);
    ASSERT_TRUE(codec->Decode(read.settings));
    EXPECT_NEAR(read.bytes[0], 200, 4);
    EXPECT_NEAR(read.bytes[2], 50, 4);
    EXPECT_EQ(read.bytes[3], 255);
}

static RefPointer<DataStream> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    // The empty braces make the iterator that marks the end of the stream. A file that can't be
    // opened gives no bytes at all.
    const std::vector<char> bytes((std::istreambuf_iterator<char>(file)), {});
    const auto stream = MakeStream(bytes.size());
    std::copy(bytes.begin(), bytes.end(), stream->GetData());
    return stream;
}

// Files that other programs write, of kinds that ours never does.
TEST(BitmapCodec, ReadsFilesOfOtherPrograms) {
    if (std::system("convert -version >/dev/null 2>&1") != 0)
        GTEST_SKIP() << "no program that converts pictures";
    const std::string folder = testing::TempDir();
    const struct {
        const char* options;
        const char* file;
    } cases[] = {
        {"-interlace PNG", "interlaced.png"},
        {"-depth 16", "deep.png"},
        {"-colorspace Gray -alpha on", "PNG32:grey.png"},
        {"-compress RLE -colors 200", "BMP3:runs.bmp"},
        {"", "BMP3:plain.bmp"},
        {"", "runs.pcx"},
        {"-colors 250", "colours.pcx"},
        {"", "photo.jpg"},
    };
    for (const auto& c : cases) {
        // Splits "PNG32:grey.png" into the prefix "PNG32:" and the plain name, because the prefix
        // must stand before the folder in the command. Without a colon find returns npos, and npos
        // + 1 wraps round to 0, so plain is the whole name.
        const std::string name(c.file), plain = name.substr(name.find(':') + 1);
        const std::string prefix = name.find(':') == std::string::npos ? "" : name.substr(0, name.find(':') + 1);
        const std::string command = "convert -size 31x9 gradient:white-black " + std::string(c.options) + " " + prefix +
                                    folder + plain + " >/dev/null 2>&1";
        ASSERT_EQ(std::system(command.c_str()), 0) << command;
        const auto codec = FindCodec(ReadFile(folder + plain));
        ASSERT_TRUE(codec) << c.file;
        Picture read(31, 9, RGBA);
        ASSERT_TRUE(codec->Decode(read.settings)) << c.file;
        // The gradient runs from white at the top to black at the bottom. The last pixel of 31 by
        // 9 is number 8 * 31 + 30 = 278 and begins at byte 1112.
        EXPECT_GT(read.bytes[0], 240) << c.file;
        EXPECT_LT(read.bytes[(8 * 31 + 30) * 4], 15) << c.file;
        EXPECT_EQ(read.bytes[3], 255) << c.file;
    }
}

static RefPointer<DataStream> MakeFile(std::initializer_list<std::vector<std::uint8_t>> parts) {
    std::vector<std::uint8_t> bytes;
    for (const auto& part : parts)
        bytes.insert(bytes.end(), part.begin(), part.end());
    const auto stream = MakeStream(bytes.size());
    std::copy(bytes.begin(), bytes.end(), stream->GetData());
    return stream;
}

// Two rows of three pixels, as others fill up the end of rows and of files: black, white, black and white, black,
// white.
TEST(BitmapCodec, FindsTheRowsOfOtherPrograms) {
    std::vector<std::uint8_t> pcxHeader(128);
    const std::uint8_t start[] = {10, 5, 0, 1, 0, 0, 0, 0, 2, 0, 1, 0};
    std::copy(std::begin(start), std::end(start), pcxHeader.begin());
    pcxHeader[65] = 1; // planes
    pcxHeader[66] = 2; // bytes a row
    const std::vector<std::uint8_t> bmpInfo = {40, 0, 0, 0, 3, 0, 0, 0, 2, 0, 0, 0, 1, 0, 16, 0, 3, 0, 0, 0,
                                               0,  0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,  0, 0, 0, 0, 0};
    // Both files hold the same picture. Three pixels of one bit fit into one byte, but the PCX
    // header announces two bytes a row; a reader that went by the width would take the filler byte
    // for the second row.
    const struct {
        const char* name;
        RefPointer<DataStream> file;
    } cases[] = {
        {"pcx with even rows", MakeFile({pcxHeader, {0x40, 0, 0xA0, 0}})},
        {"bmp with masks behind its header, and something behind its end",
         MakeFile({{'B', 'M', 92, 0, 0, 0, 0, 0, 0, 0, 66, 0, 0, 0},
                   bmpInfo,
                   {0, 0xF8, 0, 0, 0xE0, 7, 0, 0, 0x1F, 0, 0, 0},
                   {255, 255, 0, 0, 255, 255, 0, 0},
                   {0, 0, 255, 255, 0, 0, 0, 0},
                   {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}})},
    };
    for (const auto& c : cases) {
        const auto codec = FindCodec(c.file);
        ASSERT_TRUE(codec) << c.name;
        Picture read(3, 2, RGB);
        ASSERT_TRUE(codec->Decode(read.settings)) << c.name;
        // The top row comes first here, whereas the BMP above stores its bottom row first. Each
        // row has nine bytes and no filler, unlike the rows in the files.
        const std::vector<std::uint8_t> expected = {0,   0,   0,   255, 255, 255, 0,   0,   0,
                                                    255, 255, 255, 0,   0,   0,   255, 255, 255};
        EXPECT_EQ(read.bytes, expected) << c.name;
    }
}

TEST(BitmapCodec, RefusesFilesThatAreCutOff) {
    const Picture picture = MakeNoise(9, 6, RGB);
    for (const auto& whole : {Encode<PNGBitmapCodec>(picture), Encode<BMPBitmapCodec>(picture),
                              Encode<PCXBitmapCodec>(picture), Encode<JPGBitmapCodec>(picture)})
        for (unsigned size = 1; size < whole->GetSize(); ++size) {
            const auto cut = MakeStream(size);
            std::copy_n(whole->GetData(), size, cut->GetData());
            const auto codec = FindCodec(cut);
            Picture read(9, 6, RGB);
            EXPECT_FALSE(codec && codec->Decode(read.settings)) << size << " of " << whole->GetSize();
        }
}

// Any answer is fine but a crash, and memory that the file can't justify.
TEST(BitmapCodec, SurvivesDamagedFiles) {
    const Picture picture = MakeNoise(9, 6, RGB), colours = MakeNoise(9, 6, Index4);
    std::minstd_rand random(3);
    for (const auto& whole :
         {Encode<PNGBitmapCodec>(picture), Encode<BMPBitmapCodec>(picture), Encode<BMPBitmapCodec>(colours),
          Encode<PCXBitmapCodec>(picture), Encode<JPGBitmapCodec>(picture)})
        for (unsigned round = 0; round < 3000; ++round) {
            // Every third round cuts the file to a random length of at least one byte; the others
            // keep it whole.
            const unsigned size = round % 3 == 0 ? random() % whole->GetSize() + 1 : whole->GetSize();
            const auto damaged = MakeStream(size);
            std::copy_n(whole->GetData(), size, damaged->GetData());
            // Changes none to three bytes within the first 150, where headers and tables lie.
            // Round 5, for example, keeps the full length and changes one byte. The smaller of
            // size and 150 keeps the index inside a short file.
            for (unsigned i = 0; i < round % 4; ++i)
                damaged->GetData()[random() % std::min(size, 150u)] = static_cast<std::uint8_t>(random() >> 8);
            const auto codec = FindCodec(damaged);
            // A spoiled header may claim any size, and the test itself would have to provide the
            // memory for it. With this limit a picture takes at most 300 * 300 * 4 = 360,000
            // bytes.
            if (!codec || codec->GetHeader()->width > 300 || codec->GetHeader()->height > 300)
                continue;
            Picture read(codec->GetHeader()->width, codec->GetHeader()->height, RGBA);
            std::ignore = codec->Decode(read.settings);
        }
}

// Takes the length from the string, so zero bytes inside it are kept.
static RefPointer<DataStream> MakeStream(const std::string& bytes) {
    const RefPointer<DataStream> stream = MakeStream(bytes.size());
    std::ranges::copy(bytes, stream->GetData());
    return stream;
}

static std::string GetBytes(const DataStream& stream) {
    return {stream.GetData(), stream.GetData() + stream.GetSize()};
}

TEST(BitmapCodec, APngThatClaimsAHugeTextTakesNoMemory) {
    // The signature has 8 bytes and the header chunk 25: length, type, 13 bytes of data and a
    // checksum.
    constexpr std::size_t signatureAndHeader = 33;
    const std::string file = GetBytes(*Encode<PNGBitmapCodec>(MakeNoise(2, 2, RGB))).substr(0, signatureAndHeader);
    rusage before, after;
    getrusage(RUSAGE_SELF, &before);
    // The chunk claims 0x7FFFFFF0 bytes, nearly 2 GB, but ends after "Author". A reader that
    // reserved the claimed length and filled it would show up in the peak below.
    EXPECT_FALSE(FindCodec(MakeStream(file + "\x7F\xFF\xFF\xF0tEXtAuthor")));
    // This value is the peak of the whole process and never falls, so the difference is what this
    // one call has added to it.
    getrusage(RUSAGE_SELF, &after);
    EXPECT_LT(after.ru_maxrss - before.ru_maxrss, 100'000) << "kilobytes";
}

TEST(BitmapCodec, RefusesAJpegOfEndlessScans) {
    using namespace std::string_literals;
    // The tables of a real file, called progressive, and then scans without data.
    std::string head = GetBytes(*Encode<JPGBitmapCodec>(MakeNoise(8, 8, RGB)));
    // Changing the marker FF C0 to FF C2 turns a baseline file into a progressive one, which may
    // have many scans. The cut at FF DA then removes the real scan and leaves the tables.
    head[head.find("\xFF\xC0") + 1] = '\xC2';
    head.resize(head.find("\xFF\xDA"));
    const auto decode = [&](int scanCount) {
        std::string file = head;
        // The suffix s is needed: as a plain literal the text would end at its first zero, after
        // two bytes. Each scan is ten bytes long, so 3000 of them make a file of little more than
        // 30,000 bytes that asks for 3000 passes over the picture.
        for (int scan = 0; scan < scanCount; ++scan)
            file += "\xFF\xDA\x00\x08\x01\x01\x00\x00\x00\x00"s;
        const RefPointer<BitmapCodec> codec = FindCodec(MakeStream(file + "\xFF\xD9"));
        // The temporary Picture lives until the end of the whole expression, so its pixels are
        // there while Decode writes to them.
        return codec && codec->Decode(Picture(8, 8, RGB).settings);
    };
    // Twenty scans must still work, so the limit can't simply forbid repeated scans.
    EXPECT_TRUE(decode(20));
    EXPECT_FALSE(decode(3000));
}

TEST(BMPBitmapCodec, FollowsRuns) {
    // 3 times 7, one pixel as it is, a jump of one row down and one pixel on, and the end.
    const std::uint8_t runs[] = {3, 7, 0, 3, 1, 2, 3, 0, 0, 0, 0, 2, 1, 0, 1, 9, 0, 1};
    std::uint8_t rows[14] = {};
    BMPBitmapCodec::DecodeRLE8(runs, std::end(runs), 7, 2, rows);
    // The entries not listed are zero, so pixels that no run touches must keep the zeros they had
    // before.
    const std::uint8_t expected[14] = {7, 7, 7, 1, 2, 3, 0, 0, 9};
    EXPECT_TRUE(std::equal(rows, rows + 14, expected));
}
