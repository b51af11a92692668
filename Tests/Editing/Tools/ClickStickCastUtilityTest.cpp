/*
 * Tests the search for the place where carried bricks would connect, without the tool around it. A
 * cast is begun with a scene and the bricks to carry, then asked by ray or by transform, and its
 * candidate is compared with worked out places on the grid, on a brick or on terrain. The last
 * test records such casts into a file in memory and replays them, with the fixture itself as the
 * listener.
 */
#include "Editing/Terrain.h"
#include "Render/Render.h"
#include "Storage/File.h"
#include "Storage/StandardDirectories.h"
#include "Support/IsNear.h"
#include "Support/MemoryFolder.h"
#include "Support/TemporaryFolder.h"
#include "Support/Tools/TestTools.h"
#include <QImage>

namespace PLOQ {
namespace {
class ClickStickCastUtilityTest : public testing::Test, public TestEditor, public CastRecord::ReplayListener {
public:
    ClickStickCastUtilityTest() { AddBrick(*carried, {Brick2x2}, sceneManager); }
    // Ends a cast that a test has left open, while both scenes still exist.
    ~ClickStickCastUtilityTest() override { cast.End(); }

    // The listener's calls are gathered as text, so that one comparison checks their number and
    // order: "0 3 finished " means that steps 0 and 3 differed and that the record was read to its
    // end.
    void OnReplayFinished(bool wasReadWhole) override { news += wasReadWhole ? "finished " : "broken "; }
    void OnReplayMismatch(int step, unsigned, unsigned, const Matrix3D&, const Matrix3D&) override {
        news += std::to_string(step) + " ";
    }

    // Looks at the point from above and in front. The direction is normalised, and a length of 500
    // reaches far beyond the point, which is about 24 away.
    bool CastTowards(const Vector3& point) {
        const Vector3 eye = point + Vector3(4, 20, 12);
        return cast.CastRay({eye, (point - eye) / Vector3::Distance(eye, point)}, 500);
    }
    static Matrix3D At(const Vector3& place) {
        Matrix3D transform;
        transform.SetPosition(place);
        return transform;
    }

    const RefPointer<Scene> carried = NewScene();
    ClickStickCastUtility cast;
    std::string news;
};
}

TEST_F(ClickStickCastUtilityTest, BesideAllBricksItSnapsToTheGridOrEndsWithTheRay) {
    using enum ClickStickCastUtility::Grid;
    // Without any brick to carry, a cast can't begin, and later rays fail as well.
    EXPECT_FALSE(cast.Begin(scene, *NewScene()));
    EXPECT_FALSE(CastTowards({}));
    ASSERT_TRUE(cast.Begin(scene, *carried));
    cast.groundHeight = -2;
    // With knobs 0.8 apart, 1.1 and -2.1 become 1 and -3 whole knobs, which is 0.8 and -2.4. The
    // other two grids give 1.2 and -2, which are 3 and -5 halves of a knob. The height is the
    // ground's.
    for (const auto& [grid, place] : {std::pair(KnobCenters, Vector3(1.2f, -2, -2)),
                                      {WholeKnobs, {0.8f, -2, -2.4f}},
                                      {HalfKnobs, {1.2f, -2, -2}}}) {
        cast.grid = grid;
        CastTowards({1.1f, -2, -2.1f});
        EXPECT_TRUE(cast.CanConnect());
        EXPECT_TRUE(IsNear(cast.GetCandidate(), At(place)));
    }
    // A ray into the sky hits nothing, so the candidate hangs at its end: 5 + 50 = 55. For the
    // long one, 5005 is cut to 1000.
    for (const auto& [length, height] : {std::pair(50.0f, 55.0f), {5000, 1000}}) {
        cast.CastRay({{0, 5, 0}, {0, 1, 0}}, length);
        EXPECT_FALSE(cast.CanConnect());
        EXPECT_TRUE(IsNear(cast.GetCandidate(), At({0, height, 0})));
    }
}

TEST_F(ClickStickCastUtilityTest, ATransformSnapsToWhatIsNearUnlessTheTestIsDirect) {
    Place(Brick2x2, {0, 0, 0});
    cast.Begin(scene, *carried);
    cast.CastAt(At({0.1f, 1.3f, 0.7f}));
    // On top of the brick, 0.96 high, and one knob further along z.
    EXPECT_TRUE(IsNear(cast.GetCandidate(), At({0, 0.96f, 0.8f})));
    EXPECT_EQ(cast.CollectTouchedParts().Size(), 1u);
    cast.directTest = true;
    cast.CastAt(At({0.1f, 1.3f, 0.7f}));
    EXPECT_FALSE(cast.CanConnect());
    EXPECT_TRUE(IsNear(cast.GetCandidate(), Matrix3D::Identity()));
}

TEST_F(ClickStickCastUtilityTest, BricksComeToRestOnTerrain) {
    using enum ClickStickCastUtility::CastMode;
    const TemporaryFolder folder;
    const std::string name = folder.GetPath() / "Heights.png";
    QImage heights(21, 21, QImage::Format_Grayscale8);
    heights.fill(137); // 2 high
    heights.save(name.c_str());
    const Path file = OpenNativePath(name.c_str());
    Texture::LoadArgs2D arguments(file);
    ASSERT_TRUE(LoadTerrain(*control, file, *control->GetRender().CreateTexture(arguments), {}));

    cast.grid = ClickStickCastUtility::Grid::WholeKnobs;
    cast.Begin(scene, *carried);
    // Sliding keeps the very point. The others go to the grid, 7 and 8 knobs of 0.8, and up to the
    // next multiple of 0.32: 6 steps are 1.92 and would sink into the terrain, 7 are 2.24.
    for (const auto& [mode, place] : {std::pair(Slide, Vector3(5.5f, 2, 6.3f)),
                                      {StackInPlateSteps, {5.6f, 2.24f, 6.4f}},
                                      {GridDrop, {5.6f, 2.24f, 6.4f}}}) {
        cast.castMode = mode;
        CastTowards({5.5f, 2, 6.3f});
        EXPECT_TRUE(cast.CanConnect()) << static_cast<int>(mode);
        EXPECT_TRUE(IsNear(cast.GetCandidate().GetPosition(), place, 0.06f)) << static_cast<int>(mode);
    }
}

TEST_F(ClickStickCastUtilityTest, AReplayTellsWhatComesOutDifferently) {
    Brick& target = *Place(Brick2x2, {0, 0, 0});
    cast.orientation.SetRotationAboutY(0.3f); // so that snapping turns it
    MemoryFolder folder;
    // Not a record, so a replay refuses it. It is also longer than the record that is written
    // next, so the size check shows that the old rest is cut off.
    folder.Write("Record", AString(5000, 'x'));
    const auto open = [&] { return folder.Get().OpenFile("Record", FileAccess::Alone); };
    EXPECT_FALSE(cast.GetRecord().StartReplay(*open(), *this));

    cast.Begin(scene, *carried);
    ASSERT_TRUE(cast.GetRecord().StartRecording(*open()));
    CastTowards({0.1f, 0.96f, 0.1f});
    CastTowards({8, 0, 0}); // twice: the correction no longer fits
    cast.CastAt(At({0, 1, 0}));
    cast.GetRecord().StopRecordReplay();
    // Adds up to 404 bytes. Two calls give three ray steps, as the second one casts twice, and the
    // transform makes a fourth step, numbered 3.
    constexpr unsigned rayStep = 4 + 12 + 12 + 4 + 24 + 4 + 4 + 4 + 64 + 64 + 64 + 12 + 64 + 64 + 4;
    EXPECT_EQ(open()->GetSize(), 8 + 3 * rayStep + 4 + 64 + 64 + 4);

    const auto replay = [&] {
        news.clear();
        cast.Begin(scene, *carried);
        EXPECT_TRUE(cast.GetRecord().StartReplay(*open(), *this));
        cast.goesBack = true; // but a record is of searches
        // During a replay the recorded input counts, not what the caller passes, so these calls
        // only drive it from step to step.
        const Ray elsewhere{{0, 9, 0}, {0, 1, 0}};
        if (cast.CastRay(elsewhere, 1) && cast.CastRay(elsewhere, 1))
            cast.CastAt(At({50, 50, 50}));
        EXPECT_FALSE(cast.GetRecord().IsOpen());
        return news;
    };
    EXPECT_EQ(replay(), "finished ");
    edits.RemoveBrick(target);
    // Without the target, the ray at it and the transform above it come out differently. Steps 1
    // and 2 pointed beside it and stay the same.
    EXPECT_EQ(replay(), "0 3 finished ");
    history->Undo();
    // Cuts the record 100 bytes into its second step. The target is back, so the whole first step
    // still agrees and no mismatch is told before the end.
    ASSERT_TRUE(open()->SetSize(8 + rayStep + 100));
    EXPECT_EQ(replay(), "broken ");
}
}
