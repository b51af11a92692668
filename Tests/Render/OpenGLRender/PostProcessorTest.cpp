/*
 * Draws a scene of three bricks through the post-processing effects and checks the pictures and
 * the state left behind. List makes a processor from a given assets directory, Find picks one of
 * its effects, and DrawWith takes that effect through one frame: begin the scene, draw the queued
 * bricks, apply the effect, read the target. An effect that needs buffers must be resized before
 * that. DrawWith leaves the frame open, so that tests can look at the render or draw more before
 * they end it.
 */
#include "Render/PostProcessor.h"
#include "Support/BrickDrawingTest.h"
#include "Support/Display.h"

namespace PLOQ {
class PostProcessorTest : public BrickDrawingTest {
protected:
    using BrickDrawingTest::BrickDrawingTest;
    // Runs after a failed assertion too, so the assets directory set by one test does not stay set
    // for the next.
    ~PostProcessorTest() override { Platform::Get().SetStandardDirectory(StandardDirectoryKind::Assets, nullptr); }
    void SetUp() override {
        BrickDrawingTest::SetUp();
        // A failed assertion in the base SetUp ends just that function, so without this check the
        // code below would go on with a render that may not be there.
        if (HasFatalFailure())
            return;
        Texture::RenderTargetCreateArgs2D args;
        args.width = Width;
        args.height = Height;
        target = render->CreateTexture(args);
        ASSERT_TRUE(target);
        for (const TestBrick& brick : {TestBrick{1011, 29, {-1, 0, -1}}, {1009, 1, {0, 3, 0}}, {1007, 41, {1, 3, 2}}})
            AddBrick(brick);
    }

    // What the processor offers with these assets.
    String List(const RefPointer<Directory>& usedAssets, bool useRoundEdges) {
        Platform::Get().SetStandardDirectory(StandardDirectoryKind::Assets, usedAssets);
        // The directory has to be set before this, since Initialize looks for its shaders there.
        // The former processor is let go, so effects that Find returned earlier must no longer be
        // used.
        processor = new PostProcessor(*render);
        if (!processor->Initialize(useRoundEdges))
            return "nothing";
        String names;
        for (const auto* effects : {&processor->GetEffects(), &processor->GetAdditionalEffects()}) {
            for (const auto& effect : *effects)
                names += effect->GetName() + ", ";
            names += "| ";
        }
        return names;
    }

    // Needs a processor from List. An unknown name throws, which fails the test with that name
    // instead of handing back a reference to nothing.
    PostProcessingEffect& Find(const char* name) {
        for (const auto* effects : {&processor->GetEffects(), &processor->GetAdditionalEffects()})
            for (const auto& effect : *effects)
                if (effect->GetName() == name)
                    return *effect;
        throw std::runtime_error(name);
    }

    // BeginPicture starts the frame, so the target and its viewport are set after it. The caller
    // ends the frame.
    void BeginView() {
        BeginPicture();
        render->SetRenderTarget(target.Get());
        render->SetViewport(Rect(0, 0, Width, Height));
        render->Clear(Render::ColorBuffer | Render::DepthBuffer);
    }
    QImage DrawWith(PostProcessingEffect& effect) {
        BeginView();
        // The effect has to prepare before the bricks are drawn, because Apply works on what was
        // drawn since then.
        effect.BeginScene(Color(0.8f, 0.8f, 0.8f, 1));
        PostProcessingEffect::Frame frame;
        frame.viewSize = {Width, Height};
        frame.scene = &QueueScene();
        frame.scene->Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        // The result must land in the same target that the view was begun with, since ReadPicture
        // reads from there.
        frame.target = target.Get();
        frame.lights = lights;
        frame.projection = camera.GetProjectionMatrix();
        frame.fieldOfView = camera.GetViewportFieldOfView(Width, Height);
        frame.nearPlane = camera.GetNearPlane();
        frame.farPlane = camera.GetFarPlane();
        effect.Apply(frame);
        return ReadPicture();
    }

    RefPointer<Texture> target;
    RefPointer<PostProcessor> processor;
};

TEST_F(PostProcessorTest, OffersWhatTheShadersAllow) {
    // Names before the first bar are the main effects, those after it the additional ones. A
    // missing file takes away just the effects that need it: without ssdo.sh SSDO is gone and the
    // rest stay. The RoundEdge folder matters when round edges are wanted, and then its absence
    // makes Initialize fail.
    const struct {
        std::vector<const char*> missing;
        bool useRoundEdges;
        const char* offered;
    } cases[] = {
        {{}, true, "SSAO, SSDO, | None, Scene normals, Blur, Edge detection, | "},
        {{}, false, "SSAO, SSDO, | None, Scene normals, Blur, Edge detection, | "},
        {{"ssdo.sh"}, true, "SSAO, | None, Scene normals, Blur, Edge detection, | "},
        {{"RoundEdge/RENormals.sh"}, true, "SSAO, | None, Blur, | "},
        {{"SSAOVectorTexture.png", "Normals.sh"}, false, "| None, Blur, | "},
        {{"RoundEdge"}, false, "SSAO, SSDO, | None, Scene normals, Blur, Edge detection, | "},
        {{"RoundEdge"}, true, "nothing"},
    };
    for (const auto& c : cases) {
        // Each case deletes files from a copy of its own, so the next case starts with all shaders
        // again.
        const MemoryFolder own;
        ASSERT_TRUE(assets->Copy("Shaders", &own.Get(), ""));
        for (const char* file : c.missing)
            ASSERT_TRUE(own.Get().Delete(String("Shaders/") + file)) << file;
        EXPECT_EQ(List(&own.Get(), c.useRoundEdges), c.offered);
    }
    EXPECT_EQ(List(&folder.Get(), false), "nothing");
}

TEST_F(PostProcessorTest, ChangesThePicture) {
    const struct {
        const char *name, *picture;
    } cases[] = {
        {"SSAO", "EffectSSAO"},
        {"SSDO", "EffectSSDO"},
        {"Scene normals", "EffectNormals"},
        {"Blur", "EffectBlur"},
        {"Edge detection", "EffectEdges"},
    };
    List(assets, true);
    for (const auto& c : cases) {
        PostProcessingEffect& effect = Find(c.name);
        // The loop releases the render targets at its end, so each effect gets its buffers here.
        // The allocated size is passed as well because a texture may be larger than the view.
        ASSERT_TRUE(effect.Resize({Width, Height}, target->GetAllocatedSize()));
        EXPECT_TRUE(MatchesPicture(DrawWith(effect), c.picture));
        // The next frame finds what this one has left behind.
        EXPECT_TRUE(MatchesPicture(DrawWith(effect), c.picture)) << "in the second frame";

        // Apply must put back the target, viewport, matrices, depth test and culling, because
        // whatever is drawn later in the frame relies on them.
        EXPECT_EQ(render->GetRenderTarget(), target.Get());
        EXPECT_EQ(render->GetViewport(), Rect(0, 0, Width, Height));
        EXPECT_EQ(render->GetViewMatrix(), camera.GetViewMatrix());
        EXPECT_EQ(render->GetProjectionMatrix(), camera.GetProjectionMatrix());
        EXPECT_TRUE(render->GetState().settings.depthTest);
        EXPECT_EQ(render->GetState().settings.cullMode, CullMode::Back);
        // A texture left bound here could be drawn into by the next frame while it is still being
        // read.
        for (unsigned unit = 0; unit < 4; ++unit)
            EXPECT_FALSE(render->GetTexture(unit));
        render->EndFrame();
        effect.ReleaseRenderTargets();
    }
    // Without an effect the picture must match the plain scene in each pixel, with no tolerance.
    EXPECT_EQ(DrawWith(Find("None")), DrawScene());
}

TEST_F(PostProcessorTest, TheRimOfTheViewIsNoEdge) {
    List(assets, true);
    PostProcessingEffect& effect = Find("Edge detection");
    ASSERT_TRUE(effect.Resize({Width, Height}, target->GetAllocatedSize()));
    // One side of a brick fills the view.
    camera.LookAt({1.2f, 0.5f, 2.8f}, {1.1f, 0.48f, 0}, {0, 1, 0});
    // With a single flat face in view there is nothing to outline, so a dark pixel could come only
    // from comparing with what lies outside the picture.
    QImage blank(Width, Height, QImage::Format_RGB32);
    blank.fill(Qt::white);
    EXPECT_EQ(DrawWith(effect), blank);
    render->EndFrame();
}

// What is drawn later, such as tools, can still be hidden by bricks.
TEST_F(PostProcessorTest, KeepsTheDepthsOfTheScene) {
    List(assets, true);
    for (const char* name : {"None", "SSAO", "SSDO", "Scene normals", "Blur", "Edge detection"}) {
        PostProcessingEffect& effect = Find(name);
        ASSERT_TRUE(effect.Resize({Width, Height}, target->GetAllocatedSize()));
        const QImage before = DrawWith(effect);
        // Without blending, a box that passes the depth test replaces the pixels, so it can't go
        // unnoticed.
        render->EnableBlending(false);
        render->SetWorldMatrix(Matrix3D::Identity());
        // The hidden box comes first: the picture must still equal the one from before, and after
        // the visible box it no longer would.
        render->DrawBox({0.5f, 0.1f, -0.5f}, {1, 0.5f, 0}, false);
        EXPECT_EQ(ReadPicture(), before) << name << ": inside a brick";
        render->DrawBox({0.5f, 2.2f, 0.3f}, {1, 2.4f, 0.6f}, false);
        EXPECT_NE(ReadPicture(), before) << name << ": above it";
        render->EndFrame();
    }
}

// In a window with four samples a pixel.
class SmoothTargetTest : public PostProcessorTest {
protected:
    SmoothTargetTest() : PostProcessorTest(4) {}

    // How many of the pixels that a white brick has a share in are not all white.
    int CountMixedPixels() {
        // White brick on black ground: green 255 and green 0 both leave no remainder, while an
        // edge pixel such as 128 does and is counted.
        const QImage picture = ReadPicture();
        int count = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                count += qGreen(picture.pixel(x, y)) % 255 != 0;
        return count;
    }
    void DrawWhiteBox() {
        // Empties the queue that QueueScene has just filled, so the bricks are not drawn with the
        // box.
        QueueScene().Clear();
        render->DrawBox({0, 0, 0}, {2, 1, 1}, false);
    }
};

TEST_F(SmoothTargetTest, HasSmoothOutlinesUnlessSamplesAreCounted) {
    const bool isWindowSmooth = CanDisplaySmooth();
    // Comes after the check above, so that drawing goes to this window whatever the check has made
    // current.
    ASSERT_TRUE(window->MakeCurrent());
    BeginView();
    DrawWhiteBox();
    // OpenGL applies the scissor when it copies samples into a plain picture. Reading must get
    // round that: over 100 mixed pixels could not come from a single one.
    render->SetScissor(Rect(0, 0, 1, 1));
    if (isWindowSmooth)
        EXPECT_GT(CountMixedPixels(), 100) << "most of its outline";
    else
        EXPECT_EQ(CountMixedPixels(), 0) << "as in the window";
    render->EndFrame();

    // An occlusion test counts samples as pixels, so the target must have one sample a pixel here,
    // even in a smooth window.
    const RefPointer<Texture> previous = render->BeginOcclusionTest(target.Get());
    render->Clear(Render::ColorBuffer | Render::DepthBuffer);
    DrawWhiteBox();
    EXPECT_EQ(CountMixedPixels(), 0);
    render->EndOcclusionTest(previous.Get());
}

TEST_F(SmoothTargetTest, LooksTheSameWithSamplesForAPartOfIt) {
    const auto draw = [this] {
        BeginView();
        DrawWhiteBox();
        const QImage picture = ReadPicture();
        render->EndFrame();
        return picture;
    };
    const QImage whole = draw();
    Texture::RenderTargetCreateArgs2D args;
    args.width = args.height = 1024;
    target = render->CreateTexture(args);
    ASSERT_TRUE(target);
    // Only a part of the large target is drawn to, and the picture must come out the same as from
    // a target of the view's size.
    render->SetDrawnSize(target.Get(), {Width, Height});
    EXPECT_EQ(draw(), whole);
    // What another target leaves set counts from the top of this one.
    const RefPointer<Texture> larger = render->CreateTexture(args);
    BeginView();
    // OpenGL counts rows from the bottom, so a viewport kept through the change has to be worked
    // out again for the height of each target.
    render->SetRenderTarget(larger.Get());
    render->SetRenderTarget(target.Get());
    DrawWhiteBox();
    EXPECT_EQ(ReadPicture(), whole);
    render->EndFrame();
}

// They read what was drawn as textures: colours, depths and normals.
TEST_F(SmoothTargetTest, EffectsShowTheSceneAndKeepItsDepths) {
    ASSERT_NE(List(assets, true), "nothing");
    for (const auto& effect : processor->GetEffects()) {
        ASSERT_TRUE(effect->Resize({Width, Height}, target->GetAllocatedSize()));
        const QImage smooth = DrawWith(*effect);
        // The middle shows a brick and the corner the ground, so an effect that yields an even
        // picture fails.
        EXPECT_NE(smooth.pixel(Width / 2, Height / 2), smooth.pixel(0, 0));
        // Inside the white brick.
        render->SetColor(Color::Blue());
        render->DrawBox({0, 1.2f, 0}, {2, 1.7f, 0.5f}, false);
        EXPECT_EQ(ReadPicture(), smooth);
        render->EndFrame();
    }
}
}
