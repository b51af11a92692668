/*
 * Tests the mode that shows a model as a building guide, moving through it by step and by part. A
 * small script stands in for the guide's slider and notes the step it is told, and GetState joins
 * that note with the commands that are enabled. What is really visible is judged by counting red
 * pixels in the drawn picture. Most tests enter the mode directly, while EnterWithDialog does so
 * inside the running program, where generating shows a dialog that can be cancelled.
 */
#include "App/Modes/BGAutomaticMode.h"
#include "Foundation/StandardFolders.h"
#include "Foundation/SystemUpdater.h"
#include "Support/Editing/TestEditor.h"
#include "Support/IsNear.h"
#include "Support/ScriptedUI/ScriptedUITest.h"
#include "UI/Skin/ProgressBarDialog.h"
#include <QImage>
#include <QTimer>
#include <thread>

namespace PLOQ {
class BGAutomaticModeTest : public testing::Test, public TestEditor {
protected:
    void SetUp() override {
        ASSERT_TRUE(dialog->Create() && mode->Create());
        // As a slider does, it answers with the step that it is told.
        scripts.Run(
            "function QMZ:ShowGuideStep(step, total) shown = step .. '/' .. total; QMZ.guide:SeekToStep(step) end");
    }
    // Also runs after tests that have left the mode themselves.
    void TearDown() override { mode->Leave(); }

    // Two steps: "ab" and "cdef".
    void PlaceTower() {
        // Six bricks, one on top of the other, so that more of the guide means more red and a
        // higher topmost row.
        for (int layer = 0; layer < 6; ++layer)
            ASSERT_TRUE(Place(Brick2x4, {0, layer, 0}));
        camera.FitCameraToScene();
    }

    Command& GetCommand(const char* key) { return *scripts.Find<Command>(String("QMZ.commands.guideMode.") + key); }
    // The step, and of prevStep, prevPart, replayPart, nextPart, nextStep and generateGuide those that can be done.
    std::string GetState() {
        std::string state = scripts.Evaluate("shown") + " ";
        // Each command adds its first letter or a dash. "1/2 pprnn-" is the first of two steps,
        // with all but generateGuide enabled.
        for (const char* key : {"prevStep", "prevPart", "replayPart", "nextPart", "nextStep", "generateGuide"})
            state += GetCommand(key).GetEnable() ? key[0] : '-';
        return state;
    }

    void Settle() {
        PassTime(10000);
        ASSERT_FALSE(mode->IsMoving());
    }

    // How many pixels are red, and the row of the highest one.
    static std::pair<int, int> FindRed(const QImage& picture) {
        int count = 0, top = picture.height();
        // Goes from the bottom row up, so the last row noted is the highest. Without any red it
        // stays at the height of the picture.
        for (int y = picture.height() - 1; y >= 0; --y)
            for (int x = 0; x < picture.width(); ++x)
                if (const QRgb color = picture.pixel(x, y); qRed(color) > 2 * qGreen(color) + 20) {
                    ++count;
                    top = y;
                }
        return {count, top};
    }
    int CountRed() { return FindRed(ReadFinishedPicture()).first; }

    // Enters the mode in the running program. `user` acts once the dialog is there.
    void EnterWithDialog(const std::function<void()>& user) {
        struct Task : UpdateObserver {
            void Update() override { task(); }
            std::function<void()> task;
        } entering;
        entering.task = [&] {
            // Detached first, so that the updates which come while the mode is being entered do
            // not start the task again.
            entering.Detach();
            dialog->onShown = user;
            mode->Enter();
            // Enter has come back by now, with the guide made or given up, so the run can end.
            program.Quit(true);
        };
        entering.SetSubject(MainUpdater::Instance().Get());
        EXPECT_TRUE(program.Run());
        SystemUpdater::AcceptRequests();
    }

    // The user is quicker than any generation.
    struct Dialog : ProgressBarDialog {
        using ProgressBarDialog::ProgressBarDialog;
        // onShown is called without a check, and an empty function would throw. EnterWithDialog
        // therefore sets it before the mode can show the dialog.
        bool Show() override {
            const bool isShown = ProgressBarDialog::Show();
            onShown();
            return isShown;
        }
        void Draw(ControlDrawContext& context) override {
            ProgressBarDialog::Draw(context);
            if (onFirstDrawn)
                std::exchange(onFirstDrawn, {})();
        }
        std::function<void()> onShown, onFirstDrawn;
    };

    // The order of these members matters: the mode is built from the scripts and the dialog, so
    // both must stand before it.
    TestUIScripts scripts{manager};
    const RefPointer<Dialog> dialog{new Dialog(manager)};
    const RefPointer<BGAutomaticMode> mode{
        new BGAutomaticMode({manager, sceneManager, *control, scripts.GetManager(), *dialog})};
};

TEST_F(BGAutomaticModeTest, GoesFromNothingToTheWholeModelAndBack) {
    PlaceTower();
    const Vector3 eye = camera.GetCameraPosition();
    // Taken before a brick is hidden, as the count to come back to at the end.
    const int whole = CountRed();
    selection.HideParts({scene.GetBricks()[0]});
    mode->Enter();
    EXPECT_TRUE(selection.GetHiddenBricks().IsEmpty());
    EXPECT_EQ(GetState(), "0/2 ---nn-");
    EXPECT_EQ(CountRed(), 0);

    // With steps of two and four bricks, the moves show 1, 2, 3, 6, 5, 2 and 0 bricks in turn. The
    // part commands can change the step as well: the third brick already belongs to step 2.
    const std::pair<const char*, const char*> moves[] = {
        {"nextPart", "1/2 pprnn-"}, {"nextStep", "1/2 pprnn-"}, {"nextPart", "2/2 pprnn-"}, {"nextStep", "2/2 ppr---"},
        {"prevPart", "2/2 pprnn-"}, {"prevStep", "1/2 pprnn-"}, {"prevStep", "0/2 ---nn-"},
    };
    int before = 0;
    for (const auto& [key, state] : moves) {
        GetCommand(key).Do();
        EXPECT_EQ(GetState(), state) << key;
        Settle();
        const int red = CountRed();
        // The commands that begin with n go forward and must add red, the others must take some
        // away.
        EXPECT_TRUE(key[0] == 'n' ? red > before : red < before) << key << ": " << before << ", then " << red;
        before = red;
    }
    EXPECT_EQ(before, 0);

    // A step out of range ends at the nearest one that exists: 99 at the last, -1 at the start.
    scripts.Run("QMZ.guide:SeekToStep(99)");
    EXPECT_EQ(GetState(), "2/2 ppr---");
    Settle();
    Vector3 toEye = camera.GetCameraPosition() - camera.GetCameraTarget();
    // The camera looks from the diagonal at a distance of 50, which is about 28.87 along each
    // axis.
    EXPECT_TRUE(toEye.AlmostEqual(Vector3(1, 1, 1) * (50 / Sqrt(3)), 0.01f)) << toEye;
    scripts.Run("QMZ.guide:SeekToStep(-1)");
    EXPECT_EQ(GetState(), "0/2 ---nn-");

    mode->Leave();
    // The script still holds the last step it was told, but none of the commands can be done
    // outside the mode.
    EXPECT_EQ(GetState(), "0/2 ------");
    EXPECT_TRUE(camera.GetCameraPosition().AlmostEqual(eye, 0.001f));
    EXPECT_NEAR(CountRed(), whole, whole / 100);
}

TEST_F(BGAutomaticModeTest, ComesBackWhereItWasLeftWhileTheGuideIsTheSame) {
    PlaceTower();
    mode->Enter();
    // Leaves and enters again at three places: after the first step, within the second and at the
    // end.
    for (const char* key : {"nextStep", "nextPart", "nextStep"}) {
        GetCommand(key).Do();
        Settle();
        const std::string state = GetState();
        const int red = CountRed();
        mode->Leave();
        mode->Enter();
        EXPECT_EQ(GetState(), state);
        EXPECT_NEAR(CountRed(), red, red / 100) << state;
    }
    mode->Leave();
    // A seventh brick makes the old guide obsolete, so the mode begins at the start again.
    Place(Brick2x4, {0, 6, 0});
    mode->Enter();
    EXPECT_EQ(GetState(), "0/2 ---nn-");
}

TEST_F(BGAutomaticModeTest, TheLastBrickGlidesInAgainAndIsInThePicture) {
    PlaceTower();
    mode->Enter();
    GetCommand("nextStep").Do();
    Settle();
    const auto [count, top] = FindRed(ReadFinishedPicture());

    GetCommand("replayPart").Do();
    PassTime(200);
    EXPECT_TRUE(mode->IsMoving());
    // Rows count downwards, so a smaller number is higher up.
    EXPECT_LT(FindRed(ReadFinishedPicture()).second, top - 20) << "it comes from above";

    GetCommand("screenShot").Do();
    const String folder = GetStandardFolder(StandardDirectoryKind::Pictures);
    const QImage shot(QString::fromUtf8((folder + "/QMZScreenShot1.png").ToUTF8().Data()));
    // Taken while the brick still moves, the shot must show it in its place, with nearly as much
    // red as the finished picture.
    EXPECT_NEAR(FindRed(shot).first, count, count / 20);

    Settle();
    EXPECT_EQ(FindRed(ReadFinishedPicture()).second, top);
}

TEST_F(BGAutomaticModeTest, GeneratingCanBeCancelledAndIsNeededAgainAfterAnEdit) {
    mode->Enter();
    EXPECT_EQ(GetState(), "0/0 ------") << "without bricks";
    mode->Leave();
    PlaceTower();
    // Cleared so that a cancelled guide can be told from a finished one, which counts as a change.
    control->SetModified(false);

    EnterWithDialog([&] { dialog->Cancel(); });
    EXPECT_EQ(GetState(), "0/0 -----g");
    EXPECT_FALSE(control->IsModified() || dialog->IsShown());
    // After a cancel the mode shows the model as it is, not an empty scene.
    EXPECT_GT(CountRed(), 0);
    mode->Leave();

    bool wasShown = false;
    EnterWithDialog([&] { wasShown = true; });
    EXPECT_EQ(GetState(), "0/2 ---nn-");
    EXPECT_TRUE(wasShown && control->IsModified() && !dialog->IsShown());
    EXPECT_TRUE(program.messages.IsEmpty());

    GetCommand("nextStep").Do();
    // An edit within the mode discards the guide at once, and generateGuide is then the one
    // command left.
    Place(Brick2x4, {0, 6, 0});
    EXPECT_EQ(GetState(), "0/0 -----g");
    GetCommand("generateGuide").Do();
    EXPECT_EQ(GetState(), "0/2 ---nn-");
}

TEST_F(BGAutomaticModeTest, ACancelStillCountsThatCameWhileTheLastPictureWasDrawn) {
    PlaceTower();
    dialog->onFirstDrawn = [&] {
        // The guide is ready by then. The desktop brings the key a little later.
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        // The timer goes off in the event loop, after the drawing has returned. Escape so arrives
        // when the guide is finished but the dialog has not yet closed.
        QTimer::singleShot(15, [&] { window.KeyDown(Key::Escape, 0, false); });
    };
    EnterWithDialog([] {});
    // Empty means that the dialog was drawn, and so that Escape was really on its way.
    EXPECT_FALSE(dialog->onFirstDrawn);
    EXPECT_EQ(GetState(), "0/0 -----g");
}
}
