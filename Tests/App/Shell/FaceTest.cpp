/*
 * Builds the real editor's face in a test window and checks what a user meets there: texts, menu
 * keys, places, pop-ups, pressed buttons and pictures. SetUp calls Start, which makes the
 * UserInterface and then a ControlDriver that clicks, drags and types on its controls. The tests
 * reach the parts of the face through its Lua globals, controls under QMZ.screen and commands
 * under QMZ.commands, and turn them into C++ objects. One TestProgram lies beneath all this. It is
 * reset before each test but not by Start, so a test that calls Start again sees what outlives a
 * face.
 */
#include "App/Panels/BrickPaletteControl.h"
#include "App/Shell/DocumentFile.h"
#include "App/Shell/PaletteLoading.h"
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/GroupEdits.h"
#include "Editing/SceneCamera.h"
#include "Editing/Tools/MaterialGridControl.h"
#include "Editing/Tools/MaterialItemControl.h"
#include "Editing/Tools/MaterialToolControl.h"
#include "Instructions/BI.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Model/Scene.h"
#include "Platform/Menu.h"
#include "Platform/OpenGLWindow.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/BindableLuaObject.h"
#include "Scripting/LuaScriptManager.h"
#include "Settings/Preferences.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include "Support/Picture.h"
#include "Support/TraceListener.h"
#include "Support/UI/ControlDriver.h"
#include "Support/View/TestBricks.h"
#include "UI/RenderControl.h"
#include "UI/Skin/Tooltips.h"
#include "UI/ToggleControl.h"
#include "UI/TooltipManager.h"
#include <set>

using namespace PLOQ;

namespace {
// The order counts: the stages in the window size test use the same indexes. The names count too,
// since the picture test cuts its file names out of them.
const char* const Modes[] = {"showEditMode", "showViewMode", "showGuideMode"};

// The layouts and scripts of Content, on the real editor.
struct FaceTest : testing::Test {
    // Runs once, before the first test of the suite. The tests count on these bricks although the
    // constructor resets the program each time.
    static void SetUpTestSuite() {
        TestProgram& program = TestProgram::Get();
        const RefPointer<Directory> palettes = OpenNativeDirectory(GetBuildFolder() + "/Palettes");
        LoadPalettes(program.GetBrickPalette(), program.GetDatabase(), palettes.Get(), nullptr, nullptr);
    }
    FaceTest() { TestProgram::Get().Reset(); }
    void SetUp() override { Start(); }
    // Runs before the members go, so it judges the whole test, the building of the face included,
    // but not the end of the last face.
    ~FaceTest() override { EXPECT_EQ(trace.Count("<Lua error>"), 0u) << trace.GetText().ToUTF8().Data(); }

    // A failed ASSERT only leaves this function, with the driver still empty. When SetUp was the
    // caller, the framework then skips the body of the test.
    void Start() {
        TestProgram& program = TestProgram::Get();
        // The driver works on the controls of the old face, so it has to go before emplace()
        // destroys that face.
        driver.reset();
        face.emplace(program.GetWindow(), program.GetRender());
        String problem;
        ASSERT_TRUE(face->Create(program.GetDatabase(), problem)) << problem.ToUTF8().Data();
        driver.emplace(static_cast<RenderControlManager&>(face->GetControls()));
    }
    LuaObject Get(const String& path) const { return face->GetScripts().GetLuaState().GetGlobals().Lookup(path); }
    RefPointer<Command> FindCommand(const String& name) const { return ObjectOf<Command>(Get("QMZ.commands." + name)); }
    // Throws the path when nothing is there, which fails the test with a readable message instead
    // of a null access. The RefPointer ends here, so the reference is good only while the face
    // itself keeps the control.
    Control& Find(const String& path) const {
        const RefPointer<Control> control = ObjectOf<Control>(Get("QMZ.screen." + path));
        if (!control)
            throw std::runtime_error(path.ToUTF8().Data());
        return *control;
    }
    Rect GetPlace(const String& path) const { return {Find(path).GetRootPosition(), Find(path).GetSize()}; }

    // Declared first, so it is built before the constructor body and SetUp run and destroyed after
    // the driver and the face. What is traced while the face is made can therefore be counted.
    const TraceListener trace;
    std::optional<UserInterface> face;
    std::optional<ControlDriver> driver;
};

// Visits the parent before its children, hidden ones included. A visitor that wants only what can
// be seen has to ask for that itself.
void ForEachControl(Control& control, const std::function<void(Control&)>& visit) {
    visit(control);
    for (Control* child : control.GetChildren())
        ForEachControl(*child, visit);
}

void ExpectText(const String& text) {
    EXPECT_LT(text.Find("??"), 0) << text.ToUTF8().Data();
}

// The set is handed down into the submenus, so an item deep in one of them clashes with an item at
// the top. Insertion fails on the second use of the same pair: a key with other modifiers is
// another pair, and items without a key are never inserted.
void ExpectWhole(const Menu& menu, std::set<std::pair<Key, int>>& keys) {
    for (const RefPointer<MenuItem>& item : menu.items) {
        SCOPED_TRACE(item->text.ToUTF8().Data());
        ExpectText(item->text);
        EXPECT_TRUE(item->key == Key::None || keys.insert({item->key, item->modifiers}).second) << "its key is taken";
        if (item->subMenu)
            ExpectWhole(*item->subMenu, keys);
    }
}
}

TEST_F(FaceTest, NoTextOrTooltipIsMissingAndNoKeyIsUsedTwice) {
    // Opens the pop-up of colours first, so that its controls hang in the tree too and have their
    // texts checked.
    driver->Click(Find("editMode.body.palette.filters.filterColors"));
    ForEachControl(driver->root, [](Control& control) {
        if (const auto* shown = dynamic_cast<RenderControl*>(&control))
            ExpectText(shown->GetText());
        if (const auto* tip = dynamic_cast<ExtendedTextTooltipAugmentation*>(control.GetAugmentation("tooltip")))
            ExpectText(tip->GetShortText() + tip->GetExtendedText());
    });

    // A tool's command and its button share one name, so the keys of the command table lead to the
    // buttons. A tool without a button makes Find() throw.
    unsigned toolCount = 0;
    for (LuaTableIterator tool(Get("QMZ.commands.tools")); tool.IsValid(); tool.Next(), ++toolCount) {
        const String name = tool.GetKey().ToText();
        SCOPED_TRACE(name.ToUTF8().Data());
        const auto& tip =
            ObjectCast<ExtendedTextTooltipAugmentation>(*Find("editMode.tools." + name).GetAugmentation("tooltip"));
        // The long text has to say more than the short one, so repeating the title is not enough.
        EXPECT_GT(tip.GetExtendedText().Length(), tip.GetShortText().Length());
    }
    EXPECT_EQ(toolCount, 19u);

    // Commands and controls are the program's to give.
    for (const char* missing : {"there is no", "can't load", "can't make", "has no class"})
        EXPECT_EQ(trace.Count(missing), 0u) << trace.GetText().ToUTF8().Data();

    Preferences::Instance()->SetBool("DeveloperMode", true);
    for (const char* layout : {"EditModeMenu", "ViewModeMenu", "BGModeMenu", "BrowserModeMenu"}) {
        // A fresh set for each layout: two menus may use the same key, one menu may not use it
        // twice.
        std::set<std::pair<Key, int>> keys;
        ExpectWhole(*BuildMenuFromLayout(face->GetScripts(), layout), keys);
    }
}

TEST_F(FaceTest, AllThatTheLayoutsNameIsThere) {
    // The commands are the measure here. A tool that has a command but no table of its own under
    // QMZ.tools fails.
    for (LuaTableIterator tool(Get("QMZ.commands.tools")); tool.IsValid(); tool.Next())
        EXPECT_TRUE(Get("QMZ.tools." + tool.GetKey().ToText()).IsTable()) << tool.GetKey().GetString().Data();
    for (const char* adopted : {"editMode.tools.swatch.color", "editMode.status.box.text",
                                "stage.buyabilityTool.slider", "editMode.body.side.groups.list.content",
                                "editMode.body.side.templates.list.content", "editMode.body.side.recent.content"})
        EXPECT_TRUE(Get(String("QMZ.screen.") + adopted).IsTable()) << adopted;
    // Not all of its bricks can be bought.
    ASSERT_TRUE(face->GetDocument().Open(OpenNativePath(GetBuildFolder() + "/Models/House.qbf")));
    for (const String tool : {"hingeTool", "buyabilityTool"}) {
        FindCommand("tools." + tool)->Do();
        EXPECT_TRUE(Find("stage." + tool).IsEffectivelyVisible()) << tool.ToUTF8().Data();
    }
    EXPECT_EQ(trace.Count("<Layout>"), 0u) << trace.GetText().ToUTF8().Data();
}

TEST_F(FaceTest, GroupsTakeTheHintsPlaceAndTheDeepestCanBeScrolledTo) {
    const String list = "editMode.body.side.groups.list.";
    driver->Click(Find("editMode.body.side.tabs.groups"));
    EXPECT_TRUE(Find(list + "empty").IsEffectivelyVisible());
    GroupEdits& edits = ObjectCast<BrickConnectSceneControl>(Find("stage.scene")).GetGroupEdits();
    // One group at the top takes the hint away, yet it still fits the width, so there is no track
    // to scroll sideways.
    RefPointer<BrickGroup> deepest = edits.AddGroup(nullptr, {});
    EXPECT_FALSE(Find(list + "empty").IsEffectivelyVisible());
    EXPECT_FALSE(Find(list + "sidewaysTrack").IsEffectivelyVisible());

    // Puts each new group into the one before, which makes six levels with the first and pushes
    // the content beyond the view.
    for (int depth = 0; depth < 5; ++depth)
        deepest = edits.AddGroup(deepest.Get(), {});
    const Vector2 knob = driver->GetCenter(Find(list + "sidewaysTrack.knob"));
    driver->Drag(knob, knob + Vector2(120, 0));
    // Equal right edges mean that the drag went to the very end and not past it.
    EXPECT_EQ(GetPlace(list + "content").x1, GetPlace(list + "view").x1);
}

TEST_F(FaceTest, ThePaletteFindsWhatPlainWordsMean) {
    const auto bricks = ObjectOf<BrickPaletteControl>(Get("QMZ.brickPaletteControl"));
    const struct {
        const char* word;
        std::set<unsigned> designs;
    } cases[] = {
        {"tree", {3501}},
        {"man", {9031}},
        {"chair", {3601}},
        {"hair", {4041}}, // in no "chair"
        {"hats", {4042, 4043}},
        {"ladders", {3409}}, // a letter too many
        {"gear", {}},        // no "hinge" either; this edition has none
        {"material", {}},    // only a label
        {"ball joint", {3105, 3106}},
    };
    // The cells are read right after the words are set, with no update between, so the palette has
    // to filter at once. The designs go into a set, since several cells may show the same design,
    // and cells that are no BricksControl are passed over.
    for (const auto& c : cases) {
        bricks->SetBrickFilterDescription(c.word);
        std::set<unsigned> found;
        for (const RefPointer<Control>& cell : bricks->GetControls())
            if (const auto* thumbnail = dynamic_cast<BricksControl*>(cell.Get()))
                found.insert(thumbnail->GetBricks().Front()->GetDesignID());
        EXPECT_EQ(found, c.designs) << c.word;
        // The notice for an empty palette has to show exactly when nothing is expected: for "gear"
        // it is there, for "tree" it is not.
        EXPECT_EQ(Find("editMode.body.palette.bricks.empty").IsEffectivelyVisible(), c.designs.empty()) << c.word;
    }
}

TEST_F(FaceTest, ChangeTheLookOffersWhatTheBoxHoldsWhateverIsSearchedFor) {
    BrickConnectSceneControl& scene = face->GetSceneControl();
    AddBrick(scene.GetScene(), {}, scene.GetSceneManager());
    // Brings the only brick into the middle of the scene, where the clicks of countOffers land.
    scene.GetCamera().FitCameraToScene();
    FindCommand("tools.materialTool")->Do();
    // Gives the number of cells in the visible panel, or 0 if none is visible. The pointer goes to
    // the corner first, so that a second call starts from the same place as the first.
    const auto countOffers = [&] {
        driver->MoveMouse(Vector2(5, 5));
        driver->Click(scene);
        unsigned count = 0;
        ForEachControl(driver->root, [&](Control& control) {
            if (const auto* panel = dynamic_cast<MaterialToolControl*>(&control); panel && panel->IsVisible())
                count = panel->GetCells().Size();
        });
        return count;
    };
    const unsigned offered = countOffers();
    // Without this, the comparison below would also hold if no panel ever opened, as 0 equals 0.
    EXPECT_GT(offered, 0u);
    const auto bricks = ObjectOf<BrickPaletteControl>(Get("QMZ.brickPaletteControl"));
    bricks->SetBrickFilterDescription("tree");
    bricks->AddFilter(new MaterialBrickFilter(0));
    EXPECT_EQ(countOffers(), offered);
    // The new box is empty. Unlike the search and the colour filter before, a box does limit what
    // the tool offers, so nothing is left.
    bricks->AddFilter(new BoxBrickFilter(new BrickPalette::Bag));
    EXPECT_EQ(countOffers(), 0u);
}

TEST_F(FaceTest, EscapeClosesAPopUpAndLeavesTheTool) {
    // A face starts with the single selection tool. With another one chosen, a fall back to the
    // start would show in the comparison of tools below.
    FindCommand("tools.paintBucketTool")->Do();
    const BrickConnectSceneManager& manager = face->GetSceneControl().GetSceneManager();
    const BrickConnectSceneControlTool* paint = manager.GetCurrentTool();
    const auto countPopUps = [&] {
        unsigned count = 0;
        ForEachControl(driver->root, [&](Control& control) {
            // Adds 1 or 0. Pop-ups stay in the tree while closed, or may do so, hence the question
            // for visibility.
            count += dynamic_cast<QMZPopUpControl*>(&control) && control.IsEffectivelyVisible();
        });
        return count;
    };
    for (const char* opener :
         {"body.palette.filters.filterBoxes", "body.palette.filters.filterColors", "tools.swatch.color"}) {
        driver->Click(Find(String("editMode.") + opener));
        EXPECT_EQ(countPopUps(), 1u) << opener;
        driver->PressKey(Key::Escape);
        EXPECT_EQ(countPopUps(), 0u) << opener;
        EXPECT_EQ(manager.GetCurrentTool(), paint) << opener;
    }
}

TEST_F(FaceTest, TheWordsBesideAnIconDoWhatTheIconDoes) {
    ASSERT_TRUE(face->GetDocument().Open(OpenNativePath(GetBuildFolder() + "/Models/Car.qbf")));
    driver->Click(Find("editMode.body.side.tabs.groups"));
    const unsigned before = face->GetSceneControl().GetScene().GetGroups().Size();
    // There has to be a selection for the click on the hint to group. The tab is opened before,
    // since the hint lies inside it.
    FindCommand("editMode.selectAll")->Do();
    driver->Click(Find("editMode.body.side.groups.hint"));
    EXPECT_EQ(face->GetSceneControl().GetScene().GetGroups().Size(), before + 1);
}

TEST_F(FaceTest, AGuideWithoutAStepTellsHowToBeginOrToMakeItOrThatThereIsNothingToBuild) {
    // Joins the names of the visible hints in the order of the list, with a space after each. One
    // comparison thus tells both what is shown and what is not.
    const auto getShown = [&] {
        std::string shown;
        for (const std::string name : {"howToBegin", "howToMake", "nothingToBuild", "bar.steps.behind"})
            shown += Find(("guideMode." + name).c_str()).IsEffectivelyVisible() ? name + " " : "";
        return shown;
    };
    ASSERT_TRUE(face->GetDocument().Open(OpenNativePath(GetBuildFolder() + "/Models/Car.qbf")));
    FindCommand("showGuideMode")->Do();
    EXPECT_EQ(getShown(), "howToBegin bar.steps.behind ");
    FindCommand("guideMode.nextPart")->Do();
    EXPECT_EQ(getShown(), "bar.steps.behind ");
    // As after a cancel.
    face->GetSceneControl().GetBuildingInstructions().Clear();
    EXPECT_EQ(getShown(), "howToMake ");

    // The document counts as unmodified before New(), so unsaved changes have no say in whether it
    // succeeds.
    face->GetSceneControl().SetModified(false);
    ASSERT_TRUE(face->GetDocument().New());
    FindCommand("showGuideMode")->Do();
    EXPECT_EQ(getShown(), "nothingToBuild ");
}

TEST_F(FaceTest, TheButtonsOfTheCurrentToolAndModeAreDownAndStayDown) {
    const auto isDown = [&](const String& path) {
        return LuaCall(Get("QMZ.screen." + path), "GetToggled").Evaluate().IsTrue();
    };
    EXPECT_TRUE(isDown("editMode.tools.singleSelectionTool"));
    // The second round clicks buttons that are already down. A plain toggle would come up then,
    // but these have to show the state of the program, not the number of clicks.
    for (int click = 0; click < 2; ++click) {
        driver->Click(Find("editMode.tools.cloneTool"));
        driver->Click(Find("modes.row.editMode"));
        EXPECT_TRUE(LuaCall(Get("QMZ.sceneManager"), "GetCurrentTool").Evaluate() == Get("QMZ.tools.cloneTool"));
        EXPECT_TRUE(isDown("editMode.tools.cloneTool") && isDown("modes.row.editMode"));
        EXPECT_FALSE(isDown("editMode.tools.singleSelectionTool"));
    }
    FindCommand("showViewMode")->Do();
    EXPECT_TRUE(isDown("modes.row.viewMode") && !isDown("modes.row.editMode"));
}

TEST_F(FaceTest, TheButtonsOfBoxAndColourAreDownWhileTheyNarrowThePalette) {
    const String filters = "editMode.body.palette.filters.";
    // Gives "", "box ", "colour" or "box colour". The space belongs to "box ", so a lone box has
    // it too.
    const auto getDown = [&] {
        const auto isDown = [&](const char* name) {
            return ObjectCast<ToggleControl>(Find(filters + name)).GetToggled();
        };
        return std::string(isDown("filterBoxes") ? "box " : "") + (isDown("filterColors") ? "colour" : "");
    };
    const auto colors = ObjectOf<MaterialGridControl>(Get("QMZ.controls.editMode.materialGridControl"));
    driver->Click(Find(filters + "filterColors"));
    EXPECT_EQ(getDown(), "") << "the only box has all bricks";
    EXPECT_FALSE(TooltipManager::Find(driver->manager)->GetShownTooltip()) << "it would cover the pop-up";
    driver->Click(*colors->FindSwatch(21));
    EXPECT_EQ(getDown(), "colour");
    // Another click on the button works the pop-up, not the filter: the colour still narrows the
    // palette, so the button stays down.
    driver->Click(Find(filters + "filterColors"));
    EXPECT_EQ(getDown(), "colour");
    FindCommand("editMode.allColors")->Do();
    EXPECT_EQ(getDown(), "");
    TestProgram::Get().SetBrand(QMZBrands::Robokin);
    EXPECT_EQ(getDown(), "box ");
    // Makes a new face on the same program without a reset. The new button has to take its state
    // from the brand that is still set, since nobody has clicked it.
    Start();
    EXPECT_EQ(getDown(), "box ");
}

TEST_F(FaceTest, TheCardOfMakeBuyableMakesWayForTheCamerasButtons) {
    // Pulls the edge of the palette 378 to the right, which leaves the stage too narrow for both
    // side by side. The card then ends above the buttons.
    driver->Drag({222, 400}, {600, 400});
    EXPECT_LT(GetPlace("stage.buyabilityTool").y1, GetPlace("stage.camera").y0);
    // Asks where the edge is now instead of taking it to be at 600. With the old width back, both
    // stand on the same line again.
    driver->Drag(driver->GetCenter(Find("editMode.body.edge")), {222, 400});
    EXPECT_EQ(GetPlace("stage.buyabilityTool").y1, GetPlace("stage.camera").y1);
}

TEST_F(FaceTest, TheViewFillsWhatThePanelsLeaveInAWindowOfAnySize) {
    for (const Vector2& size : {Vector2(1024, 680), Vector2(2560, 1420)}) {
        driver->ResizeWindow(size);
        // Left, top, right and bottom, in the order of Modes. In a window of 2560 by 1420 the
        // scene of the edit mode is {229, 48, 2270, 1396}.
        const Rect stages[] = {
            {229, 48, size.x - 290, size.y - 24}, {0, 48, size.x, size.y}, {0, 48, size.x, size.y - 88}};
        // Ends with the edit mode, because the checks after this loop look at its tools and its
        // scene.
        for (const int mode : {2, 1, 0}) {
            FindCommand(Modes[mode])->Do();
            EXPECT_EQ(GetPlace("stage.scene"), stages[mode]) << Modes[mode];
        }
        EXPECT_LE(GetPlace("editMode.tools").x1, size.x);
        // Only the narrow window drops the words from the buttons of the modes.
        EXPECT_EQ(ObjectCast<RenderControl>(Find("modes.row.viewMode")).GetText().IsEmpty(), size.x == 1024);
        EXPECT_LT(GetPlace("stage.buyabilityTool").x1, GetPlace("stage.camera").x0);
    }
    // The 24 at the bottom of the edit mode belong to this field. Without it the scene reaches
    // down to 1420, the height of the last window.
    Preferences::Instance()->SetBool("ShowInfoField", false);
    EXPECT_EQ(GetPlace("stage.scene").y1, 1420);
}

TEST_F(FaceTest, TheCameraButtonsMoveTheModelAsTheirIconsShow) {
    SceneCamera& camera = face->GetSceneControl().GetCamera();
    const struct {
        const char* button;
        Vector2 direction;
    } cases[] = {{"turnLeft", {-1, 0}}, {"turnRight", {1, 0}}, {"tiltUp", {0, -1}}, {"tiltDown", {0, 1}}};
    for (const auto& [button, direction] : cases) {
        // A point halfway between the eye and its target lies on the near side of the model and
        // starts in the middle of the view. A point behind the target would move the other way. It
        // is taken anew for each button, since the click before has moved the camera.
        const Vector3 nearSide = (camera.GetCameraPosition() + camera.GetCameraTarget()) * 0.5f;
        const Vector2 before = camera.WorldToScreen(nearSide);
        driver->Click(Find(String("stage.camera.row.") + button));
        const Vector2 way = camera.WorldToScreen(nearSide) - before;
        // The product keeps only the way along the wanted direction. For turnLeft, a move by (-30,
        // 5) gives 30 and passes, while a move by (30, 5) gives -30.
        EXPECT_GT(way.x * direction.x + way.y * direction.y, 20) << button;
    }
}

TEST_F(FaceTest, ThePaletteScrollsSlidesAwayAndRemembersItsWidth) {
    // Points into the present face, so it must not be used after the Start() below.
    const Control* bricks = &Find("editMode.body.palette.bricks.content");
    driver->MoveMouse(Find("editMode.body.palette.bricks"));
    driver->Wheel(-1000);
    // The wheel turns much further than needed. The bottom of the content then has to lie on the
    // bottom of the view, with no gap below.
    EXPECT_EQ(bricks->GetPosition().y + bricks->GetSize().y, Find("editMode.body.palette.bricks.view").GetSize().y);

    driver->Drag({222, 400}, {286, 400});
    EXPECT_EQ(GetPlace("stage.scene").x0, 229 + 64);
    EXPECT_GE(bricks->GetSize().x, 4 * 64);
    FindCommand("editMode.slidePalette")->Do();
    // Lets the sliding come to its end. Only a strip of 13 remains beside the scene.
    driver->PassTime(1000);
    EXPECT_EQ(GetPlace("stage.scene").x0, 13);

    // The new face has the width from the drag, 293, and not the 13 of the palette that was slid
    // away.
    Start();
    EXPECT_EQ(GetPlace("stage.scene").x0, 229 + 64);
}

TEST_F(FaceTest, EachModeLooksAsItDid) {
    for (const char* mode : Modes) {
        FindCommand(mode)->Do();
        // What the program draws into the face has tests of its own.
        for (const char* drawn : {"stage.scene", "editMode.body.palette.bricks.view", "editMode.body.side.recent"})
            Find(drawn).SetVisible(false);
        // Without alpha, only the colours count. The name drops "show", so "showEditMode" is
        // compared with the picture "EditMode".
        EXPECT_TRUE(MatchesPicture(driver->ReadPicture().convertToFormat(QImage::Format_RGB32),
                                   String(mode).Substring(4).ToUTF8().Data()));
    }
}
