#include "App/Shell/DocumentFile.h"
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControlTool.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneEdits.h"
#include "Editing/SceneSelection.h"
#include "ModelFiles/ModelContainer.h"
#include "Platform/Dialogs.h"
#include "Platform/OpenGLWindow.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaScriptManager.h"
#include "Storage/StandardDirectories.h"
#include "Support/Picture.h"
#include "Support/Program/TestProgram.h"
#include "Support/TemporaryFolder.h"
#include "Support/View/TestBricks.h"
#include <fstream>

namespace PLOQ {
namespace {
enum Answer { SaveChanges, Cancel, DontSave };

class DocumentFileTest : public testing::Test {
protected:
    DocumentFileTest() { program.Reset(); }
    ~DocumentFileTest() override { Dialogs::SetAnswerer({}); }

    // A tower of three, saved.
    void SetUp() override {
        String problem;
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
        const Vector3 place(0, 3.0f * CountBricks(), 0);
        GetControl().GetEdits().InsertBricks({MakeBrick({.place = place}, GetControl().GetSceneManager())});
    }
    void RunCommand(const String& name) const {
        ObjectOf<Command>(face.GetScripts().GetLuaState().GetGlobals().Lookup("QMZ.commands." + name))->Do();
    }
    QImage ReadPicture(const char* name) const {
        AString png;
        EXPECT_TRUE(ReadModelPicture(GetPath(name), png));
        return QImage::fromData(QByteArray(png.Data(), png.Length()));
    }
    // The user answers the desktop's dialogs so, one after the other, and cancels all further ones.
    void AnswerDialogs(const std::vector<DialogReply>& replies) {
        dialogCount = 0;
        Dialogs::SetAnswerer([=, this](const DialogRequest&) {
            return dialogCount++ < replies.size() ? replies[dialogCount - 1] : DialogReply{.button = 1};
        });
    }

    TestProgram& program = TestProgram::Get();
    const TemporaryFolder folder;
    UserInterface face{program.GetWindow(), program.GetRender()};
    unsigned dialogCount = 0;
};

// As one that moves bricks, it makes its edit when it is left.
struct LateTool : BrickConnectSceneControlTool {
    explicit LateTool(std::function<void()> work) : finish(std::move(work)) {}
    void OnDetached(BrickConnectSceneControl*) override { finish(); }
    const std::function<void()> finish;
};
}

TEST_F(DocumentFileTest, TheFileShowsAllBricksAndKeepsTheUsersViewWhateverIsOnTheScreen) {
    const QImage whole = ReadPicture("Tower.qbf");
    const Vector3 eye = GetControl().GetCamera().GetCameraPosition();
    const auto savesTheSamePicture = [&] {
        EXPECT_TRUE(GetDocument().Save());
        int differentPixels;
        FindDifference(ReadPicture("Tower.qbf"), whole, differentPixels);
        return differentPixels < 50; // of edges; a brick has over a thousand
    };
    GetControl().GetSelection().HideParts({GetControl().GetScene().GetBricks().Back()});
    EXPECT_TRUE(savesTheSamePicture());
    EXPECT_EQ(GetControl().GetSelection().GetHiddenBricks().Size(), 1u);
    GetControl().GetSelection().UnhideAll();

    RunCommand("showGuideMode");
    RunCommand("guideMode.nextPart");
    ASSERT_TRUE(GetControl().IsBuildingGuideMode());
    GetControl().GetCamera().RotateCamera(1);
    EXPECT_TRUE(savesTheSamePicture());
    ASSERT_TRUE(GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_TRUE(GetControl().GetCamera().GetCameraPosition().AlmostEqual(eye, 0.001f));
}

TEST_F(DocumentFileTest, ChangesStayUnlessTheyAreSavedOrGivenUp) {
    std::ofstream(folder.GetPath() / "Damaged.qbf") << "PK no model";
    Build();
    program.answer = DontSave;
    EXPECT_FALSE(GetDocument().Open(GetPath("Damaged.qbf")));
    program.answer = Cancel;
    EXPECT_FALSE(GetDocument().New());
    EXPECT_FALSE(GetDocument().Open(GetPath("Tower.qbf")));

    // Nothing can be renamed over a folder that holds something.
    std::filesystem::remove(folder.GetPath() / "Tower.qbf");
    std::filesystem::create_directories(folder.GetPath() / "Tower.qbf/Other");
    program.answer = SaveChanges;
    EXPECT_FALSE(GetDocument().New());
    EXPECT_EQ(program.messages.Back().kind, ErrorMessage);
    EXPECT_TRUE(GetControl().IsModified());
    EXPECT_EQ(CountBricks(), 4u);

    program.answer = DontSave;
    EXPECT_TRUE(GetDocument().New());
    Build();
    program.answer = SaveChanges;
    AnswerDialogs({});
    EXPECT_FALSE(GetDocument().New()) << "it has no name, and gets none";
    EXPECT_EQ(CountBricks(), 1u);
}

TEST_F(DocumentFileTest, OpeningTheFileThatIsJustSavedShowsWhatWasSaved) {
    std::filesystem::create_symlink("Tower.qbf", folder.GetPath() / "Link.qbf");
    program.answer = SaveChanges;
    GetControl().GetSceneManager().SetCurrentTool(new LateTool([&] { Build(); }));
    ASSERT_TRUE(GetDocument().Open(GetPath("Tower.qbf")));
    EXPECT_EQ(CountBricks(), 4u);
    Build();
    ASSERT_TRUE(GetDocument().Open(GetPath("Link.qbf")));
    EXPECT_EQ(CountBricks(), 5u);
}

TEST_F(DocumentFileTest, TheLastChanceToSaveOutlivesACancelledDialog) {
    GetControl().GetSceneManager().SetCurrentTool(new LateTool([&] { Build(); }));
    const DialogReply yes, cancel{.button = 1}, chosen{.nativePath = GetNativePath("Rescued.qbf")};
    AnswerDialogs({yes, cancel, yes, chosen});
    GetDocument().Rescue("Title");
    EXPECT_EQ(dialogCount, 4u);
    program.answer = DontSave;
    ASSERT_TRUE(GetDocument().Open(GetPath("Rescued.qbf")));
    EXPECT_EQ(CountBricks(), 4u);
}
}
