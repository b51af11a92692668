/*
 * Runs the whole user interface on a temporary folder and checks how its document is opened,
 * saved, renamed, exported and rescued. A test starts with a saved tower of three bricks, changes
 * it through commands, edits or tools, and compares the brick count, a recorded scene state, the
 * title or the file afterwards. Questions of the program are answered through program.answer and
 * the desktop's dialogs through AnswerDialogs, so both have to be set before the call that asks. A
 * star in the title tells that the model differs from its file.
 */
#include "App/Shell/DocumentFile.h"
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/GroupEdits.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneDocument.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Editing/UndoManager.h"
#include "Instructions/BI.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Model/PrimitiveElement.h"
#include "ModelFiles/ModelContainer.h"
#include "Platform/Dialogs.h"
#include "Platform/OpenGLWindow.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaScriptManager.h"
#include "Settings/LocalizedString.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include "Support/Editing/SceneState.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/NetworkFailure.h"
#include "Support/Picture.h"
#include "Support/Program/TestProgram.h"
#include "Support/TemporaryFolder.h"
#include "Support/View/TestBricks.h"
#include <fstream>

namespace PLOQ {
namespace {
// The values are the numbers of the answers, 0 to 2, as the tests put them into program.answer.
enum Answer { SaveChanges, Cancel, DontSave };

class DocumentFileTest : public testing::Test {
protected:
    // The program is shared by the tests, so what an earlier one left in it is cleared.
    DocumentFileTest() { program.Reset(); }
    // The answerer holds a pointer to this fixture and must not outlive it.
    ~DocumentFileTest() override { Dialogs::SetAnswerer({}); }

    // A tower of three, saved.
    void SetUp() override {
        String problem;
        // A fatal failure in SetUp keeps the test's body from running, so no test begins without
        // an interface.
        ASSERT_TRUE(face.Create(program.GetDatabase(), problem)) << problem.ToUTF8().Data();
        for (int layer = 0; layer < 3; ++layer)
            Build();
        ASSERT_TRUE(GetDocument().SaveTo(GetPath("Tower.qbf")));
    }

    DocumentFile& GetDocument() const { return face.GetDocument(); }
    BrickConnectSceneControl& GetControl() const { return face.GetSceneControl(); }
    unsigned CountBricks() const { return GetControl().GetScene().GetBricks().Size(); }
    String GetNativePath(const char* name) const { return (folder.GetPath() / name).c_str(); }
    Path GetPath(const char* name) const { return OpenNativePath(GetNativePath(name)); }

    // One more on top.
    void Build() const {
        // A layer is 3 high, so the count gives the next free place: the fourth brick goes to a
        // height of 9.
        const Vector3 place(0, 3.0f * CountBricks(), 0);
        GetControl().GetEdits().InsertBricks({MakeBrick({.place = place}, GetControl().GetSceneManager())});
    }
    void RunCommand(const String& name) const {
        // Commands are looked up by their script names, so a test runs the same objects as the
        // scripts.
        ObjectOf<Command>(face.GetScripts().GetLuaState().GetGlobals().Lookup("QMZ.commands." + name))->Do();
    }
    ClickStickTool& GetCarrier() const {
        return *ObjectOf<ClickStickTool>(
            face.GetScripts().GetLuaState().GetGlobals().Lookup("QMZ.tools.clickStickTool"));
    }
    QImage ReadPicture(const char* name) const {
        AString png;
        // When there is no picture, the failure is reported and an empty image comes back.
        EXPECT_TRUE(ReadModelPicture(GetPath(name), png));
        return QImage::fromData(QByteArray(png.Data(), png.Length()));
    }
    const String& GetTitle() const { return program.GetWindow().GetDescription().title; }
    // The user answers the desktop's dialogs so, one after the other, and cancels all further ones.
    void AnswerDialogs(const std::vector<DialogReply>& replies) {
        dialogCount = 0;
        // The replies are copied into the function, as the caller's list is gone when a dialog
        // asks. With two replies the third dialog gets button 1, which cancels, and dialogCount
        // goes on counting.
        Dialogs::SetAnswerer([=, this](const DialogRequest& request) {
            proposedName = request.initialName;
            proposedFolder = request.initialFolder;
            return dialogCount++ < replies.size() ? replies[dialogCount - 1] : DialogReply{.button = 1};
        });
    }

    TestProgram& program = TestProgram::Get();
    const TemporaryFolder folder;
    // Declared after the folder, so the interface is closed before the folder goes.
    UserInterface face{program.GetWindow(), program.GetRender()};
    unsigned dialogCount = 0;
    String proposedName, proposedFolder; // by the last dialog
};

// As one that moves bricks, it makes its edit when it is left.
struct LateTool : BrickConnectSceneControlTool {
    explicit LateTool(std::function<void()> work) : finish(std::move(work)) {}
    void OnDetached(BrickConnectSceneControl*) override { finish(); }
    const std::function<void()> finish;
};
}

TEST_F(DocumentFileTest, TheFileShowsAllBricksAndKeepsTheUsersViewWhateverIsOnTheScreen) {
    // The picture of the first save is what the later ones are measured against.
    const QImage whole = ReadPicture("Tower.qbf");
    const Vector3 eye = GetControl().GetCamera().GetCameraPosition();
    const auto savesTheSamePicture = [&] {
        EXPECT_TRUE(GetDocument().Save());
        int differentPixels;
        FindDifference(ReadPicture("Tower.qbf"), whole, differentPixels);
        return differentPixels < 50; // of edges; a brick has over a thousand
    };
    // A hidden brick has to be in the file's picture all the same, and saving must not bring it
    // back to the screen.
    GetControl().GetSelection().HideParts({GetControl().GetScene().GetBricks().Back()});
    EXPECT_TRUE(savesTheSamePicture());
    EXPECT_EQ(GetControl().GetSelection().GetHiddenBricks().Size(), 1u);
    GetControl().GetSelection().UnhideAll();

    RunCommand("showGuideMode");
    RunCommand("guideMode.nextPart");
    ASSERT_TRUE(GetControl().IsBuildingGuideMode());
    // The camera is turned in the guide, but the view that the file keeps is the one from before,
    // as the opening below shows.
    GetControl().GetCamera().RotateCamera(1);
    EXPECT_TRUE(savesTheSamePicture());
    ASSERT_TRUE(GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_TRUE(GetControl().GetCamera().GetCameraPosition().AlmostEqual(eye, 0.001f));
}

TEST_F(DocumentFileTest, ChangesStayUnlessTheyAreSavedOrGivenUp) {
    std::ofstream(folder.GetPath() / "Damaged.qbf") << "PK no model";
    Build();
    // The changes are given up, but the file can't be read, so the model with its changes has to
    // stay.
    program.answer = DontSave;
    EXPECT_FALSE(GetDocument().Open(GetPath("Damaged.qbf")));
    // If the failed opening had dropped the changes, New would have nothing to ask and would
    // succeed.
    program.answer = Cancel;
    EXPECT_FALSE(GetDocument().New());
    EXPECT_FALSE(GetDocument().Open(GetPath("Tower.qbf")));

    // Nothing can be renamed over a folder that holds something.
    std::filesystem::remove(folder.GetPath() / "Tower.qbf");
    std::filesystem::create_directories(folder.GetPath() / "Tower.qbf/Other");
    program.answer = SaveChanges;
    EXPECT_FALSE(GetDocument().New());
    EXPECT_EQ(program.messages.Back().kind, ErrorMessage);
    // Saving failed, so the model counts as changed and still has its 3 + 1 bricks.
    EXPECT_TRUE(GetControl().IsModified());
    EXPECT_EQ(CountBricks(), 4u);

    program.answer = DontSave;
    EXPECT_TRUE(GetDocument().New());
    Build();
    program.answer = SaveChanges;
    // A new model has no file, so saving it needs a dialog, and an empty list of replies cancels
    // that.
    AnswerDialogs({});
    EXPECT_FALSE(GetDocument().New()) << "it has no name, and gets none";
    EXPECT_EQ(CountBricks(), 1u);
}

TEST_F(DocumentFileTest, OpeningTheFileThatIsJustSavedShowsWhatWasSaved) {
    std::filesystem::create_symlink("Tower.qbf", folder.GetPath() / "Link.qbf");
    program.answer = SaveChanges;
    // Opening makes the editor leave this tool, which adds a brick at that moment. The brick must
    // be in the file before it is read again: 3 + 1 gives 4.
    GetControl().GetSceneManager().SetCurrentTool(new LateTool([&] { Build(); }));
    ASSERT_TRUE(GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_EQ(CountBricks(), 4u);
    Build();
    // The link leads to the same file, so here too the saved state has to be read, with 5 bricks.
    ASSERT_TRUE(GetDocument().Open(GetPath("Link.qbf")));
    EXPECT_EQ(CountBricks(), 5u);
}

TEST_F(DocumentFileTest, AHugeModelThatIsWantedOpensAlsoWhenTheOneBeforeItIsSaved) {
    constexpr unsigned largestGround = 1903, count = 200;
    const RefPointer<StorageScene2> model = MakeWall(count);
    for (unsigned i = 0; i < count; ++i) {
        StorageScene2::Part& part = *model->bricks[i]->parts[0];
        model->bricks[i]->designID = part.designID = largestGround;
        // The bricks are stacked 5 apart, so that no two lie in the same place.
        part.bones[0]->transformation.SetPosition({0, 5.0f * i, 0});
    }
    String problem;
    ASSERT_TRUE(SaveModelFile(GetPath("Huge.qbf"), *model, {}, problem));
    Build();
    program.answer = SaveChanges; // which is also "Open anyway"
    EXPECT_TRUE(GetDocument().Open(GetPath("Huge.qbf")));
    // One message is the question about the changes, the other the one about the size.
    EXPECT_EQ(program.messages.Size(), 2u);
    EXPECT_EQ(CountBricks(), count);
}

TEST_F(DocumentFileTest, TwentyEditsGoBackAndForthWithTheTitle) {
    Scene& scene = GetControl().GetScene();
    // The state at index n is the scene after n edits, so there are 21 of them in the end.
    std::vector<SceneState> states{SceneState(scene)};
    for (unsigned edit = 0; edit < 20; ++edit) {
        // The top brick is looked up anew for every edit, because an earlier one may have added or
        // removed it.
        Brick& top = *scene.GetBricks().Back();
        const std::function<void()> kinds[] = {
            [&] { Build(); },
            [&] { GetControl().GetEdits().SetPartsMaterial(190, top.GetParts()); },
            [&] { GetControl().GetGroupEdits().AddGroup(nullptr, top.GetParts()); },
            [&] { Build(); },
            [&] { GetControl().GetEdits().RemoveBrick(top); },
        };
        // Five edits build twice and remove once, so each round adds one brick and there is always
        // one to work on: 3 + 4 gives 7 after twenty.
        kinds[edit % 5]();
        states.emplace_back(scene);
    }
    // The index is lowered before the body runs, so it goes from 19 to 0, and undoing edit 19
    // leads back to state 19, the one before it.
    for (unsigned edit = 20; edit-- > 0;) {
        EXPECT_TRUE(GetTitle() == "Tower.qbf* - PLOQ Zentrix") << edit;
        RunCommand("editMode.undo");
        ASSERT_TRUE(states[edit].Matches(scene)) << edit;
    }
    // With every edit undone the model is again what the file has, so the star goes.
    EXPECT_TRUE(GetTitle() == "Tower.qbf - PLOQ Zentrix");
    for (unsigned edit = 1; edit <= 20; ++edit) {
        RunCommand("editMode.redo");
        ASSERT_TRUE(states[edit].Matches(scene)) << edit;
    }
}

TEST_F(DocumentFileTest, SavingKeepsTheWayBackAndTheTitleTellsWhereTheFileIs) {
    const auto isMarked = [&] { return GetTitle().Find("*") >= 0; };
    const UndoManager& history = GetControl().GetUndoManager();
    const SceneState tower(GetControl().GetScene());
    // The emptied model is saved on purpose: saving must not clear the history, or the bricks
    // would be lost.
    RunCommand("editMode.selectAll");
    RunCommand("editMode.delete");
    ASSERT_TRUE(GetDocument().Save());
    EXPECT_FALSE(isMarked());
    RunCommand("editMode.undo");
    EXPECT_TRUE(tower.Matches(GetControl().GetScene())) << "deleted, saved by habit, and missed";
    // The file now has the empty model, so going back is a change, and redoing the deletion ends
    // it.
    EXPECT_TRUE(isMarked());
    RunCommand("editMode.redo");
    EXPECT_FALSE(isMarked());
    // Cancel would make the call fail if it asked, so success means that no question came up.
    program.answer = Cancel;
    EXPECT_TRUE(GetDocument().AskSaveChanges()) << "there is nothing to ask";

    // Under another name, past the step that the first file has.
    RunCommand("editMode.undo");
    AnswerDialogs({{.nativePath = GetNativePath("Second.qbf")}});
    ASSERT_TRUE(GetDocument().SaveAs());
    EXPECT_FALSE(isMarked());
    Build();
    EXPECT_TRUE(isMarked());
    // Now there is a change, so the question comes and is cancelled.
    EXPECT_FALSE(GetDocument().AskSaveChanges());

    // Nothing can be renamed over a folder that holds something.
    std::filesystem::create_directories(folder.GetPath() / "Full.qbf/Other");
    EXPECT_FALSE(GetDocument().SaveTo(GetPath("Full.qbf")));
    // A save that fails must leave the saved step where it was. Undoing the one brick then leads
    // back to what Second.qbf has, and the star goes.
    EXPECT_TRUE(isMarked());
    RunCommand("editMode.undo");
    EXPECT_FALSE(isMarked());
    ASSERT_TRUE(GetDocument().Open(GetPath("Second.qbf")));
    EXPECT_TRUE(tower.Matches(GetControl().GetScene()));
    // Opening starts a new history, so nothing of the former model can be undone or redone.
    EXPECT_FALSE(isMarked() || history.CanUndo() || history.CanRedo());
}

TEST_F(DocumentFileTest, WhatLiesOnAShareThatIsOutOfReachCanBeSavedElsewhere) {
    std::filesystem::create_directory(folder.GetPath() / "Silent");
    ASSERT_TRUE(GetDocument().SaveTo(GetPath("Silent/Far.qbf")));
    Build();
    // The file is written before the failure begins, so the document has a place that then falls
    // silent.
    const NetworkFailure failure;
    EXPECT_FALSE(GetDocument().Save());
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_GE(program.messages[0].text.Find(LocalizedString("SaveDiskSilent")), 0);
    AnswerDialogs({{.nativePath = GetNativePath("Near.qbf")}});
    EXPECT_TRUE(GetDocument().SaveAs());
    // The dialog must not start in the folder that doesn't answer; a negative position means that
    // its name isn't in the proposal.
    EXPECT_LT(proposedFolder.Find("Silent"), 0);
    EXPECT_TRUE(GetTitle() == "Near.qbf - PLOQ Zentrix");
    // The questions to the network must come from another thread, or the interface would stand
    // still with them.
    EXPECT_EQ(failure.CountQuestionsOfMainThread(), 0u);
}

TEST_F(DocumentFileTest, ASampleIsSavedUnderAnotherNameAndComesBackWithItsGroupsAndGuide) {
    const Camera& camera = GetControl().GetCamera().GetCamera();
    // Taken before the sample is opened, because New has to bring this value back.
    const float firstFocalLength = camera.GetFocalLength();
    // Whoever comes through a link doesn't know that it is one of ours.
    std::filesystem::create_directory_symlink((GetBuildFolder() + "/Models").ToUTF8().Data(),
                                              folder.GetPath() / "Link");
    ASSERT_TRUE(GetDocument().Open(GetPath("Link/Crane.qbf")));
    GetControl().GetGroupEdits().AddGroup(nullptr, GetControl().GetScene().GetBricks().Front()->GetParts());
    // Going into the guide and back makes a guide for the model, which has to come back from the
    // file as the group does.
    RunCommand("showGuideMode");
    RunCommand("showEditMode");
    const SceneState crane(GetControl().GetScene());
    AnswerDialogs({{.nativePath = GetNativePath("Mine.qbf")}});
    ASSERT_TRUE(GetDocument().Save());
    // The model has a file, but it is a sample, so Save asks for a name as SaveAs does.
    EXPECT_EQ(dialogCount, 1u);

    ASSERT_TRUE(GetDocument().New());
    EXPECT_EQ(camera.GetFocalLength(), firstFocalLength);
    EXPECT_FALSE(GetControl().GetBuildingInstructions().HasBuildingGuide());
    ASSERT_TRUE(GetDocument().Open(GetPath("Mine.qbf")));
    EXPECT_TRUE(crane.Matches(GetControl().GetScene()));
    EXPECT_TRUE(GetControl().GetBuildingInstructions().HasBuildingGuide());
    EXPECT_TRUE(program.messages.IsEmpty());
}

TEST_F(DocumentFileTest, CarriedBricksAreSavedWhereTheyWereAndAnEmptiedModelIsSavedToo) {
    const SceneState tower(GetControl().GetScene());
    Part& top = GetControl().GetScene().GetBricks().Back()->GetPart(0);
    // Picking up takes the brick out of the scene, so only 2 of the 3 are counted while it is
    // carried. The file must still have it in its old place.
    GetCarrier().PickUp({.parts = {&top}, .element = top.GetElements().Front(), .point = {0, 2, 0}});
    ASSERT_EQ(CountBricks(), 2u);
    ASSERT_TRUE(GetDocument().Save() && GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_TRUE(tower.Matches(GetControl().GetScene()));

    RunCommand("editMode.selectAll");
    RunCommand("editMode.delete");
    // A model without bricks is saved like any other, instead of leaving the three in the file.
    ASSERT_TRUE(GetDocument().Save() && GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_EQ(CountBricks(), 0u);
    EXPECT_TRUE(GetTitle() == "Tower.qbf - PLOQ Zentrix");
    EXPECT_TRUE(program.messages.IsEmpty());
}

TEST_F(DocumentFileTest, UnknownBricksAreNamedAndTheirFileIsNotSavedOverUnasked) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    ASSERT_TRUE(GetControl().GetDocument().SaveToStorageScene(*model));
    // The last of three bricks gets a number that the program doesn't know, so opening leaves 2
    // and names the number.
    model->bricks.Back()->designID = model->bricks.Back()->parts.Front()->designID = 77777;
    String problem;
    ASSERT_TRUE(SaveModelFile(GetPath("Newer.qbf"), *model, {}, problem));

    ASSERT_TRUE(GetDocument().Open(GetPath("Newer.qbf")));
    EXPECT_EQ(CountBricks(), 2u);
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_GE(program.messages.Back().text.Find("77777"), 0);
    AnswerDialogs({});
    // Saving over the file would lose the unknown brick, so a name is asked for, and the cancelled
    // dialog makes the save fail.
    EXPECT_FALSE(GetDocument().Save());
    EXPECT_EQ(dialogCount, 1u);
    EXPECT_TRUE(GetTitle() == "Newer.qbf* - PLOQ Zentrix");
}

TEST_F(DocumentFileTest, AGuideThatIsLeftOutIsToldAndStaysInItsFile) {
    const RefPointer<StorageScene2> model(new StorageScene2);
    ASSERT_TRUE(GetControl().GetDocument().SaveToStorageScene(*model));
    // The step holds the given bricks, and a depth above 1 wraps further steps around it: 70 gives
    // 69 wrappers.
    const auto makeStep = [&](std::initializer_list<unsigned> bricks, unsigned depth = 1) {
        RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
        for (const unsigned brick : bricks)
            step->children.PushBack(new StorageScene2::BIPart(model->bricks[brick]->parts[0].Get()));
        for (; depth > 1; --depth) {
            // The inner step is held here while the variable takes the new one, as it could
            // otherwise be freed before it becomes a child.
            const RefPointer<StorageScene2::BIStep> inner = step;
            step = new StorageScene2::BIStep;
            step->children.PushBack(inner);
        }
        return step;
    };
    const StorageScene2::BI whole{"Guide", {makeStep({0, 1, 2})}};
    // A guide fits when it has every brick exactly once and isn't nested too deep. Of several, one
    // that fits is taken and the rest is told. Without a key nothing is told.
    const struct {
        const char* name;
        BasicArray<StorageScene2::BI> guides;
        const char* toldKey;
        bool hasGuide;
    } cases[] = {
        {"whole", {whole}, nullptr, true},
        {"without a brick", {{"Guide", {makeStep({0, 1})}}}, "ModelGuideUnfit", false},
        {"a brick twice", {{"Guide", {makeStep({0, 1, 2}), makeStep({1})}}}, "ModelGuideUnfit", false},
        {"too deep", {{"Guide", {makeStep({0, 1, 2}, 70)}}}, "ModelGuideUnfit", false},
        {"two", {whole, whole}, "ModelGuidesLeftOut", true},
        {"only the second fits", {{"Guide", {makeStep({0, 1})}}, whole}, "ModelGuidesLeftOut", true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The case before may have left a changed model, and New must get past its question.
        program.answer = DontSave;
        ASSERT_TRUE(GetDocument().New());
        // Clears the messages, so that the count below is only of what the opening tells.
        program.Reset();
        model->buildingInstructions = c.guides;
        String problem;
        ASSERT_TRUE(SaveModelFile(GetPath("Foreign.qbf"), *model, {}, problem));
        ASSERT_TRUE(GetDocument().Open(GetPath("Foreign.qbf")));
        EXPECT_EQ(GetControl().GetBuildingInstructions().HasBuildingGuide(), c.hasGuide);
        ASSERT_EQ(program.messages.Size(), c.toldKey ? 1u : 0u);
        if (c.toldKey) {
            EXPECT_EQ(program.messages[0].text, LocalizedString(c.toldKey));
        }
        // When a guide was left out, the model differs from its file. The title shows it, and Save
        // doesn't write over the file but asks for a name.
        EXPECT_EQ(GetTitle().Find("*") >= 0, c.toldKey != nullptr);
        AnswerDialogs({});
        EXPECT_EQ(GetDocument().Save(), c.toldKey == nullptr) << "it asks for a name, and gets none";
    }
}

TEST_F(DocumentFileTest, AnExportLeavesTheModelChangedAndCanBeImportedAndOpened) {
    program.answer = DontSave;
    for (const auto& [command, name] :
         {std::pair("exportLDraw", "Out.ldr"), std::pair("exportVersion4", "Out.qbfml")}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(GetDocument().Open(GetPath("Tower.qbf")));
        Build();
        const SceneState tower(GetControl().GetScene());
        const DialogReply chosen{.nativePath = GetNativePath(name)};
        // The first reply is for the export, the second for the import of the same file. A later
        // dialog is cancelled, which is what the last Save runs into.
        AnswerDialogs({chosen, chosen});
        RunCommand(command);
        // An export is no save: the name stays that of the tower, and so does the star.
        EXPECT_TRUE(GetTitle() == "Tower.qbf* - PLOQ Zentrix");

        RunCommand("editMode.import");
        // Imported bricks hang on the pointer first and aren't in the scene, so they are counted
        // in the carried one, 3 + 1.
        ASSERT_TRUE(GetCarrier().IsCarrying());
        EXPECT_EQ(GetCarrier().GetCarriedScene().GetBricks().Size(), 4u);

        ASSERT_TRUE(GetDocument().Open(GetPath(name)));
        EXPECT_TRUE(tower.Matches(GetControl().GetScene()));
        EXPECT_FALSE(GetDocument().Save()) << "it asks for a name, and gets none";
    }
}

TEST_F(DocumentFileTest, TheLastChanceToSaveOutlivesACancelledDialogAndProposesANewName) {
    Build();
    Part& top = GetControl().GetScene().GetBricks().Back()->GetPart(0);
    // The top brick is on the pointer when the rescue begins, and the rescued file must still have
    // all 4.
    GetCarrier().PickUp({.parts = {&top}, .element = top.GetElements().Front(), .point = {0, 2, 0}});
    const DialogReply save, cancel{.button = 1}, chosen{.nativePath = GetNativePath("Rescued.qbf")};
    // A question that nobody could answer makes the rescue give up, instead of asking again.
    AnswerDialogs({{.button = DialogReply::Unanswered}});
    EXPECT_FALSE(GetDocument().Rescue("Title"));
    // Save is chosen, the file dialog is cancelled, the question comes again, and the second file
    // dialog gets a name. That makes four dialogs.
    AnswerDialogs({save, cancel, save, chosen});
    EXPECT_TRUE(GetDocument().Rescue("Title"));
    EXPECT_EQ(dialogCount, 4u);
    EXPECT_TRUE(proposedName == "Tower (rescued).qbf");
    EXPECT_TRUE(GetCarrier().IsCarrying()) << "after an edit that broke off, nothing can be put back";
    // The rescue leaves the model changed, so opening the rescued file asks about the changes
    // first.
    program.answer = DontSave;
    ASSERT_TRUE(GetDocument().Open(GetPath("Rescued.qbf")));
    EXPECT_EQ(CountBricks(), 4u);
}

TEST_F(DocumentFileTest, TheGuideOutlivesADragThatIsGivenUpAndNeverGoesUnnoticed) {
    RunCommand("showGuideMode");
    RunCommand("showEditMode");
    ASSERT_TRUE(GetDocument().Save());
    const BI& guide = GetControl().GetBuildingInstructions();
    Part& top = GetControl().GetScene().GetBricks().Back()->GetPart(0);
    GetCarrier().PickUp({.parts = {&top}, .element = top.GetElements().Front(), .point = {0, 2, 0}});
    // Leaving the tool gives the drag up and puts the brick back. That must not count as a change,
    // nor cost the guide.
    GetControl().GetSceneManager().SetCurrentTool(nullptr);
    EXPECT_FALSE(GetControl().IsModified());
    ASSERT_TRUE(GetDocument().Save() && GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_TRUE(guide.HasBuildingGuide());

    // A real edit takes the guide away, and undoing it brings back the bricks but not the guide.
    // So the star stays until the file is saved without one.
    Build();
    RunCommand("editMode.undo");
    EXPECT_FALSE(guide.HasBuildingGuide());
    EXPECT_TRUE(GetTitle() == "Tower.qbf* - PLOQ Zentrix") << "the file still has the guide";
    ASSERT_TRUE(GetDocument().Save());
    EXPECT_TRUE(GetTitle() == "Tower.qbf - PLOQ Zentrix");
}
}
