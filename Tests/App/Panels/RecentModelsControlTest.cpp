#include "App/Panels/RecentModelsControl.h"
#include "ModelFiles/ModelContainer.h"
#include "Support/Editing/TestEditor.h"
#include "View/StorageSceneControl.h"
#include <gtest/gtest.h>

namespace PLOQ {
class RecentModelsControlTest : public testing::Test, public TestEditor {
protected:
    // A wall with this name, as the newest of the recent models.
    Path SaveWall(const String& name, const std::function<void(StorageScene2&)>& change = [](auto&) {}) {
        const Path file(name + ".qbf", program.GetUserDataDirectory());
        const RefPointer<StorageScene2> wall = MakeWall(4);
        wall->name = name;
        change(*wall);
        String problem;
        EXPECT_TRUE(SaveModelFile(file, *wall, {}, problem));
        program.AddRecentModel(file);
        return file;
    }
    void Start() {
        ASSERT_TRUE(strip->Initialize());
        strip->SetParent(&root);
        strip->SetMatrixSize({128, 140});
        strip->SetSize({500, 0});
    }
    String ReadNames() {
        EXPECT_TRUE(program.TickUntil([&] { return !strip->IsReading(); }));
        String names;
        for (unsigned i = 0; i < strip->GetNumberOfControls(); ++i)
            names += strip->GetEntry(i).GetText();
        EXPECT_EQ(strip->GetChildren().Size(), strip->GetNumberOfControls());
        return names;
    }

    const RefPointer<RecentModelsControl> strip{new RecentModelsControl(manager, sceneManager)};
};

TEST_F(RecentModelsControlTest, BeginsWithWhatIsLeftOfTheFirstSix) {
    const Path seventh = SaveWall("G"), sixth = SaveWall("F");
    ASSERT_TRUE(SaveWall("E").Delete());
    SaveWall("D", [](StorageScene2& wall) {
        for (const auto& brick : wall.bricks)
            brick->designID = brick->parts[0]->designID = 999999;
    });
    const Path third = SaveWall(
        "C", [](StorageScene2& wall) { wall.bricks[0]->designID = wall.bricks[0]->parts[0]->designID = 999999; });
    program.AddRecentModel(Path("no/folder/B.qbf", program.GetUserDataDirectory()));
    const Path first = SaveWall("A");
    Start();
    ASSERT_EQ(ReadNames(), "ACF");
    EXPECT_EQ(strip->GetEntry(1).GetThumbnail().GetStorageScene()->bricks.Size(), 3u);
    EXPECT_EQ(program.GetRecentModels(), (BasicArray<String>{first.GetFullPath(), third.GetFullPath(),
                                                             sixth.GetFullPath(), seventh.GetFullPath()}));
    EXPECT_TRUE(program.messages.IsEmpty());
}

TEST_F(RecentModelsControlTest, TheNewestComesFirstAndTheSeventhPushesTheOldestOut) {
    SaveWall("A");
    const Path b = SaveWall("B");
    Start();
    for (const char* name : {"C", "D", "E", "F"})
        SaveWall(name);
    EXPECT_EQ(ReadNames(), "FEDCBA");
    program.AddRecentModel(b);
    EXPECT_EQ(ReadNames(), "BFEDCA");
    SaveWall("G");
    EXPECT_EQ(ReadNames(), "GBFEDC");
}

TEST_F(RecentModelsControlTest, AnEntryLightsUpAndOpensItsFile) {
    const Path a = SaveWall("A"), b = SaveWall("B");
    Start();
    ASSERT_EQ(ReadNames(), "BA");
    const Rect plain = strip->GetEntry(1).GetImageRect();
    Click(strip->GetEntry(1), RightButton);
    EXPECT_NE(strip->GetEntry(1).GetImageRect(), plain);
    EXPECT_TRUE(program.openedModel.IsEmpty());
    Click(strip->GetEntry(1));
    EXPECT_EQ(program.openedModel.GetFullPath(), a.GetFullPath());
    Click(strip->GetEntry(0).ToRootPoint({64, 132}));
    EXPECT_EQ(program.openedModel.GetFullPath(), b.GetFullPath()) << "by its name";
    EXPECT_EQ(strip->GetEntry(1).GetImageRect(), plain);
}

TEST_F(RecentModelsControlTest, AModelIsSeenFromItsCamera) {
    const Vector2 angles(-0.3f, 2.5f);
    SaveWall("A", [&](StorageScene2& wall) {
        wall.camera = new StorageScene2::Camera;
        wall.camera->transformation.SetEulerRotation(angles.x, angles.y, 0);
        wall.cameras = {wall.camera};
    });
    Start();
    ASSERT_EQ(ReadNames(), "A");
    StorageSceneControl& thumbnail = strip->GetEntry(0).GetThumbnail();
    EXPECT_NEAR(thumbnail.GetViewAngles().x, angles.x, 1e-4);
    EXPECT_NEAR(thumbnail.GetViewAngles().y, angles.y, 1e-4);
    EXPECT_TRUE(program.TickUntil([&] {
        manager.Draw();
        return thumbnail.GetState() == ModelControl::State::Ready;
    }));
}
}
