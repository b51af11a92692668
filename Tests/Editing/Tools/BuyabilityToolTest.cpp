/*
 * Plays through a session of the buyability tool on a small model: it starts, fades what can be
 * bought, offers looks for the rest in a pop-up, and ends by one of its buttons. Colours are read
 * from the rendered picture, while the effects on the model are checked through the scene, the
 * undo history and the brick counts. The bulk buttons and the message need some time to pass
 * before their results are checked.
 */
#include "Editing/Tools/BuyabilityTool.h"
#include "Editing/BrickCounts.h"
#include "Program/FunctionCommand.h"
#include "Support/Editing/SceneState.h"
#include "Support/Editing/TestEditor.h"
#include <QImage>

namespace PLOQ {
// Three bricks: one that can be bought, one in a colour that can't, and one of a design that can't.
class BuyabilityToolTest : public testing::Test, public TestEditor {
public:
    static constexpr unsigned WineRed = 153;

    // The bricks are members and so are placed before this body runs. That is why the history is
    // cleared at its end: otherwise an undo in a test could reach back to the placing.
    BuyabilityToolTest() {
        EXPECT_TRUE(tool->Initialise(*control, sceneManager));
        float x = 0;
        for (Control* each :
             std::initializer_list<Control*>{controls.autoSubstituteButton.Get(), controls.removeAllButton.Get(),
                                             controls.stopButton.Get(), controls.resetButton.Get()}) {
            each->SetParent(&root);
            // The buttons get places of their own, since the tests click on them: x runs 50, 100,
            // 150, 200, and with a width of 40 there are gaps of 10 between them.
            each->SetGeometry({x += 50, 0}, {40, 20});
        }
        camera.SetCameraLookAt({3, 9, 12}, {3, 0, 0}, {0, 1, 0});
        history->Clear();
    }
    // Needs a database with at least one such design, because the result of the search is
    // dereferenced directly. A design without any palette entry counts as not sold too.
    unsigned FindDesignThatIsNotSold() const {
        BasicArray<unsigned> designs;
        program.GetDatabase().GetDesignIDs(designs);
        return *std::ranges::find_if(designs, [&](unsigned design) {
            return std::ranges::none_of(program.GetBrickPalette().GetCurrentBricks(),
                                        [&](const auto& entry) { return entry->designID == design && entry->buyable; });
        });
    }
    void Begin() { sceneManager.SetCurrentTool(tool.Get()); }
    QRgb GetColorOf(const Brick& brick) {
        return ReadFinishedPicture().pixel(static_cast<int>(ToScreen(brick).x), static_cast<int>(ToScreen(brick).y));
    }
    // The nearest look from its pop-up.
    void Swap(const Brick& brick) {
        Click(ToScreen(brick));
        ASSERT_TRUE(tool->GetPanel().IsVisible());
        Click(*tool->GetPanel().GetCells().Front());
    }

    const RefPointer<Brick> sold = Place(Brick2x2, {0, 0, 0}), wine = Place(Brick2x2, {4, 0, 0}, WineRed),
                            unsold = Place(FindDesignThatIsNotSold(), {9, 0, 0});
    const RefPointer<BuyabilityTool> tool{new BuyabilityTool};
    const BuyabilityTool::Controls& controls = tool->GetControls();
};

TEST_F(BuyabilityToolTest, FadesWhatCanBeBoughtAndLetsItBe) {
    const QRgb solid = GetColorOf(*sold), solidWine = GetColorOf(*wine);
    // Hidden on purpose: that its solid colour is seen again below shows that the tool brings
    // hidden parts back into view.
    selection.HideParts({wine});
    Begin();
    const QRgb faded = GetColorOf(*sold);
    // The bricks are red and have little blue, so the blue channel tells how much of the ground
    // comes through.
    EXPECT_GT(qBlue(faded), qBlue(solid) + 30) << "the pale ground shines through";
    EXPECT_EQ(GetColorOf(*wine), solidWine);
    controls.transparencySlider->SetValue(0.1f);
    EXPECT_GT(qBlue(GetColorOf(*sold)), qBlue(faded) + 30);

    Click(ToScreen(*sold));
    EXPECT_FALSE(tool->GetPanel().IsVisible());
    Swap(*wine);
    // The slider is lower by now, so a brick that has become buyable must be even paler than the
    // first fading was.
    EXPECT_GT(qBlue(GetColorOf(*wine)), qBlue(faded));
    Click(ToScreen(*wine));
    EXPECT_FALSE(tool->GetPanel().IsVisible());

    // A swap can be undone while the tool is running, and the brick turns solid again.
    history->Undo();
    EXPECT_EQ(GetColorOf(*wine), solidWine);
    Swap(*wine);
    Click(*controls.stopButton);
    EXPECT_FALSE(tool->IsAttached());
    EXPECT_EQ(GetColorOf(*sold), solid);
    // Stopping ends the fading but keeps the swap.
    EXPECT_EQ(wine->GetPart(0).GetMaterial(0), Red);
}

TEST_F(BuyabilityToolTest, WorksWhereColoursAreFreeToo) {
    program.SetBrand(QMZBrands::QMZExtended);
    Begin();
    const QRgb faded = GetColorOf(*sold);
    Swap(*wine);
    EXPECT_EQ(wine->GetPart(0).GetMaterial(0), Red);
    EXPECT_NEAR(qBlue(GetColorOf(*wine)), qBlue(faded), 25);
}

TEST_F(BuyabilityToolTest, SwapAllAndRemoveAllMakeTheModelBuyableInOneStep) {
    const auto work = [&](const Control& button) {
        Begin();
        Click(button);
        PassTime(10);
        EXPECT_FALSE(tool->IsAttached());
        EXPECT_TRUE(control->GetCounts().AreAllBricksBuyable());
    };
    EXPECT_TRUE(CanBeUndone(*control, [&] { work(*controls.removeAllButton); }));
    // Removing takes both the wine coloured brick and the one whose design isn't sold. The undo
    // below brings them back for the second button.
    EXPECT_EQ(scene.GetBricks(), SceneEdits::Bricks{sold});
    history->Undo();

    EXPECT_TRUE(CanBeUndone(*control, [&] { work(*controls.autoSubstituteButton); }));
    // Of three bricks one is recoloured, and the one without a buyable look is removed.
    EXPECT_EQ(scene.GetBricks().Size(), 2u);
    EXPECT_EQ(wine->GetPart(0).GetMaterial(0), Red);
    EXPECT_TRUE(program.messages.IsEmpty());
}

TEST_F(BuyabilityToolTest, UndoAllRestoresEverything) {
    Brick& second = *Place(Brick2x2, {4, 0, -3}, WineRed);
    const SceneState before(scene);
    Begin();
    // Merely starting the tool must leave nothing to undo.
    EXPECT_FALSE(history->CanUndo());
    Swap(*wine);
    Click(ToScreen(second));
    ASSERT_TRUE(tool->GetPanel().IsVisible());
    // The last cell of the pop-up removes the brick instead of swapping it.
    Click(*tool->GetPanel().GetCells().Back());
    EXPECT_FALSE(second.GetScene());

    Click(*controls.resetButton);
    EXPECT_FALSE(tool->IsAttached());
    EXPECT_TRUE(before.Matches(scene));
    Click(*controls.removeAllButton);
    EXPECT_TRUE(before.Matches(scene)) << "its buttons rest with it";
}

TEST_F(BuyabilityToolTest, GoesOnWithACommandThatMayEvenSave) {
    unsigned savedBricks = 0;
    const RefPointer<Command> save(new FunctionCommand([&] {
        // Summed over all runs, so that the 2 at the end also proves that stopping didn't run the
        // command: the three bricks of that time would have been added.
        savedBricks += Save()->bricks.Size();
        control->GetDocument().MarkSaved();
    }));
    tool->SetContinueCommand(save.Get());
    Begin();
    // The command can't be started by hand while the tool is still waiting to go on with it.
    EXPECT_FALSE(save->GetEnable());
    Click(*controls.stopButton);
    EXPECT_TRUE(save->GetEnable());

    tool->SetContinueCommand(save.Get());
    Begin();
    Click(*controls.autoSubstituteButton);
    PassTime(10);
    EXPECT_EQ(savedBricks, 2u);
    EXPECT_FALSE(tool->IsAttached());
    // The command ran after the substitution: had it come first, the model would count as modified
    // again.
    EXPECT_FALSE(control->IsModified());
}

TEST_F(BuyabilityToolTest, SaysSoWhenThereIsNothingToDo) {
    edits.RemoveBricks({wine, unsold});
    Begin();
    // With only the sold brick left, the tool gives up its place at once, and the message follows
    // a little later.
    EXPECT_FALSE(sceneManager.GetCurrentTool());
    PassTime(10);
    ASSERT_EQ(program.messages.Size(), 1u);
    EXPECT_EQ(program.messages[0].caption, String("Make buyable"));
    // The removal from above is still there to be undone.
    EXPECT_TRUE(history->CanUndo());
}
}
