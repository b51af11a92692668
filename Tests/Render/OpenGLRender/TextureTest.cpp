/*
 * Creates textures from pixels in memory, from image files and as bitmaps to be written later,
 * then draws most of them onto a square and compares the colours read back. Describe wraps raw
 * pixels for creation, and Draw shows just the part of the storage that the image fills. Other
 * tests cover refused sizes and formats, sharing of loaded files, and textures that outlive their
 * window. ImageFileTest adds Write, which puts a PNG into the memory folder and answers its path.
 */
#include "Render/BitmapObject.h"
#include "Support/DrawingTest.h"
#include "Support/TraceListener.h"
#include <QBuffer>

namespace PLOQ {
class TextureTest : public DrawingTest {
protected:
    static TextureSettings Describe(unsigned width, unsigned height, PixelFormatCode format, const void* pixels) {
        const unsigned pitch = ComputeRowByteCount(width, BitsPerPixel(format));
        // The cast is needed because the settings hold a pointer to writable pixels, as bitmaps
        // are also written through it.
        return {width, height, 1, format, pitch * height, static_cast<int>(pitch), const_cast<void*>(pixels), nullptr};
    }

    // Draws the image of the texture over a square of so many pixels, and answers the picture of it.
    QImage Draw(Texture& texture, unsigned size = 64) {
        VertexBuffer::CreateArgs args(4, 4);
        args.dynamic = true;
        args.texCoordDims = {2};
        const RefPointer<VertexBuffer> square = render->CreateVertexBuffer(args);
        const float side = static_cast<float>(size);
        // The image may fill only part of the storage. For 5 by 3 pixels in 8 by 4 the coordinates
        // end at 0.625 and 0.75.
        const float right = texture.GetSize().x / texture.GetAllocatedSize().x;
        const float bottom = texture.GetSize().y / texture.GetAllocatedSize().y;
        const float positions[] = {0, 0, 0, side, 0, 0, 0, side, 0, side, side, 0};
        const float coordinates[] = {0, 0, right, 0, 0, bottom, right, bottom};
        // Upper left, upper right, lower left, lower right: the order in which a strip of two
        // triangles covers the square.
        const int indices[] = {0, 1, 2, 3};
        square->SetPositionsRaw(positions, 0, 4, 0);
        square->SetTexCoordsRaw(coordinates, 0);
        square->SetIndices(indices, 0, 4, 0);
        square->SetPrimitiveType(PrimitiveType::TriangleStrip);
        BeginPicture();
        render->SetTexture(&texture, 0);
        render->SetVertexBuffer(square.Get());
        render->DrawVertexBuffer();
        // Reads only the square, so its last pixel is also the last of the picture.
        const QImage picture = ReadPicture(size, size);
        render->EndFrame();
        return picture;
    }
    static unsigned ColorAt(const QImage& picture, int x, int y) { return picture.pixel(x, y) & 0xFFFFFF; }
};

TEST_F(TextureTest, TakesThePixelsOfEveryFormat) {
    const float floats[] = {1, 0.5f, 0, 1};
    // Half floats: 0x3C00 is 1 and 0x3800 is 0.5, the same colour as in the floats above. Formats
    // without alpha leave the fourth number unread.
    const std::uint16_t halves[] = {0x3C00, 0x3800, 0, 0x3C00};
    const struct {
        const char* name;
        PixelFormatCode format;
        const void* pixel;
        unsigned color;
    } cases[] = {
        {"grey", PixelFormats::Grey8, "\x80", 0x808080},
        {"indices of a grey ramp", PixelFormats::Index8, "\x40", 0x404040},
        {"RGB", PixelFormats::RGB, "\xFF\x80\x00", 0xFF8000},
        {"BGR", PixelFormats::BGR, "\x00\x80\xFF", 0xFF8000},
        {"RGBA", PixelFormats::RGBA, "\xFF\x80\x00\xFF", 0xFF8000},
        {"BGRA", PixelFormats::BGRA, "\x00\x80\xFF\xFF", 0xFF8000},
        {"floats", PixelFormats::RGB32F, floats, 0xFF8000},
        {"floats with alpha", PixelFormats::RGBA32F, floats, 0xFF8000},
        {"halves", PixelFormats::RGB16F, halves, 0xFF8000},
        {"halves with alpha", PixelFormats::RGBA16F, halves, 0xFF8000},
    };
    for (const auto& c : cases) {
        Texture::CreateArgs2D args;
        // Asked for with every format, also with those that have no alpha.
        args.alphaMode = Texture::AlphaMode::AlphaChannel;
        args.bitmap = Describe(1, 1, c.format, c.pixel);
        const RefPointer<Texture> texture = render->CreateTexture(args);
        ASSERT_TRUE(texture) << c.name;
        EXPECT_EQ(ColorAt(Draw(*texture), 32, 32), c.color) << c.name;
        // The alpha mode is turned to opaque for 24-bit formats alone. Grey and float formats
        // without alpha keep the mode that was asked for.
        const bool isOpaque = BitsPerPixel(c.format) == 24;
        EXPECT_EQ(texture->GetAlphaMode() == Texture::AlphaMode::Opaque, isOpaque) << c.name;
    }
    for (PixelFormatCode refused : {PixelFormats::R5G6B5, PixelFormats::BGRX, PixelFormats::Index4}) {
        Texture::CreateArgs2D args;
        // The floats only serve as readable memory here; the format alone is the reason for the
        // refusal.
        args.bitmap = Describe(1, 1, refused, floats);
        EXPECT_FALSE(render->CreateTexture(args)) << refused;
    }
}

// An image of odd sides lies in larger storage: nothing of the rest may show, however it is drawn.
TEST_F(TextureTest, KeepsTheEdgesOfImagesThatFillNoStorage) {
    std::uint8_t white[5 * 3 * 3];
    std::fill(std::begin(white), std::end(white), 255);
    for (auto mode :
         {Texture::MipmapMode::None, Texture::MipmapMode::Mipmaps, Texture::MipmapMode::CompressedMipmaps}) {
        Texture::CreateArgs2D args;
        args.wrapMode = Texture::WrapMode::ClampToEdge;
        args.mipmapMode = mode;
        args.bitmap = Describe(5, 3, PixelFormats::RGB, white);
        const RefPointer<Texture> texture = render->CreateTexture(args);
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->GetSize(), Vector2(5, 3));
        EXPECT_EQ(texture->GetAllocatedSize(), Vector2(8, 4));
        // At 2 pixels the image is shrunk, which brings in the smaller mipmaps; at 64 it is
        // enlarged, which blends neighbouring texels. Both could draw in the unused storage.
        for (unsigned size : {2u, 64u}) {
            const QImage picture = Draw(*texture, size);
            // The lower right corner lies next to the unused columns and rows.
            const int last = static_cast<int>(size) - 1;
            EXPECT_EQ(ColorAt(picture, last, last), 0xFFFFFFu) << size << " pixels, mode " << static_cast<int>(mode);
        }
    }
}

// A text layout makes its texture in the middle of a frame.
TEST_F(TextureTest, ATextureMadeMeanwhileLeavesTheOthersBound) {
    Texture::CreateArgs2D args;
    args.bitmap = Describe(1, 1, PixelFormats::RGB, "\xFF\x00\x00");
    const RefPointer<Texture> red = render->CreateTexture(args);
    BeginPicture();
    render->SetTexture(red.Get(), 0);
    render->DrawBox({0, 0, 0}, {10, 10, 0}, false);
    // The same settings with other pixels; the bitmap is read during creation.
    args.bitmap.pixels = const_cast<char*>("\x00\xFF\x00");
    const RefPointer<Texture> green = render->CreateTexture(args);
    // Red is already the current texture, so this may bind nothing. Had the creation of green left
    // its own texture bound, the second box would be green.
    render->SetTexture(red.Get(), 0);
    render->DrawBox({10, 0, 0}, {20, 10, 0}, false);
    EXPECT_EQ(ColorAt(ReadPicture(), 15, 5), 0xFF0000u);
    render->EndFrame();
}

TEST_F(TextureTest, ShowsWhatIsCommitted) {
    // Widths below, at and above a multiple of 4, since rows are padded to one.
    for (unsigned width : {1u, 2u, 5u, 64u}) {
        Texture::MutableCreateArgs2D args;
        args.width = width;
        args.height = 3;
        const RefPointer<Texture> texture = render->CreateTexture(args);
        ASSERT_TRUE(texture);
        const RefPointer<BitmapObject> bitmap = texture->GetBitmap(0);
        const TextureSettings& settings = bitmap->GetSettings();
        // Rows are padded to 4 pixels of 4 bytes: a width of 1 gives 16 bytes, 5 gives 32 and 64
        // gives 256.
        EXPECT_EQ(settings.pitch, static_cast<int>((width + 3) / 4 * 16));
        for (unsigned y = 0; y < 3; ++y)
            for (unsigned x = 0; x < width; ++x)
                std::memcpy(static_cast<char*>(settings.pixels) + int(y) * settings.pitch + 4 * x, "\x00\x00\xFF\xFF",
                            4);
        const RefPointer<ChangeCounter> counter(new ChangeCounter);
        counter->SetSubject(texture.Get());
        // Writing the pixels isn't enough: Commit hands them to the texture and tells its
        // observers which face has changed.
        bitmap->Commit();
        EXPECT_EQ(counter->faces, std::vector{0});
        EXPECT_EQ(ColorAt(Draw(*texture), 32, 32), 0x0000FFu) << width << " pixels wide";
    }
    Texture::MutableCreateArgsCube cube;
    cube.width = cube.height = 4;
    RefPointer<Texture> texture = render->CreateTexture(cube);
    ASSERT_TRUE(texture);
    const RefPointer<BitmapObject> last = texture->GetBitmap(5);
    // Faces count from 0 to 5.
    EXPECT_FALSE(texture->GetBitmap(6));
    const RefPointer<ChangeCounter> counter(new ChangeCounter);
    counter->SetSubject(texture.Get());
    last->Commit();
    EXPECT_EQ(counter->faces, std::vector{5});
    texture = nullptr;
    // The bitmap is still held after the test has let go of the texture, and committing it must
    // simply return.
    last->Commit(); // in vain
}

TEST_F(TextureTest, RefusesWhatNoMemoryHolds) {
    Texture::MutableCreateArgs2D args;
    args.pixelFormat = PixelFormats::RGBA32F;
    args.width = args.height = static_cast<unsigned>(render->GetMaxTextureSize());
    // 16384 * 16384 pixels of 16 bytes are 2 to the power of 32, one more than a 32-bit count can
    // hold. Smaller cards stay below that, so the check is left out for them.
    if (args.width >= 16384) {
        EXPECT_FALSE(render->CreateTexture(args)) << "its bytes can't be counted";
    }
    // Now the height is beyond the limit of the card, whatever that is.
    args.height *= 2;
    EXPECT_FALSE(render->CreateTexture(args));
    // No pixels at all is not an error: there is a texture, and its bitmap can be committed.
    args.width = args.height = 0;
    const RefPointer<Texture> empty = render->CreateTexture(args);
    ASSERT_TRUE(empty);
    empty->GetBitmap(0)->Commit();
}

TEST_F(TextureTest, CubesAndVolumesNeedTheirExtension) {
    // Room for four layers of 4 by 4 RGB pixels. The six faces share the first layer and the
    // volume uses three.
    std::uint8_t pixels[4 * 4 * 4 * 3] = {};
    Texture::CreateArgsCube cube;
    for (TextureSettings& face : cube.faces)
        face = Describe(4, 4, PixelFormats::RGB, pixels);
    Texture::CreateArgs3D volume;
    volume.bitmap = Describe(4, 4, PixelFormats::RGB, pixels);
    volume.bitmap.depth = 3;
    EXPECT_TRUE(render->CreateTexture(cube));
    EXPECT_TRUE(render->CreateTexture(volume));
    // One face of another size is enough to refuse the whole cube.
    cube.faces[5].width = 2;
    EXPECT_FALSE(render->CreateTexture(cube));
    render = MakeRender(80);
    // Made right again, so that the missing extension is the only reason left for a refusal.
    cube.faces[5].width = 4;
    EXPECT_FALSE(render->CreateTexture(cube));
    EXPECT_FALSE(render->CreateTexture(volume));
}

class ImageFileTest : public TextureTest {
protected:
    Path Write(const char* name, const QImage& picture) {
        // The picture is encoded in memory and written to the memory folder, replacing a file of
        // the same name.
        QBuffer file;
        picture.save(&file, "PNG");
        folder.Write(name, AString(file.data().constData(), static_cast<unsigned>(file.size())));
        return folder.GetPath(name);
    }
};

TEST_F(ImageFileTest, ShowsTheColoursOfTheFile) {
    QImage plain(3, 3, QImage::Format_RGB888), clear(3, 3, QImage::Format_ARGB32),
        indexed(3, 3, QImage::Format_Indexed8);
    plain.fill(0xFFFF8000);
    // Orange with alpha 0x80, about one half. Blended over black it becomes 0x804000.
    clear.fill(0x80FF8000);
    indexed.setColorTable({0xFF000000, 0xFFFF8000});
    // Entry 1 of the colour table is the orange; entry 0 is black and would show a mistaken index.
    indexed.fill(1);
    const struct {
        const char* name;
        QImage picture;
        bool useKey;
        Texture::AlphaMode alphaMode;
        unsigned color;
    } cases[] = {
        {"plain.png", plain, false, Texture::AlphaMode::Opaque, 0xFF8000},
        {"alpha.png", clear, false, Texture::AlphaMode::AlphaChannel, 0x804000},
        {"palette.png", indexed, false, Texture::AlphaMode::Opaque, 0xFF8000},
        {"key.png", plain, true, Texture::AlphaMode::ColorKey, 0},
    };
    for (const auto& c : cases) {
        Texture::LoadArgs2D args(Write(c.name, c.picture));
        args.useColorKey = c.useKey;
        // The very colour of the pictures, so with the key in use all of the picture vanishes and
        // black remains. The other cases ignore it.
        args.colorKey = Color::FromBytes(255, 128, 0);
        const RefPointer<Texture> texture = render->CreateTexture(args);
        ASSERT_TRUE(texture) << c.name;
        EXPECT_EQ(texture->GetAlphaMode(), c.alphaMode) << c.name;
        // Without blending the alpha wouldn't change the colours that are read back.
        render->EnableBlending(true);
        EXPECT_EQ(ColorAt(Draw(*texture), 32, 32), c.color) << c.name;
    }
}

TEST_F(ImageFileTest, SharesATextureWhileItLives) {
    QImage picture(4, 4, QImage::Format_RGB888);
    picture.fill(Qt::red);
    Texture::LoadArgs2D args(Write("shared.png", picture));
    RefPointer<Texture> texture = render->CreateTexture(args);
    picture.fill(Qt::green);
    // The file is now green, but the red texture is still held, so the next request answers that
    // one without reading the file.
    Write("shared.png", picture);
    EXPECT_EQ(render->CreateTexture(args), texture);
    // Must be let go before the next request. Assigning directly would keep the old texture alive
    // during the call, and it would be found again.
    texture = nullptr;
    texture = render->CreateTexture(args);
    EXPECT_EQ(ColorAt(Draw(*texture), 32, 32), 0x00FF00u);
}

TEST_F(ImageFileTest, RefusesLargePictures) {
    const TraceListener trace;
    // One pixel too wide and hardly high: either side alone can exceed the limit. The pixels are
    // never filled in, as only the sizes matter.
    Texture::LoadArgs2D large(Write("large.png", QImage(1025, 2, QImage::Format_RGB888)));
    EXPECT_FALSE(render->CreateTexture(large));
    EXPECT_EQ(trace.Count("Images should not be larger than 1024 pixels: "), 1u);
    // Exactly 1024 on both sides is still allowed.
    Texture::LoadArgs2D largest(Write("largest.png", QImage(1024, 1024, QImage::Format_RGB888)));
    EXPECT_TRUE(render->CreateTexture(largest));
    Texture::LoadArgs2D missing(folder.GetPath("missing.png"));
    EXPECT_FALSE(render->CreateTexture(missing));
}

// What happens to the graphics card when its window goes.
TEST_F(TextureTest, OutlivesTheWindow) {
    Texture::MutableCreateArgs2D args;
    args.width = args.height = 4;
    RefPointer<Texture> texture = render->CreateTexture(args);
    render->BeginFrame();
    render->SetTexture(texture.Get(), 0);
    // Goes in the middle of a frame and with the texture bound, the most awkward moment.
    window->Destroy();
    EXPECT_FALSE(render->BeginFrame());
    EXPECT_FALSE(render->CreateTexture(args));
    // Without the window there is no card to receive the pixels or to free the texture, but both
    // calls must still return. The texture goes before the render, which the fixture holds.
    texture->GetBitmap(0)->Commit();
    texture = nullptr;
}
}
