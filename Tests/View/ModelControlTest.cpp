/*
 * Tests the controls that show brick models: when they load, how the mouse turns them, and whether
 * their pictures agree with one another. A control asks for its data when it is first drawn and
 * stays in the loading state until updates have brought it, so drawing and updating must alternate
 * in that order. The fixture gives each test its own resources, which is why the first use of a
 * design has to wait and a second use does not.
 */
#include "Model/BrickGroup.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/Picture.h"
#include "Support/UI/ControlTest.h"
#include "Support/View/TestBricks.h"
#include "View/BrickCountAugmentation.h"
#include "View/BrickGroupControl.h"
#include "View/ItemControls.h"
#include "View/SceneImage.h"
#include "View/StorageSceneControl.h"

namespace PLOQ {
using State = ModelControl::State;

// With caches that are empty.
class ModelControlTest : public ControlTest {
protected:
    ModelControlTest() { InitialiseForTest(*resources); }

    RefPointer<BricksControl> MakeCell(unsigned design, unsigned material, bool isBuyable = false) {
        const RefPointer<BrickPalette::Brick> entry = MakePaletteBrick(design, material);
        entry->buyable = isBuyable;
        const RefPointer<BricksControl> cell = CreateBrickItemControl(*entry, {root, *resources}, ItemTooltip::Name);
        // Cells stand side by side, 64 apart, in the order they were made; the sixth therefore
        // begins at 320 and still fits the background of 384.
        cell->SetPosition({64.0f * cellCount++, 0});
        return cell;
    }
    // Draws it, and updates until it waits no longer.
    State Load(const ModelControl& control) {
        // Drawing is what starts the loading. Without it the state would still be empty, and the
        // loop would end at once.
        ReadPicture();
        while (control.GetState() == State::Loading)
            Update();
        return control.GetState();
    }

    const RefPointer<SceneResources> resources{new SceneResources};
    unsigned cellCount = 0;
};

TEST_F(ModelControlTest, LoadsWhenItIsFirstDrawnAndShowsSignsMeanwhile) {
    const auto background = Make<RenderControl>({.rectangle = Rect(0, 0, 384, 64)});
    const RefPointer<BricksControl> cells[] = {MakeCell(1009, 21, true), MakeCell(3801, 195), MakeCell(9002, 43),
                                               MakeCell(1007, 131), MakeCell(1001, 99999)};
    BrickCountAugmentation::Find(*cells[0])->ShowCount(12);
    BrickCountAugmentation::Find(*cells[2])->ShowCount(-3);
    // An update alone must not load anything, as the cells have not been drawn yet.
    Update();
    for (const RefPointer<BricksControl>& cell : cells) {
        EXPECT_EQ(cell->GetState(), State::Empty);
        // Hidden cells are not drawn, so showing them one after the other makes each go through
        // its own loading.
        cell->SetVisible(false);
    }
    for (const RefPointer<BricksControl>& cell : cells) {
        cell->SetVisible(true);
        // The last cell has a material that does not exist.
        EXPECT_EQ(Load(*cell), cell == cells[4] ? State::Failed : State::Ready);
    }
    RefPointer<BricksControl> waiting = MakeCell(1205, 1);
    // Reading the picture draws the new cell for the first time, so the picture shows it waiting
    // beside the ones that are ready or have failed.
    EXPECT_TRUE(MatchesPicture(ReadPicture(background->GetRect()), "Thumbnails"));
    EXPECT_EQ(waiting->GetState(), State::Loading);
    // Its request goes with it.
    waiting = nullptr;
    Update();
    EXPECT_FALSE(resources->IsLazyLoadComplete({{1205}, {}, {}}));

    const RefPointer<BricksControl> again = MakeCell(1009, 21);
    ReadPicture();
    // Design 1009 in material 21 was loaded for the first cell, so one drawing is enough.
    EXPECT_EQ(again->GetState(), State::Ready) << "without waiting";
}

TEST_F(ModelControlTest, TheRightButtonTurnsIt) {
    const RefPointer<BricksControl> cell = MakeCell(1009, 21);
    cell->SetViewAngles({0, 0});
    Drag({30, 30}, {10, 30}, LeftButton);
    EXPECT_EQ(cell->GetViewAngles(), Vector2(0, 0));
    Drag({30, 30}, {10, 34}, RightButton);
    // A pixel turns by 0.025: 20 to the left give 0.5 about y, 4 down give -0.1 about x.
    EXPECT_EQ(cell->GetViewAngles(), Vector2(-0.1f, 0.5f));
    Drag({30, 30}, {430, 500}, RightButton);
    // The tilt would be -0.1 - 470 / 40 and is stopped just short of straight up or down. The
    // other angle has no limit and is not wrapped: 0.5 - 400 / 40 = -9.5.
    EXPECT_NEAR(cell->GetViewAngles().x, -HalfPi + 0.001f, 1e-5f);
    EXPECT_NEAR(cell->GetViewAngles().y, -9.5f, 1e-3f);
}

TEST_F(ModelControlTest, ShowsAGroupAlikeInTheWindowAndInAnImage) {
    const RefPointer<Scene> scene = resources->GetBrickConnect().NewScene();
    const auto outer = scene->CreateBrickGroup(nullptr, AddBrick(*scene, {1009, 21}, *resources).GetParts());
    // The second brick belongs to a group inside the outer one, so the blue at the top of the
    // image proves that nested groups are drawn too.
    scene->CreateBrickGroup(outer.Get(), AddBrick(*scene, {1007, 195, {0, 3, 0}}, *resources).GetParts());
    const auto background = Make<RenderControl>({.rectangle = Rect(0, 0, 100, 100)});
    const auto control = Make<BrickGroupControl>({.rectangle = background->GetRect()}, *resources);
    EXPECT_EQ(Load(*control), State::Empty);

    control->SetGroup(outer.Get());
    Bitmap image(100, 100, Bitmap::Alpha::Without), huge(2048, 2048);
    EXPECT_FALSE(control->RenderModelToImage(huge, nullptr));
    // The control has not been drawn since it got its group, so making the image has to work
    // without an earlier loading by the window.
    ASSERT_TRUE(control->RenderModelToImage(image, nullptr));
    const QColor top = ToImage(image).pixelColor(42, 35), bottom = ToImage(image).pixelColor(60, 70);
    EXPECT_GT(top.blue(), top.red());
    EXPECT_GT(bottom.red(), bottom.blue());
    int differentPixels;
    FindDifference(ToImage(image), ReadPicture(control->GetRect()), differentPixels);
    EXPECT_EQ(differentPixels, 0);
}

TEST_F(ModelControlTest, AKeptPictureLooksLikeTheModelDrawnAtOnce) {
    constexpr unsigned glass = 43, unknown = 99999;
    const RefPointer<StorageScene2> large = MakeHouses(2);
    // Every fifth brick becomes clear and the first gets a material that does not exist, so that
    // the comparison also covers blending and the handling of unknown materials.
    for (unsigned i = 0; i < large->bricks.Size(); i += 5)
        large->bricks[i]->parts[0]->materials = {i == 0 ? unknown : glass};
    const auto background = Make<RenderControl>({.rectangle = Rect(0, 0, 300, 100)});
    // The large ones are painted in turns.
    BasicArray<RefPointer<StorageSceneControl>> cells;
    for (const RefPointer<StorageScene2>& model : {large, LoadSampleModel("House"), MakeWall(20)}) {
        cells.PushBack(Make<StorageSceneControl>({.rectangle = Rect(100.0f * cells.Size(), 0, 0, 0)}, *resources));
        cells.Back()->SetSize({100, 90});
        cells.Back()->SetStorageScene(*model);
        ASSERT_EQ(Load(*cells.Back()), State::Ready);
    }
    for (const Vector2& angles : {Vector2(-0.8f, 0.7f), Vector2(-0.3f, 3)}) {
        // Without KeepsBuffer the model is drawn directly, which gives the picture to compare
        // with.
        for (const RefPointer<StorageSceneControl>& cell : cells)
            cell->RemoveBehaviour(KeepsBuffer), cell->SetViewAngles(angles);
        const QImage atOnce = ReadPicture(background->GetRect());
        // Turned while the painting is under way.
        for (const RefPointer<StorageSceneControl>& cell : cells)
            cell->AddBehaviour(KeepsBuffer), cell->SetViewAngles({0, 0});
        ReadPicture();
        // The angles change after painting has begun at 0, 0, so whatever was painted for the old
        // angles must not remain in the kept picture.
        for (const RefPointer<StorageSceneControl>& cell : cells)
            cell->SetViewAngles(angles);
        ASSERT_TRUE(program.TickUntil([&] {
            // Painting goes on only when the controls are drawn, so waiting without this call
            // would not bring it to an end.
            manager.Draw();
            return std::ranges::all_of(cells, [](const auto& cell) { return cell->IsPictureUpToDate(); });
        }));
        int differentPixels;
        FindDifference(atOnce, ReadPicture(background->GetRect()), differentPixels);
        // Up to 19 of the 30000 pixels may differ.
        EXPECT_LT(differentPixels, 20);
    }
}
}
