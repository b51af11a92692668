/*
 * Loads a sample model behind a progress bar, mostly from within the running program.
 * LoadInRunningProgram starts the program, whose first update loads the model and then quits; when
 * the bar appears, the fixture plays the user's action.
 */
#include "Editing/ModelLoadProgress.h"
#include "Foundation/SystemUpdater.h"
#include "Support/Editing/TestEditor.h"
#include "UI/Skin/ProgressBarDialog.h"
#include <gtest/gtest.h>

namespace PLOQ {
namespace {
class ModelLoadProgressTest : public testing::Test, public TestEditor, UpdateObserver, ControlObserver {
protected:
    void SetUp() override {
        ASSERT_TRUE(dialog->Create());
        AddSubject(dialog.Get());
    }
    // `onShown` is what the user does as the bar appears.
    bool LoadInRunningProgram(const std::function<void()>& onShown) {
        userAction = onShown;
        SetSubject(MainUpdater::Instance().Get());
        program.Run();
        SystemUpdater::AcceptRequests();
        EXPECT_FALSE(dialog->IsShown() || control->IsLoading());
        return isLoaded;
    }

    const RefPointer<ProgressBarDialog> dialog{new ProgressBarDialog(manager)};
    const RefPointer<StorageScene2> house = LoadSampleModel("House");

private:
    void Update() override {
        // Comes before the load, so that an update in the meantime can't start a second one.
        Detach();
        isLoaded = ModelLoadProgress(*dialog).Load(control->GetDocument(), *house);
        // Ends the Run in LoadInRunningProgram, which then reads `isLoaded`.
        program.Quit(true);
    }
    void OnShown(Control&) override { userAction(); }
    // The test framework owns the fixture, so releasing the last reference must not delete it.
    void OnFinalRelease() override {}

    std::function<void()> userAction;
    bool isLoaded = false;
};
}

TEST_F(ModelLoadProgressTest, NamesTheBricksThatWereLeftOut) {
    // One brick gets a design that can't be found. The others still load, so the result is true
    // and one message names what is absent.
    house->bricks[0]->parts[0]->designID = house->bricks[0]->designID = 77777;
    bool wasShown = false;
    EXPECT_TRUE(LoadInRunningProgram([&] { wasShown = true; }));
    EXPECT_TRUE(wasShown);
    EXPECT_EQ(scene.GetBricks().Size(), house->bricks.Size() - 1);
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_GE(program.messages[0].text.Find(String("1 x 77777")), 0);
}

TEST_F(ModelLoadProgressTest, CancellingLeavesANewModelWithoutAWord) {
    EXPECT_FALSE(LoadInRunningProgram([&] { dialog->Cancel(); }));
    EXPECT_TRUE(control->IsSceneEmpty());
    EXPECT_TRUE(program.messages.IsEmpty());
}

TEST_F(ModelLoadProgressTest, BeforeTheProgramRunsItJustWaits) {
    // Called directly, without Run: all bricks are there when Load returns.
    EXPECT_TRUE(ModelLoadProgress(*dialog).Load(control->GetDocument(), *house));
    EXPECT_EQ(scene.GetBricks().Size(), house->bricks.Size());
}
}
