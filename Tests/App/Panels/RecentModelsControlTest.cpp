/*
 * Writes small models into files, enters them in the program's list of recent models and checks
 * which entries the strip makes of them. The list and the strip are compared apart from each
 * other, because a file can stay in the list without having an entry. The strip reads its files
 * over several ticks, so a test saves its models, calls Start and then ReadNames, which waits for
 * the reading to end, before it looks at an entry. One-letter names let the order of the entries
 * be read as one short string.
 */
#include "App/Panels/RecentModelsControl.h"
#include "Foundation/Clock.h"
#include "ModelFiles/ModelContainer.h"
#include "Program/ModelFileDialogs.h"
#include "Storage/StandardDirectories.h"
#include "Support/Editing/TestEditor.h"
#include "Support/NetworkFailure.h"
#include "UI/StandardTextTooltipAugmentation.h"
#include "View/SceneImage.h"
#include "View/StorageSceneControl.h"
#include <QImage>
#include <filesystem>
#include <gtest/gtest.h>

namespace PLOQ {
class RecentModelsControlTest : public testing::Test, public TestEditor {
protected:
    // A wall with this name, as the newest of the recent models.
    Path SaveWall(const String& name, const std::function<void(StorageScene2&)>& change = [](auto&) {}) {
        // The name is also the path within the user data directory, so "Broken/A" gives a file
        // A.qbf in a folder Broken.
        const Path file(name + ".qbf", program.GetUserDataDirectory());
        const RefPointer<StorageScene2> wall = MakeWall(4);
        wall->name = name;
        // The change comes after the name and before the file is written, so it can replace the
        // name or the whole wall.
        change(*wall);
        String problem;
        // A fatal assertion can't stand in a function that returns a value, so a failed write is
        // reported and the file still enters the list.
        EXPECT_TRUE(SaveModelFile(file, *wall, {}, problem));
        program.AddRecentModel(file);
        return file;
    }
    static std::filesystem::path GetNativePath(const Path& file) {
        return StorageToNativePath(file.GetFullPath()).ToUTF8().Data();
    }
    void Start() {
        ASSERT_TRUE(strip->Initialize());
        strip->SetParent(&root);
        // The places that the tests click are measured in this cell: a point at a height of 132
        // lies near its lower edge, on the name.
        strip->SetMatrixSize({128, 140});
        strip->SetSize({500, 0});
    }
    String ReadNames() {
        // Entries may still change while the strip reads, so they are counted only afterwards.
        EXPECT_TRUE(program.TickUntil([&] { return !strip->IsReading(); }));
        String names;
        for (unsigned i = 0; i < strip->GetNumberOfControls(); ++i)
            names += strip->GetEntry(i).GetText();
        // An entry that was pushed out must not stay behind as a child of the strip.
        EXPECT_EQ(strip->GetChildren().Size(), strip->GetNumberOfControls());
        return names;
    }

    const RefPointer<RecentModelsControl> strip{new RecentModelsControl(manager, sceneManager)};
};

TEST_F(RecentModelsControlTest, BeginsWithWhatIsLeftOfTheFirstSix) {
    // The oldest is saved first, as every further one goes to the front. The list ends as A, B, C,
    // D, E, F, G.
    const Path seventh = SaveWall("G"), sixth = SaveWall("F");
    ASSERT_TRUE(SaveWall("E").Delete());
    // D keeps no brick that can be shown and drops out of the list, while C loses one of its four
    // and stays with three.
    SaveWall("D", [](StorageScene2& wall) {
        for (const auto& brick : wall.bricks)
            brick->designID = brick->parts[0]->designID = 999999;
    });
    const Path third = SaveWall(
        "C", [](StorageScene2& wall) { wall.bricks[0]->designID = wall.bricks[0]->parts[0]->designID = 999999; });
    // Nothing has written this file, so B drops out as the deleted E does.
    program.AddRecentModel(Path("no/folder/B.qbf", program.GetUserDataDirectory()));
    const Path first = SaveWall("A");
    Start();
    // Of the first six, A to F, three are left. G was the seventh and doesn't move up, though it
    // stays in the list.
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
    // The strip has already started, so it must follow the list as it grows. These four fill it up
    // to six.
    for (const char* name : {"C", "D", "E", "F"})
        SaveWall(name);
    EXPECT_EQ(ReadNames(), "FEDCBA");
    // A model that is in the list already moves to the front instead of showing twice: FEDCBA
    // becomes BFEDCA.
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
    // The right button brings the pointer onto the entry, which changes its picture's place, but
    // it must not open the file.
    Click(strip->GetEntry(1), RightButton);
    EXPECT_NE(strip->GetEntry(1).GetImageRect(), plain);
    EXPECT_TRUE(program.openedModel.IsEmpty());
    Click(strip->GetEntry(1));
    EXPECT_EQ(program.openedModel.GetFullPath(), a.GetFullPath());
    Click(strip->GetEntry(0).ToRootPoint({64, 132}));
    EXPECT_EQ(program.openedModel.GetFullPath(), b.GetFullPath()) << "by its name";
    // The pointer has gone on to the other entry, so this one is back in its first state.
    EXPECT_EQ(strip->GetEntry(1).GetImageRect(), plain);
}

TEST_F(RecentModelsControlTest, ADoubleClickOpensTheModelThatItBeganOn) {
    for (const char* name : {"A", "B", "C"})
        SaveWall(name);
    Start();
    ASSERT_EQ(ReadNames(), "CBA");
    const Vector2 place = GetCenter(strip->GetEntry(1));
    Click(place);
    // Entering the opened model in the list moves B to the front, so C now lies under the pointer.
    // The exchange also empties the field, so that a further opening would be noticed.
    program.AddRecentModel(std::exchange(program.openedModel, {}));
    ASSERT_EQ(ReadNames(), "BCA");
    // The second press of the double click falls on C, but the first one was for B, so nothing may
    // open.
    window.MouseDoubleClick(place, LeftButton);
    ReleaseButton();
    EXPECT_TRUE(program.openedModel.IsEmpty());
    Click(place);
    EXPECT_FALSE(program.openedModel.IsEmpty());
}

TEST_F(RecentModelsControlTest, ALongNameKeepsItsBeginningBelowThePicture) {
    const String beginning("The castle by the sea"), name = beginning + " with its four towers, the harbour and a ship";
    // The file is called A and the model has the long name, which tells the two apart in the text
    // and in the tooltip.
    const Path file = SaveWall("A", [&](StorageScene2& wall) { wall.name = name; });
    Start();
    const String shown = ReadNames();
    EXPECT_EQ(shown.Find(beginning), 0);
    EXPECT_EQ(shown[shown.Length() - 1], u'…');
    const auto& entry = strip->GetEntry(0);
    // The text begins below the picture, and both together must fit into the cell's height of 140.
    EXPECT_LT(entry.GetThumbnail().GetRect().y1 + entry.GetTextLayout()->GetSize().y, 140);
    EXPECT_GT(entry.GetThumbnail().GetSize().y, 100);
    const auto& tooltip = dynamic_cast<StandardTextTooltipAugmentation&>(*entry.GetAugmentation("tooltip"));
    EXPECT_EQ(tooltip.GetText(), name + "\n" + GetNativePath(file).c_str());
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
        // Drawing is part of the condition, so the thumbnail gets a chance to become ready at each
        // check.
        manager.Draw();
        return thumbnail.GetState() == ModelControl::State::Ready;
    }));
}

TEST_F(RecentModelsControlTest, AHugeModelInASmallFileStaysWithoutBeingDrawn) {
    const Path file = SaveWall("A", [](StorageScene2& wall) {
        constexpr unsigned largestGround = 1903;
        // The assignment replaces the name along with the bricks, so the name has to be set again.
        wall = *MakeWall(900);
        wall.name = "A";
        for (const auto& brick : wall.bricks)
            brick->designID = brick->parts[0]->designID = largestGround;
    });
    Start();
    ASSERT_EQ(ReadNames(), "A");
    // The entry has a scene without bricks, and the file keeps its place in the list although its
    // model is too large to draw.
    EXPECT_TRUE(strip->GetEntry(0).GetThumbnail().GetStorageScene()->bricks.IsEmpty());
    EXPECT_EQ(program.GetRecentModels(), BasicArray<String>{file.GetFullPath()});
}

TEST_F(RecentModelsControlTest, AModelOfTwoNamesHasOneEntry) {
    const Path file = SaveWall("A");
    const std::filesystem::path link = GetNativePath(file).parent_path() / "Link.qbf";
    std::filesystem::create_symlink(GetNativePath(file), link);
    const Path linked = OpenNativePath(link.c_str());
    program.AddRecentModel(linked);
    // Both paths lead to one file. The one added last replaces the other, so the list has a single
    // path.
    program.AddRecentModel(file);
    Start();
    EXPECT_EQ(ReadNames(), "A");
    EXPECT_EQ(program.GetRecentModels(), BasicArray<String>{file.GetFullPath()});
    // Repeating a path and changing between the two must not add entries either. The link comes
    // last and is what remains.
    for (const Path* opened : {&linked, &linked, &file, &linked})
        program.AddRecentModel(*opened);
    EXPECT_EQ(ReadNames(), "A");
    EXPECT_EQ(program.GetRecentModels(), BasicArray<String>{linked.GetFullPath()});
    std::filesystem::remove(link);
}

TEST_F(RecentModelsControlTest, AShareThatIsOutOfReachHoldsNobodyUp) {
    const Path broken = SaveWall("Broken/A"), silent = SaveWall("Silent/B");
    // It begins only after both files are written, since SaveWall needs their folders, and it
    // lasts to the end of the test.
    const NetworkFailure failure;
    Start();
    // A clock that is set a minute ahead lets waits that go by it run out without a real minute
    // passing.
    StopClockAt(GetMilliseconds() + 60'000);
    const bool isDone = program.TickUntil([&] { return !strip->IsReading(); });
    // The clock goes on before the assertion, because a failed one leaves the test at once.
    ResumeClock();
    ASSERT_TRUE(isDone);
    EXPECT_EQ(GetModelDirectory(), GetStandardDirectory(StandardDirectoryKind::Documents));
    const Path near = SaveWall("Near");
    EXPECT_EQ(ReadNames(), "Near");
    // A file that can't be reached isn't known to be gone, so both stay in the list without an
    // entry, unlike the deleted one in the first test.
    EXPECT_EQ(program.GetRecentModels(),
              (BasicArray<String>{near.GetFullPath(), silent.GetFullPath(), broken.GetFullPath()}));
    EXPECT_EQ(failure.CountQuestionsOfMainThread(), 0u);
}

TEST_F(RecentModelsControlTest, ALargeModelIsShownByThePictureInItsFile) {
    // Red above, blue below.
    Bitmap picture(8, 8);
    // The picture has eight rows of eight pixels, so pixels 0 to 31 are the upper four. The
    // colours contain zero bytes, which is why four bytes are copied by count.
    for (unsigned pixel = 0; pixel < 64; ++pixel)
        std::memcpy(picture.GetPixels() + 4 * pixel, pixel < 32 ? "\0\0\xFF\xFF" : "\xFF\0\0\xFF", 4);
    const RefPointer<DataStream> encoded = EncodePNG(picture);
    const AString png(reinterpret_cast<const char*>(encoded->GetData()), encoded->GetSize());
    const auto save = [&](const char* name, unsigned brickCount, const AString& bytes) {
        const Path file(name, program.GetUserDataDirectory());
        String problem;
        EXPECT_TRUE(SaveModelFile(file, *MakeWall(brickCount), bytes, problem));
        program.AddRecentModel(file);
    };
    // Half of the PNG can't be decoded, so this model has to be shown by its bricks although it is
    // one over the limit.
    save("Damaged.qbf", RecentModelsControl::MostBricksDrawn + 1, AString(png.Data(), png.Length() / 2));
    save("Small.qbf", 4, png);
    save("Large.qbf", RecentModelsControl::MostBricksDrawn + 1, png);
    Start();
    // Called for its wait; the names don't matter here.
    ReadNames();
    ASSERT_EQ(strip->GetNumberOfControls(), 3u);
    // The newest comes first, so the entries are Large, Small and Damaged. Only Large goes without
    // a scene, as Small is drawn from its bricks even though its file has a picture.
    EXPECT_FALSE(strip->GetEntry(0).GetThumbnail().GetStorageScene());
    EXPECT_TRUE(strip->GetEntry(1).GetThumbnail().GetStorageScene());
    EXPECT_TRUE(strip->GetEntry(2).GetThumbnail().GetStorageScene());
    const QImage shown = ReadPicture();
    EXPECT_EQ(shown.pixelColor(64, 30), Qt::red);
    EXPECT_EQ(shown.pixelColor(64, 90), Qt::blue);
}
}
