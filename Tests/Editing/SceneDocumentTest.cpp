/*
 * Checks what the document does when a model is saved, loaded, given up halfway or cleared, along
 * with the state that hangs on it: the camera, the building guide, the modified flag, the palette
 * counts and the warnings about bricks that cannot be bought. The tests drive a whole editor and
 * compare both the scene and the order of the news it has sent. A load has two halves, StartLoad
 * with its loader thread and LoadFinished, which gives the scene its model, and several tests act
 * between them.
 */
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/GroupEdits.h"
#include "Instructions/BI.h"
#include "Settings/LocalizedString.h"
#include "Settings/Preferences.h"
#include "Support/Editing/EditorNews.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"
#include "Support/IsNear.h"
#include "Support/SceneCheck.h"
#include "View/QMZBrick.h"
#include <QImage>

namespace PLOQ {
namespace {
class SceneDocumentTest : public testing::Test, public TestEditor {
protected:
    std::string TakeLoadNews() { return news.Take({"loading", "cleared", "loaded", "failed"}); }

    SceneDocument& document = control->GetDocument();
    EditorNews news{*control};
};

// Holds parts in its hand for as long as it is the current tool: attaching lifts them out of the
// scene into the carried scene, detaching puts them back.
class CarryingTool : public BrickConnectSceneControlTool {
public:
    CarryingTool(const SceneEdits::Parts& lifted, const RefPointer<Scene>& hand) : parts(lifted), carried(hand) {}
    void OnAttached(BrickConnectSceneControl* control) override { control->GetEdits().LiftParts(parts, *carried); }
    void OnDetached(BrickConnectSceneControl* control) override { control->GetEdits().ReturnParts(*carried); }

private:
    const SceneEdits::Parts parts;
    const RefPointer<Scene> carried;
};
}

TEST_F(SceneDocumentTest, ASavedModelComesBackWithItsCamera) {
    OpenSample("Crane");
    EXPECT_EQ(TakeLoadNews(), "loading cleared loaded ");
    EXPECT_FALSE(control->IsModified());
    EXPECT_TRUE(IsSound(scene));
    const SceneState crane(scene);
    camera.SetCameraLookAt({3, 20, -30}, {1, 2, 3}, {0, 1, 0});
    camera.SetFocalLength(50);

    // The target already holds another model, so the save has to replace its content and not add
    // to it: one camera is left, and the later load must match the crane alone.
    const RefPointer<StorageScene2> saved = LoadSampleModel("House");
    ASSERT_TRUE(document.SaveToStorageScene(*saved));
    EXPECT_EQ(saved->cameras.Size(), 1u);
    OpenSample("Car");
    ASSERT_TRUE(Load(*saved));
    EXPECT_TRUE(crane.Matches(scene));
    EXPECT_TRUE(camera.GetCameraPosition().AlmostEqual({3, 20, -30}, 0.001f));
    EXPECT_TRUE(camera.GetCameraTarget().AlmostEqual({1, 2, 3}, 0.001f));
    EXPECT_EQ(camera.GetCamera().GetFocalLength(), 50);
    for (const RefPointer<Brick>& brick : scene.GetBricks())
        ASSERT_TRUE(QMZBrick::From(*brick).GetPaletteBrick());

    saved->camera->fieldOfView = 0;
    ASSERT_TRUE(Load(*saved));
    EXPECT_TRUE(control->GetRect().Contains(ToScreen(*scene.GetBricks()[0]))) << "a camera that is none is not taken";
}

TEST_F(SceneDocumentTest, TheGuideTravelsWithTheModelUntilItsShapeOrItsGroupsChange) {
    PlaceRow(2);
    const RefPointer<StorageScene2> model = Save();
    const RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
    for (const RefPointer<StorageScene2::Brick>& brick : model->bricks)
        step->children.PushBack(new StorageScene2::BIPart(brick->parts[0].Get()));
    model->buildingInstructions = {{"Guide", {step}}};
    ASSERT_TRUE(Load(*model));
    // Saving and loading once more shows that the guide is written out too, not just read.
    ASSERT_TRUE(Load(*Save()));
    edits.SetPartsMaterial(Blue, scene.GetBricks()[0]->GetParts());
    EXPECT_TRUE(control->GetBuildingInstructions().HasBuildingGuide());
    // Paint has left the guide alone, but a new group drops it, so the model is loaded afresh
    // before the removal of a brick is tried.
    control->GetGroupEdits().AddGroup(nullptr, scene.GetBricks()[0]->GetParts());
    EXPECT_FALSE(control->GetBuildingInstructions().HasBuildingGuide());

    ASSERT_TRUE(Load(*model));
    EXPECT_TRUE(control->GetBuildingInstructions().HasBuildingGuide());
    edits.RemoveBrick(*scene.GetBricks()[0]);
    EXPECT_FALSE(control->GetBuildingInstructions().HasBuildingGuide());
}

TEST_F(SceneDocumentTest, CarriedBricksAreSaved) {
    const SceneEdits::Bricks row = PlaceRow(3);
    // One brick of the three goes into the tool's hand, so the scene counts 2 while the saved
    // model must count 2 + 1 = 3.
    sceneManager.SetCurrentTool(new CarryingTool(row[1]->GetParts(), NewScene()));
    ASSERT_EQ(scene.GetBricks().Size(), 2u);
    EXPECT_EQ(Save()->bricks.Size(), 3u);
}

TEST_F(SceneDocumentTest, WhileItLoadsNobodyReachesTheScene) {
    const RefPointer<StorageScene2> house = LoadSampleModel("House");
    const QImage empty = ReadPicture();
    ASSERT_TRUE(document.StartLoad(*house));
    // Waiting for the thread without calling LoadFinished holds the load at a fixed point: the
    // reading is over, but the scene has not been given the model.
    document.GetLoaderThread()->WaitUntilFinished();

    EXPECT_TRUE(control->IsSceneEmpty());
    EXPECT_FALSE(control->GetPicker().PickPart(ToScreen({0, 1, 0})));
    EXPECT_EQ(ReadFinishedPicture(), empty);
    EXPECT_FALSE(Save()) << "or an empty model would replace the user's";
    const RefPointer<Scene> carried = NewScene();
    AddBrick(*carried, {}, sceneManager);
    edits.InsertScene(*carried, {});
    EXPECT_FALSE(groups.AddGroup(nullptr, {}));
    EXPECT_FALSE(history->CanUndo());

    document.LoadFinished();
    EXPECT_EQ(scene.GetBricks().Size(), house->bricks.Size());
    EXPECT_NE(ReadFinishedPicture(), empty);
}

TEST_F(SceneDocumentTest, ALoadThatIsGivenUpLeavesAnEditorThatWorks) {
    const RefPointer<StorageScene2> house = LoadSampleModel("House");
    // The order of the news differs: a cancelled load clears the scene before it reports the
    // failure and asks the program for a new model, while the other two report the failure first,
    // since something else takes the load's place.
    const struct {
        const char* name;
        std::function<void()> giveUp;
        const char* news;
        unsigned newModels;
    } cases[] = {
        {"cancelled", [&] { document.CancelLoad(); }, "cleared failed ", 1},
        {"for a new model", [&] { document.ClearScene(); }, "failed cleared ", 0},
        {"for another load", [&] { document.StartLoad(*new StorageScene2); }, "failed loading cleared loaded ", 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        program.newModelCount = 0;
        document.StartLoad(*house);
        // Drops the news of the first load's start, so the "loading" expected in the third case
        // can only come from the second load.
        news.Take();
        c.giveUp();
        // After the first two ways of giving up there is nothing left to finish, and this late
        // call must not bring the house in.
        document.LoadFinished();
        EXPECT_EQ(TakeLoadNews(), c.news);
        EXPECT_EQ(program.newModelCount, c.newModels);
        EXPECT_TRUE(control->IsSceneEmpty() && !control->IsModified() && !control->IsLoading());
        Place(Brick2x4, {});
        EXPECT_EQ(news.Take({"content"}), "content ");
    }
    document.StartLoad(*house); // and the control goes in the middle of it
}

TEST_F(SceneDocumentTest, IsModifiedByTheHistoryOrByDecree) {
    const auto take = [&] { return news.Take({"modified", "unmodified"}); };
    PlaceRow(2);
    EXPECT_EQ(take(), "modified ");
    history->BeginGroup();
    EXPECT_TRUE(control->IsModified());
    history->EndGroup();
    control->SetModified(false);
    // Declaring the model unmodified also empties the undo history.
    EXPECT_FALSE(history->CanUndo() || control->IsModified());

    control->SetModified(true);
    Place(Brick2x4, {0, 0, 5});
    // Undo returns the history to where it stood, but the flag set by hand outlasts it.
    history->Undo();
    EXPECT_TRUE(control->IsModified());
    selection.SelectAll();
    document.ClearScene();
    EXPECT_TRUE(control->IsSceneEmpty() && selection.IsEmpty() && !control->IsModified() && !history->CanRedo());
    EXPECT_TRUE(IsNear(camera.GetCameraPosition(), {40, 40, 40}));
}

TEST_F(SceneDocumentTest, CountsTheEntriesOfThePalette) {
    BrickCounts& counts = control->GetCounts();
    const SceneEdits::Bricks row = PlaceRow(3);
    const BrickPalette::Brick& red = *QMZBrick::From(*row[0]).GetPaletteBrick();
    EXPECT_EQ(news.Take({"counts"}), "");
    EXPECT_EQ(counts.GetBrickCount(red), 0u);

    counts.SetBrickCountingEnabled(true);
    EXPECT_EQ(counts.GetBrickCount(red), 3u);
    news.Take();
    // Painting moves one brick from the red entry to a blue one, 3 to 2 and 0 to 1; removing
    // another red one then leaves 1.
    edits.SetPartsMaterial(Blue, row[0]->GetParts());
    EXPECT_EQ(news.Take({"look", "counts"}), "look counts ");
    EXPECT_EQ(counts.GetBrickCount(*QMZBrick::From(*row[0]).GetPaletteBrick()), 1u);
    edits.RemoveBrick(*row[1]);
    EXPECT_EQ(counts.GetBrickCount(red), 1u);

    program.SetBrand(QMZBrands::QMZExtended);
    EXPECT_FALSE(counts.IsBrickCountingActive());
    EXPECT_EQ(QMZBrick::From(*row[0]).GetPaletteBrick(), QMZBrick::From(*row[2]).GetPaletteBrick()) << "any colour";
}

TEST_F(SceneDocumentTest, WarnsOnceOfBricksThatCannotBeBought) {
    constexpr unsigned wineRed = 153;
    const auto take = [&] { return news.Take({"buyable", "unbuyable"}); };
    Preferences::Instance()->SetBool("NOTIFYABOUTBUYABILITY", true);
    Place(Brick2x4, {});
    EXPECT_EQ(take(), "");
    Place(Brick2x4, {0, 1, 0}, wineRed);
    // The second such brick brings no more news, because only the step between none and some is
    // told. Undo mirrors this: from 2 to 1 is silent, from 1 to 0 says "buyable".
    Place(Brick2x4, {0, 2, 0}, wineRed);
    EXPECT_EQ(take(), "unbuyable ");
    EXPECT_TRUE(program.messages.IsEmpty()) << "not inside the edit";
    // The message waits for the next Update, and the second Update shows that it is not repeated.
    Update();
    Update();
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_EQ(program.messages[0].text, LocalizedString("ANONBUYABLEBRICKINSERTED"));

    const RefPointer<StorageScene2> model = Save();
    history->Undo();
    EXPECT_EQ(take(), "");
    history->Undo();
    EXPECT_EQ(take(), "buyable ");

    ASSERT_TRUE(Load(*model));
    Update();
    EXPECT_FALSE(control->GetCounts().AreAllBricksBuyable());
    ASSERT_EQ(program.messages.Size(), 2u);
    EXPECT_EQ(program.messages[1].text, LocalizedString("LOADEDMODELCONTAINSNONBUYABLEBRICKS"));
}
}
