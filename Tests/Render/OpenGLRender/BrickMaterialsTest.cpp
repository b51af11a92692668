/*
 * Draws bricks and reads the pictures back, to check materials by what ends up on the screen:
 * against named pictures, against one another, or by the brightness and tint of pixels. The
 * fixture holds the scene, AddBrick and AddMesh fill it, and DrawScene turns it into an image, so
 * a test that wants a different picture changes the scene or the renderer in between. The last
 * test draws nothing and compares the renderer's settings before, during and after each material.
 */
#include "Render/GeometryPatch.h"
#include "Render/ShadedRoundEdgeMaterial.h"
#include "Render/TexturedMaterial.h"
#include "Support/BrickDrawingTest.h"

namespace PLOQ {
using BrickMaterialsTest = BrickDrawingTest;

TEST_F(BrickMaterialsTest, DrawPlasticSteelAndPrints) {
    const TestBrick bricks[] = {
        {1009, 21, {0, 0, 0}},     // red
        {1007, 40, {0, 3, 0}},     // clear
        {1301, 310, {2, 3, 0}},    // gold
        {1205, 1, {2, 0, 2}, 522}, // white with a gauge
        {1401, 195, {0, 0, 2}},
    };
    for (const TestBrick& brick : bricks)
        AddBrick(brick);
    EXPECT_TRUE(MatchesPicture(DrawScene(), "RoundBricks"));

    // The same bricks once more without round edges. The setting comes before AddBrick, so that it
    // is in force when the bricks are added again, and clearing keeps the first set out of the
    // second picture.
    scene.clear();
    BrickGeometry::SetLoadRoundEdgeData(false);
    for (const TestBrick& brick : bricks)
        AddBrick(brick);
    EXPECT_TRUE(MatchesPicture(DrawScene(), "SharpBricks"));
}

// One vertex buffer for all of them, with the round edges of each.
TEST_F(BrickMaterialsTest, DrawBatchesLikeSingleBricks) {
    PatchBatch batch;
    // The patches are given plain pointers, so these references keep the meshes alive until
    // MergePatches has read them.
    std::vector<RefPointer<BrickGeometry>> meshes;
    // The merged mesh is drawn with a single material, so the bricks must share one, here 21.
    // Design 1009 comes twice with 1401 in between, which makes the batch mix patches of different
    // meshes.
    for (const TestBrick& brick : {TestBrick{1009, 21, {0, 0, 0}}, {1401, 21, {0, 3, 0}}, {1009, 21, {1, 0, 2}}}) {
        AddBrick(brick);
        meshes.push_back(database->QueryMaterialGeometry(*database->GetPrimitive(brick.design), 0));
        GeometryPatch patch;
        patch.geometry = patch.tables = meshes.back().Get();
        patch.vertexCount = patch.geometry->GetVertexCount();
        patch.indexCount = patch.geometry->GetIndexCount();
        // The place that AddBrick has just given this brick, so that the patch lands where the
        // single brick is drawn.
        patch.placement = scene.back().place;
        batch.Add(patch);
    }
    const QImage single = DrawScene();
    scene.clear();
    BrickGeometry merged;
    MergePatches(batch, merged);
    // Merging has already moved the vertices to their places, hence the identity. Any other
    // placement would move them a second time.
    AddMesh(merged, MakeMaterial(21).Get(), Matrix3D::Identity());
    int differentPixels = 0;
    FindDifference(DrawScene(), single, differentPixels);
    EXPECT_TRUE(LooksAlike(single, differentPixels)) << differentPixels;
}

TEST_F(BrickMaterialsTest, FadeWithTheRenderer) {
    AddBrick({1009, 26, {0, 0, 0}});
    // Red of one pixel a little left of and below the middle, where the brick covers the
    // background.
    const auto brightness = [&](float opacity) {
        return qRed(DrawScene(opacity).pixel(Width / 2 - 20, Height / 2 + 10));
    };
    const int solid = brightness(1);
    scene.front().mesh->SetMaterial(MakeMaterial(40).Get());
    // At opacity 0.2 most of the brick is gone, so its red has to come close to the 204 of the
    // background behind it.
    const int clear = brightness(1), faded = brightness(0.2f), background = 204;
    EXPECT_LT(solid, 80);
    EXPECT_GT(faded, clear);
    EXPECT_NEAR(faded, background, 12);
    // Opacity belongs to one drawing: the faded one before must leave nothing behind in the
    // material.
    EXPECT_EQ(brightness(1), clear) << "and comes back";
}

static int FindBrightest(const QImage& picture) {
    // Red alone is compared. Starting at 0 means that a black picture, or one without pixels,
    // gives 0.
    int brightest = 0;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            brightest = std::max(brightest, qRed(picture.pixel(x, y)));
    return brightest;
}

// Shaders see to the light themselves, and must notice when it goes out.
TEST_F(BrickMaterialsTest, GrowDarkWithoutLight) {
    AddBrick({1009, 194, {0, 0, 0}});
    const auto draw = [&](bool isLit) {
        BeginPicture();
        RenderQueue& queue = QueueScene();
        // With isLit the condition fails at once and the lights stay. Otherwise each slot is
        // emptied after the scene is queued but before it is drawn, so a shader that relied on
        // lights seen earlier would still shine.
        for (unsigned i = 0; i < std::size(lights) && !isLit; ++i)
            render->SetLight(nullptr, i);
        queue.Draw(RenderQueue::Order::Sorted, RenderQueue::Materials::Own);
        const int brightest = FindBrightest(ReadPicture());
        render->EndFrame();
        return brightest;
    };
    // C++ leaves open which of the two draws runs first, so each has to set up its own picture and
    // neither may count on the other.
    EXPECT_GT(draw(true), draw(false) + 30);
}

TEST_F(BrickMaterialsTest, TakeOnTheRenderersColors) {
    const BrickMaterials materials(*render, assets->OpenDirectory("Shaders"));
    const MaterialColors white;
    // Made white, but for colour change: what it shows must come from the renderer's parameters at
    // each draw and not from the colours given here.
    const RefPointer<Material> changing =
        materials.Create(MaterialManual::ShinyPlastic, white, BrickMaterials::Use::ColorChange);
    AddBrick({1009, 1, {0, 0, 0}});
    scene.front().mesh->SetMaterial(changing.Get());
    MaterialColors colors;
    // Without shine or glow, the tint of the pixel comes from the diffuse and ambient colours
    // alone.
    colors.specular = colors.emission = Color::Black();
    // The third colour is the second with alpha 0.5, so one and the same material has to turn from
    // opaque to clear between two draws.
    for (const Color& color : {Color::Red(), Color::Blue(), Color(0, 0, 1, 0.5f)}) {
        colors.diffuse = color;
        colors.ambient = Color(0.1f * color.r, 0.1f * color.g, 0.1f * color.b, 1);
        render->SetMaterialParameters(colors);
        const QRgb seen = DrawScene().pixel(Width / 2 - 20, Height / 2 + 10);
        EXPECT_EQ(qRed(seen) > qBlue(seen), color.r == 1);
        EXPECT_EQ(changing->IsOpaque(), color.a == 1);
    }
}

// Whatever a material switches on is off again behind it, so that the next one needs no care.
TEST_F(BrickMaterialsTest, GiveBackWhatTheyChange) {
    const RefPointer<Directory> shaders = assets->OpenDirectory("Shaders");
    const auto load = [&](const char* file) {
        Path path(*shaders);
        EXPECT_TRUE(path.Append(file));
        Shader::LoadArgs args(path);
        const RefPointer<Shader> shader = render->CreateShader(args);
        EXPECT_TRUE(shader) << file;
        return shader;
    };
    const auto makeTexture = [&](Texture::AlphaMode alphaMode) {
        Texture::MutableCreateArgs2D args;
        args.width = args.height = 4;
        args.alphaMode = alphaMode;
        return render->CreateTexture(args);
    };
    const RefPointer<Texture> print = makeTexture(Texture::AlphaMode::AlphaChannel);
    const RefPointer<Texture> picture = makeTexture(Texture::AlphaMode::Opaque);
    MaterialColors solid, clear;
    // Even an alpha this close to 1 has to count as clear.
    clear.diffuse.a = 0.999f;

    // A clear colour or a texture with an alpha channel is enough to make a plain material
    // see-through. The decals differ: the shaded one isn't opaque even with an opaque picture,
    // while the round-edge one goes by its picture.
    const struct {
        const char* name;
        RefPointer<Material> material;
        bool isOpaque, isDecal;
    } cases[] = {
        {"colour", new ColoredMaterial(solid), true, false},
        {"clear colour", new ColoredMaterial(clear), false, false},
        {"filled", new FilledMaterial(solid), true, false},
        {"wireframe", new WireframeMaterial(solid), true, false},
        {"picture", new TexturedMaterial(solid, picture.Get()), true, false},
        {"picture with alpha", new TexturedMaterial(solid, print.Get()), false, false},
        {"clear picture", new TexturedMaterial(clear, picture.Get()), false, false},
        {"inside", new ReverseWindingTexturedMaterial(solid, picture.Get()), true, false},
        {"decal", new DecalMaterial(solid, print.Get()), false, true},
        {"sky", new TexturedSkyboxMaterial(solid, picture.Get()), true, false},
        {"shaded", new ShadedMaterial(*load("ShinyPlastic.sh"), solid), true, false},
        {"shaded clear", new ShadedMaterial(*load("ShinySteel.sh"), clear), false, false},
        {"shaded decal", new ShadedDecalMaterial(*load("Decal.sh"), solid, picture.Get()), false, true},
        {"normals", new SceneNormalsMaterial(*load("Normals.sh")), true, false},
        {"round edges", new ShadedRoundEdgeMaterial(*render, *load("RoundEdge/REShinyPlastic.sh"), solid, *shaders),
         true, false},
        {"round decal", new ShadedRoundEdgeDecalMaterial(*load("RoundEdge/REDecal.sh"), solid, print.Get()), false,
         true},
        {"round opaque decal", new ShadedRoundEdgeDecalMaterial(*load("RoundEdge/REDecal.sh"), solid, picture.Get()),
         true, true},
        {"round wireframe", new ShadedRoundEdgeWireframeMaterial(*load("RoundEdge/REWireframe.sh"), solid), true,
         false},
        {"round normals", new SceneNormalsRoundEdgeMaterial(*load("RoundEdge/RENormals.sh")), true, false},
    };
    render->BeginFrame();
    // Set before the resting state is taken, so a material that changes culling must put back
    // exactly this mode.
    render->SetCullMode(CullMode::Back);
    // These count only together with the offset's switch.
    const auto getSettings = [&] {
        DrawSettings settings = render->GetState().settings;
        // This clears the offsets in a copy; the renderer keeps its own.
        settings.offsetFactor = settings.offsetUnits = 0;
        return settings;
    };
    const DrawSettings resting = getSettings();
    for (const auto& c : cases) {
        EXPECT_EQ(c.material->IsOpaque(), c.isOpaque) << c.name;
        EXPECT_EQ(c.material->IsDecal(), c.isDecal) << c.name;
        // As if a vertex buffer with round edges were there.
        render->SetTexture(picture.Get(), 4);
        render->SetTexture(picture.Get(), 6);
        render->SetMaterial(c.material.Get());
        // A material that changed nothing would pass the next check without proving anything.
        EXPECT_NE(getSettings(), resting) << c.name;
        // Taking the material away, with no other in its place, is what makes it undo its changes.
        render->SetMaterial(nullptr);
        EXPECT_EQ(getSettings(), resting) << c.name;
        // Units 0 to 3 are the material's to empty. The textures put into 4 and 6 above belong to
        // the buffer and aren't looked at.
        for (unsigned unit = 0; unit < 4; ++unit)
            EXPECT_FALSE(render->GetTexture(unit)) << c.name;
    }
    render->EndFrame();
}
}
