/*
 * Draws small scenes with the editor's renderer and judges the pictures by single pixels, by
 * counts of coloured pixels or by comparing whole images. The tests cover redrawing after changes,
 * selection boxes, the grid, effects and skies, see-through bricks, pictures rendered to memory
 * and to files, terrain, and the keys and panels for developers. Most checks go through
 * ReadFinishedPicture, which leaves the editor idle and no longer dirty, so a test that asks
 * IsDirty about a change has to do so before it reads a pixel.
 */
#include "Editing/DeveloperDisplays.h"
#include "Editing/DeveloperPanels.h"
#include "Editing/QMZPostProcessor.h"
#include "Editing/QMZSkybox.h"
#include "Editing/Terrain.h"
#include "Foundation/Clock.h"
#include "Render/PostProcessingEffect.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"
#include "Support/Editing/TestEditor.h"
#include "Support/IsNear.h"
#include "Support/Picture.h"
#include "Support/TemporaryFolder.h"
#include "Support/TraceListener.h"
#include "UI/RenderControl.h"
#include "View/SceneImage.h"
#include "View/SceneView.h"

namespace PLOQ {
namespace {
class SceneRendererTest : public testing::Test, public TestEditor {
protected:
    QColor ColorAt(const Vector2& place) {
        return ReadFinishedPicture().pixelColor(static_cast<int>(place.x), static_cast<int>(place.y));
    }
    // Compares with the stronger of the other two channels, so grey or white does not count: (204,
    // 204, 204) gives a lead of 0, and more than 60 is asked for.
    static bool IsRed(const QColor& color) { return color.red() > std::max(color.green(), color.blue()) + 60; }
    bool IsRedAt(const Brick& brick) { return IsRed(ColorAt(ToScreen(brick))); }
    int CountCyanPixels() {
        const QImage picture = ReadFinishedPicture();
        int count = 0;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                count += qGreen(picture.pixel(x, y)) > qRed(picture.pixel(x, y)) + 100;
        return count;
    }
    Path InFolder(const char* name) const { return {name, OpenNativeDirectory(folder.GetPath().c_str())}; }
    QString NativeName(const char* name) const { return (folder.GetPath() / name).c_str(); }
    static bool Has(const String& text, const char* words) { return text.FindNoCase(String(words)) >= 0; }
    String GetStatistics() {
        Update();
        return control->GetDeveloperDisplays().GetPanels().GetStatisticsPanel()->GetText();
    }

    const TemporaryFolder folder;
};

// Comes before the renderer's own factory, by its name, and makes it refuse.
class FullCard : public SpecificObjectFactory {
public:
    // Static, because the factory object is handed over at registration and the test keeps no
    // pointer to it.
    static inline bool isFull = false;

    // Spoils the arguments in place and returns null in every case, so the next factory does the
    // creating, with a width of 2^30 that no card can give. Only textures made from a bitmap and
    // render targets are touched.
    Object* Create(ObjectFactoryArgs& args) override {
        constexpr unsigned tooMuch = 1u << 30;
        if (auto* image = dynamic_cast<Texture::CreateArgs2D*>(&args); isFull && image)
            image->bitmap.width = tooMuch;
        if (auto* target = dynamic_cast<Texture::RenderTargetCreateArgs2D*>(&args); isFull && target)
            target->width = tooMuch;
        return nullptr;
    }
};
}

TEST_F(SceneRendererTest, AfterASlowFrameTheMeshesGetAsMuchTime) {
    ASSERT_TRUE(Load(*MakeHouses(16)));
    renderer.ToggleDrawBrickSurfaces();
    PassTime(0);
    manager.Draw();
    ASSERT_TRUE(control->IsDirty());
    PassTime(120);
    const std::uint64_t start = GetMicroseconds();
    manager.Draw();
    // Two outcomes are right: the meshes are finished, or the frame has spent at least the 120
    // milliseconds that passed before it, 120'000 in microseconds.
    EXPECT_TRUE(!control->IsDirty() || GetMicroseconds() - start >= 120'000);
}

TEST_F(SceneRendererTest, EveryChangeAsksForAPictureThatShowsIt) {
    const SceneEdits::Bricks row = PlaceRow(2);
    const Vector2 place = ToScreen(*row[0]);
    const struct {
        const char* name;
        std::function<void()> change;
        bool isRed;
    } cases[] = {
        {"painted", [&] { edits.SetPartsMaterial(Blue, row[0]->GetParts()); }, false},
        {"undone", [&] { history->Undo(); }, true},
        {"hidden", [&] { selection.HideParts({row[0]}); }, false},
        {"shown", [&] { selection.UnhideAll(); }, true},
        {"another part only", [&] { renderer.ShowParts(row[1]->GetParts(), {}); }, false},
        {"all again", [&] { control->SetBuildingGuideMode(false); }, true},
        {"no bricks", [&] { renderer.SetDrawBricks(false); }, false},
        {"bricks", [&] { renderer.SetDrawBricks(true); }, true},
        {"removed", [&] { edits.RemoveBrick(*row[0]); }, false},
    };
    for (const auto& c : cases) {
        // Reading the picture first brings the editor to rest, so that a dirty flag below can only
        // come from the change.
        ReadFinishedPicture();
        ASSERT_FALSE(control->IsDirty()) << "an idle editor draws nothing";
        c.change();
        EXPECT_TRUE(control->IsDirty()) << c.name;
        EXPECT_EQ(IsRed(ColorAt(place)), c.isRed) << c.name;
    }
}

TEST_F(SceneRendererTest, BoxesFollowTheSelection) {
    const SceneEdits::Bricks row = PlaceRow(2);
    EXPECT_EQ(CountCyanPixels(), 0);
    selection.SetSelection(row[0]->GetParts());
    const int one = CountCyanPixels();
    EXPECT_GT(one, 500);
    selection.SelectAll();
    // Neighbouring boxes can cover each other in the picture, so one and a half times the pixels
    // is enough; multiplying before dividing keeps the rounding below one pixel.
    EXPECT_GT(CountCyanPixels(), one * 3 / 2);
    history->Undo();
    EXPECT_NEAR(CountCyanPixels(), one, one / 10);
}

TEST_F(SceneRendererTest, TheGridLiesUnderTheLowestBrick) {
    Place(Brick2x4, {0, 2, 0});
    EXPECT_EQ(renderer.GetGridHeight(), 0);
    Place(Brick2x4, {0, 1, 0});
    Place(Brick2x4, {0, 0, 0});
    Place(Brick2x4, {0, -1, 0});
    // One brick below the ground is one brick height, 1 x 0.96, and undoing it brings the grid
    // back up.
    EXPECT_NEAR(renderer.GetGridHeight(), -0.96f, 0.001f);
    history->Undo();
    EXPECT_NEAR(renderer.GetGridHeight(), 0, 0.001f);
}

TEST_F(SceneRendererTest, EffectsAndSkiesChangeThePicture) {
    const SceneEdits::Bricks row = PlaceRow(2);
    const QImage plain = ReadFinishedPicture();
    const BasicArray<RefPointer<PostProcessingEffect>>& effects = program.GetPostProcessingEffects();
    // Effects are numbered from 1, with 0 for none, so number i is entry i - 1 of the list. A
    // stored number beyond the end, as 99 is here, selects the last one.
    Preferences::Instance()->SetUInt("SelectedPostProcessingEffect", 99);
    EXPECT_EQ(renderer.GetPostProcessingEffect(), effects.Back().Get());
    for (unsigned i = 1; i <= effects.Size(); ++i) {
        renderer.SelectPostProcessingEffect(i);
        EXPECT_NE(ReadFinishedPicture(), plain) << i;
        EXPECT_TRUE(IsRedAt(*row[0])) << i;
    }
    const QImage withEffect = ReadFinishedPicture();
    // The picture has another size than the window, so whatever the effect draws into has to fit
    // the window again afterwards.
    Bitmap image(300, 200);
    EXPECT_TRUE(renderer.RenderToImage(image));
    EXPECT_EQ(ReadFinishedPicture(), withEffect) << "after a picture of another size";
    renderer.SelectPostProcessingEffect(0);
    EXPECT_FALSE(control->IsBuffered());
    EXPECT_EQ(ReadFinishedPicture(), plain);

    renderer.ShowGrid(false);
    renderer.SetSkybox(QMZSkybox::Load(control->GetRender()).Get());
    const QColor sky = ColorAt({50, 50});
    EXPECT_NE(sky, QColor(204, 204, 204));
    renderer.AdvanceSkybox();
    EXPECT_NE(ColorAt({50, 50}), sky);
    EXPECT_TRUE(IsRedAt(*row[0]));
}

TEST_F(SceneRendererTest, SeeThroughBricksLookTheSameWithEveryEffect) {
    constexpr unsigned clearRed = 41;
    const RefPointer<Brick> brick(Place(Brick2x4, {}));
    renderer.SetSecondListOpacity(0.4f);
    const struct {
        const char* name;
        unsigned material;
        SceneRenderer::Look look;
    } cases[] = {
        {"clear", clearRed, SceneRenderer::Look::Solid},
        {"clear and faded", clearRed, SceneRenderer::Look::Faded},
        {"faded", Red, SceneRenderer::Look::Faded},
    };
    for (const auto& c : cases) {
        edits.SetPartsMaterial(c.material, brick->GetParts());
        renderer.RebuildBrickRecord(*brick, c.look);
        // From 20 the eye looks down on the brick; from -14 it looks up from below, with the
        // ground, when shown, between eye and brick.
        for (const float eyeHeight : {20.0f, -14.0f})
            for (const bool isGroundShown : {true, false}) {
                camera.SetCameraLookAt({12, eyeHeight, 16}, {2, 0.5f, 1}, {0, 1, 0});
                renderer.ShowGrid(isGroundShown);
                renderer.SelectPostProcessingEffect(0);
                const QColor plain = ColorAt(ToScreen(*brick));
                // Makes sure that the brick is at this pixel, or equal colours would prove
                // nothing. The margin is small because the background shines through.
                EXPECT_GT(plain.red(), plain.green() + 15);
                for (unsigned i = 1; i <= program.GetPostProcessingEffects().Size(); ++i) {
                    renderer.SelectPostProcessingEffect(i);
                    EXPECT_EQ(ColorAt(ToScreen(*brick)), plain)
                        << c.name << " from " << eyeHeight << ", ground " << isGroundShown << ", effect " << i;
                }
            }
    }
}

TEST_F(SceneRendererTest, APictureLooksLikeTheWindowWithEveryEffect) {
    constexpr unsigned clearBlue = 43;
    Place(Brick2x4, {});
    Place(Brick2x4, {0, 1, 0}, clearBlue);
    Place(Brick2x4, {1, 0, -3}, clearBlue);
    camera.SetCameraLookAt({6, 6, 8}, {1, 1, 0.5f}, {0, 1, 0});
    renderer.ShowGrid(false);
    for (unsigned effect = 0; effect <= program.GetPostProcessingEffects().Size(); ++effect) {
        renderer.SelectPostProcessingEffect(effect);
        const QImage seen = ReadFinishedPicture();
        Bitmap image(seen.width(), seen.height(), Bitmap::Alpha::Without);
        ASSERT_TRUE(renderer.RenderToImage(image));
        int differentPixels;
        FindDifference(ToImage(image), seen, differentPixels);
        EXPECT_TRUE(LooksAlike(seen, differentPixels)) << differentPixels << " differ with effect " << effect;
    }
}

TEST_F(SceneRendererTest, WhatAFullCardRefusesComesWithLaterFrames) {
    control->GetRender().GetObjectFactory()->Register(typeid(FullCard), typeid(Texture), new FullCard);
    const SceneEdits::Bricks row = PlaceRow(2);
    const QImage plain = ReadFinishedPicture();
    renderer.SelectPostProcessingEffect(1);
    const QImage complete = ReadFinishedPicture();
    const TraceListener trace;

    // No ASSERT may stand while the switch is on: it would leave the test early, and the static
    // flag would stay set.
    FullCard::isFull = true;
    edits.RemoveBrick(*row[0]);
    ReadFinishedPicture();
    // The brick returns while textures are refused, so the scene has it but the picture does not,
    // until the card has room again.
    history->Undo();
    EXPECT_FALSE(IsRedAt(*row[0]));
    FullCard::isFull = false;
    EXPECT_EQ(ReadFinishedPicture(), complete);

    FullCard::isFull = true;
    renderer.SelectPostProcessingEffect(0);
    renderer.SelectPostProcessingEffect(1);
    EXPECT_EQ(ReadFinishedPicture(), plain);
    FullCard::isFull = false;
    // Unlike the brick, the effect is given time before it has to be back.
    PassTime(1000);
    ReadFinishedPicture();
    EXPECT_EQ(ReadFinishedPicture(), complete);
    // Two spells of refusal give two lines in the trace, however many frames are drawn meanwhile.
    EXPECT_EQ(trace.Count("The graphics card has no room for"), 2u) << trace.GetText();
}

TEST_F(SceneRendererTest, APictureFileShowsTheModelAlone) {
    Place(Brick2x4, {}, Blue);
    Place(Brick2x4, {0, 1, 0});
    selection.SelectAll();
    // From 300 away and aimed 50 up, the camera sees the model small and off centre. fitCamera has
    // to bring it to the middle of the picture, yet the editor's own camera must stay where it is.
    camera.SetCameraLookAt({1.2f, 50, 300}, {1.2f, 50, 0}, {0, 1, 0});
    ASSERT_TRUE(RenderSceneToPNGFile(*control, InFolder("Model.png"), {200, 200}, {.fitCamera = true}));
    const QImage picture(NativeName("Model.png"));
    ASSERT_EQ(picture.size(), QSize(200, 200));
    // Red lies on blue, so row 80 shows the upper brick and row 130 the lower. Near the bottom
    // edge alpha 0 shows that no grid or background was drawn.
    EXPECT_TRUE(IsRed(picture.pixelColor(100, 80)));
    EXPECT_GT(picture.pixelColor(100, 130).blue(), 100);
    EXPECT_EQ(picture.pixelColor(100, 195).alpha(), 0);
    EXPECT_TRUE(IsNear(camera.GetCameraPosition(), {1.2f, 50, 300}));

    // A width of 1025 and an empty path are refused; with no size given the picture becomes 1024
    // by 768 and replaces the file from before.
    EXPECT_FALSE(RenderSceneToPNGFile(*control, InFolder("Model.png"), {1025, 100}));
    EXPECT_FALSE(RenderSceneToPNGFile(*control, Path(), {}));
    ASSERT_TRUE(RenderSceneToPNGFile(*control, InFolder("Model.png"), {}));
    EXPECT_EQ(QImage(NativeName("Model.png")).size(), QSize(1024, 768));
}

TEST_F(SceneRendererTest, TerrainIsSeenWhereBricksMeetIt) {
    const auto load = [&](int width, int depth) {
        QImage heights(width, depth, QImage::Format_Grayscale8), grass(4, 4, QImage::Format_RGB32);
        heights.fill(137);
        grass.fill(Qt::green);
        heights.save(NativeName("Heights.png"));
        grass.save(NativeName("Grass.png"));
        Texture::LoadArgs2D arguments(InFolder("Grass.png"));
        return LoadTerrain(*control, InFolder("Heights.png"), *control->GetRender().CreateTexture(arguments), {});
    };
    EXPECT_FALSE(load(1, 20));
    EXPECT_FALSE(load(4097, 2));
    ASSERT_TRUE(load(21, 5));

    // Ten greys above the middle; 13 along x and 2.6 along z.
    const auto measureFall = [&](float x, float z) {
        Matrix3D start;
        start.SetTranslation({x, 10, z});
        float distance = 0;
        scene.GetPhysicsScene().TerrainCastScene(start, {x, -10, z}, distance, PhysicsScene::Cast::Ray);
        return distance;
    };
    // The ray starts at height 10 and falls 8, so the surface lies at 2, which is 0.2 for each of
    // the ten greys. The second point swaps x and z and lies beyond 2.6, so the ray misses and
    // distance keeps its 0; a terrain with exchanged axes would fail both.
    EXPECT_NEAR(measureFall(12, 2), 8, 0.05f);
    EXPECT_EQ(measureFall(2, 12), 0);
    const QColor on = ColorAt(ToScreen({12, 2, 2})), beside = ColorAt(ToScreen({2, 2, 12}));
    EXPECT_GT(on.green(), on.red() + 100);
    EXPECT_LT(beside.green(), beside.red() + 20);
}

TEST_F(SceneRendererTest, DevelopersHaveTheirKeys) {
    using enum SceneViewOptions::DebugMode;
    const SceneEdits::Bricks row = PlaceRow(2);
    const SceneViewOptions& options = renderer.GetView().GetOptions();
    Type("W1");
    EXPECT_EQ(options, SceneViewOptions());

    Preferences::Instance()->SetBool("DEVELOPERMODE", true);
    // The key steps through the flags by 16 and wraps from 48 to 0.
    for (const unsigned flags : {16, 32, 48, 0}) {
        Type("1");
        EXPECT_EQ(options.physicsDebugFlags, flags);
    }
    const Pair<const char*, SceneViewOptions::DebugMode> modes[] = {
        {"v", CollisionElements}, {"r", PrimitiveRigidElements},
        {"r", RigidElements},     {"r", None},
        {"h", HingedElements},    {"h", None}};
    for (const auto& [key, mode] : modes) {
        Type(key);
        EXPECT_EQ(options.debugMode, mode) << key;
    }

    selection.SetSelection(row[1]->GetParts());
    // The key takes the selection as it is at that moment; clearing it afterwards must not bring
    // the other brick back, neither to the eye nor to the picker.
    Type("m");
    selection.ClearSelection();
    EXPECT_FALSE(IsRedAt(*row[0]) || control->GetPicker().PickPart(ToScreen(*row[0])));
    EXPECT_TRUE(IsRedAt(*row[1]) && control->GetPicker().PickPart(ToScreen(*row[1])));
    Type("M");
    EXPECT_TRUE(IsRedAt(*row[0]));

    const DeveloperPanels& panels = control->GetDeveloperDisplays().GetPanels();
    Type("A");
    EXPECT_TRUE(Has(panels.GetInfoPanel()->GetText(), "DEVELOPERMODE = "));
    Type("A");
    EXPECT_TRUE(Has(panels.GetInfoPanel()->GetText(), "   Brand - QMZExtended:\n"));
    // The third A closes the panel that the first opened and the second turned to other content; S
    // opens the statistics.
    Type("AS");
    EXPECT_FALSE(panels.GetInfoPanel());
    EXPECT_TRUE(Has(GetStatistics(), "InstanceBricks: 2\r\n"));
    EXPECT_FALSE(Has(GetStatistics(), "Brick triangles: 0\r\n"));
    edits.RemoveBricks(row);
    EXPECT_TRUE(Has(GetStatistics(), "Brick triangles: 0\r\n"));
}

TEST_F(SceneRendererTest, DevelopersChooseAnEffectFromAList) {
    Preferences::Instance()->SetBool("DEVELOPERMODE", true);
    Type("t");
    // The chooser is hidden and not destroyed when the key closes it, so this reference still
    // serves at the end.
    const QMZPostProcessor& chooser = *control->GetDeveloperDisplays().GetPanels().GetEffectChooser();
    const DropDownControl& list = chooser.GetDropDown();
    Click(list);
    Click(*list.GetItems().Back());
    ASSERT_TRUE(renderer.GetPostProcessingEffect());
    EXPECT_EQ(list.GetText(), renderer.GetPostProcessingEffect()->GetName());
    Click(list);
    Click(*list.GetItems().Front());
    EXPECT_FALSE(renderer.GetPostProcessingEffect());
    Type("t");
    EXPECT_FALSE(chooser.IsVisible());
}

TEST_F(SceneRendererTest, ASkyIsHeardWhileItIsShown) {
    std::filesystem::copy(BUILD_FOLDER "/Assets/Graphics/Skyboxes", folder.GetPath(),
                          std::filesystem::copy_options::recursive);
    // The sound file beside the pictures of one sky gives it a voice, while the sky that follows
    // it has none.
    std::filesystem::copy(BUILD_FOLDER "/Sound/Click.mp3", folder.GetPath() / "Meadow/Birds.mp3");
    // Held here, so that it can still be asked for its sound after the renderer has let it go.
    const RefPointer<QMZSkybox> sky(new QMZSkybox(control->GetRender(), *InFolder("").GetDirectory()));
    ASSERT_TRUE(sky->Scan());
    const struct {
        const char* name;
        std::function<void()> change;
        const char* sound;
    } cases[] = {
        {"shown", [&] { renderer.SetSkybox(sky.Get()); }, "Birds.mp3"},
        {"sounds off", [&] { Preferences::Instance()->SetBool("PLAYSOUND", false); }, ""},
        {"sounds on", [&] { Preferences::Instance()->SetBool("PLAYSOUND", true); }, "Birds.mp3"},
        {"a silent sky", [&] { renderer.AdvanceSkybox(); }, ""},
        {"the first again", [&] { renderer.AdvanceSkybox(); }, "Birds.mp3"},
        {"no sky", [&] { renderer.SetSkybox(nullptr); }, ""},
    };
    for (const auto& c : cases) {
        c.change();
        EXPECT_EQ(sky->GetSoundPath().GetText(), String(c.sound)) << c.name;
    }
}

TEST_F(SceneRendererTest, DevelopersMeasureFromKnobToKnob) {
    Preferences::Instance()->SetBool("DEVELOPERMODE", true);
    PlaceRow(3);
    DeveloperDisplays& displays = control->GetDeveloperDisplays();
    Click(ToScreen({0, 1.12f, 0}), MiddleButton);
    EXPECT_TRUE(displays.GetMeasurePoints().IsEmpty()) << "without the key";
    // The points lie on top of the knobs, 0.16 above the brick height of 0.96. The third one
    // replaces the second, so 4.8 is measured from the first; dropping the oldest would give 2.4.
    for (const float x : {0.0f, 2.4f, 4.8f})
        displays.Measure(ToScreen({x, 1.12f, 0}));
    ASSERT_EQ(displays.GetMeasurePoints().Size(), 2u);
    EXPECT_TRUE(IsNear(displays.GetMeasurePoints()[1] - displays.GetMeasurePoints()[0], {4.8f, 0, 0}));
    // A place with no knob under it clears the measurement.
    displays.Measure({5, 5});
    EXPECT_TRUE(displays.GetMeasurePoints().IsEmpty());
}
}
