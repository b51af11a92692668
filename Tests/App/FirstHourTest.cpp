/*
 * Plays a newcomer's session against the whole running program, from an empty model to a built,
 * painted, saved and photographed one. The steps of FirstHour act through Person, by control
 * paths, keys and pointer positions, and then wait until title, scene or selection shows the
 * result. What they read from the program is read inside functions handed to Ask, WaitFor or Look,
 * because the small getters at the end of the class belong to the main thread. The steps share one
 * scene and name bricks by index, so a step that is added, dropped or moved shifts what the later
 * ones find.
 */
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickConnectSceneManager.h"
#include "Editing/SceneCamera.h"
#include "Editing/SceneSelection.h"
#include "Editing/Tools/ClickStickTool.h"
#include "Editing/Tools/DecorationToolControl.h"
#include "Editing/Tools/MaterialItemControl.h"
#include "Editing/Tools/ToolboxMaterialItemControl.h"
#include "Model/Brick.h"
#include "Model/BrickGroup.h"
#include "Model/Part.h"
#include "Platform/Dialogs.h"
#include "Scripting/BindableLuaObject.h"
#include "Support/Editing/SceneState.h"
#include "Support/Shell/Person.h"
#include "UI/ControlManager.h"
#include "UI/Skin/QMZAlertBox.h"
#include "View/BricksControl.h"
#include "View/StorageSceneControl.h"
#include <QColor>
#include <QImage>

namespace PLOQ {
namespace {
namespace fs = std::filesystem;
using Place = Person::Place;

constexpr unsigned Brick2x4 = 1009, Tile2x2 = 1205, Door = 9021, Blue = 195;
// The height from one layer to the next. With the first brick at 0, the second stands at 0.96, the
// third at 1.92 and the tile at 2.88.
constexpr float BodyHeight = 0.96f;

// The tolerance is far smaller than BodyHeight, so a brick that is one layer too low or too high
// is never taken for the right one.
bool IsAbout(float value, float wanted) {
    return std::abs(value - wanted) < 0.05f;
}

BoundingBox GetBox(const Element& element) {
    return element.GetBoundingBox(Element::Bounds::Exact);
}

// Each step goes on with what those before have left. The bricks, in their order: a wall of three, the tile on it, a
// copy beside it, and the door.
class FirstHour {
public:
    // Keeps a reference, so the person must outlive this object.
    explicit FirstHour(Person& newcomer) : person(newcomer) {}

    void BeginANewModel() {
        // The program comes up with the house already loaded. Keys pressed before the title is
        // there, or while a modal box is open, could go elsewhere.
        person.WaitFor([&] { return person.GetTitle() == "House.qbf - PLOQ Zentrix" && !IsBoxOpen(); });
        person.Click("modes.row.editMode");
        person.Press("ctrl+n");
        person.WaitFor([&] { return person.GetTitle() == "PLOQ Zentrix" && CountBricks() == 0; });
        person.Click("stage.camera.row.zoomIn");
    }

    void TurnAndPlaceABrick() {
        Take(Brick2x4);
        HoldAt({0, 0, 0});
        // A quarter turn swaps the two extents: a box of 4 by 2 gives true, the same box turned to
        // 2 by 4 gives false.
        const auto liesAlongX = [](const BoundingBox& box) {
            return box.maximum.x - box.minimum.x > box.maximum.z - box.minimum.z;
        };
        // The first direction is remembered and not assumed, so the test holds whichever way the
        // palette hands out the brick.
        const bool before = person.Ask([&] { return liesAlongX(GetCarriedBox()); });
        person.Press("Right");
        // The turn has to be seen before the drop, or the brick might be placed as it was.
        person.WaitFor([&] { return liesAlongX(GetCarriedBox()) != before; });
        Drop();
        person.WaitFor([&] { return liesAlongX(GetBox(GetBrick(0))) != before; });
        // The star in front of the title marks unsaved changes.
        person.WaitFor([&] { return person.GetTitle() == "*PLOQ Zentrix"; });
    }

    void BuildAWall() {
        // Layer 0 is the brick from the step before. Layers 1 and 2 are each held on the top of
        // the one below.
        for (unsigned layer = 1; layer < 3; ++layer) {
            Take(Brick2x4);
            HoldAt(GetTopOf(layer - 1));
            Drop();
        }
        person.Click("editMode.tools.connectedSelectionTool");
        // One click on the middle brick has to reach both the one below it and the one above it.
        ClickBrick(1);
        person.WaitFor([&] { return CountSelected() == 3; });
    }

    // The keys that would select all and delete it stay in the field.
    void SearchWhileTheWallIsSelected() {
        person.Type(searchField, "door");
        person.Look([&] { EXPECT_TRUE(CountBricks() == 3 && CountSelected() == 3); });
        person.Click("editMode.tools.singleSelectionTool");
        // A spot on the ground away from the wall, so that the click hits nothing and clears the
        // selection.
        PointAt({-6, 0, 6});
        person.Click();
        person.WaitFor([&] { return CountSelected() == 0; });
    }

    void UndoAndRedo() {
        const SceneState wall = person.Ask([&] { return SceneState(GetScene()); });
        person.Click("editMode.tools.undo");
        // With the click before it this makes three undos, one for each brick placed so far.
        person.Press("ctrl+z ctrl+z");
        person.WaitFor([&] { return CountBricks() == 0 && person.GetTitle() == "PLOQ Zentrix"; });
        // The button going grey shows that the three bricks were all there was to undo: neither
        // selecting nor searching left an entry of its own.
        person.WaitFor([&] { return !person.Find("editMode.tools.undo")->IsEnabled(); });
        person.Click("editMode.tools.redo");
        person.Press("ctrl+shift+z ctrl+shift+z");
        // The whole scene is compared with the state from before the undos, not just the number of
        // bricks.
        person.WaitFor([&] { return wall.Matches(GetScene()) && person.GetTitle() == "*PLOQ Zentrix"; });
    }

    void Paint() {
        person.Click("editMode.tools.swatch.color");
        // The first click opened the grid of the swatch control. The cell for Blue is looked up in
        // it by material, so its position in the grid does not matter.
        person.Click([&]() -> Control* {
            const auto& swatch = ObjectCast<ToolboxMaterialItemControl>(*person.Find("editMode.tools.swatch.color"));
            return swatch.GetGrid().FindSwatch(Blue);
        });
        person.Click("editMode.tools.paintBucketTool");
        ClickBrick(1);
        person.WaitFor([&] { return GetBrick(1).GetPart(0).GetMaterial(0) == Blue; });
        // The brick below must keep its colour, which shows that the bucket fills one brick and
        // not the whole connected wall.
        person.Look([&] { EXPECT_NE(GetBrick(0).GetPart(0).GetMaterial(0), Blue); });
    }

    void Decorate() {
        Take(Tile2x2);
        HoldAt(GetTopOf(2));
        Drop();
        person.Click("editMode.tools.decorationTool");
        // Aims a little above the middle of the tile, towards the top face that takes the
        // decoration.
        PointAt(person.Ask([&] { return GetBox(GetBrick(3)).Center() + Vector3(0, 0.16f, 0); }));
        person.Click();
        person.Click([&]() -> Control* {
            // Gives null as long as no offers are shown. Any decoration will do, so the first is
            // taken.
            const auto* offers = FindShown<DecorationToolControl>();
            return offers ? offers->GetCells().Front().Get() : nullptr;
        });
        // Zero stands for no decoration, so any other value means that the offer has been applied.
        person.WaitFor([&] { return GetBrick(3).GetPart(0).GetDecoration(1) != 0; });
    }

    void Clone() {
        person.Click("editMode.tools.cloneTool");
        ClickBrick(1);
        // The clone tool hands its copy to the same tool that carries bricks from the palette, so
        // HoldAt and Drop work on it unchanged.
        person.WaitFor([&] { return GetCarrier() != nullptr; });
        HoldAt({4, 0, -4});
        Drop();
        // The copy was taken from the painted brick, so it has to be blue as well. TakeAPicture
        // looks for this colour again.
        person.Look([&] { EXPECT_EQ(GetBrick(4).GetPart(0).GetMaterial(0), Blue); });
    }

    void OpenADoor() {
        Take(Door);
        HoldAt({-4, 0, 4});
        Drop();
        // Part 0 of the door is the frame and part 1 the leaf that turns in it.
        const auto getLeaf = [&] { return GetBox(GetBrick(5).GetPart(1)); };
        // Compares the two footprints along both axes. For a frame of 3 by 1 with the leaf at 1 by
        // 3, width and depth both differ, so the door is open. Shut, both are long the same way
        // and nothing differs. No axis is fixed, so it works however the door was placed.
        const auto isAcrossTheFrame = [&] {
            const auto isWide = [](const BoundingBox& box) { return box.maximum.x - box.minimum.x > 2; };
            const auto isDeep = [](const BoundingBox& box) { return box.maximum.z - box.minimum.z > 2; };
            const BoundingBox frame = GetBox(GetBrick(5).GetPart(0));
            return isWide(getLeaf()) != isWide(frame) && isDeep(getLeaf()) != isDeep(frame);
        };
        // Makes sure that the door begins shut. Otherwise the wait at the end would be met without
        // any turning.
        EXPECT_FALSE(person.Ask(isAcrossTheFrame));
        person.Click("editMode.tools.hingeTool");
        PointAt(person.Ask([&] { return getLeaf().Center(); }));
        person.Click();
        person.Type("stage.hingeTool.first.angle.field", "90");
        person.Press("Return");
        person.WaitFor(isAcrossTheFrame);
    }

    void MakeAGroupAndATemplate() {
        person.Click("editMode.tools.connectedSelectionTool");
        ClickBrick(1);
        // The three bricks of the wall and the tile on top. The copy and the door stand apart and
        // must not be caught.
        person.WaitFor([&] { return CountSelected() == 4; });
        person.Click("editMode.body.side.tabs.groups");
        person.Click("editMode.body.side.groups.groupBricks");
        person.WaitFor([&] { return GetScene().GetGroups().Size() == 1; });
        person.Look([&] { EXPECT_EQ(GetScene().GetGroups().Front()->GetParts().Size(), 4u); });

        person.Click("editMode.body.side.tabs.templates");
        person.Click("editMode.body.side.templates.groupToLibrary");
        person.Click([&] { return FindShown<StorageSceneControl>(); });
        // The template is carried like a single brick. The box has to be gone too, or it would
        // take the pointer.
        person.WaitFor([&] { return GetCarrier() && !IsBoxOpen(); });
        HoldAt({5, 0, 5});
        // The template holds the four grouped bricks, which arrive with one click and bring the
        // model from six to ten.
        Drop(4);
    }

    void SaveCloseAndOpenAgain() {
        const std::string file = person.GetHome() / "Wall.qbf";
        const SceneState built = person.Ask([&] {
            // The answerer keeps its own copy of the path, because nativePath points into that
            // string and the dialogs ask for it later, on the main thread.
            Dialogs::SetAnswerer([file](const DialogRequest&) { return DialogReply{.nativePath = file.c_str()}; });
            return SceneState(GetScene());
        });
        // The model has unsaved changes, so a new one is not begun before the box is answered.
        // Escape must leave all as it was.
        person.Press("ctrl+n");
        AnswerBox("Escape");
        person.Look([&] { EXPECT_TRUE(built.Matches(GetScene())); });

        person.Press("ctrl+s");
        person.WaitFor([&] { return person.GetTitle() == "Wall.qbf - PLOQ Zentrix"; });
        // Saved by now, the model gives way without a question. The scene is emptied first, so
        // that what is compared below can only have come from the file.
        person.Press("ctrl+n");
        person.WaitFor([&] { return CountBricks() == 0; });
        person.Press("ctrl+o");
        person.WaitFor([&] { return person.GetTitle() == "Wall.qbf - PLOQ Zentrix" && !IsBoxOpen(); });
        person.Look([&] { EXPECT_TRUE(built.Matches(GetScene())); });
    }

    void FollowTheGuide() {
        const auto canPress = [&](const String& button) {
            return person.Find("guideMode.bar.buttons." + button)->IsEffectivelyEnabled();
        };
        person.Click("modes.row.guideMode");
        // Entering the mode may put up a modal box, so the step waits for its end and for a button
        // that can be pressed.
        person.WaitFor([&] { return GetControl().IsBuildingGuideMode() && !IsBoxOpen() && canPress("nextPart"); });
        EXPECT_FALSE(person.Ask([&] { return canPress("prevPart"); }));
        const unsigned brickCount = person.Ask([&] { return CountBricks(); });
        unsigned presses = 0;
        // The limit ends the loop even if the button never goes grey: with ten bricks, after 30
        // presses.
        for (; presses < 3 * brickCount && person.Ask([&] { return canPress("nextPart"); }); ++presses)
            person.Click("guideMode.bar.buttons.nextPart");
        // At least one press for each brick, so the guide has not skipped any by putting several
        // into one move.
        EXPECT_GE(presses, brickCount);
        EXPECT_FALSE(person.Ask([&] { return canPress("nextStep"); }));
        // Goes back from the end, which must make the way forward available again.
        person.Press("Prior");
        person.WaitFor([&] { return canPress("nextStep"); });
    }

    void TakeAPicture() {
        person.Click("modes.row.viewMode");
        person.Click("viewMode.buttons.picture");
        AnswerBox("Return");
        QImage picture;
        // Searches the whole home of the person, so the test does not depend on the folder that
        // the program picks.
        for (const fs::path& file : fs::recursive_directory_iterator(person.GetHome()))
            if (file.filename() == "QMZScreenShot1.png")
                picture.load(file.c_str());
        // A failure here leaves this method alone. Quit still runs and ends the program.
        ASSERT_FALSE(picture.isNull());
        // The place in the view is used as a pixel of the picture as it is, so the two must have
        // the same size and origin.
        const Vector2 painted = person.Ask([&] { return ToView(GetBox(GetBrick(4)).Center()); });
        const QColor color = picture.pixelColor(painted.x, painted.y);
        // A ratio allows for light and shade: 160 blue with 40 red passes, while a grey of 150 in
        // both does not.
        EXPECT_GT(color.blue(), 2 * color.red());
    }

    // The guide is a change, and Return saves it.
    void Quit() {
        person.Press("ctrl+q");
        person.WaitFor([&] { return person.GetFace().GetAlertBox().IsVisible(); });
        person.Press("Return");
    }

private:
    static constexpr const char* searchField = "editMode.body.palette.search.field";

    // Filters the palette by design number and clicks the matching cell. The place is the
    // caller's, taken by the default argument, and is handed on so that the inner calls do not put
    // their own in its stead.
    void Take(unsigned design, Place place = Place::current()) {
        person.Type(searchField, std::to_string(design), place);
        const auto isWanted = [&](Control& control) {
            const auto* cell = dynamic_cast<BricksControl*>(&control);
            // Matched by design and not by position, as the search may list other bricks too.
            // Controls that show no bricks fail the cast and are passed over.
            return cell && cell->GetBricks().Front()->GetDesignID() == design;
        };
        person.Click([&] { return person.Find(isWanted); }, place);
        person.WaitFor([&] { return GetCarrier() != nullptr; }, place);
    }
    // Goes from the model to the view and from there to the root of the controls. The result is
    // worked out once, so the camera must stand still until the click.
    void PointAt(const Vector3& point, Place place = Place::current()) {
        person.PointAt(person.Ask([&] { return GetControl().ToRootPoint(ToView(point)); }), place);
    }
    // Until what is carried stands there.
    void HoldAt(const Vector3& point, Place place = Place::current()) {
        PointAt(point, place);
        const auto hasArrived = [&] {
            const BoundingBox box = GetCarriedBox();
            // The middle of the underside. Its height must fit closely, but sideways it may be
            // off, since bricks snap to their places. For a target of (0, 0.96, 0), a foot at
            // (0.4, 0.96, 0.8) is about 0.9 away and passes; one at height 0 fails.
            const Vector3 foot(box.Center().x, box.minimum.y, box.Center().z);
            return IsAbout(foot.y, point.y) && Vector3::Distance(foot, point) < 2.5f;
        };
        person.WaitFor(hasArrived, place);
    }
    void Drop(unsigned count = 1, Place place = Place::current()) {
        // Counted before the click, so the wait sees exactly what this drop adds. It also waits
        // until nothing is carried, so that the next click does not place another.
        const unsigned before = person.Ask([&] { return CountBricks(); });
        person.Click(place);
        person.WaitFor([&] { return CountBricks() == before + count && !GetCarrier(); }, place);
    }
    // On the side that faces right.
    void ClickBrick(unsigned index, Place place = Place::current()) {
        const BoundingBox box = person.Ask([&] { return GetBox(GetBrick(index)); });
        // Half way up the body, for example at 1.44 for a brick that stands at 0.96. The top would
        // not do, as in the wall it is covered by the next brick.
        PointAt({box.maximum.x, box.minimum.y + BodyHeight / 2, box.Center().z}, place);
        person.Click(place);
    }
    Vector3 GetTopOf(unsigned index) {
        const BoundingBox box = person.Ask([&] { return GetBox(GetBrick(index)); });
        // Measured up from the underside and not taken from the upper edge of the exact box, which
        // may include more than the body.
        return {box.Center().x, box.minimum.y + BodyHeight, box.Center().z};
    }
    void AnswerBox(const char* key, Place place = Place::current()) {
        // The key is held back until the box is visible, or it would act on whatever has the
        // keyboard before.
        person.WaitFor([&] { return person.GetFace().GetAlertBox().IsVisible(); }, place);
        person.Press(key);
        person.WaitFor([&] { return !IsBoxOpen(); }, place);
    }

    // These are for the main thread.
    BrickConnectSceneControl& GetControl() const { return person.GetFace().GetSceneControl(); }
    Scene& GetScene() const { return GetControl().GetScene(); }
    Brick& GetBrick(unsigned index) const { return *GetScene().GetBricks()[index]; }
    unsigned CountBricks() const { return GetScene().GetBricks().Size(); }
    unsigned CountSelected() const { return GetControl().GetSelection().GetParts().Size(); }
    // Any modal control counts here, not just the alert box.
    bool IsBoxOpen() const { return person.GetControls().GetModalControl() != nullptr; }
    Vector2 ToView(const Vector3& point) const { return GetControl().GetCamera().WorldToScreen(point); }
    template <class Kind> Kind* FindShown() const {
        return dynamic_cast<Kind*>(person.Find([](Control& control) { return dynamic_cast<Kind*>(&control); }));
    }
    // Null while nothing is carried.
    const ClickStickTool* GetCarrier() const {
        const auto* tool = dynamic_cast<ClickStickTool*>(GetControl().GetSceneManager().GetCurrentTool());
        // The tool can be the current one with nothing in hand, so both are asked.
        return tool && tool->IsCarrying() ? tool : nullptr;
    }
    BoundingBox GetCarriedBox() const {
        const ClickStickTool* carrier = GetCarrier();
        // The carried bricks are a scene of their own with their own coordinates. The candidate is
        // the transform that puts them where they would land.
        return carrier ? BoundingBox::Transform(GetBox(carrier->GetCarriedScene()), carrier->GetCast().GetCandidate())
                       : BoundingBox();
    }

    Person& person;
};
}

// The order is part of the test: Clone copies the brick that Paint made blue,
// MakeAGroupAndATemplate counts the tile from Decorate, and TakeAPicture looks for the copy from
// Clone.
TEST(FirstHour, FromTheFirstBrickToAPicture) {
    EXPECT_TRUE(Person::Use([](Person& person) {
        FirstHour hour(person);
        hour.BeginANewModel();
        hour.TurnAndPlaceABrick();
        hour.BuildAWall();
        hour.SearchWhileTheWallIsSelected();
        hour.UndoAndRedo();
        hour.Paint();
        hour.Decorate();
        hour.Clone();
        hour.OpenADoor();
        hour.MakeAGroupAndATemplate();
        hour.SaveCloseAndOpenAgain();
        hour.FollowTheGuide();
        hour.TakeAPicture();
        hour.Quit();
    }));
}
}
