/*
 * Renders a small scene into bitmaps and checks orientation, transparency, size limits, effects
 * and prints. The fixture places two bricks and names three pixels, so that the tests can ask for
 * the colour at a known place. Views are rendered directly, into a given target or through an
 * effect, and the effects are told to release their targets after use.
 */
#include "Render/PostProcessingEffect.h"
#include "ViewTest.h"

namespace PLOQ {
class SceneImageTest : public ViewTest {
protected:
    // In a picture of 300 x 200: a red brick at the top, a clear blue one at the bottom, and nothing between them.
    SceneImageTest() {
        AddBrick(*scene, {1007, 21, {0, 6, 0}});
        AddBrick(*scene, {1007, 43, {0, -9, 0}});
        camera.LookAt({0.4f, 0, 25}, {0.4f, 0, 0}, {0, 1, 0});
    }
    // Rows count from the top, so red at row 30 is the brick with the greater height.
    const QPoint red{150, 30}, nothing{150, 100}, clear{160, 165};
};

TEST_F(SceneImageTest, StandsUprightOnATransparentGround) {
    Bitmap bitmap(300, 200);
    ASSERT_TRUE(RenderToImage(render, *view, {camera}, bitmap, nullptr));
    // Encoding the bitmap and reading it back with Qt also checks the order of rows and channels,
    // and that alpha survives.
    const RefPointer<DataStream> file = EncodePNG(bitmap);
    ASSERT_TRUE(file);
    const QImage image = QImage::fromData(file->GetData(), static_cast<int>(file->GetSize()));
    EXPECT_EQ(image.pixelColor(red).alpha(), 255);
    EXPECT_GT(image.pixelColor(red).red(), 3 * image.pixelColor(red).green());
    // The ground keeps its grey although its alpha is 0, whereas the clear brick ends up between
    // transparent and solid.
    EXPECT_EQ(image.pixel(nothing), qRgba(204, 204, 204, 0));
    EXPECT_NEAR(image.pixelColor(clear).alpha(), 190, 60);
    EXPECT_GT(image.pixelColor(clear).blue(), 3 * image.pixelColor(clear).red() / 2);
}

TEST_F(SceneImageTest, IsLargerThanTheWindowOnlyWithATargetOrAnEffect) {
    // One pixel wider than the window. A target of 1024 is too narrow as well, one of 1025 is
    // enough, and an effect brings targets of its own.
    Bitmap wide(1025, 8);
    EXPECT_FALSE(RenderToImage(render, *view, {camera}, wide, nullptr));
    EXPECT_FALSE(RenderToImage(render, *view, {camera}, wide, CreateImageTarget(render, 1024, 8).Get()));
    EXPECT_TRUE(RenderToImage(render, *view, {camera}, wide, CreateImageTarget(render, 1025, 8).Get()));
    ASSERT_TRUE(TestProgram::Get().IsPostProcessingAvailable());
    PostProcessingEffect& effect = *TestProgram::Get().GetPostProcessingEffects().Front();
    EXPECT_TRUE(RenderToImage(render, *view, {camera, nullptr, &effect}, wide, nullptr));
    effect.ReleaseRenderTargets();
    // Afterwards the renderer must not be left drawing into a target of the effect.
    EXPECT_FALSE(render.GetRenderTarget());
}

TEST_F(SceneImageTest, GoesThroughEveryEffect) {
    Bitmap bitmap(300, 200, Bitmap::Alpha::Without);
    ASSERT_TRUE(RenderToImage(render, *view, {camera}, bitmap, nullptr));
    const QImage plain = ToImage(bitmap);
    for (const RefPointer<PostProcessingEffect>& effect : TestProgram::Get().GetPostProcessingEffects()) {
        ASSERT_TRUE(RenderToImage(render, *view, {camera, nullptr, effect.Get()}, bitmap, nullptr));
        effect->ReleaseRenderTargets();
        EXPECT_NE(ToImage(bitmap), plain);
        // A picture of one colour would also differ from the plain one. Comparing the strip that
        // contains the red brick with the empty one to its left shows that the scene is still
        // visible.
        EXPECT_NE(ToImage(bitmap).copy(100, 0, 100, 60), ToImage(bitmap).copy(0, 0, 100, 60)) << "the red brick";
    }
}

TEST_F(SceneImageTest, PrintsOnClearBricksAreAsDarkAsOnOthers) {
    scene->Clear();
    // The scene owns the tile, so the reference is good only until the scene is next cleared.
    Part& tile = AddBrick(*scene, {1205}).GetPart(0);
    tile.SetDecorations({0, 501});
    LookFrom({0, 1, 0.1f});
    const auto findDarkest = [&](unsigned material) {
        tile.SetMaterials({material});
        const QImage picture = DrawView();
        int darkest = 255;
        // The darkest pixel of the whole view stands for the print. On the white tile it must lie
        // below 80, which shows that the print was drawn at all before the clear tile is compared
        // with it.
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                darkest = std::min(darkest, qGray(picture.pixel(x, y)));
        return darkest;
    };
    const int onWhite = findDarkest(1);
    EXPECT_LT(onWhite, 80);
    EXPECT_NEAR(findDarkest(40), onWhite, 5);
}
}
