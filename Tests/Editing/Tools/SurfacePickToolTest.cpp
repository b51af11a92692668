/*
 * Tries the tools that act on a surface of a brick: painting it, taking its colour and decorating
 * it. What a tool only shows is read from the pixels of the finished picture, and what it does is
 * read from the parts and the undo history, so a preview can be told from a real change. The
 * swatch links two of the tools, as paint takes its colour from there and the picker writes to it.
 */
#include "Editing/Tools/DecorationTool.h"
#include "Editing/Tools/DecorationToolControl.h"
#include "Editing/Tools/SurfaceColorPickerTool.h"
#include "Editing/Tools/SurfacePaintBucketTool.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"
#include <QImage>

namespace PLOQ {
// Paint, pick a colour and decorate, on a red brick and a red tile.
class SurfacePickToolTest : public testing::Test, public TestEditor {
public:
    SurfacePickToolTest() {
        EXPECT_TRUE(swatch->Create(&root) && paint->Initialise(sceneManager) && picker->Initialise(sceneManager) &&
                    decoration->Initialise(*control, sceneManager));
        swatch->SetMaterial(Blue);
        paint->SetSwatch(swatch.Get());
        picker->SetTarget(swatch.Get());
        camera.SetCameraLookAt({2, 7, 9}, {2, 0, 0}, {0, 1, 0});
        // The members have already placed the brick and the tile when the constructor body runs.
        // Without this their steps could be undone, and the checks that a tool left no step would
        // fail.
        history->Clear();
        MoveMouse(nothing);
    }
    // The eye is on the side of the largest z, so that face is in view. A height of 0.16 above the
    // bottom suits the low tile as well as the brick.
    Vector2 GetFront(const Brick& of) const {
        const BoundingBox box = of.GetBoundingBox(Element::Bounds::Exact);
        return ToScreen({box.Center().x, box.minimum.y + 0.16f, box.maximum.z});
    }
    Vector2 GetTileTop() const {
        return ToScreen(tile.GetBoundingBox(Element::Bounds::Exact).Center() + Vector3(0, 0.16f, 0));
    }
    QRgb GetColorAt(const Vector2& point) {
        return ReadFinishedPicture().pixel(static_cast<int>(point.x), static_cast<int>(point.y));
    }
    bool LooksBlue(const Vector2& point) {
        const QRgb color = GetColorAt(point);
        return qBlue(color) > qRed(color);
    }

    const Vector2 nothing{900, 30};
    Brick &brick = *Place(Brick2x2, {0, 0, 0}), &tile = *Place(Tile2x2, {4, 0, 0});
    const RefPointer<MaterialItemControl> swatch{new MaterialItemControl(manager, program.GetDatabase())};
    const RefPointer<SurfacePaintBucketTool> paint{new SurfacePaintBucketTool};
    const RefPointer<SurfaceColorPickerTool> picker{new SurfaceColorPickerTool};
    const RefPointer<DecorationTool> decoration{new DecorationTool};
    DecorationToolControl& GetPanel() const { return decoration->GetPanel(); }
};

TEST_F(SurfacePickToolTest, PaintShowsItsColourUnderThePointerAndLeavesNothing) {
    const SceneState before(scene);
    const struct {
        const char* name;
        std::function<void()> leave;
    } cases[] = {
        {"to another brick", [&] { MoveMouse(GetFront(tile)); }},
        {"to a panel", [&] { MoveMouse(*swatch); }},
        {"another tool", [&] { sceneManager.SetCurrentTool(nullptr); }},
    };
    for (const auto& c : cases) {
        sceneManager.SetCurrentTool(paint.Get());
        MoveMouse(GetFront(brick));
        EXPECT_TRUE(LooksBlue(GetFront(brick))) << c.name;
        EXPECT_FALSE(LooksBlue(GetFront(tile))) << c.name;
        EXPECT_TRUE(before.Matches(scene)) << c.name;
        c.leave();
        EXPECT_FALSE(LooksBlue(GetFront(brick))) << c.name;
    }
    EXPECT_FALSE(history->CanUndo());

    sceneManager.SetCurrentTool(paint.Get());
    MoveMouse(GetFront(tile));
    EXPECT_TRUE(LooksBlue(GetTileTop())) << "the top has its colour from the body";
    // No mouse event follows, so the preview has to notice by itself that the tile has moved away
    // from the pointer. GetTileTop is worked out again for the new camera.
    camera.PanCamera({}, {-600, 0});
    EXPECT_FALSE(LooksBlue(GetTileTop())) << "only the camera has moved";
}

TEST_F(SurfacePickToolTest, PaintColoursTheSelectionAndWhatIsClicked) {
    selection.SetSelection(tile.GetParts());
    EXPECT_TRUE(CanBeUndone(*control, [&] { sceneManager.SetCurrentTool(paint.Get()); }));
    EXPECT_EQ(tile.GetPart(0).GetMaterial(0), Blue);
    EXPECT_TRUE(selection.IsEmpty());

    EXPECT_TRUE(CanBeUndone(*control, [&] { Click(GetFront(brick)); }));
    EXPECT_EQ(brick.GetPart(0).GetMaterial(0), Blue);
    Click(GetFront(brick));
    history->Undo();
    EXPECT_FALSE(LooksBlue(GetFront(brick))) << "the second click was no step, and the undo shows at once";

    // The tool was chosen while the swatch was blue, so ApplyTo has to read the swatch anew.
    swatch->SetMaterial(Yellow);
    EXPECT_TRUE(CanBeUndone(*control, [&] { paint->ApplyTo(tile.GetParts()); }));
    EXPECT_EQ(tile.GetPart(0).GetMaterial(0), Yellow);
}

TEST_F(SurfacePickToolTest, APressThatEndsElsewhereIsNoClick) {
    sceneManager.SetCurrentTool(paint.Get());
    Drag(GetFront(brick), GetFront(tile));
    Click(GetFront(brick), RightButton);
    EXPECT_FALSE(history->CanUndo());

    MoveMouse(GetFront(tile));
    Press();
    // The tile goes and comes back between press and release, and the release must not paint it.
    // The same Brick object has to return, as the test still reads it through its reference.
    edits.RemoveBrick(tile);
    history->Undo();
    ReleaseButton();
    EXPECT_EQ(tile.GetPart(0).GetMaterial(0), Red);

    sceneManager.SetCurrentTool(decoration.Get());
    Drag(GetTileTop(), GetFront(tile));
    EXPECT_FALSE(GetPanel().IsVisible());
}

TEST_F(SurfacePickToolTest, ThePickerLightsASurfaceUpAndSetsTheSwatch) {
    PassTime(0);
    const QRgb plain = GetColorAt(GetFront(brick));
    selection.SetSelection(tile.GetParts());
    sceneManager.SetCurrentTool(picker.Get());
    EXPECT_TRUE(selection.IsEmpty());

    MoveMouse(GetFront(brick));
    const int brightest = qRed(GetColorAt(GetFront(brick)));
    // The glow swings: after 628 the red is more than 20 lower, and after another 628 it is back
    // within 2, which fits a full swing of 1256.
    PassTime(628);
    EXPECT_LT(qRed(GetColorAt(GetFront(brick))), brightest - 20);
    PassTime(628);
    EXPECT_NEAR(qRed(GetColorAt(GetFront(brick))), brightest, 2);

    Click(GetFront(brick));
    EXPECT_EQ(swatch->GetMaterial(), Red);
    MoveMouse(nothing);
    EXPECT_EQ(GetColorAt(GetFront(brick)), plain);
    EXPECT_FALSE(history->CanUndo());
}

TEST_F(SurfacePickToolTest, DecorateOffersThePicturesOfASurfaceAndTheBareOne) {
    sceneManager.SetCurrentTool(decoration.Get());
    for (const Vector2& plain : {GetFront(brick), GetFront(tile)}) {
        Click(plain);
        EXPECT_FALSE(GetPanel().IsVisible());
    }

    // The range holds the pictures for surface 1 of this tile, and the panel adds one cell for the
    // bare surface at the end. Cell 1 is compared with the second entry, so the cells have to keep
    // the order of the mapping.
    const auto [first, end] = program.GetDatabase().GetDecorationMapping().equal_range({Tile2x2, 1});
    Click(GetTileTop());
    ASSERT_EQ(GetPanel().GetCells().Size(), std::distance(first, end) + 1);
    EXPECT_TRUE(GetPanel().GetRect().Contains(GetTileTop()));
    // The eye stands straight in front, 7 up and 9 away.
    const auto& cell = static_cast<const BricksControl&>(*GetPanel().GetCells()[1]);
    // The pictures are turned as the clicked tile is seen: atan(7 / 9) is about 0.661, negative
    // for a look from above, and there is no turn sideways because eye and target share x = 2.
    EXPECT_NEAR(cell.GetViewAngles().x, -std::atan(7.0f / 9), 0.001f);
    EXPECT_NEAR(cell.GetViewAngles().y, 0, 0.001f);
    EXPECT_EQ(cell.GetBricks().Front()->GetPartDecorations(0)[1], std::next(first)->second);

    EXPECT_TRUE(CanBeUndone(*control, [&] { Click(cell); }));
    EXPECT_EQ(tile.GetPart(0).GetDecoration(1), std::next(first)->second);
    EXPECT_FALSE(GetPanel().IsVisible());

    Click(GetTileTop());
    EXPECT_TRUE(CanBeUndone(*control, [&] { Click(*GetPanel().GetCells().Back()); }));
    EXPECT_EQ(tile.GetPart(0).GetDecoration(1), 0u);
}

TEST_F(SurfacePickToolTest, DecoratesPopUpGoesWithTheToolAndWithTheBrick) {
    sceneManager.SetCurrentTool(decoration.Get());
    Click(GetTileTop());
    PressKey(Key::Escape);
    EXPECT_FALSE(GetPanel().IsVisible());

    sceneManager.SetCurrentTool(decoration.Get());
    Click(GetTileTop());
    ASSERT_TRUE(GetPanel().IsVisible());
    // A panel that stayed open would offer pictures for a brick no longer in the scene.
    edits.RemoveBrick(tile);
    EXPECT_FALSE(GetPanel().IsVisible());
}
}
