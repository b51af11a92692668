/*
 * Checks drawing into textures instead of the window: where rows are counted from, how alpha adds
 * up, which targets share a depth buffer, and what a change of target does to bound textures and
 * observers. BeginTarget starts a frame and then moves it to a target, and Fill covers that target
 * with one colour. Tests read the pixels back while the target is still set, and end the frame
 * themselves.
 */
#include "Render/ColoredMaterial.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
class RenderTargetTest : public DrawingTest {
protected:
    // The result is null where the render can't make such a target, so tests check it before use.
    RefPointer<Texture> MakeTarget(unsigned width, unsigned height) {
        Texture::RenderTargetCreateArgs2D args;
        args.width = width;
        args.height = height;
        return render->CreateTexture(args);
    }
    // Transparent, with one unit a pixel.
    void BeginTarget(Texture& target) {
        // Has to come before the target is set, since it begins the frame and the picture that the
        // target then takes over.
        BeginPicture();
        render->SetRenderTarget(&target);
        render->SetViewport(Rect(0, 0, Width, Height));
        render->SetClearColor(Color::Transparent());
        render->Clear(Render::ColorBuffer | Render::DepthBuffer);
    }
    void Fill(const Color& color) {
        render->SetColor(color);
        // The box has no depth, so its front and back lie on the same pixels. A see-through colour
        // would be mixed in twice unless one side is culled.
        render->DrawBox({0, 0, 0}, {Width, Height, 0}, false);
    }
};

TEST_F(RenderTargetTest, CountsRowsFromTheTopOfItsPicture) {
    const RefPointer<Texture> target = MakeTarget(101, 50);
    ASSERT_TRUE(target);
    render->BeginFrame();
    render->SetRenderTarget(target.Get());
    render->SetClearColor(Color::Blue());
    render->Clear(Render::ColorBuffer | Render::DepthBuffer);
    render->SetViewport(Rect(0, 0, 101, 50));
    // The left edge 90.5 becomes pixel 90 and the top edge 40.2 becomes row 40, so 89 and row 39
    // just outside stay blue.
    render->SetScissor(Rect(90.5f, 40.2f, 101, 50));
    render->SetClearColor(Color::Red());
    render->Clear(Render::ColorBuffer);
    render->DisableScissor();
    EXPECT_FALSE(render->GetScissor().HasArea());
    // An odd number of pixels a row.
    const QImage picture = ReadPicture(101, 50);
    EXPECT_EQ(picture.pixel(89, 45), 0xFF0000FFu);
    EXPECT_EQ(picture.pixel(90, 39), 0xFF0000FFu);
    EXPECT_EQ(picture.pixel(90, 40), 0xFFFF0000u);
    EXPECT_EQ(picture.pixel(100, 49), 0xFFFF0000u);
    // A row takes 101 * 3 = 303 bytes. OpenGL by default pads rows to a multiple of 4, here 304,
    // which would shift the rows and run past the end of this buffer.
    std::vector<std::uint8_t> rows(101 * 50 * 3);
    EXPECT_TRUE(render->ReadPixels(rows.data(), 101, 50, false));
    // Red is the last byte of a pixel. The last pixel must be (100, 49), which is red; with rows
    // from the bottom it would be (100, 0), which is blue.
    EXPECT_EQ(rows[rows.size() - 1], 255) << "the red of the last pixel";
    // More pixels than the target has are refused, and nothing is written to the null buffer.
    EXPECT_FALSE(render->ReadPixels(nullptr, 1000, 1000, true));
    render->EndFrame();
}

TEST_F(RenderTargetTest, SeeThroughLayersKeepTheirColoursAndAddUpTheirAlpha) {
    const RefPointer<Texture> target = MakeTarget(Width, Height);
    BeginTarget(*target);
    render->EnableBlending(true);
    // Of the box, only one side.
    render->SetCullMode(CullMode::Back);
    Fill({1, 0.5f, 0, 0.5f});
    std::uint8_t pixel[4];
    ASSERT_TRUE(render->ReadPixels(pixel, 1, 1, true));
    // Bytes come as blue, green, red, alpha. Over a transparent ground the colour stays 255 and
    // 128; mixed with the ground's black it would be halved.
    EXPECT_NEAR(pixel[2], 255, 2);
    EXPECT_NEAR(pixel[1], 128, 2);
    EXPECT_NEAR(pixel[3], 128, 1);

    Fill(Color::Red());
    Fill({1, 1, 1, 0.5f});
    ASSERT_TRUE(render->ReadPixels(pixel, 1, 1, true));
    // Alpha must add up as 0.5 + 1 * (1 - 0.5) = 1. Mixed like a colour it would be 0.5 * 0.5 + 1
    // * 0.5 = 0.75, and the solid red would let the ground through.
    EXPECT_EQ(pixel[3], 255) << "glass before something solid";
    render->EndFrame();
}

TEST_F(RenderTargetTest, AColourLastsUntilTheNextMaterial) {
    BeginPicture();
    Fill(Color::Green());
    // No colour is set for this second box, so it shows that the first draw has not used the
    // colour up.
    render->DrawBox({0, 0, 0}, {Width, Height, 0}, false);
    EXPECT_EQ(ReadPicture().pixel(5, 5), 0xFF00FF00u);
    render->SetMaterial(new FilledMaterial({}));
    render->DrawBox({0, 0, 0}, {Width, Height, 0}, false);
    EXPECT_EQ(ReadPicture().pixel(5, 5), 0xFFFFFFFFu);
    render->EndFrame();
}

TEST_F(RenderTargetTest, TargetsOfOneSizeShareTheirDepths) {
    // Their sizes differ, but 300 by 200 rounded up to powers of two is 512 by 256, so one depth
    // buffer serves both.
    const RefPointer<Texture> a = MakeTarget(300, 200), b = MakeTarget(512, 256);
    ASSERT_TRUE(a && b);
    Texture* depth = render->GetDepthBuffer(a.Get());
    ASSERT_TRUE(depth);
    EXPECT_EQ(render->GetDepthBuffer(b.Get()), depth);
    EXPECT_NE(render->GetDepthBuffer(MakeTarget(100, 100).Get()), depth);

    Texture::DepthBufferCreateArgs2D args;
    args.width = 512;
    args.height = 256;
    const RefPointer<Texture> own = render->CreateTexture(args);
    // A depth buffer of its own replaces the shared one for this target and leaves the other
    // target as it was.
    render->SetDepthBuffer(a.Get(), own.Get());
    EXPECT_EQ(render->GetDepthBuffer(a.Get()), own.Get());
    EXPECT_EQ(render->GetDepthBuffer(b.Get()), depth);
}

TEST_F(RenderTargetTest, ChangingTheTargetTellsObserversAndLeavesNothingBound) {
    const RefPointer<Texture> a = MakeTarget(64, 64), b = MakeTarget(64, 64);
    const RefPointer<ChangeCounter> counter(new ChangeCounter);
    counter->SetSubject(a.Get());
    render->BeginFrame();
    render->SetRenderTarget(a.Get());
    // This texture becomes the target next. OpenGL does not define reading from a texture while
    // drawing into it, so the change has to unbind it.
    render->SetTexture(b.Get(), 3);
    render->SetRenderTarget(b.Get());
    EXPECT_EQ(counter->faces.size(), 1u);
    EXPECT_EQ(render->GetTexture(3), nullptr);
    EXPECT_EQ(render->GetRenderTarget(), b.Get());
    // Made while something else is drawn.
    const RefPointer<Texture> c = MakeTarget(64, 64);
    // If making the texture had left it bound for drawing, this clear would go there and the
    // current target would not turn green.
    render->SetClearColor(Color::Green());
    render->Clear(Render::ColorBuffer);
    EXPECT_EQ(ReadPicture(64, 64).pixel(5, 5), 0xFF00FF00u);
    EXPECT_EQ(render->GetRenderTarget(), b.Get());
    render->SetRenderTarget(nullptr);
    render->EndFrame();
}

TEST_F(RenderTargetTest, SeveralPicturesAtOnce) {
    Texture::MultipleRenderTargetCreateArgs2D args;
    args.width = args.height = 64;
    args.count = 2;
    const RefPointer<Texture> pictures = render->CreateTexture(args);
    ASSERT_TRUE(pictures);
    render->BeginFrame();
    render->SetRenderTarget(pictures.Get());
    render->SetClearColor(Color::Magenta());
    render->Clear(Render::ColorBuffer);
    BeginPicture();
    // Draws with the second picture, counted from 0, which shows that one clear has reached more
    // than the first.
    render->SetTextureIndexed(pictures.Get(), 1, 0);
    render->DrawBox({0, 0, 0}, {10, 10, 0}, false);
    EXPECT_EQ(ReadPicture().pixel(5, 5), 0xFFFF00FFu);
    render->EndFrame();
    args.count = 5;
    EXPECT_FALSE(render->CreateTexture(args));
}

TEST_F(RenderTargetTest, NeedsFrameBufferObjects) {
    // This render has no frame buffer objects, so both kinds of target must come back null instead
    // of failing later when drawn to.
    render = MakeRender(40);
    EXPECT_FALSE(MakeTarget(64, 64));
    Texture::DepthBufferCreateArgs2D depth;
    depth.width = depth.height = 64;
    EXPECT_FALSE(render->CreateTexture(depth));
}
}
